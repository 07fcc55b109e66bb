/*
 * Prints a store's rows or a control, and keeps track of which printer, paper and driver options
 * are in force. A job is first painted into a PDF file, which either stays in the folder that the
 * environment names or goes to the spooler. What the operator chose in a dialog is held in memory
 * for each printer and takes precedence over what the spooler reports, until `set_printer_page` or
 * `store_printer_choice` writes it through and drops it here. Rows are divided into pages before
 * painting begins, because each page is drawn with the total number of pages.
 */
#include "runtime/grid/printing.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/core/files.h"
#include "runtime/grid/layout_painter_p.h"
#include "runtime/grid/printer_dialog_p.h"
#include "runtime/grid/spooler_p.h"
#include "runtime/windows/control.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/toolkit_p.h"

#include <QDir>
#include <QFile>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>
#include <QRegularExpression>
#include <QTemporaryFile>
#include <QWidget>

#include <cmath>
#include <optional>

namespace rt {

namespace {

constexpr double millimetres_per_inch = 25.4;
const QString folder_printer = "PRINT_TO";

/// What the operator chose in the dialogs, for as long as the program runs.
struct printer_choice
{
    // Empty while the printer's own page holds.
    std::optional<page_setting> page {};
    spooler::options driver {};
};
// Once a dialog or `set_default_printer` has set it, `default_printer` looks at no other.
QString chosen_printer;
QString used_printer;                   ///< by the last job; not the folder
QHash<QString, printer_choice> choices; ///< by printer

// The folder has no queue that could keep its page, so it is kept here, and lasts as long as the
// program runs.
page_setting folder_page {.paper = 9, .width_mm = 210, .height_mm = 297};

const QString orientation_option = "orientation-requested", portrait = "3", landscape = "4";

QString print_folder() { return qEnvironmentVariable("PRINT_TO"); }

/// "发票.pdf", "发票-2.pdf" …
QString next_file(const QString &job_name)
{
    QString base = job_name.isEmpty() ? "打印" : job_name;
    // Such a sign would make part of the name a folder: "a/b" becomes "a_b.pdf".
    for (QChar &one : base)
        if (QString("/\\:").contains(one)) one = '_';
    const QDir folder(print_folder());
    make_private_folder(folder.absolutePath()); // where invoices come to lie
    QString name = base + ".pdf";
    // Takes the first free name: where "a.pdf" and "a-2.pdf" lie, the next is "a-3.pdf".
    for (int number = 2; folder.exists(name); ++number) name = QString("%1-%2.pdf").arg(base).arg(number);
    return folder.filePath(name);
}

// --- Paper

QPageSize page_size(const page_setting &page)
{
    // An exact match keeps the measures as asked; by default the toolkit would take 210.5 by 297
    // mm for A4.
    if (page.paper == custom_paper && page.width_mm > 0 && page.height_mm > 0)
        return QPageSize(QSizeF(page.width_mm, page.height_mm), QPageSize::Millimeter, {}, QPageSize::ExactMatch);
    // Unknown codes, 0, and a custom paper without measures all give `Custom` here and end as A4.
    const QPageSize::PageSizeId id = QPageSize::id(page.paper);
    return QPageSize(id == QPageSize::Custom ? QPageSize::A4 : id);
}

page_setting page_of(const QPageSize &size, bool is_landscape = false)
{
    const QSizeF measures = size.size(QPageSize::Millimeter);
    const int code = size.windowsId();
    // Papers without a Windows code share the custom one and are told apart by their measures
    // alone.
    return {
        .paper = code > 0 ? code : custom_paper, .width_mm = measures.width(), .height_mm = measures.height(), .landscape = is_landscape};
}

QList<QPageSize> page_sizes(const QString &printer)
{
    const QList<QPageSize> known = printer == folder_printer ? QList<QPageSize>() : QPrinterInfo::printerInfo(printer).supportedPageSizes();
    if (!known.isEmpty()) return known;
    // For the folder, and for queues that report no sizes, so that there is something to choose
    // from.
    return {QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::B4, QPageSize::B5, QPageSize::Letter};
}

bool takes_any_size(const QString &printer)
{
    return printer == folder_printer || QPrinterInfo::printerInfo(printer).supportsCustomPageSizes();
}

/// The page's paper as the printer knows it; invalid when it has no such paper. A custom page may be one that it has a name for.
QPageSize known_size(const QString &printer, const page_setting &page)
{
    const auto is_it = [&page, wanted = page_size(page).size(QPageSize::Point)](const QPageSize &one) {
        // Code 0 means that no paper is named; without the test it would match a size that has no
        // Windows code.
        if (page.paper != custom_paper) return page.paper > 0 && one.windowsId() == page.paper;
        const QSizeF difference = one.size(QPageSize::Point) - wanted;
        // Two points are about 0.7 mm, which leaves room for the rounding between millimetres and
        // points.
        return std::abs(difference.width()) < 2 && std::abs(difference.height()) < 2;
    };
    const QList<QPageSize> sizes = page_sizes(printer);
    const auto found = std::ranges::find_if(sizes, is_it);
    return found == sizes.end() ? QPageSize() : *found;
}

/// As the spooler calls it.
QString size_key(const QString &printer, const page_setting &page)
{
    const QPageSize known = known_size(printer, page);
    if (known.isValid()) return known.key();
    // A custom page of 100 by 150 mm becomes "Custom.100x150mm", the form that `page_of_queue`
    // reads back.
    return page.paper == custom_paper ? QString("Custom.%1x%2mm").arg(page.width_mm).arg(page.height_mm) : page_size(page).key();
}

/// The toolkit follows the user's choice among a queue's papers, but not that of a size of his own.
page_setting page_of_queue(const QPrinterInfo &queue, const spooler::options &options)
{
    static const QRegularExpression own_size(R"(^Custom\.([\d.]+)x([\d.]+)mm$)");
    const QRegularExpressionMatch own = own_size.match(options["PageSize"]);
    const bool is_landscape = options[orientation_option] == landscape;
    const QPageSize standard = queue.defaultPageSize(); // none without a driver
    if (!own.hasMatch()) return page_of(standard.isValid() ? standard : QPageSize(QPageSize::A4), is_landscape);
    return {custom_paper, own.captured(1).toDouble(), own.captured(2).toDouble(), is_landscape};
}

/// In millimetres, how far from each edge the printer leaves the paper blank.
QMarginsF blank_edges(const QString &printer, const page_setting &page)
{
    if (printer == folder_printer) return {};
    // The job's own device writes PDF and does not know the printer's margins, so a second one is
    // asked.
    QPrinter device;
    device.setPrinterName(printer);
    device.setPageSize(page_size(page));
    QPageLayout layout = device.pageLayout();
    layout.setUnits(QPageLayout::Millimeter);
    const QMarginsF edges = layout.minimumMargins();
    if (!page.landscape) return edges;
    // Edges of 4 left and right, 3 at the top and 12 at the bottom give 12 left and right and 4 at
    // top and bottom once the page lies on its side.
    const double across = std::max(edges.top(), edges.bottom()), down = std::max(edges.left(), edges.right()); // it may turn either way
    return {across, down, across, down};
}

// --- Printers

std::optional<printer_description> describe_queue(const QString &name)
{
    // Cuts the severity off a condition: "toner-low-report" and "toner-low-warning" both become
    // "toner-low".
    static const QRegularExpression severity("-(report|warning|error)$");
    const QPrinterInfo queue = QPrinterInfo::printerInfo(name);
    if (queue.isNull()) return {};
    const spooler::options options = spooler::options_of(name);
    QStringList conditions = options["printer-state-reasons"].split(',').replaceInStrings(severity, "");
    if (queue.state() == QPrinter::Active) conditions << "processing";
    return printer_description {.driver = queue.makeAndModel(),
                                .port = options["device-uri"],
                                .conditions = conditions,
                                .is_shared = options["printer-is-shared"] == "true",
                                .is_remote = queue.isRemote(),
                                .page = page_of_queue(queue, options)};
}

/// As they are in force for this program.
std::vector<spooler::driver_option> driver_options(const QString &printer)
{
    if (printer == folder_printer) return {};
    std::vector<spooler::driver_option> options = spooler::driver_options(printer);
    const printer_choice chosen = choices.value(printer);
    // Options that the operator has not chosen keep the queue's setting.
    for (spooler::driver_option &one : options) one.set = chosen.driver.value(one.key, one.set);
    return options;
}

printer_offer offer_of(const QString &printer)
{
    printer_offer offer {.takes_any_size = takes_any_size(printer), .options = driver_options(printer)};
    for (const QPageSize &one : page_sizes(printer)) offer.papers.push_back({one.name(), page_of(one)});
    if (const auto described = describe_printer(printer)) offer.page = described->page;
    return offer;
}

bool run(printer_dialog &dialog)
{
    if (run_dialog(dialog) != QDialog::Accepted) return false;
    chosen_printer = dialog.printer();
    // Replaces all that was held for this printer; a cancelled dialog does not get here.
    choices[chosen_printer] = {dialog.page(), dialog.driver_options()};
    return true;
}

bool has_printer()
{
    if (!printer_names().isEmpty()) return true;
    message_box("提示信息", no_printer);
    return false;
}

// --- Jobs

/// One on its way to the printer: a file, which the folder keeps and the spooler takes. The paper's upper left corner is the
/// painter's origin.
class print_job
{
public:
    print_job(const QString &printer, const page_setting &page, const QString &name)
        : device(QPrinter::HighResolution), printer_(printer), page_(page), name_(name)
    {
        device.setOutputFormat(QPrinter::PdfFormat);
        device.setDocName(name);
        device.setFullPage(true);
        device.setPageSize(page_size(page));
        device.setPageOrientation(page.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
        device.setPageMargins({});
    }

    // The painter must be ended or gone before the job is, since it paints on the job's device.
    bool begin(QPainter &painter)
    {
        // The temporary file has no name until it is opened.
        if (printer_ != folder_printer && !passing_.open()) return false;
        device.setOutputFileName(printer_ == folder_printer ? next_file(name_) : passing_.fileName());
        return painter.begin(&device);
    }

    /// Whether all was printed, or taken by the spooler.
    bool finish(QPainter &painter)
    {
        // Ending the painter completes the file, so it has to come before the look at the file's
        // last bytes.
        if (!painter.end() || !is_whole()) return false;
        if (printer_ == folder_printer) return true;
        used_printer = printer_;
        return spooler::print(printer_, device.outputFileName(), name_, options());
    }

    QPrinter device;

private:
    /// The toolkit does not tell when a disk was too full for the file.
    bool is_whole() const
    {
        QFile file(device.outputFileName());
        // A complete PDF ends with this mark, perhaps followed by a line break. A file without it
        // is removed, so that no half document stays in the folder.
        if (file.open(QIODevice::ReadOnly) && file.readAll().trimmed().endsWith("%%EOF")) return true;
        file.remove();
        return false;
    }

    spooler::options options() const
    {
        spooler::options options {{"media", size_key(printer_, page_)}};
        // `set` already holds the operator's choice. What equals the driver's standard is left out
        // of the job.
        for (const spooler::driver_option &one : driver_options(printer_))
            if (one.set != one.standard) options.insert(one.key, one.set);
        return options;
    }

    const QString printer_;
    const page_setting page_;
    const QString name_;
    // Its file is deleted with the job, which is after `finish` has handed it to the spooler.
    QTemporaryFile passing_;
};

/// Sets a store's rows on pages: header, foreground and footer on each, the summary behind the last row.
class page_maker
{
public:
    /// Margins in millimetres.
    page_maker(const store &rows, const QMarginsF &margins, bool keeps_size, print_job &job)
        : rows_(rows), job_(job), inside_(inside(job.device, margins)), pixel_(pixel(keeps_size)), layout_(rows, pixel_)
    {
    }

