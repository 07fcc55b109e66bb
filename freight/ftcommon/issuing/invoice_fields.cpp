/*
 * Checks invoice fields against tables of rules before an invoice is issued, a fee item added or a
 * void record used. A rule joins a column, a test and the place where the operator can mend the
 * fault. check_row runs a table from top to bottom and turns the first broken rule into a refusal.
 * Tests may write a cleaned value back into the store, so a check also changes the data it passes.
 */
#include "ftcommon/issuing/invoice_rules.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"
#include "runtime/core/text.h"

#include <QRegularExpression>

#include <functional>
#include <limits>

namespace {

// One cell of a store. The grid is a reference, so set writes to the caller's store although it is
// const.
struct field
{
    rt::store &grid;
    long row;
    const char *column;

    QString text() const { return grid.text(row, column); }
    QString line() const { return rt::trim_invisible(rt::one_line(text())); }
    void set(const QString &text) const { grid.set(row, column, text); }
};

/// Tells what is wrong with a field, or nothing; may write its normal form back.
using test = std::function<QString(const field &)>;

// The makers of tests capture by value, so a test outlives the arguments it was made from.
test present(const QString &message)
{
    return [=](const field &at) { return at.grid.datetime(at.row, at.column).is_null() ? message : QString(); };
}

test digits(const QString &message)
{
    return [=](const field &at) { return at.text().isEmpty() || !nvo_common::of_isfphm(at.text()) ? message : QString(); };
}

test equal(const QString &expected, const QString &message)
{
    // Blanks around the value are forgiven but stay in the store.
    return [=](const field &at) { return rt::trim(at.text()) != expected ? message : QString(); };
}

constexpr int any_length = std::numeric_limits<int>::max();

test name(const QString &label, int limit = any_length)
{
    return [=](const field &at) {
        const QString text = at.line();
        if (rt::is_blank(text)) return label + "不能为空！";
        // Written back before the length is judged, so a name that is too long is cleaned as well.
        // A blank one stays untouched.
        at.set(text);
        return nvo_common::unfit(label, text, limit);
    };
}

test optional_text(const QString &label, int limit = any_length)
{
    return [=](const field &at) {
        at.set(at.line());
        return nvo_common::unfit(label, at.text(), limit);
    };
}

/// Its line breaks stay.
test optional_lines(const QString &label, int limit)
{
    return [=](const field &at) {
        // A double negative: not a non-control character, nor CR, nor LF. That leaves the other
        // control characters, so a tab becomes a blank while line breaks pass.
        static const QRegularExpression other_controls(R"([^\P{Cc}\r\n])");
        at.set(rt::trim(rt::trim_invisible_lines(at.text().replace(other_controls, " "))));
        return nvo_common::unfit(label, at.text(), limit);
    };
}

/// The operator's own name stays as it is.
test issuer()
{
    return
        [](const field &at) { return rt::is_blank(at.line()) ? "开票人不能为空！" : nvo_common::unfit("开票人", at.text(), any_length); };
}

/// A number from the disk's registration only has to be there.
test registered_number(const QString &label, QString (*normal)(const QString &))
{
    return [=](const field &at) {
        if (at.text().isEmpty()) return label + "纳税人识别号不能为空！";
        // The normal form is the caller's choice: the issuing unit's number is only put in
        // capitals, an own carrier's is trimmed too.
        at.set(normal(at.text().toUpper()));
        return nvo_common::unfit(label + "纳税人识别号", at.text(), any_length);
    };
}

test taxpayer_number(const QString &label)
{
    return [=](const field &at) {
        const QString number = at.line();
        // The number is judged as typed, without line breaks and outer blanks; capitals are
        // written back only once it has passed.
        if (const QString fault = nvo_common::taxpayer_number_fault(number); !fault.isEmpty()) return label + fault;
        at.set(number.toUpper());
        return QString();
    };
}

test tax_office_code()
{
    return [](const field &at) {
        const QString code = at.text();
        // Eleven characters still pass, twelve don't. An empty code is refused too.
        return code.isEmpty() || code.size() > 11 || !nvo_common::of_isswjgdm(code) ? "主管税务机关代码只能是１１位以内数字！" : "";
    };
}

/// Only a negative invoice names another.
test of_original(const QString &label, int length, int sign)
{
    return [=](const field &at) {
        // With a positive sign the field isn't looked at. Otherwise it must have exactly the given
        // length, neither more nor less.
        const bool passes = sign > 0 || (at.text().size() == length && nvo_common::of_isfphm(at.text()));
        return passes ? QString() : label + QString("长度为 %1 位数字！").arg(length);
    };
}

bool not_negative(const rt::decimal &size) { return size >= 0; }
bool positive(const rt::decimal &size) { return size > 0; }

test amount(const QString &message, bool (*passes)(const rt::decimal &), int sign = 1)
{
    return [=](const field &at) {
        const rt::nullable<rt::decimal> held = at.grid.decimal(at.row, at.column);
        // The sign turns a negative invoice's amounts round, so one test serves both kinds: -100 *
        // -1 = 100 passes positive, while +100 on a negative invoice becomes -100 and is refused.
        // Null is always refused.
        return !held.is_null() && passes(held.value_or({}) * sign) ? QString() : message;
    };
}

/// Where the operator is led when a field breaks its rule.
enum class mend { nowhere, here, first_fee };

// The column is only a pointer, so it has to be a string literal or something that lives as long
// as the rule.
struct rule
{
    const char *column;
    mend where;
    test fault;
};

// The order decides which fault the operator hears of first. Fields that can't be mended in the
// form come at the top, except that the totals and texts further down lead to a cell. Built anew
// for each check, because sign, limits and carrier kind can differ.
std::vector<rule> header_rules(const invoice_rules &by)
{
    using enum mend;
    // With an own carrier, name and number follow the looser rules: no length limit of their own,
    // and the number only has to be there.
    const bool own_carrier = gs_kplx == "1";
    const QString flag = by.sign > 0 ? invoice_flag::positive : invoice_flag::negative;
    // clang-format off
    return {
        {"kprq",      nowhere,   present("无法正确获取日期！")},
        {"kpsj",      nowhere,   present("无法正确获取时间！")},
        {"jddm",      nowhere,   digits("机打代码为数字！")},
        {"jdhm",      nowhere,   digits("机打号码为数字！")},
        {"jqbh",      nowhere,   digits("机器编号为数字！")},
        {"dkdw_mc",   nowhere,   name(by.words.issuing_unit)},
        {"dkdw_dm",   nowhere,   registered_number("代开单位", [](const QString &number) { return number; })},
        {"zgswjg_mc", nowhere,   name("主管税务机关名称")},
        {"zgswjg_dm", nowhere,   tax_office_code()},
        {"kpr",       nowhere,   issuer()},
        {"fpbz",      nowhere,   equal(flag, "发票标志错误！")},
        {"xzbz",      nowhere,   equal("0", "选择标志错误！")},
        {"tpdm",      here,      of_original("原始发票代码", gi_len_tpdm, by.sign)},
        {"tphm",      here,      of_original("原始发票号码", gi_len_tphm, by.sign)},
        {"cyrmc",     here,      name("承运人", own_carrier ? any_length : gi_len_cyrmc)},
        {"cyrsbh",    here,      own_carrier ? registered_number("承运人", rt::trim) : taxpayer_number("承运人")},
        {"spfmc",     here,      name("受票方", gi_len_spfmc)},
        {"spfsbh",    here,      taxpayer_number("受票方")},
        {"shrmc",     here,      name("收货人", gi_len_shrmc)},
        {"shrsbh",    here,      taxpayer_number("收货人")},
        {"fhrmc",     here,      name("发货人", gi_len_fhrmc)},
        {"fhrsbh",    here,      taxpayer_number("发货人")},
        {"qyd",       here,      optional_text("起运地", gi_len_dzmc)},
        {"jyd",       here,      optional_text("经由", gi_len_dzmc)},
        {"ddd",       here,      optional_text("到达地", gi_len_dzmc)},
        {"dz",        here,      optional_text("起运地、经由、到达地", gi_len_dzmc)},
        {"qtxm1",     here,      optional_lines("运输货物信息", gi_len_qtxm2)},
        {"xmje1",     first_fee, amount("合计金额错误！", not_negative, by.sign)},
        {"xmje2",     first_fee, amount("合计金额错误！", not_negative, by.sign)},
        {"hjje",      first_fee, amount("合计金额错误！", positive, by.sign)},
        {"slv",       here,      amount("税率错误！", not_negative)},
        {"se",        first_fee, amount("税额错误！", not_negative, by.sign)},
        {"jshj",      first_fee, amount(by.words.wrong_gross, positive, by.sign)},
        {"czch",      here,      optional_text("车种车号", gi_len_czch)},
        {"ccdw",      here,      optional_text("车船吨位", gi_len_ccdw)},
        {"bz",        here,      optional_lines("备注", gi_len_bz)},
        {"skr",       here,      optional_text("收款人", gi_len_tpr)},
        {"fhr",       here,      optional_text("复核人", gi_len_tpr)},
        {"qtxm2",     here,      optional_text("其他项目２")},
        {"wspzhm",    here,      optional_text("完税凭证号码")},
        {"tzdh",      here,      optional_text("通知单号")},
    };
    // clang-format on
}

rule fee_amount()
{
    // The upper bound itself is allowed. No sign is passed on, so an item has to be above 0 on a
    // negative invoice as well. The bound is parsed from text to stay exact.
    const auto fits = [](const rt::decimal &size) { return size > 0 && size <= rt::decimal::parse("999999999.99"); };
    return {"sjje", mend::here, amount("费用项目金额错误！", fits)};
}

std::vector<rule> fee_rules(long fee_rows)
{
    // The limit for names depends on how many items there are: up to 10 rows take gi_len_qtxm11,
    // from 11 on gi_len_qtxm12. One more row can therefore change the verdict on names that were
    // already there.
    return {{"xmmc", mend::here, name("费用项目", fee_rows > 10 ? gi_len_qtxm12 : gi_len_qtxm11)}, fee_amount()};
}

/// While more fee items are still to come.
std::vector<rule> unfinished_fee_rules()
{
    // No length is checked, since the limit hangs on the final number of rows; fee_rules does that
    // at the end.
    const test name = [](const field &at) {
        const QString text = at.line();
        if (rt::is_blank(text)) return "费用项目不能为空！！";
        at.set(text);
        return "";
    };
    return {{"xmmc", mend::here, name}, fee_amount()};
}

// Every rule here leads nowhere, so a fault locks instead of pointing at a cell. The total must be
// present and exactly zero.
std::vector<rule> void_record_rules()
{
    using enum mend;
    const test carrier_number = [](const field &at) {
        at.set(at.text().toUpper());
        return at.text().isEmpty() ? "承运人收识别号不能为空！" : "";
    };
    // Wraps a test so that it counts only for an own carrier. Otherwise the field passes and isn't
    // written to either. gs_kplx is read when the test runs, not when the table is built.
    const auto of_own_carrier = [](const test &applied) -> test {
        return [=](const field &at) { return gs_kplx == "1" ? applied(at) : QString(); };
    };
    // clang-format off
    return {
        {"jddm",      nowhere, digits("机打代码为数字！")},
        {"jdhm",      nowhere, digits("机打号码为数字！")},
        {"jqbh",      nowhere, digits("机器编号为数字！")},
        {"kprq",      nowhere, present("无法正确获取日期！")},
        {"kpsj",      nowhere, present("无法正确获取时间！")},
        {"cyrmc",     nowhere, of_own_carrier(name("承运人"))},
        {"cyrsbh",    nowhere, of_own_carrier(carrier_number)},
        {"zgswjg_mc", nowhere, name("主管税务机关名称")},
        {"zgswjg_dm", nowhere, tax_office_code()},
        {"hjje",      nowhere, amount("合计金额错误！", [](const rt::decimal &size) { return size.is_zero(); })},
        {"kpr",       nowhere, name("开票人")},
        {"fpbz",      nowhere, equal(invoice_flag::voided, "发票标志错误！")},
        {"zfrq",      nowhere, present("无法正确获取日期！")},
        {"zfsj",      nowhere, present("无法正确获取时间！")},
        {"zfr",       nowhere, name("作废人")},
    };
    // clang-format on
}

/// It is refused itself, not the total that it spoils.
bool has_deduction(const rt::store &fee_items)
{
    // find gives a row number counted from 1, so a result above 0 is a hit.
    return fee_items.find(1, fee_items.row_count(), [](const rt::row &one) { return one.decimal("sjje") < 0; }) > 0;
}

invoice_rules::outcome check_row(const std::vector<rule> &rules, rt::store &grid, long row, rt::store &fee_items)
{
    for (const auto &[column, where, fault] : rules) {
        const QString message = fault({grid, row, column});
        // A total spoiled by a negative item is passed over here, and the item's own rule refuses
        // it later. Items of 100 and -150 make hjje -50: the header lets that go, then fee_amount
        // stops at row 2. This holds only if the fee rows are checked after the header, as
        // check_fields does.
        if (message.isEmpty() || (where == mend::first_fee && has_deduction(fee_items))) continue;
        if (where == mend::nowhere) return invoice_refusal::locked(message, "错误信息");
        // A wrong total can't be mended in its own field, so the operator is led to the amount of
        // the first fee item.
        if (where == mend::first_fee) return invoice_refusal {message, &fee_items, 1, "sjje"};
        return invoice_refusal {message, &grid, row, column};
    }
    return {};
}

} // namespace

