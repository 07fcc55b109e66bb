/*
 * Builds and saves a text report that sets the detail string sent to the tax-control disk against
 * the one read back. of_write_report prepares the folder, makes the header and file name from the
 * invoice's keys and passes both strings to comparison. That pads them to one length, marks where
 * they differ and cuts them into blocks under a ruler, then repeats both strings uncut at the end.
 */
#include "ftcommon/helpers/nvo_common.h"

#include "ftcommon/helpers/work_folder.h"
#include "ftcommon/invoice/device_invoice.h"
#include "runtime/core/files.h"

#include <algorithm>

namespace {

constexpr int block_width = 236;
const QChar fill = '^';
const QString line_end = "\r\n";
// Two wide characters and two blanks fill six columns in a fixed-width font, as many as
// marks_label and indent, so the ruler stands over the right characters.
const QString before = "前：  ", after = "后：  ", marks_label = "==    ", indent = "      ";

/// The numbers of a block's columns, written downwards.
QString ruler()
{
    QString lines;
    for (const int power : {100, 10, 1}) {
        lines += indent;
        // Column 236 gets 2, 3 and 6 below one another; column 7 gets two blanks and a 7.
        for (int column = 1; column <= block_width; ++column) lines += column < power ? QChar(' ') : QChar('0' + column / power % 10);
        lines += line_end;
    }
    return lines;
}

QChar mark(QChar front, QChar back)
{
    // Tested first, so a position that only one string reaches counts as missing, not as
    // different.
    if (front == fill || back == fill) return '!';
    return front == back ? ' ' : '#';
}

QString block(const QString &front, const QString &back, const QString &marks, int from, int width)
{
    return QString(indent.size() + block_width, '-') + line_end + //
           before + front.mid(from, width) + line_end +           //
           after + back.mid(from, width) + line_end +             //
           marks_label + marks.mid(from, width) + line_end;
}

QString comparison(const QString &sent, const QString &read_back)
{
    // The string read back starts with a head that the sent one lacks; blanks in its place line
    // the details up. A detail of AB1 against AB2X is then padded to AB1^, gets the marks "  #!"
    // and gives TOTAL = 1.
    QString front = QString(detail_head, ' ') + sent, back = read_back;
    const auto length = std::max(front.size(), back.size());
    front = front.leftJustified(length, fill);
    back = back.leftJustified(length, fill);
    QString marks(detail_head, ' ');
    for (auto i = marks.size(); i < length; ++i) marks += mark(front[i], back[i]);

    const QString gap = line_end.repeated(4);
    // The head gets a block of its own, so column 1 of the ruler is the first character of the
    // detail in the blocks that follow.
    QString lines = gap + ruler() + block(front, back, marks, 0, detail_head);
    for (int from = detail_head; from < length; from += block_width) lines += block(front, back, marks, from, block_width);
    lines += gap + "TOTAL = " + QString::number(marks.count('#')) + line_end;
    return lines + gap + before + sent + line_end + gap + after + read_back + line_end;
}

} // namespace

void nvo_common::of_write_report(const QString &as_fplx, const QString &as_skpbh, const QDate &as_date, const QString &as_fpdm,
                                 const QString &as_fphm, const QString &as_front, const QString &as_after)
{
    // Without a full set of keys, or without the folder, no report is written and the caller isn't
    // told. Empty texts pass; only null ones are refused.
    if (!as_date.isValid() || as_fplx.isNull() || as_skpbh.isNull() || as_fpdm.isNull() || as_fphm.isNull()) return;
    open_to_all("report");
    if (!make_closed_folder("report")) return;
    rt::share_as_folder_above("report");

    const QString header = "发票类型：" + as_fplx + "    开票日期：" + as_date.toString("yyyy-MM-dd") + "    税控盘编号：" + as_skpbh
                         + "    发票代码：" + as_fpdm + "    发票号码：" + as_fphm + line_end;
    const QStringList name {"report/vorn" + as_fplx, as_date.toString("yyyyMMdd"), as_skpbh, as_fpdm, as_fphm};
    of_writetxtfile(name.join('_') + ".txt", header + comparison(as_front, as_after), false);
}
