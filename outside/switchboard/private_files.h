#pragma once

#include <QByteArray>
#include <QString>

// Files of the outside parties, which nobody but their owner may read. What exists keeps its mode.

bool make_private_folder(const QString &name);
bool make_private_file(const QString &name); ///< an empty one, unless it exists
bool write_private_file(const QString &name, const QByteArray &content);
