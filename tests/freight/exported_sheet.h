/*
 * Lets a test answer the questions of a list's save button and read the saved workbook back. The
 * constructor unpacks the archive's parts with unzip and parses them, first the styles and then
 * the first sheet, since a cell's style number is looked up among the looks and decides whether
 * its number is a date. Afterwards tests ask by position, by line or by heading; positions beyond
 * the data give empty cells and do not fail.
 */
#pragma once

#include "runtime/core/files.h"
#include "runtime/testing/testing.h"

#include <QMap>
#include <QProcess>
#include <QXmlStreamReader>

/// The operator's answers to a list's save button: yes, this new file, and no need to see it.
inline void expect_export(const QString &file)
{
    rt::testing::expect_question("是否保存为Excel文件？", rt::answer::yes);
    rt::testing::expect_file(file);
    rt::testing::expect_question("数据已经保存成功，是否现在查看保存结果？", rt::answer::no);
}

/// An .xlsx file, unpacked. Rows count from 1.
class exported_sheet
{
public:
    struct cell
    {
        QString text; ///< a number's shortest digits, a date as "2013-05-01" or "2013-05-01 08:30:00"
        QString kind; ///< "text", "number", "date", "formula"; "" when empty
        QString look; ///< size, then what it has of: "10 bold italic right border @"
    };

    explicit exported_sheet(const QString &file) : file_(rt::path(file))
    {
        read_looks();
        read_cells();
    }

    int row_count() const { return int(rows_.size()); }
    cell at(int row, int column) const { return rows_.value(row - 1).value(column - 1); }

    /// The texts of a row up to the last one, with "|" between them.
    QString line(int row) const
    {
        QStringList texts;
        for (const cell &one : rows_.value(row - 1)) texts << one.text;
        while (texts.endsWith("")) texts.removeLast();
        return texts.join('|');
    }

    QStringList lines() const
    {
        QStringList all;
        for (int row = 1; row <= row_count(); ++row) all << line(row);
        return all;
    }

    /// The cells under a heading, from the top.
    QList<cell> under(const QString &heading) const
    {
        for (int row = 1; row <= row_count(); ++row) {
            // Finds a heading by its exact text in the first row that has it. A "|" inside a cell
            // to its left would shift the column found.
            const int column = int(line(row).split('|').indexOf(heading)) + 1;
            if (column == 0) continue;
            QList<cell> cells;
            while (++row <= row_count()) cells << at(row, column);
            return cells;
        }
        // A missing heading fails the test here, so that the empty list is not taken for an empty
        // column.
        ADD_FAILURE() << "no heading " << heading.toStdString();
        return {};
    }

    QStringList texts_under(const QString &heading) const
    {
        QStringList texts;
        for (const cell &one : under(heading)) texts << one.text;
        return texts;
    }

    QStringList merged;       ///< "A1:D1"
    QMap<int, double> widths; ///< by column, in characters, with the file's padding of 5/7

private:
    /// Calls `opened` at each element of one of the archive's files.
    void walk(const QString &part, const std::function<void(QXmlStreamReader &)> &opened) const
    {
        QProcess unzip;
        // With -p, unzip writes the part to its output, so no temporary files are left. The wait
        // has no time limit.
        unzip.start("unzip", {"-p", file_, part});
        EXPECT_TRUE(unzip.waitForFinished(-1) && unzip.exitCode() == 0) << "cannot unpack " << file_.toStdString();
        QXmlStreamReader xml(unzip.readAllStandardOutput());
        while (!xml.atEnd())
            if (xml.readNext() == QXmlStreamReader::StartElement) opened(xml);
        EXPECT_FALSE(xml.hasError()) << xml.errorString().toStdString();
    }

    static QString attribute(const QXmlStreamReader &xml, const QString &name) { return xml.attributes().value(name).toString(); }

