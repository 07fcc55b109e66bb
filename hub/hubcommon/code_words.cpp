/*
 * Maps the name of a coded column to its list of words, built on the first call; a column not
 * listed gets an empty list.
 */
#include "ftcommon/spreadsheet/code_words.h"

#include <QHash>

QStringList code_words(const QString &column)
{
    // clang-format off
    static const QHash<QString, QStringList> words {
        {"fpbz", invoice_flag_words},
        {"rzzt", {"未认证", "已认证"}},
        {"tjbz", {"未提交", "已提交"}},
        {"fwzt", {"已作废", "未销售", "已签约", "欠房款", "已销售"}},
        {"htzt", {"正常", "作废"}},
    };
    // clang-format on
    return words.value(column);
}
