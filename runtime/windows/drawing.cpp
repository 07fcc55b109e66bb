/*
 * Picks fonts, breaks plain text into lines, and paints text and borders with a given painter.
 * Lengths are in the painter's units, and line height and baseline come from the font's pixel size
 * alone, so fonts must have been sized in pixels, as font_for does. Drawing and measuring both go
 * through break_lines, which is what keeps text_height in step with draw_text. Nothing here keeps
 * state except a cache of the font families found for a face.
 */
#include "runtime/windows/drawing_p.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QHash>
#include <QPainter>

namespace rt {

namespace {

/// Faces of equal widths, the best first.
const QHash<QString, QStringList> &replacements()
{
    static const QStringList half_wide_latin {"SimSun", "Noto Sans Mono CJK SC", "WenQuanYi Zen Hei Sharp"};
    static const QStringList wide {"Arial", "Liberation Sans", "Nimbus Sans", "DejaVu Sans"};
    static const QStringList fixed_pitch {"Liberation Mono", "Nimbus Mono PS", "DejaVu Sans Mono"};
    // clang-format off
    static const QHash<QString, QStringList> table {
        {"宋体", half_wide_latin}, {"楷体_GB2312", half_wide_latin}, {"华文中宋", {"Noto Serif CJK SC"}},
        {"Courier New", fixed_pitch}, {"Arial", wide}, {"Tahoma", wide}, {"MS Sans Serif", wide},
    };
    // clang-format on
    return table;
}

QStringList families_for(const QString &face)
{
    // Kept for the life of the process: a font installed later is not noticed for a face already
    // asked for.
    static QHash<QString, QStringList> known;
    const auto found = known.constFind(face);
    if (found != known.constEnd()) return *found;

    QStringList families;
    // The face itself comes first, then its own substitutes, then those of "宋体", so a face without
    // a table entry still gets candidates.
    const QStringList wanted = QStringList(face) + replacements().value(face) + replacements().value("宋体");
    for (const QString &family : wanted)
        if (QFontDatabase::hasFamily(family)) families << family;
    return known[face] = families;
}

constexpr double widest_pitch = 1.25; // of lines, in their height
constexpr double overhang = 0.05;     // of the font's height: a box made for a text takes it at any resolution
constexpr double stuck_out = 0.25;    // likewise: a single line rather sticks out than loses a character

/// How many characters from `start` on fit into the width; one at least.
qsizetype fitting(const QString &text, qsizetype start, const QFontMetricsF &metrics, double width)
{
    double used = 0;
    qsizetype end = start;
    // A line feed at `start` gives 0, which becomes an empty line; break_lines then steps over it.
    while (end < text.size() && text[end] != '\n') {
        // A surrogate pair is measured and kept as one character, never split across lines.
        const qsizetype length = text[end].isHighSurrogate() && end + 1 < text.size() ? 2 : 1;
        used += length == 1 ? metrics.horizontalAdvance(text[end]) : metrics.horizontalAdvance(text.mid(end, length));
        // The first character is taken even when too wide; otherwise break_lines would never
        // advance.
        if (used > width && end > start) break;
        end += length;
    }
    return end - start;
}

} // namespace

QFont font_for(const QString &face, int points, bool bold, bool italic, bool underline, double pixel)
{
    QFont font;
    font.setFamilies(families_for(face));
    // At 96 pixels and 72 points to the inch, 12 points become 16 pixels on a screen; never below
    // 1.
    font.setPixelSize(std::max(1, qRound(points * 96 / 72.0 * pixel)));
    font.setBold(bold);
    font.setItalic(italic);
    font.setUnderline(underline);
    // fitting adds up the widths of single characters, which kerning would falsify.
    font.setKerning(false);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    return font;
}

double line_height(const QFont &font) { return font.pixelSize(); }

QFont narrowed(QFont font, const QString &text, double width)
{
    const QFontMetricsF metrics(font);
    double longest = 0;
    for (const QString &line : QString(text).remove('\r').split('\n')) longest = std::max(longest, metrics.horizontalAdvance(line));
    // A stretch in per cent, rounded down so as not to exceed the width: 200 wide into 150 gives
    // 75.
    if (longest > width) font.setStretch(std::max(1, int(100 * width / longest)));
    return font;
}

double text_baseline(const QFont &font) { return font.pixelSize() * 0.86; }

// Empty text gives one empty line, and a line feed at the end gives an empty last line. Once
// `most` lines are reached, the rest of the text is left out.
QStringList break_lines(const QString &given, const QFont &font, double width, int most)
{
    QString text = given;
    text.remove('\r');
    const QFontMetricsF metrics(font);
    width += overhang * line_height(font);
    QStringList lines;
    qsizetype start = 0;
    while (most == 0 || lines.size() < most) {
        const qsizetype length = fitting(text, start, metrics, width);
        lines << text.mid(start, length);
        start += length;
        if (start >= text.size()) break;
        if (text[start] == '\n' || text[start] == ' ') ++start;
    }
    return lines;
}

void draw_text(QPainter &painter, const QRectF &box, const QString &text, const QFont &font, alignment align, double room)
{
    const double height = line_height(font);
    // With a height of 16, a box of 40 takes (40 + 8) / 16 = 3 lines, one of 39 only 2. The 0.001
    // keeps a quotient just under a whole number from losing a line.
    const int visible_lines = int((box.height() + height / 2) / height + 0.001);
    if (text.isEmpty() || visible_lines < 1) return;

    painter.setFont(font);
    const QFontMetricsF metrics(font);
    double top = box.top();
    const double slack = visible_lines == 1 ? stuck_out * height : 0;
    const QStringList lines = break_lines(text, font, box.width() + slack, visible_lines);
    // Without room the quotient is negative and the pitch stays at the font's height. Three lines
    // of 16 in a room of 52 stand (52 - 16) / 2 = 18 apart; 20 is the most.
    const double apart = std::clamp((room - height) / std::max<double>(1, lines.size() - 1), height, widest_pitch * height);
    for (const QString &line : lines) {
        double left = box.left();
        if (align != alignment::left) {
            // Negative for a line that sticks out: centred, it does so on both sides;
            // right-aligned, on the left.
            const double beside = box.width() - metrics.horizontalAdvance(line);
            left += align == alignment::centre ? beside / 2 : beside;
        }
        painter.drawText(QPointF(left, top + text_baseline(font)), line);
        top += apart;
    }
}

double text_height(const QString &text, const QFont &font, double width)
{
    const double line = line_height(font);
    // Grants the same slack as draw_text does for a single line; asking for two lines is enough to
    // learn whether one will do.
    const bool is_single = break_lines(text, font, width + stuck_out * line, 2).size() == 1;
    return is_single ? line : break_lines(text, font, width).size() * line;
}

void draw_border(QPainter &painter, const QRectF &box, border kind, double pixel)
{
    if (kind == border::none) return;
    const QColor dark("#7f8794"), light("#d3d8df");
    const QColor upper = kind == border::line ? QColor(Qt::black) : kind == border::lowered ? dark : light;
    const QColor lower = kind == border::line ? QColor(Qt::black) : kind == border::lowered ? light : dark;
    // The lower and right edges go first, so that the upper colour wins in the two corners they
    // share.
    painter.fillRect(QRectF(box.left() - pixel, box.bottom(), box.width() + 2 * pixel, pixel), lower);
    painter.fillRect(QRectF(box.right(), box.top() - pixel, pixel, box.height() + 2 * pixel), lower);
    painter.fillRect(QRectF(box.left() - pixel, box.top() - pixel, box.width() + 2 * pixel, pixel), upper);
    painter.fillRect(QRectF(box.left() - pixel, box.top() - pixel, pixel, box.height() + 2 * pixel), upper);
}

} // namespace rt
