/*
 * Derives search forms, their SQL and their checks from one table of conditions, `all_fields`. A
 * `condition_form` picks rows of that table; `layout` draws them, `where` and `arguments` make the
 * query, `preset` fills the form and `read` turns what was typed into `query_conditions`. These
 * supply `values` for `find_rows`, `shown` for print headings, and `admits` for testing rows in
 * memory. `where`, `arguments` and `values` walk the same `fields_`; values carry no names, so
 * their order must match that of the arguments.
 */
#include "ftparts/query_conditions.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/mistakes.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

#include <algorithm>

// One condition a user can set. `is` decides how it is edited, checked, tidied and tested, so a
// new kind has to be considered in each function that asks for it.
struct condition_field
{
    /// The characters of a `kind_mask`, "101", tell whether invoices with `fpbz` "0", "1" and "2" are wanted.
    enum kind { first_day, last_day, digits, first_number, last_number, party, party_number, issuer, kind_mask };

    QString name;
    kind is;
    QString label;
    // Sets the edit's length and, for invoice numbers, the length asked for by default. It is 0
    // for days and the kind mask, which do not use it.
    int limit;           ///< in characters
    QStringList columns; ///< of `t09fpmx`; the condition holds when it does for one of them
    // Without the colon, which `sql_of` adds. `jqbh` and `skpbh` share one name, so a form may
    // hold only one of them.
    QString argument;
    // Same as `label` unless given. `spfmc` gives one: the form says "实际受票方", while headings and
    // messages say "受票方".
    QString label_in_form = label;

    bool is_day() const { return is == first_day || is == last_day; }
    bool is_number() const { return is == first_number || is == last_number; }
    // Whether the value is sent as a LIKE pattern. It is found by exclusion, so a new kind counts
    // as a pattern until it is ruled out here.
    bool is_pattern() const { return !is_day() && !is_number() && is != kind_mask; }
};

