#include "outside/server/business_desk.h"

#include "outside/office/tax_office.h"
#include "runtime/core/text.h"

#include <QRegularExpression>
#include <QXmlStreamReader>

namespace {

using items = QMap<QString, QString>;
using refusal = tax_office::refusal;

/// What the office has to say.
struct answer
{
    QString taxpayer {}; ///< of the body
    items values {};
    std::vector<items> notices {};
    QString code = "00", message {};
};

// --- What the office does

tax_office::section section_in(const business_request &asked)
{
    return {.disk = asked.disk,
            .code = asked.items["fpdm"],
            .first = asked.items["qshm"],
            .count = asked.items["fs"].toInt(),
            .buyer = asked.items["lgry"]};
}

answer do_nothing(tax_office &, const business_request &) { return {}; }

answer receive_report(tax_office &office, const business_request &asked)
{
    office.receive({.disk = asked.disk,
                    .signature = rt::to_gbk(asked.items["fphz"] + asked.items["szfphz"]),
                    .details = asked.invoices,
                    .sections = rt::to_gbk(asked.items["fpdxx"])});
    return {};
}

answer give_monitoring_data(tax_office &office, const business_request &asked)
{
    const tax_office::texts texts = office.texts_for(asked.disk);
    return {.values = {{"fpjkmw", texts[device::text_kind::monitoring_data]}, {"szjkmw", texts[device::text_kind::report_receipt]}}};
}

answer sell_section(tax_office &office, const business_request &asked)
{
    office.sell(section_in(asked));
    return {.values = {{"gpxxmw", office.text_for(section_in(asked))}}};
}

answer confirm_section(tax_office &office, const business_request &asked)
{
    if (!asked.items["fpdm"].isEmpty()) office.confirm_loaded(section_in(asked));
    return {};
}

items heading_of(const tax_office::published_notice &notice, const QString &published)
{
    return {{"ID", notice.id}, {"TITLE", notice.title}, {"FBRQ", published}, {"SFBD", QString::number(notice.must_read)}};
}

answer list_notices(tax_office &office, const business_request &asked)
{
    const QString taxpayer = asked.items["NSRSBH"], mode = asked.items["HQLBFS"];
    if (mode != "0" && mode != "1") throw refusal {"no such mode"};
    answer given;
    for (const char *echoed : {"NSRSBH", "FPLX_DM", "ZGSWJG_DM"}) given.values[echoed] = asked.items[echoed];
    for (const auto &notice : mode == "1" ? office.notices_between(taxpayer, asked.items["QSRQ"], asked.items["ZZRQ"])
                                          : office.notices_after(taxpayer, asked.items["KHDZXID"]))
        given.notices.push_back(heading_of(notice, notice.published.left(10)));
    return given;
}

answer give_notice(tax_office &office, const business_request &asked)
{
    const tax_office::published_notice notice = office.find_notice(asked.items["ID"]);
    answer given {.values = heading_of(notice, notice.published)};
    given.values.insert(
        {{"CONTENT", rt::to_gbk(notice.body).toBase64()}, {"FBJGMC", notice.office_name}, {"FBJGDM", notice.office_code}, {"SJLX", "1"}});
    return given;
}

struct business
{
    const char *id;
    const char *section; ///< of the reply, where its items stand; "body" for the messages of a disk
    answer (*work)(tax_office &, const business_request &);

