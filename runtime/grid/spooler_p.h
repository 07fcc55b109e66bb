#pragma once

#include <QHash>
#include <QString>

#include <vector>

/// What the toolkit does not know of the machine's print queues, from CUPS.
namespace rt::spooler {

using options = QHash<QString, QString>;

/// The queue's attributes, and the user's own options over its defaults; empty when there is no such queue.
options options_of(const QString &queue);
/// Both hold for all programs of this user, and for nobody else; false when they could not be stored.
bool set_options(const QString &queue, const options &changed);
bool make_default(const QString &queue);

/// What the queue's driver lets the user choose beside the paper: trays, resolutions ...
struct driver_option
{
    struct choice
    {
        QString key, name;
    };
    QString key, name;
    std::vector<choice> choices;
    QString standard; ///< of the queue, for everybody
    QString set;      ///< the user's own choice, else the standard
};
std::vector<driver_option> driver_options(const QString &queue);

/// Hands over a file to be printed; false when the spooler does not take it.
bool print(const QString &queue, const QString &file, const QString &job_name, const options &with);

} // namespace rt::spooler
