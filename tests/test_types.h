/*
 * Lets gtest print a QString as readable text in failure messages.
 */
#pragma once

#include <QDateTime>
#include <QStringList>

#include <gtest/gtest.h>

#include <functional>
#include <variant>

inline void PrintTo(const QString &text, std::ostream *out) { *out << text.toStdString(); }
