#include "ftcommon/print/nvo_fpmx2print.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/grid/grid.h"

#include <array>

namespace {

constexpr int custom_paper = 256;
constexpr int one_line = 56, two_lines = 104; // heights
constexpr int cipher_lines = 4;
const QString money = "#####0.00", line_break = "\r\n";

/// A text that stands on one line when it is no longer than that; else on two, which begin higher.
struct wrapped_field
{
    const char *column;
    int width; ///< in bytes of GBK
    int y, y_of_two;
};

/// What differs between the kinds of stock.
struct print_layout
{
    std::array<wrapped_field, 7> wrapped;
    int remarks_width;
    int lower = 0;             ///< how much lower the fee rows stand
    bool prints_today = false; ///< not the issue date
    const char *behind_rate = "";
};

// clang-format off
const print_layout usual {
    .wrapped = {{
        {"cyrmc",      42,  240,  200},
        {"spfmc",      42,  468,  428},
        {"shrmc",      42,  696,  652},
        {"fhrmc",      44,  680,  652},
        {"zgswjg_mc",  42, 1996, 1968},
        {"czch",      100, 1860, 1836},
        {"ccdw",        4, 1860, 1836},
    }},
    .remarks_width = 56,
};

const print_layout first {
    .wrapped = {{
        {"cyrmc",      42,  364,  344},
        {"spfmc",      42,  592,  568},
        {"shrmc",      42,  816,  796},
        {"fhrmc",      46,  816,  796},
        {"zgswjg_mc",  42, 2136, 2116},
        {"czch",       30, 2004, 1980},
        {"ccdw",        6, 2004, 1980},
    }},
    .remarks_width = 58,
    .lower = 144,
    .prints_today = true,
    .behind_rate = "%",
};
// clang-format on

print_layout lowered(print_layout layout, int by)
{
    for (wrapped_field &one : layout.wrapped) {
        one.y += by;
        one.y_of_two += by;
    }
    layout.lower += by;
    return layout;
}

/// Columns of fee rows, each a name and an amount.
struct fee_columns
{
    struct column
    {
        int name_x, amount_x;
    };
    std::vector<column> columns;
    int first_row, row_height;
    int name_width; ///< in bytes of GBK
};

const fee_columns &columns_for(long fee_rows)
{
    static const fee_columns two {{{178, 777}, {1211, 1810}}, 1112, 92, gi_len_qtxm11};
    static const fee_columns three {{{151, 494}, {841, 1184}, {1531, 1874}}, 1092, 80, gi_len_qtxm12};
    return fee_rows > 10 ? three : two;
}

QString numbered(const char *name, int number) { return name + QString("%1").arg(number, 2, 10, QChar('0')); }

void accept_edit(rt::store &rows)
{
    if (auto *grid = dynamic_cast<rt::grid *>(&rows)) grid->accept_text();
}

/// A box shows a line when at least half of it lies inside.
int lines_in(const rt::place &box)
{
    constexpr int line = 48;
    return (box.height + line / 2) / line;
}

QStringList broken(const QString &text, int width) { return nvo_common::of_get_string(text, width).split(line_break, Qt::SkipEmptyParts); }

/// Breaks a text at that width into no more lines than there are: where its own line breaks need more, they become blanks,
/// and what is still too much stays on the last line.
QString fitted(const QString &text, int width, int lines)
{
    const QString own_breaks = QString(text).replace(line_break, "\n").replace('\r', '\n').replace('\n', line_break);
    if (broken(own_breaks, width).size() <= lines) return nvo_common::of_get_string(own_breaks, width);
    const QStringList flowing = broken(rt::one_line(own_breaks), width);
    return flowing.mid(0, lines).join(line_break) + flowing.mid(lines).join("");
}

/// Fills one print grid. What a grid lacks is left out.
class filler
{
public:
    explicit filler(rt::store &print) : print_(print) {}

