/*
 * Converts between UTF-16 and GBK, cleans and compares texts, reads numbers, dates and times from
 * them, and formats values for display. Both directions of the GBK conversion rest on one table:
 * decoding indexes it directly, encoding uses a reverse table built from it at first use. The
 * readers of dates and times share a scanner that remembers a misfit, so they read to the end and
 * judge once. `format` looks at the kind of value and the pattern, then hands over to the number
 * or the date formatter.
 */
#include "runtime/core/text.h"

#include "runtime/core/gbk_table_p.h"
#include "runtime/core/large_blocks.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <memory>

namespace rt {

// --- GBK

namespace {

// The euro sign is the one character here with a single byte above ASCII. It is not in the reverse
// table, so encoding, decoding and the checks each treat it apart.
constexpr uchar euro_byte = 0x80;
constexpr char16_t euro = u'€';
constexpr int first_lead = 0x81, last_lead = 0xFE, first_trail = 0x40, gap_trail = 0x7F, last_trail = 0xFE;
// Valid second bytes for each first byte: 191 positions from 0x40 to 0xFE, less the gap at 0x7F,
// make 190. The bytes 0x82 0x80 thus stand at index 1 * 190 + 64 - 1 = 253 of the table.
constexpr int trails = last_trail - first_trail;

/// The two bytes of each UTF-16 character, 0 for one without a code.
using code_table = std::array<quint16, 0x10000>;

const code_table &gbk_codes()
{
    // Built once, at the first call, and safely so when several threads call at once. It takes 128
    // KB, hence the heap.
    static const std::unique_ptr<const code_table> codes = [] {
        auto table = std::make_unique<code_table>();
        const char16_t *character = gbk_table;
        // This walk has to keep the order by which `from_gbk` computes its index: by first byte,
        // then by second byte, with the gap left out.
        for (int lead = first_lead; lead <= last_lead; ++lead)
            for (int trail = first_trail; trail <= last_trail; ++trail)
                if (trail != gap_trail) (*table)[*character++] = quint16(lead << 8 | trail);
        return table;
    }();
    return *codes;
}

/// How many UTF-16 units the character at a place takes.
int units_at(QStringView text, qsizetype at)
{
    // Half of a surrogate pair standing alone counts as one unit, so a loop that steps by this
    // always moves on and stays within the text.
    return text[at].isHighSurrogate() && at + 1 < text.size() && text[at + 1].isLowSurrogate() ? 2 : 1;
}

// ASCII, the euro sign and whatever becomes a "?" take one byte, which keeps lengths in step with
// what `to_gbk` writes. Callers ask once for a surrogate pair, at its first half.
int bytes_of(QChar character) { return gbk_codes()[character.unicode()] ? 2 : 1; }

/// The characters that lie wholly between two byte positions, counted from 0.
QString gbk_cut(const QString &text, qint64 from, qint64 to)
{
    qsizetype first = -1, end = 0;
    qint64 byte = 0;
    for (qsizetype at = 0; at < text.size() && byte < to;) {
        const int bytes = bytes_of(text[at]), units = units_at(text, at);
        // A character that crosses either limit is left out whole. In "a中b" the bytes are 0, 1 to
        // 2, and 3, so a cut from 0 to 2 gives "a" and one from 2 to 4 gives "b".
        if (byte >= from && byte + bytes <= to) {
            if (first < 0) first = at;
            end = at + units;
        }
        byte += bytes;
        at += units;
    }
    return first < 0 ? QString() : text.mid(first, end - first);
}

} // namespace

QByteArray to_gbk(const QString &text)
{
    QByteArray bytes;
    append_gbk(bytes, text);
    return bytes;
}

void append_gbk(QByteArray &bytes, QStringView text)
{
    const code_table &codes = gbk_codes();
    // Two bytes for each UTF-16 unit is the most that can be needed. The room is taken at once,
    // filled through a bare pointer and cut to the true length at the end; what `bytes` held
    // before stays in front.
    const qsizetype start = bytes.size(), most = start + 2 * text.size();
    make_room(bytes, most);
    bytes.resize(most);
    char *end = bytes.data() + start;
    // Stepping by whole characters makes a surrogate pair one "?", not two.
    for (qsizetype at = 0; at < text.size(); at += units_at(text, at)) {
        const char16_t character = text[at].unicode();
        if (character < 0x80) {
            *end++ = char(character);
        } else if (const quint16 code = codes[character]) {
            *end++ = char(code >> 8);
            *end++ = char(code & 0xFF);
        } else {
            *end++ = character == euro ? char(euro_byte) : '?';
        }
    }
    bytes.truncate(end - bytes.constData());
}

QString from_gbk(const QByteArray &bytes)
{
    QString text;
    // A byte gives at most one character, so this size is enough for the writes through `end`.
    make_room(text, bytes.size());
    text.resize(bytes.size());
    QChar *end = text.data();
    for (qsizetype at = 0; at < bytes.size(); ++at) {
        const uchar lead = uchar(bytes[at]);
        if (lead < 0x80) {
            *end++ = QChar(lead);
            continue;
        }
        // The 0 for a missing second byte lies below `first_trail`, so a first byte at the very
        // end is treated as a broken pair.
        const uchar trail = at + 1 < bytes.size() ? uchar(bytes[at + 1]) : 0;
        // Only the first byte of a broken pair is used up and the next is read afresh: 0x81 0x20
        // gives a replacement character and then a blank. An ASCII byte after a damaged one is
        // thus not lost.
        if (lead < first_lead || lead > last_lead || trail < first_trail || trail == gap_trail || trail > last_trail) {
            *end++ = lead == euro_byte ? QChar(euro) : QChar(QChar::ReplacementCharacter);
            continue;
        }
        *end++ = QChar(gbk_table[(lead - first_lead) * trails + trail - first_trail - (trail > gap_trail)]);
        ++at;
    }
    text.truncate(end - text.constData());
    return text;
}

int gbk_length(const QString &text)
{
    int length = 0;
    for (qsizetype at = 0; at < text.size(); at += units_at(text, at)) length += bytes_of(text[at]);
    return length;
}

QString gbk_left(const QString &text, int bytes) { return gbk_cut(text, 0, bytes); }

QString gbk_mid(const QString &text, int start, int bytes)
{
    // Counting in 64 bits keeps the sums from overflowing for extreme arguments. A start below 1
    // moves the end too: start 0 with 3 bytes covers only the first two bytes. For "to the end",
    // twice the number of units is at least the length in bytes.
    const qint64 from = qint64(start) - 1;
    return gbk_cut(text, from, bytes < 0 ? text.size() * 2 : from + bytes);
}

QString gbk_right(const QString &text, int bytes)
{
    const int length = gbk_length(text);
    // When more bytes are asked for than there are, the start becomes negative and the whole text
    // comes back. A character across the start is dropped, so the result may be a byte shorter
    // than asked.
    return gbk_cut(text, qint64(length) - bytes, length);
}

QString first_outside_gbk(const QString &text)
{
    // The euro sign has no entry in the table but does have its own byte, so it must not be
    // reported.
    const auto found =
        std::ranges::find_if(text, [](QChar one) { return one.unicode() >= 0x80 && one != euro && !gbk_codes()[one.unicode()]; });
    const qsizetype at = found - text.begin();
    return found == text.end() ? QString() : text.mid(at, units_at(text, at));
}

bool is_gb2312(const QString &text)
{
    struct range
    {
        quint16 first, last;
    };
    // Without A1A4 and A1AA, which are other characters there
    static constexpr range symbols[] {{0xA1A1, 0xA1A3}, {0xA1A5, 0xA1A9}, {0xA1AB, 0xA1FE}, {0xA2B1, 0xA2E2},
                                      {0xA2E5, 0xA2EE}, {0xA2F1, 0xA2FC}, {0xA3A1, 0xA3FE}, {0xA4A1, 0xA4F3},
                                      {0xA5A1, 0xA5F6}, {0xA6A1, 0xA6B8}, {0xA6C1, 0xA6D8}, {0xA7A1, 0xA7C1},
                                      {0xA7D1, 0xA7F1}, {0xA8A1, 0xA8BA}, {0xA8C5, 0xA8E9}, {0xA9A4, 0xA9EF}};
    return std::ranges::all_of(text, [](QChar character) {
        const quint16 code = gbk_codes()[character.unicode()];
        if (code == 0) return character != euro; // ASCII, or a "?"
        // The range spans many first bytes, so the second byte needs its own test: 0xB140 lies
        // between the limits but is outside GB2312. The codes 0xD7FA to 0xD7FE are unassigned
        // there. The symbol ranges each stay within one first byte and need no such test.
        const bool is_chinese = code >= 0xB0A1 && code <= 0xF7FE && (code & 0xFF) >= 0xA1 && (code < 0xD7FA || code > 0xD7FE);
        return is_chinese || std::ranges::any_of(symbols, [code](range one) { return code >= one.first && code <= one.last; });
    });
}

// --- Blanks and comparison

namespace {

// The result is a view into the caller's text, which has to outlive it. This holds for the two
// helpers below as well.
QStringView without_end_blanks(QStringView text)
{
    while (text.endsWith(u' ')) text.chop(1);
    return text;
}

QStringView without_blanks(QStringView text)
{
    while (text.startsWith(u' ')) text = text.mid(1);
    return without_end_blanks(text);
}

template <class Test>
QStringView without_ends(QStringView text, Test is_dropped)
{
    while (!text.isEmpty() && is_dropped(text.front())) text = text.mid(1);
    while (!text.isEmpty() && is_dropped(text.back())) text.chop(1);
    return text;
}

bool is_control(QChar one)
{
    // Unicode counts the line and paragraph separators as separators, not as controls, yet they
    // break a line too.
    return one.category() == QChar::Other_Control || one == QChar::LineSeparator || one == QChar::ParagraphSeparator;
}

} // namespace

QString trim(const QString &text)
{
    const QStringView inside = without_blanks(text);
    return inside.size() == text.size() ? text : inside.toString();
}

bool is_invisible(char32_t character)
{
    // Unicode classes these as letters, marks or symbols, so the categories below do not catch
    // them. The same goes for the variation selectors from 0xFE00 to 0xFE0F.
    static constexpr char32_t blank_letters[] {0x034F, 0x115F, 0x1160, 0x2800, 0x3164, 0xFFA0};
    switch (QChar::category(character)) {
    case QChar::Separator_Space:
    case QChar::Separator_Line:
    case QChar::Separator_Paragraph:
    case QChar::Other_Control:
    case QChar::Other_Format: return true;
    default: return (character >= 0xFE00 && character <= 0xFE0F) || std::ranges::find(blank_letters, character) != std::end(blank_letters);
    }
}

QString trim_invisible(const QString &text)
{
    // The test sees one UTF-16 unit at a time. Half of a surrogate pair has a category of its own
    // and is kept, so no pair is torn.
    return without_ends(text, [](QChar one) { return is_invisible(one.unicode()); }).toString();
}

QString trim_invisible_lines(const QString &text)
{
    // Control characters are spared here, so tabs stay, and so does the carriage return of a
    // "\r\n" line end.
    const auto cannot_be_typed = [](QChar one) {
        return is_invisible(one.unicode()) && one.category() != QChar::Other_Control && one != u' ' && one != u'　';
    };
    QStringList lines = text.split('\n');
    for (QString &line : lines) {
        const QString inside = trim_invisible(line);
        // Everything before `inside` is invisible and `inside` begins with a visible character, so
        // its first occurrence is the right one. For a line with nothing visible, the start at its
        // end sends the whole line through the first filter and leaves the last part empty.
        const qsizetype start = inside.isEmpty() ? line.size() : line.indexOf(inside);
        line = line.left(start).removeIf(cannot_be_typed) + inside + line.mid(start + inside.size()).removeIf(cannot_be_typed);
    }
    return lines.join('\n');
}

QString one_line(const QString &text)
{
    if (std::ranges::none_of(text, is_control)) return text;
    // The ends go first, else a final line break would leave a blank. "\r\n" is replaced as a
    // pair, else it would give two: "a\r\nb\n" becomes "a b".
    QString line = without_ends(text, is_control).toString().replace("\r\n", " ");
    std::replace_if(line.begin(), line.end(), is_control, u' ');
    return line;
}

bool is_blank(const QString &text) { return QStringView(text).trimmed().isEmpty(); }

QString as_key(const QString &text) { return text.left(without_end_blanks(text).size()); }

bool same_text(const QString &a, const QString &b)
{
    // Only ASCII letters are folded, so an accented letter or a full-width one differs from its
    // other case.
    const auto folded = [](QChar one) { return one.unicode() < 128 ? one.toLower() : one; };
    return std::ranges::equal(without_end_blanks(a), without_end_blanks(b), {}, folded, folded);
}

// --- Reading numbers, dates and times

namespace {

// `QChar::isDigit` would also accept digits of other scripts and full-width ones, from which
// `number` would compute wrong values.
bool is_digit(QChar character) { return character >= u'0' && character <= u'9'; }

/// Reads a text from left to right; once something does not fit, nothing fits any more.
class scanner
{
public:
    explicit scanner(QStringView text) : rest_(without_blanks(text)) {}

