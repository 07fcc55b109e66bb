#pragma once

#include "runtime/windows/control.h"

#include <QFont>
#include <QRectF>
#include <QString>
#include <QStringList>

class QPainter;

/// Text and borders as windows and printed pages show them; for the runtime's own sources.
namespace rt {

/// A face that is missing is replaced by one of the same widths: a Latin letter of "宋体" is half as wide as a
/// Chinese character, "Courier New" keeps its pitch. `pixel` is the size of one screen pixel in the painter's
/// units: 1 on a screen, more on paper.
QFont font_for(const QString &face, int points, bool bold = false, bool italic = false, bool underline = false, double pixel = 1);

/// Breaks after any character; the one blank at a break is dropped. `most`: how many lines are wanted, 0: all.
QStringList break_lines(const QString &text, const QFont &font, double width, int most = 0);

/// Lines stand as far apart as the font is high, whatever line height the face asks for.
double line_height(const QFont &font);
/// Narrow enough for the text's longest line.
QFont narrowed(QFont font, const QString &text, double width);
/// From a line's top down to its baseline.
double text_baseline(const QFont &font);

/// Sets plain text into a box, in the painter's pen: a line is drawn whole when at least half of it lies in the
/// box, else not at all.
/// With `room`, lines stand apart as far as that much height allows.
void draw_text(QPainter &painter, const QRectF &box, const QString &text, const QFont &font, alignment align, double room = 0);

/// How high the text's box must be for all of it to be drawn.
double text_height(const QString &text, const QFont &font, double width);

/// The border lies around the box, not inside it.
void draw_border(QPainter &painter, const QRectF &box, border kind, double pixel = 1);

} // namespace rt
