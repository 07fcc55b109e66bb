#pragma once

#include "outside/device/ledger.h"
#include "outside/device/sealed_text.h"

#include <QDate>
#include <QMap>
#include <QStringList>

/// A reporting period as the disks write it; each day has 8 digits.
struct disk_period
{
    QString from, to, deadline;
};
/// From this day to the end of its month, with the deadline on a day of the month after.
disk_period period_from(const QDate &day, int deadline_day);
/// A day given as "YYYYMMDD" or "YYYY-MM-DD", in 8 digits; refused when it is none.
QString day_in(const QString &text);
/// What a disk can tell: characters that GBK has, on one line. A line break would begin another entry of a sealed text.
bool is_gbk_line(const QString &text);

/// The tax office's side: which disks exist, up to which day each has reported, what it may issue next and which invoice
/// sections were sold. Several processes may use its register at once. What it refuses is thrown as a `refusal`.
class tax_office
{
public:
    struct refusal
    {
        /// The numbers are the return codes of the exchange server.
        enum ground { unregistered = 1, bad_report = 2, bad_section = 3, no_notice = 4, other = 9 };

        QString reason;
        ground code = other;
    };

    tax_office();

    // --- Disks

    /// Amounts are hundredths of a yuan.
    struct limits_of_disk
    {
        qint64 single = 10000000, positive = 1000000000, negative = 1000000000;
    };
    struct new_disk
    {
        QString taxpayer, name;
        QString number {};                      ///< the next free one when empty
        QString office_code {}, office_name {}; ///< when empty, the taxpayer's own; a new one gets the sample district's
        QString pin = "88888888";
        limits_of_disk limits {};
        QString rates = "11,6,3", kinds = "9"; ///< rates in percent
        QString clock = "now";
    };
    struct disk_pair
    {
        QString tax_control, transfer; ///< the taxpayer's one transfer disk
        bool transfer_is_new = false;
    };
    /// One taxpayer, a tax-control disk with 100 blank invoices and a transfer disk, both plugged in.
    disk_pair demo();
    /// Another name or office than the register has takes its place there; the taxpayer's older disks keep theirs.
    disk_pair create(const new_disk &wanted);
    void plug(const QString &number);
    void unplug(const QString &number);
    /// `time` is "now" or "YYYY-MM-DD HH:MM:SS".
    void clock(const QStringList &disks, const QString &time, bool still);
    /// Removes the details of the invoices up to a day that the office has received.
    void purge(const QString &disk, const QString &last_day);
    /// Columns of the disk's own row, and "rates".
    void set(const QString &disk, const QMap<QString, QString> &values);
    QStringList show(const QString &number);
    /// Refuses a disk that is not this taxpayer's.
    void check_owner(const QString &disk, const QString &taxpayer);

    // --- Invoice sections and monitoring data

    struct section
    {
        QString disk, code, first; ///< 10 and 8 digits
        int count = 0;
        QString buyer {}; ///< the taxpayer when empty
    };
    void sell(const section &wanted);
    /// The sealed text that brings this sold section, and no other, onto its disk.
    QByteArray text_for(const section &sold);
    void confirm_loaded(const section &sold);
    /// `others` are values of the monitoring data by name: "deadline", "red_days", "flags".
    void limits(const QString &disk, const limits_of_disk &limits, const QMap<QString, QString> &others);

    // --- Reports and what the office answers

    struct report
    {
        QString disk;
        QByteArray signature {}; ///< followed by the monitoring state
        QByteArray details {};
        QByteArray sections {}; ///< the disk's section reply

        bool operator==(const report &) const = default;
    };
    void receive(const report &sent);
    /// Takes back what a disk has reported from this day on, as if it had never been signed.
    void reopen(const QString &disk, const QString &first_day);

    using texts = QMap<device::text_kind, QByteArray>;
    texts texts_for(const QString &disk);

    /// Writes the texts straight onto the tax-control disk.
    void load(const QString &disk);
    /// Receives every report on the transfer disk, then does `reply`. Tells of each what became of it.
    QStringList fetch(const QString &transfer);
    void reply(const QString &transfer);

    // --- Notices

    struct message
    {
        QString title, body;
        bool must_read = false;
        QString taxpayer {}; ///< empty: everyone
    };
    QString notice(const message &published);

    struct published_notice
    {
        QString id {}, title {}, body {};
        QString published {}; ///< "YYYY-MM-DD HH:MM:SS"
        int must_read = 0;
        QString office_code {}, office_name {};
    };
    /// Those for everyone and for this taxpayer, oldest first. Days are "YYYY-MM-DD".
    std::vector<published_notice> notices_between(const QString &taxpayer, const QString &first_day, const QString &last_day);
    std::vector<published_notice> notices_after(const QString &taxpayer, const QString &id);
    published_notice find_notice(const QString &id);

private:
    device::row disk_row(const QString &number);
    device::row taxpayer_row(const QString &number);
    bool mark_loaded(const QString &disk, const QString &code, qint64 first, qint64 count);
    bool mark_loaded(const QString &disk, const QByteArray &section_reply);
    bool begins_within_another(const QString &disk, const QString &from);
    void begin_next_period(const device::row &disk, const QString &declared_to);
    QByteArray seal_for(const device::row &disk, device::text_kind kind, const device::sealed_text::lines &payload);
    QString free_number(const QString &prefix);
    device::row registered_taxpayer(const new_disk &wanted);
    QString make_transfer_disk(const new_disk &wanted, const device::row &taxpayer);

    device::ledger register_;
};
