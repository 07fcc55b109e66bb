#include "ftcommon/print/nvo_fpmx2print.h"

#include "globals.h"
#include "runtime/testing/testing.h"
#include "tests/freight/printed_page.h"

#include <gtest/gtest.h>

static rt::decimal number(const char *text) { return rt::decimal::parse(text); }
static QString times(int count, const char *character) { return QString(character).repeated(count); }

class invoice_print : public testing::Test
{
protected:
    using cells = std::vector<std::pair<const char *, rt::value>>;

    invoice_print()
    {
        qputenv("PRINT_TO", session.folder().toUtf8());
        main.insert_row();
        set({{"kprq", QDate(2012, 7, 5)}, {"slv", 11}, {"hjje", 100}, {"se", 11}, {"jshj", 111}, {"fpbz", "0"}});
    }
    ~invoice_print() override { qunsetenv("PRINT_TO"); }

    void set(const cells &values)
    {
        for (const auto &[column, value] : values) ASSERT_TRUE(main.set(1, column, value)) << column;
    }

    /// As long as the entry form takes them.
    void set_longest()
    {
        const QString taxpayer = "110108ABCDEFGHIJKLMN";
        // clang-format off
        set({
            {"jddm", "110013112345"}, {"jdhm", "00123456"}, {"jqbh", "889900000001"}, {"skm", times(9, "0123456789+-*/<>")},
            {"cyrmc", times(40, "承")}, {"cyrsbh", taxpayer}, {"spfmc", times(40, "票")}, {"spfsbh", taxpayer},
            {"shrmc", "A" + times(39, "货")}, {"shrsbh", taxpayer}, {"fhrmc", times(80, "W")}, {"fhrsbh", taxpayer},
            {"zgswjg_mc", times(40, "税")}, {"zgswjg_dm", "13701000000"}, {"dz", times(45, "路")}, {"qtxm1", times(100, "物")},
            {"hjje", number("-900900900.89")}, {"slv", number("13.5")}, {"se", number("-99099099.10")}, {"jshj", number("-999999999.99")},
            {"czch", times(15, "车")}, {"ccdw", times(4, "吨")}, {"bz", times(100, "注")}, {"fpbz", "2"}, {"tpdm", "110013112345"}, {"tphm", "00123455"},
            {"skr", times(8, "收")}, {"fhr", times(8, "复")}, {"kpr", times(8, "开")},
        });
        // clang-format on
    }

    void set_fees(int count, const QString &name = "运费", const rt::decimal &amount = 1)
    {
        fees.reset();
        for (int row = 1; row <= count; ++row) {
            fees.insert_row();
            fees.set(row, "xmmc", name);
            fees.set(row, "bhsje", amount);
        }
    }

    /// Texts of objects of the print grid, hidden ones in brackets.
    QString shown(const QStringList &names)
    {
        QStringList texts;
        for (const QString &name : names) {
            const rt::object_access object = print.object(name);
            const QString text = object.kind() == rt::object_kind::column ? QString(print.text(1, name)) : object.text();
            texts << (object.visible() ? text : "[" + text + "]");
        }
        return texts.join(" ").replace("\r\n", "/");
    }

    rt::testing::session session;
    rt::store main {"d_fpzf_zfzz"}, fees {"d_fpzf_zfzz_qtxm1"}, second_items {"d_fpzf_zfzz_qtxm2"};
    rt::store print {"d_dzkj_dyyl_fpmx"};
    nvo_fpmx2print service;
};

TEST_F(invoice_print, every_value_stands_whole_in_its_box)
{
    struct pair
    {
        void (nvo_fpmx2print::*fill)(rt::store &, rt::store &, rt::store &, rt::store &);
        const char *form, *stock;
    };
    const pair pairs[] = {
        {&nvo_fpmx2print::of_print_fpmx, "d_fpcx_dyyl_fpmx", "d_dzkj_dyyl_fpmx"},
        {&nvo_fpmx2print::of_print_fpmx1, "d_fpcx_dyyl_fpmx1", nullptr},
        {&nvo_fpmx2print::of_print_fpmx2, "d_fpcx_dyyl_fpmx2", "d_dzkj_dyyl_fpmx2"},
        {&nvo_fpmx2print::of_print_fpmx2, "d_1", nullptr},
        {&nvo_fpmx2print::of_print_fpmx3, "d_fpcx_dyyl_fpmx4", "d_dzkj_dyyl_fpmx4"},
    };
    for (const int count : {1, 10, 11, 18}) {
        if (count > 1) set_longest();
        set_fees(count, times(count > 10 ? 6 : 10, "费"), number("-999999999.99"));
        for (const auto &[fill, form_name, stock_name] : pairs) {
            SCOPED_TRACE(QString("%1, %2 fee items").arg(form_name).arg(count).toStdString());
            rt::store form(form_name);
            (service.*fill)(main, fees, second_items, form);
            form.object("t_show").set_text(""); // stamped across the values
            const printed_page whole = print_page(form);
            EXPECT_EQ(misplaced(whole, form), "");

            if (!stock_name || count < 18) continue;
            rt::store stock(stock_name);
            (service.*fill)(main, fees, second_items, stock);
            EXPECT_EQ(missing(print_page(stock), whole), "");
        }
    }
}

