#pragma once

#include <QString>

/// What the tax-control disk reports online, each piece as the disk gave it.
struct upload_pieces
{
    QString sq {};     ///< the period, "YYYYMMDDYYYYMMDD"; while it runs it names the disk's day too
    QString fpmx {};   ///< its invoices
    QString fpdxx {};  ///< the invoice sections
    QString fphz {};   ///< the signature
    QString szfphz {}; ///< the monitoring state
    QString qtxx {};   ///< other information, of which there is none

    bool read(bool ab_tip);
};

// Each writes its piece only when it has read it; `ab_tip` tells the operator of a failure.
bool of_read_uploadfpmx_sq(QString &as_sq, bool ab_tip);
bool of_read_uploadfpmx_fpmx(QString &as_fpmx, bool ab_tip);
bool of_read_uploadfpmx_fpdxx(QString &as_fpdxx, bool ab_tip);
bool of_read_uploadfpmx_fphz(QString &as_fphz, bool ab_tip);
bool of_read_uploadfpmx_szfphz(int ai_taxapp, int ai_fplx, QString &as_szfphz, bool ab_tip);
bool of_read_uploadfpmx_qtxx(QString &as_qtxx);

// The same two as the request for monitoring data knows them.
inline constexpr auto of_read_uploadjksj_request_fphzmw = of_read_uploadfpmx_fphz;
inline constexpr auto of_read_uploadjksj_request_szhzmw = of_read_uploadfpmx_szfphz;
