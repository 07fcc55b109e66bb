#pragma once

#include "runtime/core/decimal.h"

#include <QDateTime>

/// What the tax-control disk tells of itself. Fields beyond a reply's end come out empty or 0.

/// Block "01": what the tax office allows. A day that is none reads as 1900-01-01.
struct monitoring_data
{
    QDateTime kpzzrq;             ///< issuing deadline
    rt::decimal dzfpkpjexe;       ///< most of a single invoice
    rt::decimal zcfpljjexe;       ///< most of the period's positive invoices together
    rt::decimal tpljjexe;         ///< the same of the negative ones
    bool reports_details = false; ///< of each invoice
    QString key_identifier;       ///< of the tax-control code
    QDateTime sbsjqsrq, sbsjzzrq; ///< first and last day of the reporting period
    int fplx = 0;                 ///< invoice type
    int jcypbz = 0;               ///< 1: only invoices on this disk can be reversed
    bool checks_sub_user = false;
    bool checks_old_invoices = false;
    rt::decimal szsy; ///< tax kind index
    long tpxdts = 0;  ///< days within which an invoice can be reversed
    int kplx = 0;     ///< 0: the taxpayer issues, else the tax office does for it

    /// The three days as "YYYY-MM-DD", unchecked.
    struct
    {
        QString kpzzrq, sbsjqsrq, sbsjzzrq;
    } written;
};
monitoring_data read_monitoring_data(const QString &block);

/// Block "02"; of a transfer disk, "11".
struct basic_registration
{
    QString skpbh, nsrsbh;
    QString qysj; ///< start of use, "YYYY-MM-DD"
};
basic_registration read_basic_registration(const QString &block);

/// Block "03".
struct general_registration
{
    QString zgswjg_dm, zgswjg_mc;
    QString nsrmc, nsrbm;
    QString qtkzxx; ///< other control information
};
general_registration read_general_registration(const QString &block);

/// The invoices of the reporting period, as `of_skp_querycursum` replies them.
struct period_sums
{
    rt::decimal positive, negative; ///< totals before tax, both without a sign
    long positives = 0, negatives = 0, voided = 0;
};
period_sums read_period_sums(const QString &reply);

/// "YYYYMMDD" as "YYYY-MM-DD", whatever the digits.
QString with_dashes(const QString &day);