    bool has_body() const { return qstrcmp(section, "body") == 0; }
};

// clang-format off
constexpr business businesses[] {
    {"KPXXSC", "body", receive_report},
    {"JKHCQQ", "body", give_monitoring_data},
    {"JKHCCG", "body", do_nothing},
    {"GPXPQQ", "body", sell_section},
    {"GPXPCG", "body", confirm_section},
    {"XZPZWJ", "",     do_nothing},
    {"HQTZLB", "jbxx", list_notices},
    {"HQTZNR", "tznr", give_notice},
};

const QMap<refusal::ground, QString> refusal_messages {
    {refusal::unregistered, "纳税人或税控盘未登记！"},
    {refusal::bad_report,   "报送数据校验不符，请重新报送！"},
    {refusal::bad_section,  "该号段发票不可供应！"},
    {refusal::no_notice,    "通知不存在！"},
    {refusal::other,        "请求无法识别！"},
};
// clang-format on

answer carry_out(const business &kind, const business_request &asked)
{
    tax_office office;
    if (!kind.has_body()) return kind.work(office, asked);
    office.check_owner(asked.disk, asked.taxpayer);
    answer given = kind.work(office, asked);
    given.taxpayer = asked.taxpayer;
    given.values["fplx_dm"] = asked.items["fplx_dm"];
    return given;
}

// --- Faults in the items

void change_one_character(QString &text)
{
    if (!text.isEmpty()) text.back() = text.back() == u'0' ? u'1' : u'0';
}

void spoil(answer &given, const QString &fault)
{
    static const QMap<QString, QStringList> spoilt_items {{"type", {"fplx_dm", "FPLX_DM"}},
                                                          {"taxpayer", {"NSRSBH"}},
                                                          {"office", {"ZGSWJG_DM"}},
                                                          {"id", {"ID"}},
                                                          {"text", {"fpjkmw", "szjkmw", "gpxxmw"}}};
    for (const QString &name : spoilt_items[fault])
        if (given.values.contains(name)) change_one_character(given.values[name]);
    if (fault == "taxpayer") change_one_character(given.taxpayer);
    if (fault == "base64") given.values["CONTENT"] += "?";
}

// --- The reply's text. The client's reader knows no entities.

QString attribute(const QString &name, QString value)
{
    static const QRegularExpression unreadable("[\"&<]");
    return " " + name + "=\"" + value.remove(unreadable) + "\"";
}

QString element(const QString &tag, const QString &children, const QString &attributes = {})
{
    return "<" + tag + attributes + (children.isEmpty() ? "/>" : ">\r\n" + children + "</" + tag + ">") + "\r\n";
}

QString data(const items &values)
{
    QString text;
    for (const QString &name : values.keys()) text += element("data", {}, attribute("name", name) + attribute("value", values[name]));
    return text;
}

QString result_of(const answer &given) { return data({{"returnCode", given.code}, {"returnMessage", given.message}}); }

QByteArray document(const QString &id, const QString &content)
{
    return rt::to_gbk("<?xml version=\"1.0\" encoding=\"GBK\"?>\r\n" + element("business", content, attribute("id", id)));
}

QByteArray error_reply(const answer &given) { return document("RESPONES", element("result", result_of(given))); }

QByteArray error_reply(refusal::ground code)
{
    return error_reply({.code = "0" + QString::number(code), .message = refusal_messages[code]});
}

QByteArray business_reply(const business &kind, const business_request &asked, const answer &given)
{
    if (kind.has_body())
        return document(kind.id, element("body", element("group", data(given.values) + result_of(given), attribute("xh", "1")),
                                         attribute("count", "1") + attribute("skph", asked.disk) + attribute("nsrsbh", given.taxpayer)));
    QString content, notices;
    for (const items &notice : given.notices) notices += element("tz", data(notice));
    if (*kind.section) content += element(kind.section, data(given.values));
    if (asked.id == "HQTZLB") content += element("tzlbs", notices);
    return document(kind.id, content + element("result", result_of(given)));
}

/// The invoices are nearly all of a report, and read as XML they would be copied five times. Ones that XML writes in its own way
/// stay in the document.
QByteArray take_invoices(QByteArray &document)
{
    const QByteArray before = "<data name=\"fpmx\" value=\"";
    const qsizetype found = document.indexOf(before), from = found + before.size(), to = document.indexOf('"', from);
    if (found < 0 || to < 0 || QByteArrayView(document).sliced(from, to - from).contains('&')) return {};
    const QByteArray rest = document.first(from) + document.sliced(to);
    QByteArray invoices = std::exchange(document, rest);
    invoices.truncate(to);
    invoices.remove(0, from);
    return invoices;
}

} // namespace

business_request business_request::read(QByteArray gbk)
{
    business_request asked {.invoices = take_invoices(gbk)};
    QXmlStreamReader reader(rt::from_gbk(gbk));
    const auto value_of = [&](const char *name) { return reader.attributes().value(name).toString(); };
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement) continue;
        if (reader.name() == u"business") asked.id = value_of("id");
        if (reader.name() == u"body") std::tie(asked.disk, asked.taxpayer) = std::pair(value_of("skph"), value_of("nsrsbh"));
        if (reader.name() == u"data") asked.items[value_of("name")] = value_of("value");
    }
    if (asked.invoices.isEmpty()) asked.invoices = rt::to_gbk(asked.items["fpmx"]);
    return reader.hasError() ? business_request() : asked;
}

QByteArray business_answer(const business_request &asked, const QString &fault)
{
    const answer turned_down {.taxpayer = asked.taxpayer, .code = "01", .message = "服务器拒绝！"};
    if (fault == "error") return error_reply(turned_down);
    if (fault == "empty") return error_reply(answer());
    const business *kind = std::ranges::find_if(businesses, [&](const business &one) { return asked.id == one.id; });
    if (kind == std::end(businesses)) return error_reply(refusal::other);
    if (fault == "refuse") return business_reply(*kind, asked, turned_down);
    try {
        answer given = carry_out(*kind, asked);
        spoil(given, fault);
        return business_reply(*kind, asked, given);
    } catch (const refusal &refused) {
        return error_reply(refused.code);
    } catch (const device::ledger::failure &) {
        return error_reply(refusal::other);
    }
}