namespace {

using field = condition_field;

// Built once and never changed, because forms keep pointers to its elements. Its order is the
// order of a form's tests, arguments and values.
const std::vector<field> &all_fields()
{
    // clang-format off
    static const std::vector<field> fields {
        {"kprq_qs", field::first_day,    "开票起始日期",    0, {"kprq"},             "adt_kprq_qs"},
        {"kprq_zz", field::last_day,     "开票终止日期",    0, {"kprq"},             "adt_kprq_zz"},
        {"fpdm",    field::digits,       "发票代码",       10, {"jddm"},             "as_jddm"},
        {"fphm_qs", field::first_number, "发票起始号码",    8, {"jdhm"},             "as_jdhm_qs"},
        {"fphm_zz", field::last_number,  "发票终止号码",    8, {"jdhm"},             "as_jdhm_zz"},
        {"jqbh",    field::digits,       "机器编号",       12, {"jqbh"},             "as_jqbh"},
        {"skpbh",   field::digits,       "机器编号",       12, {"jqbh"},             "as_jqbh"},
        {"shrmc",   field::party,        "收货人",         80, {"shrmc"},            "as_shrmc"},
        {"shrsbh",  field::party_number, "收货人识别号",   20, {"shrsbh"},           "as_shrsbh"},
        {"fhrmc",   field::party,        "发货人",         80, {"fhrmc"},            "as_fhrmc"},
        {"fhrsbh",  field::party_number, "发货人识别号",   20, {"fhrsbh"},           "as_fhrsbh"},
        {"nsrmc",   field::party,        "收发货人",       80, {"shrmc", "fhrmc"},   "as_nsrmc"},
        {"nsrsbh",  field::party_number, "收发货人识别号", 20, {"shrsbh", "fhrsbh"}, "as_nsrsbh"},
        {"spfmc",   field::party,        "受票方",         80, {"spfmc"},            "as_spfmc", "实际受票方"},
        {"spfsbh",  field::party_number, "受票方识别号",   20, {"spfsbh"},           "as_spfsbh"},
        {"cyrmc",   field::party,        "承运人",         80, {"cyrmc"},            "as_cyrmc"},
        {"cyrsbh",  field::party_number, "承运人识别号",   20, {"cyrsbh"},           "as_cyrsbh"},
        {"kpr",     field::issuer,       "开票人",         20, {"kpr"},              "as_kpr"},
        {"fplx",    field::kind_mask,    "发票类型",        0, {"fpbz"},             "as_fpbz"},
    };
    // clang-format on
    return fields;
}

// The name must be in the table: the found element is dereferenced without a check.
const field &field_named(const QString &name) { return *std::ranges::find(all_fields(), name, &field::name); }

rt::edit_style edit_of(const field &one)
{
    if (one.is_day()) return rt::mask_edit("yyyy-mm-dd");
    // The mask has one "#" for each character allowed, so a limit of 8 gives "########".
    if (one.is_number() || one.is == field::digits) return rt::mask_edit(QString(one.limit, '#'));
    if (one.is == field::party_number) return rt::without_composing(rt::upper_case_edit(one.limit));
    if (one.is != field::kind_mask) return rt::text_edit(one.limit);
    // clang-format off
    return rt::code_edit({
        {"全部发票", "111"}, {"正数发票", "100"}, {"负数发票", "001"}, {"作废发票", "010"},
        {"正数或负数发票", "101"}, {"正数或作废发票", "110"}, {"负数或作废发票", "011"},
    });
    // clang-format on
}

/// SQLite uses no index on a column with a unary plus. The invoice numbers mostly admit all, so the dates are the better way in.
QString sql_of(const field &one)
{
    // Kinds other than the two for parties look at the first column only, so a condition over
    // several columns has to be one of those.
    const QString given = ":" + one.argument, column = one.columns.first();
    switch (one.is) {
    case field::first_day: return column + " >= " + given;
    case field::last_day: return column + " <= " + given;
    case field::first_number: return "+" + column + " >= " + given;
    case field::last_number: return "+" + column + " <= " + given;
    case field::digits:
    case field::issuer: return column + " LIKE " + given;
    case field::party:
    // For `nsrmc` this gives "(:as_nsrmc = '%' OR shrmc LIKE :as_nsrmc OR fhrmc LIKE :as_nsrmc)".
    // An empty condition arrives as "%", and the first test then admits rows whose column is null,
    // for which LIKE would not be true.
    case field::party_number: return "(" + given + " = '%' OR " + one.columns.join(" LIKE " + given + " OR ") + " LIKE " + given + ")";
    case field::kind_mask: return "kind_mask(" + given + ", " + column + ")";
    }
    return {};
}

// The counterpart of `sql_of` for one cell in memory. Days are not handled: they have no entry in
// `texts`, so `admits` does not ask for them.
bool holds(const field &one, const QString &condition, const QString &cell)
{
    // Compares as text, which agrees with the order of the numbers only when both have the same
    // length: "00000009" is before "00000010", but "9" is not.
    if (one.is == field::first_number) return cell >= condition;
    if (one.is == field::last_number) return cell <= condition;
    if (one.is != field::kind_mask) return cell.contains(condition);
    // The cell is checked before it serves as an index, since `toInt` makes 0 of an empty text and
    // would take it for "0". With the mask "101" a cell "2" finds "1" and holds, a cell "1" finds
    // "0" and does not.
    return (cell == "0" || cell == "1" || cell == "2") && condition.mid(cell.toInt(), 1) == "1";
}

// Gives an empty condition a form that lets everything through: an open end of the number range
// gets the lowest or highest number of 8 digits, and a mask that is not 3 characters long becomes
// "111". Expects text that `fault_of` has passed.
QString tidied(const field &one, const QString &typed)
{
    if (one.is == field::first_number) return typed.isEmpty() ? "00000001" : typed;
    if (one.is == field::last_number) return typed.isEmpty() ? "99999999" : typed;
    if (one.is == field::kind_mask) return typed.size() == 3 ? typed : "111";
    const QString text = rt::trim_invisible(typed);
    return one.is == field::party_number ? text.toUpper() : text;
}

/// "" when nothing is wrong with it.
QString fault_of(const field &one, const QString &typed, std::optional<int> number_length)
{
    if (one.is == field::digits && !nvo_common::of_isfphm(rt::trim_invisible(typed))) return one.label + "只能是数字！";
    // An empty number is no fault, as `tidied` fills it in.
    if (!one.is_number() || typed.isEmpty()) return {};
    // The length must fit exactly, since numbers are compared as text: with 8 digits asked for,
    // "123" is refused and "00000123" passes. `number_length` goes before the field's own limit.
    if (nvo_common::of_isfphm(typed) && typed.size() == number_length.value_or(one.limit)) return {};
    return one.label + (number_length ? QString("长度为 %1 位数字！").arg(*number_length) : "长度为８位数字！");
}

QString fault_of(const QDate &day, const QString &name, bool bounded)
{
    // Unbounded, a valid day passes without further question; an invalid one still goes to
    // `day_fault`.
    return bounded || !day.isValid() ? nvo_common::day_fault(day, name, 2006) : QString();
}

// `of_last_day` tells the caller which of the two fields should get the focus.
struct period_fault
{
    QString message;
    bool of_last_day = false;
};

std::optional<period_fault> fault_of(const query_period &period, bool bounded)
{
    if (const QString fault = fault_of(period.first, "起始日期", bounded); !fault.isEmpty()) return period_fault {fault};
    if (const QString fault = fault_of(period.last, "终止日期", bounded); !fault.isEmpty()) return period_fault {fault, true};
    // One single day is a valid period. When the order is wrong, the focus goes to the first day.
    if (period.first > period.last) return period_fault {"起始日期不能晚于终止日期！"};
    return {};
}

// Puts the conditions back as they will be searched, so that an empty first number, for example,
// then shows as "00000001".
void write(const query_conditions &conditions, rt::store &form, long row)
{
    form.set(row, "kprq_qs", conditions.period.start());
    form.set(row, "kprq_zz", conditions.period.end());
    for (const auto &[name, text] : conditions.texts.asKeyValueRange()) form.set(row, name, text);
}

} // namespace

