#include "ftcommon/exchange/upload_pieces.h"

#include "ftcommon/exchange/reporting_period.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "globals.h"
#include "runtime/core/large_blocks.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

/// `command` takes the texts for its reply and for its failure.
template <class Command>
static bool read_piece(QString &piece, Command command)
{
    QString reply, told;
    if (!command(reply, told)) return false;
    piece = reply;
    return true;
}

bool upload_pieces::read(bool ab_tip)
{
    return of_read_uploadfpmx_sq(sq, ab_tip) && of_read_uploadfpmx_fpmx(fpmx, ab_tip) && of_read_uploadfpmx_fpdxx(fpdxx, ab_tip)
        && of_read_uploadfpmx_qtxx(qtxx) && of_read_uploadfpmx_szfphz(gi_taxapp, gi_fplx, szfphz, ab_tip)
        && of_read_uploadfpmx_fphz(fphz, ab_tip);
}

bool of_read_uploadfpmx_sq(QString &as_sq, bool ab_tip)
{
    reporting_period period;
    if (!period.read_today(ab_tip) || !period.read_days(true, ab_tip)) return false;
    as_sq = period.first.toString("yyyyMMdd") + std::min(period.last, period.today).toString("yyyyMMdd");
    return true;
}

bool of_read_uploadfpmx_fpmx(QString &as_fpmx, bool ab_tip)
{
    reporting_period period;
    if (!period.read_days(true, ab_tip) || !period.read_today(ab_tip)) return false;
    QStringList unread;
    const bool is_read = read_piece(as_fpmx, [&](QString &days, QString &) {
        const please_wait waiting;
        const qint64 count = period.first.daysTo(period.cut_off()) + 1;
        const auto append = [&](const QString &reply) {
            if (days.isEmpty()) rt::make_room(days, std::min(reply.size() * count, rt::most_guessed)); // else it is copied as it grows
            days += reply;
            return true;
        };
        return nvo_fpmx2skpxx().read_days(true, period.first, period.cut_off(), append, unread);
    });
    if (ab_tip) nvo_fpmx2skpxx::tell_unread_days(unread);
    return is_read;
}

bool of_read_uploadfpmx_fpdxx(QString &as_fpdxx, bool ab_tip)
{
    return read_piece(as_fpdxx, [&](QString &reply, QString &told) {
        return nvo_skpcmd().of_skp_queryinvosection(true, reply, /*ab_null=*/true, ab_tip, told);
    });
}

bool of_read_uploadfpmx_fphz(QString &as_fphz, bool ab_tip)
{
    reporting_period period;
    return period.read_days(true, ab_tip) && period.read_today(ab_tip) && read_piece(as_fphz, [&](QString &reply, QString &told) {
               const please_wait waiting;
               return nvo_skpcmd().of_skp_getsignature(true, period.first, period.cut_off(), reply, ab_tip, told);
           });
}

bool of_read_uploadfpmx_szfphz(int ai_taxapp, int ai_fplx, QString &as_szfphz, bool ab_tip)
{
    return read_piece(as_szfphz, [&](QString &reply, QString &told) {
        return nvo_skpcmd().of_skp_readrtcinvoice(true, ai_taxapp, ai_fplx, reply, ab_tip, told);
    });
}

bool of_read_uploadfpmx_qtxx(QString &as_qtxx)
{
    as_qtxx.clear();
    return true;
}