    void set_up_page()
    {
        rt::page_setting page = print_.layout().page;
        page.paper = custom_paper;
        page.width_mm = nvo_fpmx2print::ii_width;
        page.height_mm = nvo_fpmx2print::ii_height;
        print_.set_page(page);
    }

    void clear_fee_rows()
    {
        for (int number = 1; number <= gi_num_qtxm1; ++number) {
            set_text(numbered("t_xmmc_", number), "");
            set_text(numbered("t_je_", number), "");
        }
    }

    void set_date(const QDate &day)
    {
        set_text("t_year", day.toString("yyyy"));
        set_text("t_month", day.toString("MM"));
        set_text("t_day", day.toString("dd"));
    }

    void set_amounts(const QString &behind_rate = {})
    {
        set_text("t_hjje", "￥" + rt::format(amount("hjje"), money));
        set_text("t_slv", amount("slv").to_string() + behind_rate);
        set_text("t_se", "￥" + rt::format(amount("se"), money));
        set_text("t_jshj_xx", "￥" + rt::format(amount("jshj"), money));
        set_text("t_jshj_dx", nvo_common::of_numtocap(amount("jshj")));
    }

    /// In front of a positive total, so that nothing can be written there.
    void set_sign() { print_.object("p_rmb").set_visible(amount("jshj") > 0); }

    void set_cipher_area()
    {
        const QString code = text("skm");
        for (int line = 0; line < cipher_lines; ++line)
            set_text(numbered("t_skm_", line + 1), rt::gbk_mid(code, line * gi_skm_width + 1, gi_skm_width));
    }

    void wrap_texts(const print_layout &layout)
    {
        for (const wrapped_field &field : layout.wrapped) {
            const QString whole = rt::one_line(text(field.column));
            const bool fits = rt::gbk_length(whole) <= field.width;
            print_.set(1, field.column, fits ? whole : fitted(whole, field.width, 2));
            rt::place at = print_.object(field.column).where();
            at.y = fits ? field.y : field.y_of_two;
            at.height = fits ? one_line : two_lines;
            print_.object(field.column).set_place(at);
        }
        const QString note = original_invoice();
        const int remark_lines = lines_in(print_.object("bz").where()) - !note.isEmpty();
        print_.set(1, "bz", note + fitted(text("bz"), layout.remarks_width, remark_lines));
        print_.set(1, "qtxm1", fitted(text("qtxm1"), 40, lines_in(print_.object("qtxm1").where())));
    }

    void set_fee_rows(const rt::store &fees, int lower)
    {
        const fee_columns &arranged = columns_for(fees.row_count());
        const int count = int(arranged.columns.size());
        for (int i = 0; i < 3; ++i) {
            const QString name = numbered("t_fyxm_", i + 1), amount = numbered("t_fyje_", i + 1);
            print_.object(name).set_visible(i < count);
            print_.object(amount).set_visible(i < count);
            if (i >= count) continue;
            move(name, arranged.columns[i].name_x);
            move(amount, arranged.columns[i].amount_x);
        }
        for (int row = 1; row <= fees.row_count(); ++row) {
            const auto &[name_x, amount_x] = arranged.columns[(row - 1) % count];
            const int y = arranged.first_row + (row - 1) / count * arranged.row_height + lower;
            const QString name = numbered("t_xmmc_", row), amount = numbered("t_je_", row);
            print_.object(name).set_place({name_x, y, amount_x - name_x - 5, one_line}); // up to the amount
            print_.object(amount).set_place({amount_x, y, print_.object(amount).where().width, one_line});
            set_text(name, rt::gbk_left(rt::trim(fees.text(row, "xmmc")), arranged.name_width));
            set_text(amount, rt::format(fees.decimal(row, "bhsje").value_or({}), money));
        }
    }

private:
    rt::decimal amount(const char *column) const { return print_.decimal(1, column).value_or({}); }
    QString text(const char *column) const { return rt::trim(print_.text(1, column)); }
    void set_text(const QString &object, const QString &text) { print_.object(object).set_text(text); }