    bool print()
    {
        if (pixel_ <= 0) return false; // the margins leave no room
        const std::vector<long> first_rows = break_pages();
        QPainter painter;
        if (!job_.begin(painter)) return false;
        // The list ends with the row behind the last page: 1, 21, 41 stand for two pages of 20
        // rows. An empty store gives 1, 1 and thus one page without rows.
        const int pages = int(first_rows.size()) - 1;
        for (int page = 1; page <= pages; ++page) {
            if (page > 1 && !job_.device.newPage()) return false;
            draw_page(painter, first_rows[page - 1], first_rows[page], page, pages);
        }
        return job_.finish(painter);
    }

private:
    static QRectF inside(const QPrinter &device, const QMarginsF &margins)
    {
        const int resolution = device.resolution();
        // At 1200 dots to the inch, a margin of 12.7 mm takes 600 dots.
        return QRectF(device.pageLayout().fullRectPixels(resolution)) - margins * (resolution / millimetres_per_inch);
    }

    /// The size of a screen's pixel on the paper.
    double pixel(bool keeps_size) const
    {
        const double usual = job_.device.resolution() / 96.0;
        // At 1200 dots to the inch a pixel is 12.5 dots. If the layout is then 10000 dots wide and
        // the page has 8000, it shrinks to 10; a narrower layout is not enlarged. With
        // `keeps_size` the width does not matter.
        return keeps_size ? usual : std::min(1.0, inside_.width() / layout_painter(rows_, usual).width()) * usual;
    }