    // Stops after `most_digits` and leaves further digits for the next step. With too few it still
    // returns what it has read, so a result counts only once `fitted_whole` has confirmed it.
    int number(int fewest_digits, int most_digits)
    {
        int value = 0, digits = 0;
        for (; digits < most_digits && !rest_.isEmpty() && is_digit(rest_[0]); ++digits) {
            value = value * 10 + rest_[0].unicode() - u'0';
            rest_ = rest_.mid(1);
        }
        fits_ = fits_ && digits >= fewest_digits;
        return value;
    }

    bool take(QChar character)
    {
        // A missing character is no misfit here, which makes this the test for optional parts;
        // `need` is for those that must be there.
        if (!rest_.startsWith(character)) return false;
        rest_ = rest_.mid(1);
        return true;
    }

    void need(QChar character) { fits_ = take(character) && fits_; }
    bool fitted_whole() const { return fits_ && rest_.isEmpty(); }

private:
    QStringView rest_;
    bool fits_ = true;
};

/// Thousandths of a second from the digits after the point.
int read_fraction(scanner &text)
{
    const int milliseconds = text.number(1, 1) * 100 + text.number(0, 1) * 10 + text.number(0, 1);
    // Digits four to nine are passed over without rounding. A tenth would remain unread and make
    // the whole time unfit.
    text.number(0, 6);
    return milliseconds;
}

} // namespace

bool is_number(const QString &text)
{
    constexpr int most_digits = 38; // that a decimal holds
    QStringView rest = without_blanks(text);
    if (rest.startsWith(u'-') || rest.startsWith(u'+')) rest = rest.mid(1);
    const auto point = rest.indexOf(u'.');
    const auto digits = std::count_if(rest.begin(), rest.end(), is_digit);
    // Apart from the sign, only digits and a single point may be there. "5." and ".5" pass;
    // "1.2.3" has 3 digits but 5 - 1 = 4 places to fill, and "." has no digit.
    return digits > 0 && digits <= most_digits && digits == rest.size() - (point >= 0);
}

qint64 to_integer(const QString &text) { return value(text).number().value_or(0); }

QString without_grouping(const QString &typed)
{
    // "1,234,567.5" matches and loses its commas. "12,34" does not match, keeps its comma and is
    // then refused by `is_number`.
    static const QRegularExpression grouped(R"(^\s*[-+]?[0-9]{1,3}(,[0-9]{3})+(\.[0-9]*)?\s*$)");
    return grouped.match(typed).hasMatch() ? QString(typed).remove(',') : typed;
}

bool is_date(const QString &text) { return !to_date(text).is_null(); }

bool is_time(const QString &text) { return !to_time(text).is_null(); }

nullable<QDate> to_date(const QString &text)
{
    scanner rest(text);
    const int year = rest.number(4, 4);
    // The first separator decides for the others, so a date that mixes both ways of writing is
    // refused.
    const bool chinese = rest.take(u'年');
    if (!chinese) rest.need(u'-');
    const int month = rest.number(1, 2);
    rest.need(chinese ? u'月' : u'-');
    const int day = rest.number(1, 2);
    if (chinese) rest.need(u'日');
    const QDate date(year, month, day);
    // The scanner checks only the form; `isValid` refuses days such as the 30th of February.
    if (!rest.fitted_whole() || !date.isValid()) return {};
    return date;
}

nullable<QTime> to_time(const QString &text)
{
    scanner rest(text);
    const int hour = rest.number(1, 2);
    rest.need(u':');
    const int minute = rest.number(1, 2);
    const int second = rest.take(u':') ? rest.number(1, 2) : 0;
    const int millisecond = rest.take(u'.') ? read_fraction(rest) : 0;
    const QTime time(hour, minute, second, millisecond);
    if (!rest.fitted_whole() || !time.isValid()) return {};
    return time;
}

QDateTime date_time(const QDate &day, const QTime &time)
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 7, 0)
    // Unless told otherwise the toolkit tries summer time first, and the C library searches years for one where there is none.
    const QDateTime here(day, time, QDateTime::TransitionResolution::PreferStandard);
