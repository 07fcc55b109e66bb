/*
 * Draws the stock pictures from short texts of path commands instead of loading image files.
 * `stock_picture` looks the name up, has `to_path` turn the two texts of the drawing into painter
 * paths, and strokes them in two colours, scaled from the 24-unit grid to the size asked for. An
 * unknown name gives a null pixmap, by which a caller can tell that there is no such picture.
 */
#include "runtime/windows/toolkit_p.h"

#include <QHash>
#include <QPainter>
#include <QPainterPath>
#include <QPixmap>
#include <QRegularExpression>

namespace rt {

namespace {

/// A picture on a grid of 24 by 24: what it shows in quiet lines, what it means in the accent colour.
/// M x y: go to, L x y: line to, Z: close, O x y r: circle, R x y w h: rectangle, C x1 y1 x2 y2 x y: curve to.
struct drawing
{
    // Drawn first, so the accent lies on top where the two cross.
    const char *lines;
    const char *accent;
};

// A page with a folded corner, shared by several pictures. Its outline runs from 13,21 round to
// 18,12 and stays open at the lower right, where the accent puts its sign.
constexpr const char *sheet = "M13 21 L4 21 L4 3 L14 3 L18 7 L18 12 M14 3 L14 7 L18 7 M7 10 L14 10 M7 14 L11 14";

// Built at the first call and kept. Keys must be in lower case, because the lookup lowers the name
// it is given.
const QHash<QString, drawing> &pictures()
{
    static const QHash<QString, drawing> all {
        {"table!", {sheet, "M18 15 L18 22 M14.5 18.5 L21.5 18.5"}},
        {"query!", {sheet, "M14.5 18.5 L21.5 18.5"}},
        {"custom094!", {sheet, "M15 16 L21 22 M21 16 L15 22"}},
        {"custom092!", {"M8 16 L4 16 L4 3 L15 3 L15 7", "M8 7 L20 7 L20 21 L8 21 Z M11 12 L17 12 M11 16 L17 16"}},
        {"paste!",
         {"M8 4 L5 4 L5 21 L19 21 L19 4 L16 4 M8 2.5 L16 2.5 L16 6 L8 6 Z",
          "M8 10.5 L9 10.5 M12 10.5 L16 10.5 M8 14 L9 14 M12 14 L16 14 M8 17.5 L9 17.5 M12 17.5 L16 17.5"}},
        {"computetoday!",
         {"M11 20 L3 20 L3 5 L20 5 L20 10 M3 9 L20 9 M7.5 3 L7.5 6.5 M15.5 3 L15.5 6.5", "O 15.5 15.5 3.8 M18.3 18.3 L21.5 21.5"}},
        {"compile!", {"M3 4 L18 4 L12.5 11 L12.5 17 L8.5 20 L8.5 11 Z", "M16 13 L21 13 M16 17 L21 17 M16 21 L21 21"}},
        {"properties!", {"M3 3 L3 21 L21 21", "R 6.5 12 3 6 R 11.5 7 3 11 R 16.5 10 3 8"}},
        {"librarylist!",
         {"R 3 14 18 7 M6.5 17.5 L11 17.5 M17 17.5 L17.5 17.5", "M8 11 L8 3 M5 6 L8 3 L11 6 M16 3 L16 11 M13 8 L16 11 L19 8"}},
        {"print!",
         {"M7 9 L7 3 L17 3 L17 9 M7 17 L3 17 L3 9 L21 9 L21 17 L17 17 M17 12.5 L18 12.5", "M7 14 L17 14 L17 21 L7 21 Z M10 17.5 L14 17.5"}},
        {"custom096!",
         {"M3 6 L12 6 M18 6 L21 6 M3 12 L5 12 M11 12 L21 12 M3 18 L13 18 M19 18 L21 18", "O 15 6 2.5 O 8 12 2.5 O 16 18 2.5"}},
        {"help!", {"O 12 12 9", "M9 9.5 C9 5.5 15 5.5 15 9.5 C15 12 12 12 12 14.5 M12 17.2 L12 17.4"}},
        {"exit!", {"M14 7 L14 3 L4 3 L4 21 L14 21 L14 17", "M9 12 L21 12 M17 8 L21 12 L17 16"}},
        {"custom082!", {"M20 11 L20 4 L3 4 L3 20 L10 20 M3 8.5 L20 8.5", "M13 21 L14 17.5 L19.5 12 L22 14.5 L16.5 20 Z"}},
        {"library!",
         {"O 9 8 4 M2.5 20 C2.5 12.5 15.5 12.5 15.5 20 Z", "M16 4.5 C20 5 20 11 16 11.5 M18 14.5 C20.5 15.5 21.5 17.5 21.5 20 L19 20"}},
        {"registrationdir!",
         {"M4 6 C4 2 20 2 20 6 C20 10 4 10 4 6 L4 18 C4 20 8 21 11 21 M20 6 L20 10",
          "M13.5 17 C14 12 21 12 21.5 16 M21.5 12.5 L21.5 16 L18 16 M21 19 C19.5 22.5 15 22 14 19.5"}},
        {"newspapercolumns!",
         {"M4 4 L18 4 L18 20 L4 20 Z M18 9 L21 9 L21 18 C21 20 19.5 20 18 20",
          "M7 8 L15 8 M7 12 L10 12 M7 16 L10 16 M12.5 12 L15 12 M12.5 16 L15 16"}},
        {"appicon!", {"M4 3 L20 3 L20 21 L17.3 19 L14.7 21 L12 19 L9.3 21 L6.7 19 L4 21 Z", "M8 8 L16 8 M8 12 L16 12 M8 15.5 L12 15.5"}},
    };
    return all;
}

QPainterPath to_path(const char *commands)
{
    // A capital letter and all that follows up to the next one: "M13 21 L4 21" gives M with "13 21
    // " and L with "4 21 ". The spaces left over are skipped when the numbers are split.
    static const QRegularExpression parts("([A-Z])([^A-Z]*)");
    QPainterPath path;
    for (const QRegularExpressionMatch &part : parts.globalMatch(QString::fromLatin1(commands))) {
        std::vector<double> n;
        for (const QString &number : part.captured(2).split(' ', Qt::SkipEmptyParts)) n.push_back(number.toDouble());
        // The numbers are taken by index without counting them, so each command in the table must
        // bring its full set: two for M and L, six for C, three for O and four for R.
        switch (part.captured(1)[0].toLatin1()) {
        case 'M': path.moveTo(n[0], n[1]); break;
        case 'L': path.lineTo(n[0], n[1]); break;
        case 'C': path.cubicTo(n[0], n[1], n[2], n[3], n[4], n[5]); break;
        case 'O': path.addEllipse(QPointF(n[0], n[1]), n[2], n[2]); break;
        case 'R': path.addRect(n[0], n[1], n[2], n[3]); break;
        // Z needs no numbers; it draws a line back to where the current part began.
        default: path.closeSubpath();
        }
    }
    return path;
}

} // namespace

QPixmap stock_picture(const QString &name, int width, int height)
{
    const auto found = pictures().constFind(name.toLower());
    if (found == pictures().constEnd()) return {};

    // The picture is square, with the shorter side deciding: 32 by 16 gives 16. If either size is
    // not positive, the grid's own 24 is used.
    const int side = width > 0 && height > 0 ? std::min(width, height) : 24;
    QPixmap picture = clear_picture(side, side);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // From here on, coordinates are in grid units. For a side of 16 the factor is 2/3, so a point
    // at 21 lands on 14 and the pen of 1.7 becomes about 1.1 pixels wide.
    painter.scale(side / 24.0, side / 24.0);
    const auto draw = [&](const char *commands, const char *colour) {
        painter.setPen(QPen(QColor(colour), 1.7, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.drawPath(to_path(commands));
    };
    // Filled before the strokes, which would otherwise be partly covered by the white.
    if (found.key() == "appicon!") painter.fillPath(to_path(found->lines), Qt::white); // it stands on title bars
    draw(found->lines, "#5b6570");
    draw(found->accent, "#2f6fad");
    return picture;
}

} // namespace rt
