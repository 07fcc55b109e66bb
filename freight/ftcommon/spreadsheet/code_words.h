#pragma once

#include <QStringList>

inline const QStringList invoice_flag_words {"正数发票", "作废发票", "负数发票"};

/// The words that a sheet has for a column's codes "0", "1" and so on; none where it holds no codes. Each program has its own.
QStringList code_words(const QString &column);