// --- Periods

QDateTime query_period::end() const { return rt::end_of_day(last); }

void query_period::show_in(rt::control &first_field, rt::control &last_field) const
{
    first_field.set_text(first.toString(Qt::ISODate));
    last_field.set_text(last.toString(Qt::ISODate));
}

// Ends today, not on the last day of the month.
query_period query_period::this_month()
{
    const QDate today = rt::today();
    return {QDate(today.year(), today.month(), 1), today};
}

std::optional<query_period> query_period::read(rt::control &first, rt::control &last, bool bounded)
{
    // Text that is no date becomes an invalid day, which `fault_of` sees even when the period is
    // unbounded.
    const query_period typed {rt::to_date(first.text()).value_or({}), rt::to_date(last.text()).value_or({})};
    const std::optional<period_fault> fault = fault_of(typed, bounded);
    if (!fault) return typed;
    rt::message_box("错误信息", fault->message);
    (fault->of_last_day ? last : first).set_focus();
    return {};
}

// --- Forms

condition_form::condition_form(const QStringList &left, const QStringList &right, const geometry &places)
    : halves_ {left, right}, places_(places)
{
    // Walks the table and not the two halves, so `fields_` has the table's order; the order on the
    // screen stays in `halves_`.
    for (const field &one : all_fields())
        if (left.contains(one.name) || right.contains(one.name)) fields_.push_back(&one);
}

const condition_form &condition_form::composite()
{
    // Made at the first call and kept until the program ends, so conditions that point to the form
    // stay usable.
    static const condition_form form({"kprq_qs", "kprq_zz", "fpdm", "fphm_qs", "fphm_zz", "jqbh", "kpr", "fplx"},
                                     {"shrmc", "shrsbh", "fhrmc", "fhrsbh", "spfmc", "spfsbh", "cyrmc", "cyrsbh"},
                                     {32, 80, 672, {123, 1358}, {411, 521}, 699, ":"});
    return form;
}

const condition_form &condition_form::taxpayer()
{
    static const condition_form form({"kprq_qs", "kprq_zz", "fpdm", "fphm_qs", "fphm_zz", "jqbh", "kpr"},
                                     {"nsrmc", "nsrsbh", "spfmc", "spfsbh", "cyrmc", "cyrsbh", "fplx"},
                                     {48, 88, 656, {123, 1358}, {411, 521}, 699, ":"});
    return form;
}