invoice_rules::outcome invoice_rules::check_fields(const invoice_stores &invoice) const
{
    auto &[main, fees, unused] = invoice;
    const long row = main.current_row();
    if (const outcome refused = check_row(header_rules(*this), main, row, fees)) return refused;

    // Made once for all rows, from the final row count.
    const std::vector<rule> rules = fee_rules(fees.row_count());
    for (long fee = 1; fee <= fees.row_count(); ++fee) {
        if (const outcome refused = check_row(rules, fees, fee, fees)) return refused;
        // Each item that passes gets its invoice's code and number and its place in the list.
        // of_xml_fpmx_write finds the items by these two keys. If a later row is refused, the
        // earlier ones keep what was set; the next run writes it again.
        fees.set(fee, "jddm", main.text(row, "jddm"));
        fees.set(fee, "jdhm", main.text(row, "jdhm"));
        fees.set(fee, "xh", fee);
    }
    return {};
}

invoice_rules::outcome invoice_rules::check_before_adding(rt::store &fee_items) const
{
    const std::vector<rule> rules = unfinished_fee_rules();
    for (long fee = 1; fee <= fee_items.row_count(); ++fee)
        if (const outcome refused = check_row(rules, fee_items, fee, fee_items)) return refused;
    // The rows already there are checked first, so an unfinished item is reported before a full
    // list. At a limit of 20, 19 rows let another in and 20 don't.
    if (fee_items.row_count() < gi_num_qtxm1) return {};
    return invoice_refusal::notice(QString("项目清单列表最多为 %1 条，不能再继续增加！").arg(gi_num_qtxm1));
}

// The record also stands in for the fee items, which check_row consults only for first_fee rules;
// this table has none.
invoice_rules::outcome check_void_fields(rt::store &record) { return check_row(void_record_rules(), record, record.current_row(), record); }
