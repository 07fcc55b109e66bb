#include "tests/freight/issuing_client.h"

namespace {

class invoice_rule : public testing::Test, protected entered_invoice
{
protected:
    invoice_rule()
    {
        gs_skpbh = "660000000001";
        gs_dkdw_mc = gs_zgswjg_mc = "示范";
        gs_dkdw_dm = "110108123456789";
        gs_zgswjg_dm = "110108000";
        gs_yhmc = "王五";
        enter_rows({"运费"});
    }

    void enter_rows(const QStringList &fees)
    {
        enter("1100123456", "00000007", QDateTime(QDate(2013, 5, 20), QTime(10, 30)), fees);
        rules.calculate_totals(invoice);
    }
};

const QString taxpayer_number = "纳税人识别号只能是１５－２０位数字或字母！";

TEST_F(invoice_rule, every_field_has_its_own_refusal)
{
    ASSERT_EQ(told(rules.check_fields(invoice)), "");
    const rt::value null;
    const struct
    {
        const char *column;
        std::vector<rt::value> wrong;
        QString refusal;
    } cases[] = {
        {"kprq", {null}, "无法正确获取日期！ @ locked"},
        {"kpsj", {null}, "无法正确获取时间！ @ locked"},
        {"jddm", {null, "", "11001234a6", " 1"}, "机打代码为数字！ @ locked"},
        {"jdhm", {null, "", "0000000１"}, "机打号码为数字！ @ locked"},
        {"jqbh", {null, "", "1 "}, "机器编号为数字！ @ locked"},
        {"dkdw_mc", {null, "  "}, "代开单位名称不能为空！ @ locked"},
        {"dkdw_dm", {null, ""}, "代开单位纳税人识别号不能为空！ @ locked"},
        {"zgswjg_mc", {null, " "}, "主管税务机关名称不能为空！ @ locked"},
        {"zgswjg_dm", {null, "", "123456789012", "1101O"}, "主管税务机关代码只能是１１位以内数字！ @ locked"},
        {"kpr", {null, "   "}, "开票人不能为空！ @ locked"},
        {"kpr", {"刘䶮"}, "开票人含有无法识别的字符：䶮！ @ locked"},
        {"tzdh", {"№³"}, "通知单号含有无法识别的字符：³！ @ main 1 tzdh"},
        {"shrmc", {"公\u200B司"}, "收货人含有无法识别的字符：U+200B！ @ main 1 shrmc"},
        {"shrmc", {"公\u00A0司"}, "收货人含有无法识别的字符：U+00A0！ @ main 1 shrmc"},
        {"fpbz", {null, "1", "2"}, "发票标志错误！ @ locked"},
        {"xzbz", {null, "1"}, "选择标志错误！ @ locked"},
        {"cyrmc", {null, " "}, "承运人不能为空！ @ main 1 cyrmc"},
        {"cyrsbh", {null, ""}, "承运人纳税人识别号不能为空！ @ main 1 cyrsbh"},
        {"spfmc", {null, " "}, "受票方不能为空！ @ main 1 spfmc"},
        {"shrmc", {null, " ", "　　", "\r\n"}, "收货人不能为空！ @ main 1 shrmc"},
        {"fhrmc", {null, " "}, "发货人不能为空！ @ main 1 fhrmc"},
        {"xmje1", {null, amount("-0.01")}, "合计金额错误！ @ fees 1 sjje"},
        {"xmje2", {null, amount("-0.01")}, "合计金额错误！ @ fees 1 sjje"},
        {"hjje", {null, 0, -1}, "合计金额错误！ @ fees 1 sjje"},
        {"slv", {null, -1}, "税率错误！ @ main 1 slv"},
        {"se", {null, amount("-0.01")}, "税额错误！ @ fees 1 sjje"},
        {"jshj", {null, 0, -1}, "价税合计错误！ @ fees 1 sjje"},
    };
    for (const auto &[column, wrong, refusal] : cases) {
        const rt::value right = main.cell(1, column);
        for (const rt::value &value : wrong) {
            main.set(1, column, value);
            EXPECT_EQ(told(rules.check_fields(invoice)), refusal) << column << " \"" << QString(value.text()).toStdString() << "\"";
        }
        main.set(1, column, right);
    }
    EXPECT_EQ(told(rules.check_fields(invoice)), "");
}

TEST_F(invoice_rule, texts_are_trimmed_and_measured_in_bytes)
{
    const struct
    {
        const char *column, *label;
        int limit;
    } cases[] = {{"spfmc", "受票方", 80},
                 {"shrmc", "收货人", 80},
                 {"fhrmc", "发货人", 80},
                 {"qyd", "起运地", 90},
                 {"jyd", "经由", 90},
                 {"ddd", "到达地", 90},
                 {"dz", "起运地、经由、到达地", 90},
                 {"qtxm1", "运输货物信息", 200},
                 {"czch", "车种车号", 30},
                 {"ccdw", "车船吨位", 8},
                 {"bz", "备注", 200},
                 {"skr", "收款人", 16},
                 {"fhr", "复核人", 16}};
    for (const auto &[column, label, limit] : cases) {
        const QString longest = QString("字").repeated(limit / 2);
        main.set(1, column, "  " + longest + " ");
        EXPECT_EQ(told(rules.check_fields(invoice)), "") << column;
        EXPECT_EQ(main.text(1, column), longest) << column;

        main.set(1, column, " " + longest + "x ");
        EXPECT_EQ(told(rules.check_fields(invoice)),
                  QString("%1内容最长不超过 %2 个字符与数字或 %3 个汉字！ @ main 1 %4").arg(label).arg(limit).arg(limit / 2).arg(column));
        EXPECT_EQ(main.text(1, column), longest + "x") << "stays trimmed";

        main.set(1, column, "𠮷¥");
        EXPECT_EQ(told(rules.check_fields(invoice)), QString("%1含有无法识别的字符：𠮷！ @ main 1 %2").arg(label, column));
        main.set(1, column, "短");
    }
    for (const char *column : {"qyd", "jyd", "ddd", "dz", "qtxm1", "czch", "ccdw", "bz", "skr", "fhr"}) {
        main.set_null(1, column);
        EXPECT_EQ(told(rules.check_fields(invoice)), "") << column;
        EXPECT_FALSE(main.text(1, column).is_null()) << column;
    }
}

TEST_F(invoice_rule, texts_that_came_through_no_field_lose_their_control_characters)
{
    const struct
    {
        rt::store &rows;
        const char *column, *given, *kept;
    } cases[] = {{main, "shrmc", "\n 隐身\r\n公司\t", "隐身 公司"},
                 {main, "fhrmc", "\u200B\u00A0公司　\uFEFF", "公司"},
                 {main, "shrsbh", "110108000000002\r\n", "110108000000002"},
                 {main, "dz", "北京\t上海\n", "北京 上海"},
                 {main, "bz", "一\t二\r\n三\x01", "一 二\r\n三"},
                 {main, "bz", "\uFEFF一 \u200B\r\n　二\u00A0\r\n\r\n三\u200B \r\n", "一 \r\n　二\r\n\r\n三 \r\n"},
                 {fee_items, "xmmc", "运费\r\n", "运费"}};
    for (const auto &[rows, column, given, kept] : cases) {
        rows.set(1, column, given);
        EXPECT_EQ(told(rules.check_fields(invoice)), "") << column;
        EXPECT_EQ(rows.text(1, column), kept);
    }
}

TEST_F(invoice_rule, taxpayer_numbers_have_15_to_20_letters_and_digits)
{
    for (const auto &[column, label] : {std::pair("spfsbh", "受票方"), {"shrsbh", "收货人"}, {"fhrsbh", "发货人"}}) {
        for (const char *wrong :
             {"", "11010800000000", "110108000000000000001", "11010800000000 1", "1101080000000-1", "11010800000000京"}) {
            main.set(1, column, wrong);
            EXPECT_EQ(told(rules.check_fields(invoice)), label + taxpayer_number + " @ main 1 " + column) << wrong;
        }
        main.set(1, column, "11010800\u200B0000001");
        EXPECT_EQ(told(rules.check_fields(invoice)), label + taxpayer_number + "其中有看不见的字符：U+200B！ @ main 1 " + column);
        for (const char *right : {"11010800000000a", "11010800000000000abc", " 110108000000001　", "\uFEFF110108000000001\u00A0"}) {
            main.set(1, column, right);
            EXPECT_EQ(told(rules.check_fields(invoice)), "");
            EXPECT_EQ(main.text(1, column), rt::trim_invisible(right).toUpper());
        }
    }
}

TEST_F(invoice_rule, a_clerk_with_a_long_name_enters_payee_and_checker_himself)
{
    gs_yhmc = "买买提·阿不都热依木";
    enter_rows({"运费"});
    EXPECT_EQ(told(rules.check_fields(invoice)), "");
    EXPECT_EQ(main.text(1, "kpr") + main.text(1, "skr") + main.text(1, "fhr"), gs_yhmc);
}

TEST_F(invoice_rule, a_carrier_of_its_own_needs_less)
{
    const QString long_name = QString("承").repeated(41);
    main.set(1, "cyrmc", long_name);
    main.set(1, "cyrsbh", " ab-1 ");
    EXPECT_EQ(told(rules.check_fields(invoice)), "");
    EXPECT_EQ(main.text(1, "cyrsbh"), "AB-1");

    const QString own_kind = std::exchange(gs_kplx, "2");
    EXPECT_EQ(told(rules.check_fields(invoice)), "承运人内容最长不超过 80 个字符与数字或 40 个汉字！ @ main 1 cyrmc");
    main.set(1, "cyrmc", long_name.chopped(1));
    EXPECT_EQ(told(rules.check_fields(invoice)), "承运人" + taxpayer_number + " @ main 1 cyrsbh");
    gs_kplx = own_kind;
}

TEST_F(invoice_rule, fee_rows_are_checked_in_order_and_take_the_invoices_number)
{
    enter_rows({" 运费 ", "装卸费", "保险费"});
    fee_items.set(3, "xh", 9);
    const struct
    {
        const char *column;
        rt::value wrong;
        QString refusal;
    } cases[] = {{"xmmc", "  ", "费用项目不能为空！"},
                 {"xmmc", "运费m³", "费用项目含有无法识别的字符：³！"},
                 {"xmmc", QString("费").repeated(10) + "x", "费用项目内容最长不超过 20 个字符与数字或 10 个汉字！"},
                 {"sjje", {}, "费用项目金额错误！"},
                 {"sjje", 0, "费用项目金额错误！"},
                 {"sjje", amount("1000000000"), "费用项目金额错误！"}};
    for (const auto &[column, wrong, refusal] : cases) {
        const rt::value right = fee_items.cell(3, column);
        fee_items.set(3, column, wrong);
        EXPECT_EQ(told(rules.check_fields(invoice)), refusal + " @ fees 3 " + column);
        fee_items.set(3, column, right);
    }
    EXPECT_EQ(fee_items.number(2, "xh"), 2);
    EXPECT_EQ(fee_items.number(3, "xh"), 9) << "untouched behind a refusal";

    fee_items.set(3, "sjje", amount("999999999.99"));
    EXPECT_EQ(told(rules.check_fields(invoice)), "");
    EXPECT_EQ(fee_items.text(1, "xmmc"), "运费");
    EXPECT_EQ(fee_items.number(3, "xh"), 3);
    EXPECT_EQ(fee_items.text(3, "jdhm"), main.text(1, "jdhm"));

    const QString seven = QString("费").repeated(7);
    enter_rows(QStringList(10, seven));
    EXPECT_EQ(told(rules.check_fields(invoice)), "");
    enter_rows(QStringList(11, seven));
    EXPECT_EQ(told(rules.check_fields(invoice)), "费用项目内容最长不超过 12 个字符与数字或 6 个汉字！ @ fees 1 xmmc");
}

// --- Totals

struct totals_case
{
    const char *rate;
    QStringList fees; ///< flag and amount
    const char *net_of_rows, *totals;
};

TEST_F(invoice_rule, totals_add_rows_that_were_rounded_one_by_one)
{
    // clang-format off
    const totals_case cases[] = {
        {"11", {"1 100", "1 50"}, "90.09 45.05", "135.14 14.86 150"},
        {"11", {"0 0.05", "0 0.05"}, "0.05 0.05", "0.1 0.02 0.12"},
        {"11", {"0 0.59"}, "0.59", "0.59 0.06 0.65"}, // 0.0649 is rounded once, not to 0.065 first
        {"11", {"1 0.56"}, "0.5", "0.5 0.06 0.56"},   // nor is 0.5045
        {"11", {"1 0.05"}, "0.05", "0.05 0 0.05"},    // the tax is what the net amount leaves
        {"11", {"1 -5"}, "4.5", "4.5 0.5 5"},
        {"11", {"1 999999999.99"}, "900900900.89", "900900900.89 99099099.1 999999999.99"},
        {"0", {"1 12.34"}, "12.34", "12.34 0 12.34"},
        {"1", {"0 0.5"}, "0.5", "0.5 0.01 0.51"}, // a half cent goes up
        {"3", {" 1.03", "1 1.03"}, "1 1", "2 0.06 2.06"},
        {"11", {}, "", "0 0 0"},
    };
    // clang-format on
    for (const auto &[rate, fees, net_of_rows, totals] : cases) {
        main.set(1, "slv", amount(rate));
        fee_items.reset();
        for (const QString &fee : fees) {
            const long row = fee_items.insert_row();
            fee_items.set(row, "sfhs", fee.section(' ', 0, 0));
            fee_items.set(row, "sjje", amount(fee.section(' ', 1)));
        }
        ASSERT_TRUE(rules.calculate_totals(invoice));
        QStringList nets, sums;
        for (long row = 1; row <= fee_items.row_count(); ++row) nets += fee_items.decimal(row, "bhsje").value_or({}).to_string();
        for (const char *column : {"hjje", "se", "jshj"}) sums += main.decimal(1, column).value_or({}).to_string();
        EXPECT_EQ(nets.join(' '), net_of_rows);
        EXPECT_EQ(sums.join(' '), totals);
        EXPECT_EQ(main.decimal(1, "xmje1"), main.decimal(1, "hjje"));
        EXPECT_EQ(told(rules.check_totals(invoice)), "");
    }
}

TEST_F(invoice_rule, a_tax_flag_goes_to_all_rows_only_when_it_is_changed)
{
    enter_rows({"一", "二", "三"});
    const auto flags = [&] {
        return QString(fee_items.text(1, "sfhs")) + QString(fee_items.text(2, "sfhs")) + QString(fee_items.text(3, "sfhs"));
    };
    fee_items.set(2, "sfhs", "0");
    fee_items.set_null(3, "sjje");
    rules.calculate_totals(invoice, 2);
    EXPECT_EQ(flags(), "000");
    EXPECT_EQ(main.decimal(1, "jshj"), amount("222"));
    EXPECT_EQ(fee_items.decimal(3, "sjje"), amount("0"));

    fee_items.set(1, "sfhs", "x");
    invoice_rules {.sign = -1}.calculate_totals(invoice);
    EXPECT_EQ(flags(), "100");
    EXPECT_EQ(main.decimal(1, "jshj"), amount("-211"));
    EXPECT_EQ(told(rules.check_totals(invoice)), "是否含税错误！ @ fees 1 sfhs");
}

TEST_F(invoice_rule, nothing_is_computed_without_a_rate)
{
    for (const rt::value &rate : {rt::value(), rt::value(-1)}) {
        main.set(1, "slv", rate);
        fee_items.set(1, "sjje", -7);
        EXPECT_FALSE(rules.calculate_totals(invoice));
        EXPECT_EQ(fee_items.decimal(1, "sjje"), amount("-7"));
        EXPECT_TRUE(rules.check_totals(invoice));
    }
}

TEST_F(invoice_rule, totals_that_differ_are_named)
{
    const struct
    {
        const char *column;
        QString refusal;
    } cases[] = {
        {"hjje", "发票的合计金额与其他项目金额不一致，请重新输入！"}, {"se", "发票的税额错误！"}, {"jshj", "发票的价税合计错误！"}};
    for (const auto &[column, refusal] : cases) {
        const rt::decimal right = main.decimal(1, column).value_or({});
        main.set(1, column, -right);
        EXPECT_EQ(told(rules.check_totals(invoice)), "") << "only the size counts";
        main.set(1, column, right + amount("0.01"));
        EXPECT_EQ(told(rules.check_totals(invoice)), refusal + " @ fees 1 sjje");
        main.set(1, column, right);
    }
    fee_items.set(1, "sfhs", "0");
    fee_items.set(1, "sjje", amount("100.004"));
    rules.calculate_totals(invoice);
    EXPECT_EQ(told(rules.check_totals(invoice)), cases[0].refusal + " @ fees 1 sjje") << "parts of a cent";
}

// --- What the disk allows

using disk_rule = issuing_client;

TEST_F(disk_rule, only_a_blank_number_can_be_issued)
{
    const QString named = "发票代码为：11  发票号码为：22 的发票";
    const std::pair<QStringList, QString> cases[] = {{{"00", "01", "12"}, named + "已经开具，不能对此张发票再次开具！"},
                                                     {{"02", "03", "04"}, named + "已经作废，不能开具此张发票！"},
                                                     {{"11"}, named + "不在本税控盘中，不能开具此张发票！"},
                                                     {{"", "05", "1"}, "发票的发票代码：11  发票号码：22 有问题，不能开具此张发票！"}};
    for (const auto &[states, refusal] : cases) {
        for (const QString &state : states) {
            switchboard::answer("GetInvoStatus", {0, state.toLatin1()});
            EXPECT_EQ(told(rules.check_number_and_deadline("11", "22")), refusal + " @ locked") << qPrintable(state);
        }
    }
    switchboard::answer("GetInvoStatus", {-1, {}, "040001"});
    const auto unanswered = rules.check_number_and_deadline("11", "22");
    EXPECT_TRUE(told(unanswered).startsWith("查询发票状态") && told(unanswered).endsWith("@ exit")) << qPrintable(told(unanswered));
    EXPECT_EQ(unanswered->title, "提示信息");
}

TEST_F(disk_rule, issuing_ends_on_the_day_of_the_deadline)
{
    const QString code = main.text(1, "jddm"), number = main.text(1, "jdhm");
    office.set(disk, {{"deadline", "20130521"}});
    EXPECT_EQ(told(rules.check_number_and_deadline(code, number)), "");
    office.set(disk, {{"deadline", "20130520"}});
    EXPECT_EQ(told(rules.check_number_and_deadline(code, number)), "当前日期已经超过开票终止日期，请到税务机关修改监控管理数据！ @ locked");
    switchboard::answer("GetClock", {0, "20121301235959"});
    EXPECT_EQ(told(rules.check_number_and_deadline(code, number)), "税控盘时钟异常：20121301235959 ！！ @ locked");
}

TEST_F(disk_rule, amounts_up_to_the_limits_pass)
{
    office.set(disk, {{"single_limit", "1000000"}, {"positive_limit", "1234567"}}); // in hundredths
    const auto limits_for = [&](const char *net) {
        main.set(1, "hjje", amount(net));
        return told(rules.check_limits(invoice));
    };
    EXPECT_EQ(limits_for("10000"), "");
    EXPECT_EQ(limits_for("-10000.01"), "当前开具的发票合计金额 10,000.01 大于单张发票开票金额限额 10,000.00 ！ @ fees 1 sjje");

    main.set(1, "hjje", amount("90.09"));
    ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    office.set(disk, {{"positive_limit", "1009009"}});
    EXPECT_EQ(limits_for("10000"), "");
    office.set(disk, {{"positive_limit", "1009008"}});
    EXPECT_EQ(limits_for("10000"), "当前开具的发票累计金额 10,090.09 大于正数发票累计金额限额 10,090.08 ！ @ fees 1 sjje");
}

// --- The sequence

TEST_F(disk_rule, the_whole_check_goes_from_counts_to_limits)
{
    EXPECT_EQ(told(rules.check(invoice)), "");
    EXPECT_EQ(main.decimal(1, "jshj"), amount("100"));

    fee_items.set(1, "sjje", -200);
    fee_items.set(1, "xmmc", "");
    main.set(1, "slv", amount("6.5"));
    EXPECT_EQ(told(rules.check(invoice)), "税率错误！ @ main 1 slv") << "no rate of the disk";
    main.set_null(1, "slv");
    EXPECT_EQ(told(rules.check(invoice)), "税率错误！ @ main 1 slv");
    main.set(1, "slv", amount("6.00"));
    EXPECT_EQ(told(rules.check(invoice)), "费用项目不能为空！ @ fees 1 xmmc");
    EXPECT_EQ(main.decimal(1, "jshj"), amount("200")) << "totals come before the fields";
    fee_items.set(1, "xmmc", "运费");
    EXPECT_EQ(told(rules.check(invoice)), "费用项目金额错误！ @ fees 1 sjje") << "a deduction is none";
    fee_items.set(1, "sjje", 200);
    main.set(1, "jdhm", "99999999");
    EXPECT_EQ(told(rules.check(invoice)),
              "发票代码为：" + QString(main.text(1, "jddm")) + "  发票号码为：99999999 的发票不在本税控盘中，不能开具此张发票！ @ locked");

    enter_next(QStringList(18, "费"));
    EXPECT_EQ(told(rules.check(invoice)), "");
    fee_items.insert_row();
    EXPECT_EQ(told(rules.check(invoice)), "项目清单列表最多为 18 条！ @  0 ");
    fee_items.reset();
    EXPECT_EQ(told(rules.check(invoice)), "项目清单列表最少为 1 条！ @  0 ");
    second_items.insert_row();
    EXPECT_EQ(told(rules.check(invoice)), "项目清单列表最多为 0 条！ @  0 ");
    main.reset();
    EXPECT_EQ(told(rules.check(invoice)), "数据内容有问题！ @  0 ");
}

} // namespace