const condition_form &condition_form::numbers()
{
    // Takes `skpbh` where the other forms have `jqbh`. Both search the same column, but `preset`
    // fills in a number only for `skpbh`.
    static const condition_form form({"kprq_qs", "kprq_zz", "skpbh"}, {"fpdm", "fphm_qs", "fphm_zz"},
                                     {64, 116, 376, {123, 1358}, {411, 411}, 699, "："});
    return form;
}

rt::definition condition_form::layout() const
{
    rt::definition form {.background = rt::colour::button_face, .detail = {places_.height}};
    // Text columns get three times the limit but at least 40: a limit of 80 gives 240, one of 8
    // gives 40.
    for (const field *one : fields_)
        form.columns.push_back(one->is_day() ? rt::datetime_column(one->name) : rt::text_column(one->name, std::max(40, 3 * one->limit)));

    // Runs on from the left half into the right one, so the Tab key goes down the left side first.
    int tab = 0;
    for (const int half : {0, 1}) {
        rt::place label {places_.label_x[half], places_.top, places_.label_width[half], 56};
        for (const QString &name : halves_[half]) {
            const field &one = field_named(name);
            const rt::cell_look entry {
                .tab = tab += 10, .background = rt::colour::window_background, .border = rt::border::lowered, .edit = edit_of(one)};
            form.detail.objects.push_back(
                rt::text_object(name + "_t", one.label_in_form + places_.colon, label, {.align = rt::alignment::right}));
            form.detail.objects.push_back(rt::field(name, {label.x + label.width + 28, label.y, places_.field_width, 56}, entry));
            // Tests the lower edge of the current line. With a top of 32 and a step of 80, the
            // eighth line starts at 592 and ends at 648, which a height of 672 holds.
            if (label.y + label.height > places_.height) rt::note_mistake(name + " lies below its form's edge");
            label.y += places_.step;
        }
    }
    return form;
}

// Leaves the texts empty. Each line bears its field's name, the same that `shown` gives, and by it
// the text finds its place when printing.
list_heading condition_form::heading(const QString &title) const
{
    list_heading heading {.title = title};
    for (const int half : {0, 1})
        for (const QString &name : halves_[half])
            (half == 0 ? heading.left : heading.right).lines.push_back({name, field_named(name).label + "：", {}});
    // Counted from the left half, which therefore must not be the shorter one. Eight lines give
    // 132 + 52 * 8 + 20 = 568, three give 308.
    heading.rule = heading.top + heading.step * int(halves_[0].size()) + 20;
    return heading;
}

// The tests do not depend on what was typed: every field takes part, and empty ones are made
// harmless by their values. One prepared list thus serves all searches of a form.
QString condition_form::where() const
{
    QStringList tests;
    for (const field *one : fields_) tests << sql_of(*one);
    return tests.join(" AND ");
}

std::vector<rt::argument> condition_form::arguments() const
{
    std::vector<rt::argument> all;
    for (const field *one : fields_) all.push_back({one->argument, one->is_day() ? rt::argument_type::datetime : rt::argument_type::text});
    return all;
}

void condition_form::preset(rt::grid &dw_query) const
{
    // Fields that are not named here start empty, apart from the days, which get the current
    // month.
    const QMap<QString, QString> presets {{"skpbh", gs_skpbh}, {"kpr", gs_yhmc}, {"fplx", "111"}};
    const query_period month = query_period::this_month();
    dw_query.reset();
    const long row = dw_query.insert_row();
    for (const field *one : fields_)
        dw_query.set(row, one->name,
                     one->is_day() ? rt::value(one->is == field::first_day ? month.first : month.last) : presets.value(one->name, ""));
    dw_query.set_focus();
}

