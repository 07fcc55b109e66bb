#include "ftbatch/batch_file.h"

#include "ftbatch/tagged_text.h"
#include "ftcommon/issuing/invoice_in_hand.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"

#include <QRegularExpression>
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
    rt::decimal rate;
    std::vector<fee_record> fees {};
};

// --- The file

/// A byte-order mark decides, then a declaration of UTF-8; else it is GBK.
QString decoded(const QByteArray &content)
{
    static const QRegularExpression declares_utf8(R"(^\s*<\?xml[^>]*\sencoding\s*=\s*["']utf-?8["'])",
                                                  QRegularExpression::CaseInsensitiveOption);
    std::optional<QStringConverter::Encoding> encoding = QStringConverter::encodingForData(content);
    if (!encoding && QString::fromLatin1(content.left(256)).contains(declares_utf8)) encoding = QStringConverter::Utf8;

    const QString text = encoding ? QStringDecoder(*encoding, QStringConverter::Flag::Stateless)(content) : rt::from_gbk(content);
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

/// What attributes say of a record or its part is not known, and passing it over would lose or change an invoice.
std::vector<element> parts_of(element whole, QStringView name)
{
    std::vector<element> parts = elements(whole, name);
    if (std::ranges::any_of(parts, [](element one) { return !one.front().is_plain; })) throw unreadable();
    return parts;
}

QString text_in(element whole, QStringView name)
{
    const std::vector<element> found = parts_of(whole, name);
    return found.empty() ? "" : value_of(found.front());
}

/// Without its sign; 0 for what is no number or too large to be one of an invoice.
rt::decimal number_in(element whole, QStringView name)
{
    const rt::decimal number = rt::decimal::parse(text_in(whole, name)).absolute();
    return number.is_storable() ? number.rounded(2) : 0;
}

invoice_record record_of(element row)
{
    invoice_record record {.rate = number_in(row, u"slv")};
    for (const text_field &field : text_fields) record.texts << text_in(row, field.name);

    const std::vector<element> lists = parts_of(row, u"child_row_qtxm");
    if (lists.empty()) return record;
    if (lists.size() > 1) throw unreadable(); // the first one alone would make an invoice over too little
    for (const element fee : parts_of(lists.front(), u"child_qtxm"))
        record.fees.push_back({text_in(fee, u"xmmc"), number_in(fee, u"sjje"), text_in(fee, u"sfhs") != "0"});
    return record;
}

std::optional<std::vector<invoice_record>> records_of(const QByteArray &content)
try {
    const QString text = decoded(content);
    const std::pmr::vector<tag> tags = tags_of(text);
    require_closed_root(tags);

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

    const invoice_rules rules {.spreads_tax_flag = false};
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
