#pragma once

#include <QString>

#include <vector>

/// One purchased range of invoice numbers.
struct invoice_section
{
    QString bought; ///< YYYYMMDD
    QString buyer;
    QString code, first;
    int count = 0, left = 0;
};

struct blank_range
{
    QString first, last;
    int count = 0; ///< of blanks; others may lie between them
};

/// The tax-control disk's invoices, as `of_skp_queryinvosection` replies them.
struct invoice_sections
{
    QString code, number; ///< of the next blank invoice
    int left = 0;         ///< blank invoices in all sections
    std::vector<invoice_section> sections;

    /// The blank invoices that the disk hands out next, as long as they have its present code and their numbers end there.
    blank_range blanks_up_to(const QString &end) const;
};

/// Fields beyond the reply's end come out empty.
invoice_sections read_invoice_sections(const QString &reply);
