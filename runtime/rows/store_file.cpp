/*
 * Writes the shown rows of a store as a file with tabs between the cells: a line of column names,
 * then one line for each row. `save` builds the lines in one reused string, where a value follows
 * a mark of its kind, and answers -1 at the first write that fails.
 */
#include "runtime/core/files.h"
#include "runtime/core/handover_file.h"
#include "runtime/rows/row_buffer_p.h"
#include "runtime/rows/store.h"
#include "runtime/rows/store_state_p.h"

#include <QFile>

#include <cstdio>

namespace rt {

namespace {

// Tabs and line feeds within a text are escaped, so that real ones only separate cells and rows: a
// tab becomes a backslash and t, a backslash is doubled.
void add_text(std::string &line, std::string_view text)
{
    line += handover::text;
    for (const char one : text) {
        if (one == '\\' || one == '\t' || one == '\n') line += '\\';
        line += one == '\t' ? 't' : one == '\n' ? 'n' : one;
    }
}

void add_moment(std::string &line, cell moment)
{
    int year, month, day;
    row_buffer::day_of(moment).getDate(&year, &month, &day);
    const QTime time = row_buffer::time_of(moment);
    char text[80];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", year, month, day, time.hour(), time.minute(), time.second());
    line += handover::date;
    line += text;
}

void add_cell(std::string &line, column_type type, cell what)
{
    // Null leaves the cell without even a mark, which tells it from an empty text.
    if (what == null_cell) return;
    switch (type) {
    case column_type::text: return add_text(line, row_buffer::text_of(what));
    case column_type::datetime: return add_moment(line, what);
    case column_type::decimal: line += handover::number + decimal::from_ten_thousandths(what).to_string().toStdString(); return;
    case column_type::integer: line += handover::number + std::to_string(what); return;
    }
}

} // namespace

int store::save(const QString &file) const
{
    const row_buffer &rows = *state_->buffer;
    QFile target(path(file));
    std::string line;
    const auto write_line = [&](const auto &add) {
        line.clear();
        for (std::size_t i = 0; i < rows.columns.size(); ++i) {
            if (i > 0) line += '\t';
            add(i);
        }
        line += '\n';
        return target.write(line.data(), qint64(line.size())) == qint64(line.size());
    };
    if (!target.open(QIODevice::WriteOnly) || !write_line([&](std::size_t i) { add_text(line, rows.columns[i].name.toStdString()); }))
        return -1;
    for (const stored_row *row : rows.shown())
        if (!write_line([&](std::size_t i) { add_cell(line, rows.columns[i].type, row->cells[i]); })) return -1;
    // Writes are buffered, so a full disk may show only here.
    return target.flush() ? 1 : -1;
}

} // namespace rt