    /// The first row of each page, and what would be the next page's.
    std::vector<long> break_pages() const
    {
        const double room = inside_.height() - layout_.height(section::header) - layout_.height(section::footer);
        const long count = rows_.row_count();
        std::vector<long> first_rows {1};
        double used = 0;
        for (long row = 1; row <= count; ++row) {
            // The last row is measured together with the summary, so that both go to the next page
            // if they do not fit.
            const double needed = layout_.row_height(row) + (row == count ? layout_.height(section::summary) : 0);
            // With room for 100 and four rows of 40, row 3 would reach 120 and begins page two: 1,
            // 3, 5. One pixel is granted for rounding. A row higher than the page stays on the
            // page it begins, since otherwise an empty page would come before it.
            if (used + needed > room + pixel_ && row > first_rows.back()) {
                first_rows.push_back(row);
                used = 0;
            }
            used += needed;
        }
        first_rows.push_back(count + 1);
        return first_rows;
    }

    void draw_page(QPainter &painter, long first, long behind_last, int page, int pages) const
    {
        const auto where = [&](long row) { return cell_context {rows_, row, page, pages}; };
        QPointF at = inside_.topLeft();
        layout_.draw(painter, section::header, at, where(first));
        at.ry() += layout_.height(section::header);
        for (long row = first; row < behind_last; ++row) {
            layout_.draw(painter, section::detail, at, where(row));
            at.ry() += layout_.row_height(row);
        }
        if (page == pages) layout_.draw(painter, section::summary, at, where(rows_.row_count()));
        // Stands at the foot of the page however few rows there are, and is drawn for the page's
        // last row, while the header is drawn for its first.
        layout_.draw(painter, section::footer, {at.x(), inside_.bottom() - layout_.height(section::footer)}, where(behind_last - 1));
        // Drawn last, so that it lies over the rows.
        layout_.draw(painter, section::foreground, inside_.topLeft(), where(first));
    }

