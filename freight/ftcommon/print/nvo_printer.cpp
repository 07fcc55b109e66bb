#include "ftcommon/print/nvo_printer.h"

#include "runtime/grid/printing.h"

namespace {

constexpr int done = 1, failed = -1;

int outcome(bool succeeded) { return succeeded ? done : failed; }

// clang-format off
const std::pair<const char *, nvo_printer::status_bit> status_of_condition[] {
    {"paused",           nvo_printer::printer_status_paused},
    {"media-jam",        nvo_printer::printer_status_paper_jam},
    {"media-empty",      nvo_printer::printer_status_paper_out},
    {"media-needed",     nvo_printer::printer_status_paper_out},
    {"offline",          nvo_printer::printer_status_offline},
    {"processing",       nvo_printer::printer_status_printing},
    {"output-area-full", nvo_printer::printer_status_output_bin_full},
    {"toner-low",        nvo_printer::printer_status_toner_low},
    {"toner-empty",      nvo_printer::printer_status_no_toner},
    {"door-open",        nvo_printer::printer_status_door_open},
    {"cover-open",       nvo_printer::printer_status_door_open},
};
// clang-format on

int status_bits(const rt::printer_description &printer)
{
    int bits = 0;
    for (const auto &[condition, bit] : status_of_condition)
        if (printer.conditions.contains(condition)) bits |= bit;
    return bits;
}

int attribute_bits(const QString &name, const rt::printer_description &printer)
{
    int bits = nvo_printer::printer_attribute_queued;
    bits |= printer.is_remote ? nvo_printer::printer_attribute_network : nvo_printer::printer_attribute_local;
    if (printer.is_shared) bits |= nvo_printer::printer_attribute_shared;
    if (name == rt::default_printer()) bits |= nvo_printer::printer_attribute_default;
    return bits;
}

/// For the commands without paper; null on failure.
rt::value ask(const QString &printer, nvo_printer::command command)
{
    rt::value answer;
    int unused = 0;
    nvo_printer::of_printer(printer, command, answer, unused, unused, unused);
    return answer;
}

/// What a dialog has chosen for this program holds from now on for all of the user's; false when it could not be stored.
bool of_modifyprinter() { return rt::store_printer_choice() && rt::set_default_printer(rt::default_printer()); }

} // namespace

QString nvo_printer::of_getpbprinter() { return rt::default_printer(); }

int nvo_printer::of_getprinterlist(QStringList &as_printerlist)
{
    const QStringList names = rt::printer_names();
    as_printerlist = names + as_printerlist.mid(names.size());
    return int(names.size());
}

QString nvo_printer::of_getdrivername(const QString &as_printername) { return ask(as_printername, read_driver).text(); }

QString nvo_printer::of_getportname(const QString &as_printername) { return ask(as_printername, read_port).text(); }

long nvo_printer::of_getstatus(const QString &as_printername) { return long(ask(as_printername, read_status).number().value_or(failed)); }

int nvo_printer::of_getattribute(const QString &as_printername)
{
    return int(ask(as_printername, read_attributes).number().value_or(failed));
}

int nvo_printer::of_getpapersize(const QString &as_printername, int &ai_papersize, int &ai_paperwidth, int &ai_paperheight)
{
    rt::value unused;
    return of_printer(as_printername, read_paper, unused, ai_papersize, ai_paperwidth, ai_paperheight);
}

int nvo_printer::of_setpapersize(const QString &as_printername, int ai_papersize, int ai_paperwidth, int ai_paperheight)
{
    rt::value unused;
    return of_printer(as_printername, write_paper, unused, ai_papersize, ai_paperwidth, ai_paperheight);
}

int nvo_printer::of_setdefault(const QString &as_printername) { return outcome(rt::set_default_printer(as_printername)); }

int nvo_printer::of_printer(const QString &as_printername, int ai_command, rt::value &aa_outpara, int &ai_papersize, int &ai_paperwidth,
                            int &ai_paperlength)
{
    const std::optional<rt::printer_description> printer = rt::describe_printer(as_printername);
    if (!printer) return failed;
    rt::page_setting page = printer->page;

    switch (ai_command) {
    case read_driver: aa_outpara = printer->driver; return done;
    case read_port: aa_outpara = printer->port; return done;
    case read_status: aa_outpara = status_bits(*printer); return done;
    case read_attributes: aa_outpara = attribute_bits(as_printername, *printer); return done;
    case read_orientation: aa_outpara = int(page.landscape ? dmorient_landscape : dmorient_portrait); return done;
    case read_paper:
    case read_paper_too:
        ai_papersize = page.paper;
        ai_paperwidth = qRound(page.width_mm * 10);
        ai_paperlength = qRound(page.height_mm * 10);
        return done;
    case write_paper:
    case write_paper_too:
        page.paper = ai_papersize;
        page.width_mm = ai_paperwidth / 10.0;
        page.height_mm = ai_paperlength / 10.0;
        return outcome(rt::set_printer_page(as_printername, page));
    case write_orientation:
        page.landscape = aa_outpara.number() == int(dmorient_landscape);
        return outcome(rt::set_printer_page(as_printername, page));
    case make_default: return of_setdefault(as_printername);
    default: return done;
    }
}

int nvo_printer::of_printsetup() { return rt::printer_setup() && of_modifyprinter() ? done : failed; }

int nvo_printer::of_pagesetup(long &al_left, long &al_right, long &al_top, long &al_bottom)
{
    rt::page_setting page = rt::describe_printer(rt::default_printer()).value_or(rt::printer_description()).page;
    if (!rt::page_setup(page) || !of_modifyprinter()) return failed;
    al_left = page.left * 10;
    al_right = page.right * 10;
    al_top = page.top * 10;
    al_bottom = page.bottom * 10;
    return done;
}
