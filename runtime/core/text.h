#pragma once

#include "runtime/core/decimal.h"
#include "runtime/core/nullable.h"
#include "runtime/core/value.h"

#include <QByteArray>
#include <QDateTime>
#include <QString>

#include <compare>

namespace rt {

// --- GBK: lengths and positions count bytes, a Chinese character is two; no cut goes through a character.
QByteArray to_gbk(const QString &text);
void append_gbk(QByteArray &bytes, QStringView text);
QString from_gbk(const QByteArray &bytes);
int gbk_length(const QString &text);
QString gbk_left(const QString &text, int bytes);
QString gbk_mid(const QString &text, int start, int bytes = -1); ///< start counts from 1; -1: to the end
QString gbk_right(const QString &text, int bytes);
/// The first character that has no code there, and that `to_gbk` would make a "?"; empty when all have one.
QString first_outside_gbk(const QString &text);
/// Whether the text in GBK reads the same as GB2312, the smaller set that GBK enlarges.
bool is_gb2312(const QString &text);

/// Takes blanks (U+0020) off both ends, nothing else.
QString trim(const QString &text);
/// Whether a character leaves no mark: blanks of any width, control and zero-width characters.
bool is_invisible(char32_t character);
/// Takes all of these off both ends.
QString trim_invisible(const QString &text);
/// For a text of several lines: takes them off the ends of each line, but leaves the blanks and line breaks that can be typed.
QString trim_invisible_lines(const QString &text);
/// Without line breaks and other control characters: at the ends they are dropped, inside each becomes a blank.
QString one_line(const QString &text);
/// Nothing but white space, full-width blanks included.
bool is_blank(const QString &text);
/// Without trailing blanks, as keys are stored and looked up.
QString as_key(const QString &text);
/// Equal as two keys of a table are: the case of A to Z and trailing blanks do not count.
bool same_text(const QString &a, const QString &b);

// --- Reading numbers, dates and times. Blanks around are ignored; what is none gives 0 or null.
bool is_number(const QString &text);
qint64 to_integer(const QString &text);
/// A typed number without the commas that part its digits in threes; one with other commas stays as it is, and is no number.
QString without_grouping(const QString &typed);
bool is_date(const QString &text);
bool is_time(const QString &text);
nullable<QDate> to_date(const QString &text); ///< "yyyy-mm-dd", "yyyy年mm月dd日", without leading zeros too
nullable<QTime> to_time(const QString &text);
/// In the computer's time zone, and up to 400 times as quick as the toolkit's constructor.
QDateTime date_time(const QDate &day, const QTime &time);
QDateTime start_of_day(const QDate &day);
QDateTime end_of_day(const QDate &day); ///< 23:59:59.999

/// One function for all display formats: "###,##0.00", "#####0.00", "yyyy-mm-dd", "yyyymmdd", "hh:mm:ss",
/// "yyyy年mm月dd日", "[shortdate] [time]", "[general]". Null gives "".
QString format(const value &what, const QString &pattern);

// --- Chinese order, from a table built into the program.
/// The lower-case first letter of the character's pinyin; 0 when it has none.
char pinyin_initial(QChar character);
/// By pinyin order for Chinese characters, by code for all others.
std::strong_ordering compare_chinese(const QString &a, const QString &b);

} // namespace rt
