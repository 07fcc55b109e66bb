#pragma once

#include <QStringList>

namespace rt {

/// A slip of the programmer's that the program survives, a misspelt name for one. It is logged once, and fails the test
/// that meets it.
void note_mistake(const QString &what);
QStringList take_mistakes(); ///< those since the last call

} // namespace rt
