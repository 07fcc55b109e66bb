#pragma once

#include "ftcommon/issuing/invoice_rules.h"

/// Voiding, without windows. Whenever the program ends, the database calls no invoice voided that the disk holds as valid.

/// What became of a number that was to be voided.
struct void_outcome
{
    enum result_type {
        refused,      ///< by a rule, or the disk could not be read; it was not asked to void
        not_saved,    ///< the database did not take the record, so the disk was not asked
        disk_refused, ///< to void it
        voided,
        voided_on_disk_alone, ///< the database has not learned of it
    } result = refused;
    QString reason {}; ///< for the operator; empty when it is `voided`

    bool is_voided() const { return result == voided || result == voided_on_disk_alone; }
};

// --- A blank number, which gets a record of its own: a row of the invoice table without parties and amounts

/// Fills the store with the record of one blank number that is to be voided.
void start_void_record(rt::store &record, const QString &code, const QString &number, const QDateTime &time);
/// Takes the disk's clock as the time of its issue and of its voiding.
bool stamp_void_time(rt::store &record, bool ab_tip, QString &as_returninfo);
/// Checks that record: its fields, then the number's status on the disk.
invoice_rules::outcome check_void_record(rt::store &record);
/// Saves a record that has passed, with the disk's time, and commits once the disk has voided the number.
void_outcome void_blank(rt::store &record);

// --- An issued invoice

/// Voids an invoice on the disk, then marks its row. It must be valid, of the disk's month, and not reported yet.
void_outcome void_issued(const QString &code, const QString &number);
/// Whether the database has that invoice as voided.
bool is_marked_voided(const QString &code, const QString &number);