// Gives nothing when the form has no row or a condition is at fault. Checks the period first, then
// the texts in the table's order, and stops at the first fault.
std::optional<query_conditions> condition_form::read(rt::grid &dw_query, std::optional<int> number_length) const
{
    const long row = dw_query.current_row();
    if (row < 1) return {};
    // Only a date can fail to fit; to go on would search the period that stood there before.
    const QString unfit = dw_query.accept_text() ? QString() : dw_query.current_column();

    // Tells the fault and puts the cursor into the column to blame; returning its result ends
    // `read`.
    const auto refuse = [&](const QString &message, const QString &column) {
        rt::message_box("错误信息", message);
        dw_query.set_focus_at(row, column);
        return std::nullopt;
    };
    // A column whose entry was not accepted counts as an invalid day, so the check of the period
    // refuses it instead of using the stored value.
    const auto day = [&](const QString &column) { return column == unfit ? QDate() : dw_query.datetime(row, column).value_or({}).date(); };

    query_conditions conditions {this, {day("kprq_qs"), day("kprq_zz")}};
    if (const auto fault = fault_of(conditions.period, false)) return refuse(fault->message, fault->of_last_day ? "kprq_zz" : "kprq_qs");
    for (const field *one : fields_) {
        if (one->is_day()) continue;
        const QString typed = dw_query.text(row, one->name);
        // Looks at the text as typed; tidying comes after, so a faulty number is not replaced
        // unnoticed.
        if (const QString fault = fault_of(*one, typed, number_length); !fault.isEmpty()) return refuse(fault, one->name);
        conditions.texts[one->name] = tidied(*one, typed);
    }
    // Reached only when all fields have passed, so a refused form keeps what the user typed.
    write(conditions, dw_query, row);
    return conditions;
}

// --- Conditions

std::vector<rt::value> query_conditions::values() const
{
    // Follows `arguments()` field by field. The last day goes in as its end, so that day's
    // invoices are found too; pattern kinds are wrapped by `like_pattern`, numbers and the mask go
    // as they are.
    std::vector<rt::value> all;
    for (const field *one : form->fields_) {
        if (one->is_day())
            all.emplace_back(one->is == field::first_day ? period.start() : period.end());
        else
            all.emplace_back(one->is_pattern() ? like_pattern(texts[one->name]) : texts[one->name]);
    }
    return all;
}

shown_conditions query_conditions::shown() const
{
    // Conditions that no form has read have nothing to show.
    if (!form) return {};
    shown_conditions all;
    for (const field *one : form->fields_) {
        const QString text = one->is == field::kind_mask ? kind_names(texts[one->name]) : texts[one->name];
        // An empty condition shows as "##". The label is the general one, not the form's own.
        all.push_back({one->name, one->label + "：",
                       one->is_day() ? framed(one->is == field::first_day ? period.first : period.last) : framed(text)});
    }
    return all;
}

// Tests the texts only. The days have no entry there, count as empty and are therefore met, so the
// caller must have limited the rows to the period itself. With several columns one match is
// enough: `nsrmc` holds for the sender or the recipient.
bool query_conditions::admits(const rt::store &invoices, long row) const
{
    return std::ranges::all_of(form->fields_, [&](const field *one) {
        const QString condition = texts[one->name];
        const auto holds_for = [&](const QString &column) { return holds(*one, condition, invoices.text(row, column)); };
        return condition.isEmpty() || std::ranges::any_of(one->columns, holds_for);
    });
}

// Finds the text anywhere in the column: "12" becomes "%12%". The bare "%" for an empty text is
// what the party tests in `sql_of` compare with.
QString like_pattern(const QString &text) { return text.isEmpty() ? "%" : "%" + text + "%"; }

QString framed(const QString &text) { return "#" + text + "#"; }

QString framed(const QDate &day) { return framed(day.toString(Qt::ISODate)); }

QString kind_names(const QString &mask)
{
    QStringList names;
    // The voided kind is named last although it is second in the mask: "110" gives "正数发票＋作废发票",
    // and "111" names all three.
    for (const auto &[place, name] : {std::pair {0, "正数发票"}, {2, "负数发票"}, {1, "作废发票"}})
        if (mask.mid(place, 1) == "1") names << name;
    return names.join("＋");
}

// True only when there are rows to show. A negative count means that the query failed, 0 that
// nothing matched; the user is told either way, so callers need no message of their own.
bool find_rows(rt::store &list, const std::vector<rt::value> &arguments)
{
    const long found = while_waiting([&] { return list.retrieve_with(arguments); });
    if (found < 1) rt::message_box("提示信息", found < 0 ? "查询数据失败！" : "没有找到符合条件的数据！");
    return found > 0;
}
