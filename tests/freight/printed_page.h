#pragma once

#include "runtime/core/text.h"
#include "runtime/grid/printing.h"
#include "runtime/rows/store.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QProcess>
#include <QRectF>
#include <QRegularExpression>

#include <algorithm>

/// Where the words of a printed page really stand, in points.
struct printed_word
{
    QString text;
    QRectF at;
};
using printed_page = std::vector<printed_word>;

/// Without blanks and without the variants of characters that the font's glyphs lead back to.
inline QString plain(const QString &text)
{
    return text.normalized(QString::NormalizationForm_KC).replace(u'⻋', u'车').replace(u'⻆', u'角').remove(QRegularExpression("\\s"));
}

/// All pages of a file, one over the other.
inline printed_page words_of(const QString &file)
{
    QProcess reader;
    reader.start("pdftotext", {"-bbox", file, "-"});
    EXPECT_TRUE(reader.waitForFinished());

    static const QRegularExpression word("<word xMin=\"(.+)\" yMin=\"(.+)\" xMax=\"(.+)\" yMax=\"(.+)\">(.+)</word>");
    printed_page page;
    for (const QRegularExpressionMatch &found : word.globalMatch(QString::fromUtf8(reader.readAllStandardOutput()))) {
        const QString text = found.captured(5).replace("&lt;", "<").replace("&gt;", ">").replace("&amp;", "&");
        const QRectF font_box(QPointF(found.captured(1).toDouble(), found.captured(2).toDouble()),
                              QPointF(found.captured(3).toDouble(), found.captured(4).toDouble()));
        page.push_back({plain(text), font_box.adjusted(0, 0.2 * font_box.height(), 0, -0.15 * font_box.height())});
    }
    return page;
}

inline printed_page print_page(const rt::store &rows)
{
    const QString file = QDir(qEnvironmentVariable("PRINT_TO")).filePath("page.pdf");
    QFile::remove(file);
    EXPECT_EQ(rt::print(rows, "page"), 1);
    return words_of(file);
}

/// Takes layout units to points on the page.
inline QRectF on_page(const rt::store &rows, rt::place at)
{
    const double points_per_pixel = 72 / 96.0, points_per_margin = 72 / 254.0;
    const rt::page_setting &page = rows.layout().page;
    return {page.left * points_per_margin + at.x * 7 / 32.0 * points_per_pixel,
            page.top * points_per_margin + at.y / 4.0 * points_per_pixel, at.width * 7 / 32.0 * points_per_pixel,
            at.height / 4.0 * points_per_pixel};
}

/// The box between ruling lines in which a point lies; without lines around it, the page.
inline QRectF ruled_box(const std::vector<QRectF> &lines, QPointF inside)
{
    double left = 0, top = 0, right = 10000, bottom = 10000;
    for (const QRectF &line : lines) {
        if (line.width() == 0 && line.top() <= inside.y() && inside.y() <= line.bottom()) {
            if (line.x() < inside.x())
                left = std::max(left, line.x());
            else
                right = std::min(right, line.x());
        }
        if (line.height() == 0 && line.left() <= inside.x() && inside.x() <= line.right()) {
            if (line.y() < inside.y())
                top = std::max(top, line.y());
            else
                bottom = std::min(bottom, line.y());
        }
    }
    return {QPointF(left, top), QPointF(right, bottom)};
}

/// All that stands in a box, line by line.
inline QString text_in(const QRectF &box, const printed_page &page)
{
    printed_page words;
    std::ranges::copy_if(page, std::back_inserter(words), [&](const printed_word &word) { return box.contains(word.at.center()); });
    std::ranges::sort(words, {}, [](const printed_word &word) { return std::pair(qRound(word.at.center().y() / 3), word.at.left()); });
    QString text;
    for (const printed_word &word : words) text += word.text;
    return text;
}

/// What is wrong on a page with ruling lines: words that cross a line or each other, and texts that are not whole in
/// the ruled box in which their object begins.
inline std::string misplaced(const printed_page &page, const rt::store &rows)
{
    QStringList faults;
    std::vector<QRectF> lines;
    for (const rt::object &one : rows.layout().detail.objects)
        if (one.kind == rt::object_kind::line && one.look.visible) lines.push_back(on_page(rows, one.at));

    for (auto word = page.begin(); word != page.end(); ++word) {
        const QRectF ink = word->at.adjusted(1, 0, -1, 0);
        const auto crossed = [&](const QRectF &line) {
            return line.left() < ink.right() && line.right() > ink.left() && line.top() < ink.bottom() && line.bottom() > ink.top();
        };
        if (std::ranges::any_of(lines, crossed)) faults << word->text + " crosses a line";
        for (auto other = word + 1; other != page.end(); ++other)
            if (ink.intersects(other->at)) faults << word->text + " meets " + other->text;
    }

    for (const rt::object &one : rows.layout().detail.objects) {
        if (!one.look.visible || (one.kind != rt::object_kind::text && one.kind != rt::object_kind::column)) continue;
        const rt::value held = one.kind == rt::object_kind::text ? rt::value(one.text) : rows.cell(1, one.name);
        const QString wanted = plain(one.look.format.isEmpty() ? QString(held.text()) : rt::format(held, one.look.format));
        const QPointF start = on_page(rows, {one.at.x + 8, one.at.y + 28, 0, 0}).topLeft();
        const QString found = text_in(ruled_box(lines, start), page);
        if (!found.contains(wanted)) faults << one.name + " lacks " + wanted + " in " + found;
    }
    return faults.join("\n").toStdString();
}

/// The words of one page that do not stand at the same place on the other.
inline std::string missing(const printed_page &page, const printed_page &other)
{
    QStringList words;
    for (const printed_word &word : page)
        if (std::ranges::none_of(other, [&](const printed_word &same) {
                return same.text == word.text && (same.at.topLeft() - word.at.topLeft()).manhattanLength() < 0.1;
            }))
            words << word.text;
    return words.join("\n").toStdString();
}

/// The text of each page that has been printed since the last call, as `plain` gives it.
inline QStringList pages_printed()
{
    QStringList pages;
    for (const QFileInfo &printed : QDir(qEnvironmentVariable("PRINT_TO")).entryInfoList({"*.pdf"})) {
        QProcess reader;
        reader.start("pdftotext", {"-layout", printed.filePath(), "-"});
        EXPECT_TRUE(reader.waitForFinished());
        QFile::remove(printed.filePath());
        for (const QString &page : QString::fromUtf8(reader.readAllStandardOutput()).split('\f', Qt::SkipEmptyParts)) pages << plain(page);
    }
    return pages;
}
