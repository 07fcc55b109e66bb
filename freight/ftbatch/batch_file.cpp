#include "ftbatch/batch_file.h"

#include "ftbatch/tagged_text.h"
#include "ftcommon/issuing/invoice_in_hand.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"

#include <QStringDecoder>

using namespace tagged_text;

namespace {

struct text_field
{
    QStringView name;
    const char *column;
};

// clang-format off
constexpr text_field text_fields[] = {
    {u"shrmc", "shrmc"}, {u"shrsbh", "shrsbh"},
    {u"fhrmc", "fhrmc"}, {u"fhrsbh", "fhrsbh"},
    {u"spfmc", "spfmc"}, {u"spfsbh", "spfsbh"},
    {u"cyrmc", "cyrmc"}, {u"cyrsbh", "cyrsbh"},
    {u"dzmc",  "dz"},    {u"yshwxx", "qtxm1"},
    {u"czch",  "czch"},  {u"ccdw",   "ccdw"},
    {u"skr",   "skr"},   {u"fhr",    "fhr"},
    {u"bz",    "bz"},
};
// clang-format on

struct fee_record
{
    QString name;
    rt::decimal amount;
    bool includes_tax;
};

struct invoice_record
{
    QStringList texts {}; ///< as `text_fields`
    rt::nullable<rt::decimal> rate;
    std::vector<fee_record> fees {};
};

// --- The file

/// GBK is a part of it, but for a "€" in one byte. What GBK has no character for comes from there as a private one.
QString from_gb18030(const QByteArray &content)
{
    const QString text = rt::from_gbk(content);
    const auto is_unknown = [](QChar one) { return one == QChar::ReplacementCharacter || one.category() == QChar::Other_PrivateUse; };
    return std::ranges::none_of(text, is_unknown) ? text : QStringDecoder("GB18030", QStringConverter::Flag::Stateless)(content);
}

/// Text in GBK hardly ever makes a character that UTF-8 writes in three bytes, and one of two bytes seldom in a Latin word.
bool speaks_for_utf8(QStringView text, qsizetype at)
{
    const auto is_latin = [&](qsizetype beside) {
        const char16_t one = beside >= 0 && beside < text.size() ? text[beside].unicode() | 0x20 : 0;
        return one >= u'a' && one <= u'z';
    };
    const char16_t sign = text[at].unicode();
    return sign >= 0x800 ? sign != QChar::ReplacementCharacter : sign >= 0x80 && (is_latin(at - 1) || is_latin(at + 1));
}

/// A file in GBK whose only Chinese is a name may read as whole UTF-8: "梅颖" becomes "÷ӱ". In a real one some sign stands alone, or
/// would be no common Chinese character.
bool may_be_name_in_gbk(QStringView text)
{
    const auto is_foreign = [&](qsizetype at) { return at >= 0 && at < text.size() && text[at].unicode() >= 0x80; };
    for (qsizetype at = 0; at < text.size(); ++at) {
        const bool is_common = (text[at].unicode() & 0x3F) > 0x20; // its second byte is 0xA1 or more
        if (is_foreign(at) && !(is_common && (is_foreign(at - 1) || is_foreign(at + 1)))) return false;
    }
    return true;
}

/// Some broken characters make no GBK of a file that has more whole ones.
bool is_mostly_whole(const QString &utf8)
{
    const qsizetype broken = utf8.count(QChar::ReplacementCharacter);
    qsizetype whole = 0;
    for (qsizetype at = 0; at < utf8.size(); ++at) whole += speaks_for_utf8(utf8, at);
    return whole > broken || (broken == 0 && !may_be_name_in_gbk(utf8));
}

/// What the file itself declares is often wrong, so only a byte-order mark counts.
QString decoded(const QByteArray &content)
{
    const auto marked = QStringConverter::encodingForData(content);
    QString text = QStringDecoder(marked.value_or(QStringConverter::Utf8), QStringConverter::Flag::Stateless)(content);
    if (!marked && !is_mostly_whole(text)) text = from_gb18030(content);
    if (text.contains(QChar::ReplacementCharacter) || !text.isValidUtf16()) throw unreadable();
    return text;
}

/// A file that is cut off between two records shows only by its root element.
void require_closed_root(const std::pmr::vector<tag> &tags)
{
    if (tags.empty() || tags.front().what != tag::kind::start) return;
    const auto closes_root = [&](const tag &one) { return one.what == tag::kind::end && one.name == tags.front().name; };
    if (std::ranges::none_of(tags, closes_root)) throw unreadable();
}

bool is_meant(const tag &one, QStringView name)
{
    return one.name.size() == name.size() && one.name.compare(name, Qt::CaseInsensitive) == 0;
}

/// What attributes say of a record or its part is not known. Passing it over would lose or change an invoice, and so would
/// passing over a name in other letters.
std::vector<element> parts_of(element whole, QStringView name)
{
    const auto is_unclear = [&](const tag &one) { return is_meant(one, name) && (one.name != name || !one.is_plain); };
    if (std::ranges::any_of(whole, is_unclear)) throw unreadable();
    return elements(whole, name);
}

/// A fee that stands in no list would be lost. An imported invoice has no second list.
void require_listed_fees(const std::pmr::vector<tag> &tags)
{
    bool in_list = false;
    for (const tag &one : tags) {
        if (is_meant(one, u"child_row_qtxm") || is_meant(one, u"child_row_qtxm2")) in_list = one.what == tag::kind::start;
        if (is_meant(one, u"child_qtxm") && one.what == tag::kind::start && !in_list) throw unreadable();
    }
}

QString text_in(element whole, QStringView name)
{
    const std::vector<element> found = parts_of(whole, name);
    return found.empty() ? "" : value_of(found.front());
}

/// None for what is no number, or too large to be one of an invoice.
rt::nullable<rt::decimal> number_of(const QString &text)
{
    const rt::decimal number = rt::decimal::parse(text);
    if (!rt::is_number(text) || !number.is_storable()) return {};
    return number.rounded(2);
}

/// 0 when the file has none; null, which no disk lists, when it is no number.
rt::nullable<rt::decimal> rate_of(element row)
{
    const QString text = text_in(row, u"slv");
    const rt::nullable<rt::decimal> rate = text.isEmpty() ? rt::decimal(0) : number_of(text);
    return rate < 0 ? -rate.value_or({}) : rate;
}

/// Other programs say it in words. What could be either would change the tax.
bool includes_tax(element fee)
{
    static const QStringList yes {"", "1", "是", "含税", "true", "yes", "y"}, no {"0", "否", "不含税", "false", "no", "n"};
    const QString flag = text_in(fee, u"sfhs");
    if (yes.contains(flag, Qt::CaseInsensitive)) return true;
    if (no.contains(flag, Qt::CaseInsensitive)) return false;
    throw unreadable();
}

fee_record fee_of(element fee)
{
    for (const QStringView name : {u"xmmc", u"sjje"})
        if (parts_of(fee, name).size() > 1) throw unreadable(); // two fees in one
    return {text_in(fee, u"xmmc"), number_of(text_in(fee, u"sjje")).value_or({}), includes_tax(fee)};
}

/// A minus among positive amounts is a deduction, which is refused when the invoice is issued; else it does not count.
void drop_signs(std::vector<fee_record> &fees)
{
    if (std::ranges::any_of(fees, [](const fee_record &one) { return one.amount > 0; })) return;
    for (fee_record &one : fees) one.amount = one.amount.absolute();
}

invoice_record record_of(element row)
{
    invoice_record record {.rate = rate_of(row)};
    for (const text_field &field : text_fields) record.texts << text_in(row, field.name);

    const std::vector<element> lists = parts_of(row, u"child_row_qtxm");
    if (lists.empty()) return record;
    if (lists.size() > 1) throw unreadable(); // the first one alone would make an invoice over too little
    for (const element fee : parts_of(lists.front(), u"child_qtxm")) record.fees.push_back(fee_of(fee));
    drop_signs(record.fees);
    return record;
}

std::optional<std::vector<invoice_record>> records_of(const QByteArray &content)
try {
    const QString text = decoded(content);
    const std::pmr::vector<tag> tags = tags_of(text);
    require_closed_root(tags);
    require_listed_fees(tags);

    std::vector<invoice_record> records;
    for (const element row : parts_of(tags, u"fpmx_row")) records.push_back(record_of(row));
    return records;
} catch (const unreadable &) {
    return {};
}

// --- Its invoices

void fill(const invoice_stores &invoice, const invoice_record &record, const QString &key, const QDateTime &time)
{
    start_main_row(invoice.main, key, key, time);
    for (int i = 0; i < record.texts.size(); ++i) invoice.main.set(1, text_fields[i].column, record.texts[i]);
    invoice.main.set(1, "slv", record.rate);
    stamp_invoice(invoice.main, key, key, time); // the file's carrier gives way to the issuing unit

    invoice.fee_items.reset();
    for (const fee_record &fee : record.fees) {
        const long row = append_fee_item(invoice.fee_items, key, key);
        invoice.fee_items.set(row, "xmmc", fee.name);
        invoice.fee_items.set(row, "sjje", fee.amount);
        invoice.fee_items.set(row, "sfhs", fee.includes_tax ? "1" : "0");
    }
}

} // namespace

bool read_batch_file(const QByteArray &content, invoice_batch &batch)
{
    const std::optional<std::vector<invoice_record>> records = records_of(content);
    if (!records) return false;

    const invoice_rules rules = rules_of_import();
    const QDateTime now = rt::now();
    invoice_in_hand made;
    batch.clear();
    for (long position = 0; const invoice_record &record : *records) {
        fill(made.stores, record, QString::number(++position), now);
        rules.calculate_totals(made.stores);
        batch.keep(made.stores);
    }
    return true;
}