#else
    const QDateTime here(day, time);
#endif
    // A time that the clocks skip comes back moved or invalid, which this comparison finds out. If
    // they jump from 02:00 to 03:00, 02:30 is kept as 02:30 with the offset of the day before.
    if (here.isValid() && here.time() == time) return here;
    // Summer time leaves out an hour here, which a tax-control disk may show all the same.
    return QDateTime(day, time, Qt::OffsetFromUTC, QDateTime(day.addDays(-1), time).offsetFromUtc());
}

QDateTime start_of_day(const QDate &day) { return date_time(day, QTime(0, 0)); }

QDateTime end_of_day(const QDate &day) { return date_time(day, QTime(23, 59, 59, 999)); }

// --- Display formats

namespace {

QString grouped(QString digits)
{
    // Going from the right keeps the places further left valid: "1234567" becomes "1234,567", then
    // "1,234,567". Stopping at 0 avoids a comma in front.
    for (auto at = digits.size() - 3; at > 0; at -= 3) digits.insert(at, ',');
    return digits;
}

/// "#" is a digit where there is one, "0" always one; "," asks for groups of three.
QString format_number(const decimal &number, const QString &pattern)
{
    const auto point = pattern.indexOf('.');
    const QString whole_pattern = pattern.left(point);
    const QString fraction_pattern = point < 0 ? QString() : pattern.mid(point + 1);
    const int places = int(fraction_pattern.count('0') + fraction_pattern.count('#'));
    // Rounding comes before the sign is looked at, so a negative number that rounds to zero is
    // shown without "-".
    const decimal shown = number.rounded(places);

    const QString digits = shown.absolute().to_string(places);
    QString whole = places ? digits.chopped(places + 1) : digits;
    QString fraction = places ? digits.right(places) : QString();
    while (fraction.size() > fraction_pattern.count('0') && fraction.endsWith('0')) fraction.chop(1);
    // Whether a lone zero shows is left to the pattern: 0.5 gives ".5" with "#.##", but "0.50"
    // with "0.00", where the next line pads it again. Without decimal places the zero stays, else
    // nothing would be shown.
    if (whole == "0" && places) whole.clear();
    whole = whole.rightJustified(whole_pattern.count('0'), '0');
    if (whole_pattern.contains(',')) whole = grouped(whole);
    return (shown < 0 ? "-" : "") + whole + (fraction.isEmpty() ? "" : "." + fraction);
}

/// "mm" after hours means minutes, else the month.
QString format_datetime(const QDateTime &moment, const QString &pattern)
{
    QString qt_pattern;
    // "yyyy-mm-dd hh:mm:ss" becomes "yyyy-MM-dd HH:mm:ss": the "h" turns the next "mm" into
    // minutes, and a year, day or second turns it back into the month.
    bool after_hours = false;
    for (const QChar character : pattern) {
        const QChar letter = character.toLower();
        if (letter == 'h') after_hours = true;
        if (letter == 's' || letter == 'y' || letter == 'd') after_hours = false;
        if (letter == 'h')
            qt_pattern += 'H';
        else if (letter == 'm')
            qt_pattern += after_hours ? 'm' : 'M';
        else
            qt_pattern += letter;
    }
    return moment.toString(qt_pattern);
}

bool is_datetime_pattern(const QString &pattern)
{
    return pattern.contains('y', Qt::CaseInsensitive) || pattern.contains('h', Qt::CaseInsensitive);
}

} // namespace

QString format(const value &what, const QString &pattern)
{
    const bool is_general = pattern.isEmpty() || pattern.compare("[general]", Qt::CaseInsensitive) == 0;
    if (is_general || std::holds_alternative<QString>(what.held())) return what.text();
    // This has to come before the tests for date patterns, since the "h" in "[shortdate]" would
    // pass for hours.
    if (pattern == "[shortdate] [time]") return format(what, "yyyy-mm-dd hh:mm:ss");
    if (const auto *moment = std::get_if<QDateTime>(&what.held()))
        return is_datetime_pattern(pattern) ? format_datetime(*moment, pattern) : QString(what.text());
    // A pattern that does not suit the kind of value is ignored: a number with a date pattern,
    // like a moment with a number pattern, appears as its plain text.
    if (is_datetime_pattern(pattern)) return what.text();
    const auto number = what.decimal();
    return number.is_null() ? QString() : format_number(number.value_or({}), pattern);
}

} // namespace rt