TEST_F(invoice_print, what_the_stock_has_already_is_not_printed_on_it)
{
    for (const auto &[stock, printed] : {std::pair("d_dzkj_dyyl_fpmx2", "2012 年 07 月 05 日 11 %"),
                                         {"d_dzkj_dyyl_fpmx3", "2012 [年] 07 [月] 05 [日] 11 [%]"},
                                         {"d_dzkj_dyyl_fpmx4", "2012 年 07 月 05 日 11 [%]"}}) {
        print.set_definition(stock);
        service.of_print_fpmx3(main, fees, second_items, print);
        EXPECT_EQ(shown({"t_year", "t_12", "t_month", "t_15", "t_day", "t_14", "t_slv", "t_slv0"}), printed) << stock;
    }
}

TEST_F(invoice_print, date_amounts_and_sign)
{
    const struct
    {
        const char *rate, *total, *printed;
    } cases[] = {
        {"11", "111", "2012 07 05 11 ￥111.00 壹佰壹拾壹元整 "},
        {"6.50", "1234567.8", "2012 07 05 6.5 ￥1234567.80 壹佰贰拾叁万肆仟伍佰陆拾柒元捌角 "},
        {"0", "0", "2012 07 05 0 ￥0.00 零元整 []"},
        {"11", "-111", "2012 07 05 11 ￥-111.00 负数：壹佰壹拾壹元整 []"},
        {"11", "0.01", "2012 07 05 11 ￥0.01 壹分 "},
    };
    for (const auto &[rate, total, printed] : cases) {
        set({{"slv", number(rate)}, {"jshj", number(total)}});
        service.of_print_fpmx(main, fees, second_items, print);
        EXPECT_EQ(shown({"t_year", "t_month", "t_day", "t_slv", "t_jshj_xx", "t_jshj_dx", "p_rmb"}).remove(".\\image\\sign.bmp"), printed);
    }

    rt::testing::set_clock(QDateTime(QDate(2013, 3, 9), QTime(8, 0)));
    service.of_print_fpmx1(main, fees, second_items, print);
    EXPECT_EQ(shown({"t_year", "t_month", "t_day", "t_slv"}), "2013 03 09 11%");
}

TEST_F(invoice_print, long_texts_take_two_lines)
{
    using fill = decltype(&nvo_fpmx2print::of_print_fpmx);
    const fill usual = &nvo_fpmx2print::of_print_fpmx, first = &nvo_fpmx2print::of_print_fpmx1, second = &nvo_fpmx2print::of_print_fpmx2;
    const struct
    {
        fill layout;
        const char *column;
        QString text, printed;
        int y, height;
    } cases[] = {
        {usual, "cyrmc", "  " + times(42, "a") + "  ", times(42, "a"), 240, 56},
        {usual, "cyrmc", times(22, "甲"), times(21, "甲") + "/甲", 200, 104},
        {usual, "cyrmc", "", "", 240, 56},
        {usual, "fhrmc", times(22, "甲"), times(22, "甲"), 680, 56},
        {usual, "ccdw", "10.5吨", "10.5/吨", 1836, 104},
        {usual, "ccdw", "1.5吨×2", "1.5/吨×2", 1836, 104},
        {usual, "czch", times(40, "车"), times(40, "车"), 1860, 56},
        {first, "fhrmc", times(23, "甲"), times(23, "甲"), 816, 56},
        {first, "fhrmc", times(24, "甲"), times(23, "甲") + "/甲", 796, 104},
        {first, "czch", times(31, "a"), times(30, "a") + "/a", 1980, 104},
        {first, "ccdw", "10.5吨", "10.5吨", 2004, 56},
        {second, "spfmc", times(22, "甲"), times(21, "甲") + "/甲", 572, 104},
        {second, "zgswjg_mc", "税务局", "税务局", 2140, 56},
    };
    for (const auto &[layout, column, text, printed, y, height] : cases) {
        set({{column, text}});
        (service.*layout)(main, fees, second_items, print);
        EXPECT_EQ(shown({column}), printed);
        EXPECT_EQ(print.object(column).where().y, y) << column;
        EXPECT_EQ(print.object(column).where().height, height) << column;
    }
}