    void move(const QString &object, int x)
    {
        rt::place at = print_.object(object).where();
        at.x = x;
        print_.object(object).set_place(at);
    }

    /// Names the invoice that a negative one reverses.
    QString original_invoice() const
    {
        if (print_.text(1, "fpbz") != invoice_flag::negative) return {};
        return "对应原始发票代码：" + QString(print_.text(1, "tpdm")) + "  发票号码：" + QString(print_.text(1, "tphm")) + line_break;
    }

    rt::store &print_;
};

void fill(const print_layout &layout, rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print)
{
    for (rt::store *one : {&adw_main, &adw_qtxm1, &adw_qtxm2, &adw_print}) accept_edit(*one);
    adw_print.reset();
    adw_main.copy_rows(1, adw_main.row_count(), adw_print, 1);

    filler print(adw_print);
    print.set_up_page();
    print.set_date(layout.prints_today ? rt::today() : adw_print.datetime(1, "kprq").value_or({}).date());
    print.set_amounts(layout.behind_rate);
    print.set_sign();
    print.set_cipher_area();
    print.wrap_texts(layout);
    print.clear_fee_rows();
    print.set_fee_rows(adw_qtxm1, layout.lower);
}

} // namespace

void nvo_fpmx2print::of_print_fpmx(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print)
{
    fill(usual, adw_main, adw_qtxm1, adw_qtxm2, adw_print);
}

void nvo_fpmx2print::of_print_fpmx1(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print)
{
    fill(first, adw_main, adw_qtxm1, adw_qtxm2, adw_print);
}

void nvo_fpmx2print::of_print_fpmx2(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print)
{
    fill(lowered(usual, 144), adw_main, adw_qtxm1, adw_qtxm2, adw_print);
}

void nvo_fpmx2print::of_print_fpmx3(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print)
{
    of_print_fpmx(adw_main, adw_qtxm1, adw_qtxm2, adw_print);
}

void nvo_fpmx2print::of_print_test(rt::store &adw_print)
{
    const QString taxpayer(18, '0');
    // clang-format off
    const std::pair<const char *, rt::value> placeholders[] = {
        {"kprq", rt::today()}, {"jddm", "0000000000"}, {"jdhm", "00000000"}, {"jqbh", "000000000000"},
        {"shrmc", "收货人"}, {"shrsbh", taxpayer}, {"fhrmc", "发货人"}, {"fhrsbh", taxpayer},
        {"spfmc", "受票方"}, {"spfsbh", taxpayer}, {"cyrmc", "承运人"}, {"cyrsbh", taxpayer},
        {"zgswjg_mc", "主管税务机关"}, {"zgswjg_dm", "000000000"},
        {"qyd", "起运地"}, {"jyd", "经由"}, {"ddd", "到达地"}, {"dz", "起运地、经由、到达地"}, {"qtxm1", ""}, {"qtxm2", ""},
        {"hjje", 0}, {"slv", 0}, {"se", 0}, {"jshj", 0}, {"czch", ""}, {"ccdw", ""}, {"bz", "备注"},
        {"skr", "收款人"}, {"fhr", "复核人"}, {"kpr", gs_yhmc},
    };
    // clang-format on
    accept_edit(adw_print);
    adw_print.reset();
    adw_print.insert_row();
    for (const auto &[column, value] : placeholders) adw_print.set(1, column, value);

    filler print(adw_print);
    print.set_up_page();
    print.set_date(rt::today());
    print.set_amounts();
    print.set_cipher_area();
    print.clear_fee_rows();
    for (int i = 1; i <= 3; ++i)
        for (const char *heading : {"t_fyxm_", "t_fyje_"}) adw_print.object(numbered(heading, i)).set_text("");
}