    const store &rows_;
    print_job &job_;
    // These three are initialised in the order they are declared, and each needs the one before:
    // the pixel is measured against the inside, the layout is made with the pixel.
    const QRectF inside_;
    const double pixel_;
    const layout_painter layout_;
};

} // namespace

// --- Printers

QStringList printer_names()
{
    QStringList names = QPrinterInfo::availablePrinterNames();
    if (!print_folder().isEmpty()) names.prepend(folder_printer);
    return names;
}

QString default_printer()
{
    const QStringList names = printer_names();
    // If the chosen printer is gone the answer is empty, and a job fails rather than coming out on
    // another printer.
    if (!chosen_printer.isEmpty()) return names.contains(chosen_printer) ? chosen_printer : "";
    if (names.contains(folder_printer)) return folder_printer;
    const QString systems_own = QPrinterInfo::defaultPrinterName();
    if (names.contains(systems_own)) return systems_own;
    // Without a default of the system, the printer of the last job is taken, else the first in the
    // list. The test below drops one that is gone and also covers an empty list.
    const QString usual = used_printer.isEmpty() ? names.value(0) : used_printer;
    return names.contains(usual) ? usual : "";
}

bool set_default_printer(const QString &name)
{
    // The folder is no queue of the spooler, so only this program remembers it as the default.
    if (!printer_names().contains(name) || (name != folder_printer && !spooler::make_default(name))) return false;
    chosen_printer = name;
    return true;
}

std::vector<paper> printer_papers(const QString &printer)
{
    std::vector<paper> papers;
    // Papers are told apart by code here, so those without one are left out.
    for (const QPageSize &one : page_sizes(printer))
        if (one.windowsId() > 0) papers.push_back({one.windowsId(), one.name()});
    return papers;
}

std::optional<printer_description> describe_printer(const QString &name)
{
    if (!printer_names().contains(name)) return {};
    auto printer =
        name == folder_printer ? printer_description {.driver = "PDF", .port = print_folder(), .page = folder_page} : describe_queue(name);
    // The page chosen in a dialog comes before the printer's own, for the folder too.
    if (printer) printer->page = choices.value(name).page.value_or(printer->page);
    return printer;
}

bool set_printer_page(const QString &name, const page_setting &page)
{
    const bool is_offered =
        known_size(name, page).isValid() || (page.paper == custom_paper && page.width_mm > 0 && page.height_mm > 0 && takes_any_size(name));
    if (!is_offered) return false;
    const QString key = size_key(name, page);
    if (name == folder_printer)
        folder_page = page_of(page_size(page), page.landscape);
    else if (!spooler::set_options(name, {{"PageSize", key}, {"media", key}, {orientation_option, page.landscape ? landscape : portrait}}))
        return false;
    // The printer now has this page itself, and a choice still held would hide it in
    // `describe_printer`. The driver options chosen stay.
    choices[name].page.reset();
    return true;
}

bool store_printer_choice()
{
    const QString name = default_printer();
    const auto printer = describe_printer(name);
    // The description already contains the page chosen in the dialog, so writing it back is what
    // stores it.
    if (!printer || !set_printer_page(name, printer->page)) return false;
    if (const spooler::options driver = choices.value(name).driver; !driver.isEmpty() && !spooler::set_options(name, driver)) return false;
    // Reached only when page and options are both written; if the options fail, they are still
    // held for this program.
    choices.remove(name);
    return true;
}

bool printer_setup()
{
    if (!has_printer()) return false;
    printer_dialog dialog(printer_names(), default_printer(), offer_of);
    return run(dialog);
}

bool page_setup(page_setting &page)
{
    if (!has_printer()) return false;
    printer_dialog dialog(printer_names(), default_printer(), offer_of);
    dialog.ask_for_margins(page);
    if (!run(dialog)) return false;
    // After Cancel the caller's page is unchanged. After OK the choice also holds for later jobs
    // on this printer.
    page = dialog.page();
    return true;
}

// --- Printing

/// On the printer's own paper, if it names none.
static page_setting on_paper(page_setting page, const QString &printer)
{
    const auto described = page.paper == 0 ? describe_printer(printer) : std::nullopt;
    if (!described) return page;
    page.paper = described->page.paper;
    page.width_mm = described->page.width_mm;
    page.height_mm = described->page.height_mm;
    // Either side can ask for landscape. The margins stay those of the page that was passed in.
    page.landscape |= described->page.landscape;
    return page;
}

int print(const store &rows, const QString &job_name) { return print(rows, rows.layout().page, job_name); }

int print(const store &rows, const page_setting &wanted, const QString &job_name)
{
    const QString printer = default_printer();
    if (printer.isEmpty()) return -1;
    const page_setting page = on_paper(wanted, printer);
    const bool is_form = wanted.paper == custom_paper; // whose boxes lie where they lie
    QMarginsF margins = QMarginsF(page.left, page.top, page.right, page.bottom) / 10;
    // Takes the larger of the two on each side: a margin of 3 mm where the printer leaves 4.2
    // blank becomes 4.2.
    if (!is_form) margins = margins | blank_edges(printer, page);
    print_job job(printer, page, job_name);
    return page_maker(rows, margins, is_form, job).print() ? 1 : -1;
}

int print(control &what, int left, int top, const QString &job_name)
{
    const QString printer = default_printer();
    if (printer.isEmpty() || !what.widget()) return -1;
    const page_setting page = on_paper({}, printer);
    print_job job(printer, page, job_name);
    QPainter painter;
    if (!job.begin(painter)) return -1;
    const int resolution = job.device.resolution();
    const QRectF room =
        QRectF(job.device.pageLayout().fullRectPixels(resolution)) - blank_edges(printer, page) * (resolution / millimetres_per_inch);
    // Position counts in thousandths of an inch: 500 is 600 dots at 1200 to the inch. It is moved
    // inwards where the printer could not reach it.
    const QPointF corner(std::max(left * resolution / 1000.0, room.left()), std::max(top * resolution / 1000.0, room.top()));
    const QSizeF size = what.widget()->size();
    // The smallest of the usual size and the two at which width and height still fit, so a control
    // is shrunk to the paper but not enlarged.
    const double pixel =
        std::min({resolution / 96.0, (room.right() - corner.x()) / size.width(), (room.bottom() - corner.y()) / size.height()});
    // Before the scaling, because the corner is measured in the device's dots and not in the
    // control's pixels.
    painter.translate(corner);
    painter.scale(pixel, pixel);
    if (const auto *drawn = dynamic_cast<plain_widget *>(what.widget()))
        drawn->paint(painter); // as lines and letters; `render` makes pixels of them
    else
        what.widget()->render(&painter, {}, {}, QWidget::DrawChildren);
    return job.finish(painter) ? 1 : -1;
}

} // namespace rt