    void read_looks()
    {
        // Number format 49 is built into the file format and not listed in the styles, so it is
        // entered by hand.
        QMap<QString, QString> formats {{"49", "@"}};
        QList<QStringList> fonts;
        // The styles hold two lists of xf elements. Cells refer by index to the one in cellXfs, so
        // counting the earlier one would shift the looks.
        bool of_cells = false;
        walk("xl/styles.xml", [&](QXmlStreamReader &xml) {
            const QStringView name = xml.name();
            if (name == u"numFmt") formats[attribute(xml, "numFmtId")] = attribute(xml, "formatCode");
            if (name == u"font") fonts.emplace_back();
            // Put in front because bold and italic may come before the size in the file.
            if (name == u"sz") fonts.last().prepend(attribute(xml, "val"));
            if (name == u"b" || name == u"i") fonts.last() << (name == u"b" ? "bold" : "italic");
            if (name == u"cellXfs") of_cells = true;
            if (name == u"xf" && of_cells) {
                looks_ << fonts.value(attribute(xml, "fontId").toInt());
                // The empty text keeps a place for the alignment, which comes later as a child
                // element. In "10", "bold", "", "border", "@" it is the third from the end, index
                // 2, however many font words precede it.
                looks_.last() << "" << (attribute(xml, "borderId") == "0" ? "" : "border") << formats.value(attribute(xml, "numFmtId"));
            }
            if (name == u"alignment") looks_.last()[looks_.last().size() - 3] = attribute(xml, "horizontal");
        });
        for (QStringList &look : looks_) look.removeAll("");
    }

    void read_cells()
    {
        cell *current = nullptr;
        walk("xl/worksheets/sheet1.xml", [&](QXmlStreamReader &xml) {
            const QString name = xml.name().toString();
            if (name == "col")
                for (int at = attribute(xml, "min").toInt(); at <= attribute(xml, "max").toInt(); ++at)
                    widths[at] = attribute(xml, "width").toDouble();
            if (name == "mergeCell") merged << attribute(xml, "ref");
            // The file can skip empty rows and cells. Resizing to the given number fills the gaps
            // with empty ones, so that positions stay true.
            if (name == "row") rows_.resize(attribute(xml, "r").toInt());
            if (name == "c") {
                rows_.last().resize(column_of(attribute(xml, "r")));
                // Valid until the next cell or row resizes the lists; it is set anew at each cell.
                current = &rows_.last().last();
                current->look = looks_.value(attribute(xml, "s").toInt()).join(' ');
            }
            if (name == "f") current->kind = "formula";
            if (name == "t") *current = {xml.readElementText(), "text", current->look};
            // A formula's stored result is passed over, because its f element came first and has
            // set the kind.
            if (name == "v" && current->kind.isEmpty()) take_number(*current, xml.readElementText().toDouble());
        });
    }

    static int column_of(const QString &reference)
    {
        int column = 0;
        // Reads the letters as digits of base 26 counting from 1: for AB12, A gives 1 and B gives
        // 1 * 26 + 2 = 28. The digits are skipped.
        for (const QChar one : reference)
            if (one.isLetter()) column = column * 26 + one.unicode() - 'A' + 1;
        return column;
    }

    static void take_number(cell &into, double number)
    {
        // Day 0 of the serial dates is 30 December 1899, so 41395 is 2013-05-01. Rounding to whole
        // seconds keeps 08:30:00 from turning into 08:29:59.
        const QDateTime moment = QDate(1899, 12, 30).startOfDay(Qt::UTC).addSecs(qRound64(number * 24 * 60 * 60));
        const bool is_date = into.look.contains("yyyy");
        into.kind = is_date ? "date" : "number";
        into.text = is_date ? moment.toString("yyyy-MM-dd HH:mm:ss").remove(" 00:00:00") : QString::number(number, 'g', 15);
    }

    QString file_;
    QList<QStringList> looks_;
    QList<QList<cell>> rows_;
};
