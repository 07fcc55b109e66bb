#include "ftcommon/disk/disk_blocks.h"

#include "ftcommon/disk/field_reader_p.h"
#include "runtime/core/text.h"

static constexpr int block_head = 6; ///< tag and length

QString with_dashes(const QString &day) { return day.left(4) + "-" + day.mid(4, 2) + "-" + day.mid(6, 2); }

static QDateTime read_day(field_reader &next, QString &written)
{
    written = with_dashes(next.text(8));
    const QDate day = QDate::fromString(written, Qt::ISODate);
    return rt::start_of_day(day.isValid() ? day : QDate(1900, 1, 1));
}

monitoring_data read_monitoring_data(const QString &block)
{
    field_reader next(block, block_head);
    monitoring_data data;
    data.kpzzrq = read_day(next, data.written.kpzzrq);
    data.dzfpkpjexe = next.amount();
    data.zcfpljjexe = next.amount();
    data.tpljjexe = next.amount();
    data.reports_details = next.text(1) != "0";
    data.key_identifier = next.text(1);
    data.sbsjqsrq = read_day(next, data.written.sbsjqsrq);
    data.sbsjzzrq = read_day(next, data.written.sbsjzzrq);
    data.fplx = next.number(2);
    const int flags = next.number(2);
    data.checks_sub_user = flags & 1;
    data.jcypbz = flags >> 1 & 1;
    data.checks_old_invoices = next.number(2) != 0;
    data.szsy = next.decimal(12);
    data.tpxdts = next.number(4);
    data.kplx = next.number(2);
    return data;
}

basic_registration read_basic_registration(const QString &block)
{
    field_reader next(block, block_head);
    return {.skpbh = next.text(12), .nsrsbh = rt::trim(next.text(20)), .qysj = with_dashes(next.text(14))};
}

/// "2" and two zeros stand before a code of nine digits.
static QString tax_office_code(const QString &padded) { return padded.right(11 - padded.left(1).toInt()); }

general_registration read_general_registration(const QString &block)
{
    field_reader next(block, block_head);
    return {
        .zgswjg_dm = tax_office_code(next.text(12)),
        .zgswjg_mc = next.name(160),
        .nsrmc = next.name(160),
        .nsrbm = next.text(16),
        .qtkzxx = next.name(160),
    };
}

period_sums read_period_sums(const QString &reply)
{
    field_reader counts(reply, 144);
    return {
        .positive = field_reader(reply).amount(),
        .negative = field_reader(reply, 72).amount(),
        .positives = counts.number(8),
        .negatives = counts.number(8),
        .voided = counts.number(8),
    };
}
