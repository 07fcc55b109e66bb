#pragma once

#include <QHash>
#include <QString>

/// What the toolkit does not know of the machine's print queues, from CUPS.
namespace rt::spooler {

using options = QHash<QString, QString>;

/// The queue's attributes, and the user's own options over its defaults; empty when there is no such queue.
options options_of(const QString &queue);
/// Both hold for all programs of this user, and for nobody else; false when they could not be stored.
bool set_options(const QString &queue, const options &changed);
bool make_default(const QString &queue);

} // namespace rt::spooler
