#include "ftcommon/spreadsheet/code_words.h"

QStringList code_words(const QString &column) { return column == "fpbz" ? invoice_flag_words : QStringList(); }