TEST_F(invoice_print, remarks_of_a_negative_invoice_name_the_original)
{
    set({{"bz", times(57, "a")}, {"tpdm", "110013112345"}, {"tphm", "00123455"}});
    service.of_print_fpmx(main, fees, second_items, print);
    EXPECT_EQ(shown({"bz"}), times(56, "a") + "/a");
    set({{"fpbz", "2"}, {"bz", {}}});
    service.of_print_fpmx(main, fees, second_items, print);
    EXPECT_EQ(shown({"bz"}), "对应原始发票代码：110013112345  发票号码：00123455/");
}

TEST_F(invoice_print, line_breaks_give_way_where_they_would_lose_text)
{
    const auto lines = [](int count, const char *line_break) {
        QStringList numbered;
        for (int line = 1; line <= count; ++line) numbered << QString("L%1").arg(line);
        return numbered.join(line_break);
    };
    const struct
    {
        const char *column, *flag, *line_break;
        int fitting;
    } cases[] = {{"qtxm1", "0", "\r\n", 12}, {"bz", "0", "\n", 7}, {"bz", "2", "\r\n", 6}};
    for (const auto &[column, flag, line_break, fitting] : cases) {
        for (const int count : {fitting, fitting + 1}) {
            set({{column, lines(count, line_break)}, {"fpbz", flag}});
            rt::store form("d_fpcx_dyyl_fpmx");
            service.of_print_fpmx(main, fees, second_items, form);
            const QString printed = form.text(1, column);
            EXPECT_TRUE(printed.contains(lines(3, count == fitting ? "\r\n" : " "))) << printed.toStdString();
            const QString on_paper = text_in(on_page(form, form.object(column).where()), print_page(form));
            EXPECT_TRUE(on_paper.endsWith(lines(count, ""))) << on_paper.toStdString();
        }
    }
}

TEST_F(invoice_print, nothing_of_the_invoice_before_is_left)
{
    const QStringList looked_at {"t_skm_02", "t_skm_03", "t_fyxm_02", "t_fyxm_03", "t_xmmc_03", "t_je_03", "t_xmmc_12", "t_je_12"};
    set({{"skm", " " + times(100, "8")}});
    set_fees(12, "装卸搬运费用等项", number("-1234.5"));
    service.of_print_fpmx(main, fees, second_items, print);
    EXPECT_EQ(shown(looked_at), times(36, "8") + " " + times(28, "8") + " 费用项目 费用项目 装卸搬运费用 -1234.50 装卸搬运费用 -1234.50");

    set({{"skm", "77"}});
    set_fees(2, " \"运费\" ");
    service.of_print_fpmx(main, fees, second_items, print);
    EXPECT_EQ(shown(looked_at), "  费用项目 [费用项目]    ");
    EXPECT_EQ(shown({"t_skm_01", "t_xmmc_02", "t_je_02"}), "77 \"运费\" 1.00");

    set_fees(11);
    service.of_print_fpmx(main, fees, second_items, print);
    EXPECT_EQ(shown({"t_fyxm_03", "t_fyje_03"}), "费用项目 金额");
    EXPECT_EQ(print.row_count(), 1);
}

TEST_F(invoice_print, test_page_shows_placeholders_on_the_invoices_paper)
{
    rt::testing::set_clock(QDateTime(QDate(2013, 3, 5), QTime(8, 0)));
    gs_yhmc = "王五";
    rt::store page("d_fpcx_dyyl_fpmx");
    page.set_page({.paper = 12, .left = 30, .top = 40});
    service.of_print_test(page);
    service.of_print_test(page);
    EXPECT_EQ(page.row_count(), 1);
    EXPECT_EQ(page.layout().page.paper, 256);
    EXPECT_EQ(page.layout().page.left, 30);

    const printed_page printed = print_page(page);
    QStringList words;
    for (const printed_word &word : printed) words << word.text;
    for (const char *word : {"0000000000", "王五", "零元整", "主管税务机关", "备注"}) EXPECT_TRUE(words.contains(word)) << word;
    EXPECT_EQ(words.count("¥0.00"), 3);
    for (const char *word : {"费用项目", "金额"}) EXPECT_FALSE(words.contains(word)) << word;
}
