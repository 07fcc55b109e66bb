#include "outside/switchboard/switchboard.h"
#include "outside/workbook/cell_texts_p.h"
#include "outside/workbook/workbook.h"
#include "runtime/core/files.h"

#include <QDir>
#include <QStorageInfo>
#include <QTemporaryFile>

#include <xlsxwriter.h>

#include <cstring>
#include <map>

/// Writes a workbook row by row, none of which the library keeps in memory.
class xlsx_file
{
public:
    explicit xlsx_file(const workbook &book) : book_(book), above_(book.columns_.size()) {}
    bool write_to(const QString &file);

private:
    using style = std::pair<workbook::look, bool>; ///< with a border or without

    bool has_room() const;
    void write_row(long row);
    void fit_height(long row, const workbook::cell &merged);
    void write_cell(long row, lxw_col_t column, const workbook::cell &cell, lxw_format *format);
    void write_text(long row, lxw_col_t column, const char *text, lxw_format *format);
    lxw_format *format_of(lxw_col_t column, const workbook::cell &cell);
    lxw_format *make_format(const style &wanted);
    void check(lxw_error result) { failed_ |= result != LXW_NO_ERROR; }

    const workbook &book_;
    lxw_workbook *file_ = nullptr;
    lxw_worksheet *sheet_ = nullptr;
    std::map<style, lxw_format *> formats_;
    std::vector<std::pair<workbook::look, lxw_format *>> above_; ///< most cells look like the one above them
    bool failed_ = false;
};

bool xlsx_file::write_to(const QString &file)
{
    QByteArray temporary_folder = QFile::encodeName(QDir::tempPath());
    lxw_workbook_options options {};
    options.tmpdir = temporary_folder.data();
    options.constant_memory = LXW_TRUE;
    file_ = workbook_new_opt(QFile::encodeName(file).constData(), &options);
    sheet_ = file_ ? workbook_add_worksheet(file_, nullptr) : nullptr;
    if (!sheet_) {
        lxw_workbook_free(file_);
        return false;
    }

    long rows = 0;
    for (lxw_col_t at = 0; const workbook::sheet_column &column : book_.columns_) {
        if (column.width > 0) check(worksheet_set_column(sheet_, at, at, column.width, nullptr));
        rows = std::max(rows, long(column.cells.size()));
        ++at;
    }
    for (long row = 1; row <= rows && !failed_; ++row) write_row(row);
    failed_ |= !has_room();
    check(workbook_close(file_));
    return !failed_;
}

/// The library gathers the rows in a temporary file and copies that once before it packs them. Of a full disk it
/// would say nothing, and pack what is there.
bool xlsx_file::has_room() const
{
    constexpr qint64 for_all_else = 1 << 20;
    FILE *rows = sheet_->optimize_tmpfile;
    const QStorageInfo disk(QDir::tempPath());
    return rows && std::fflush(rows) == 0 && !std::ferror(rows)
        && (!disk.isReady() || disk.bytesAvailable() > std::ftell(rows) + for_all_else);
}

void xlsx_file::write_row(long row)
{
    for (lxw_col_t column = 0; column < book_.columns_.size(); ++column) {
        const workbook::cell &cell = book_.columns_[column].at(row);
        lxw_format *format = format_of(column, cell);
        const auto merged =
            std::ranges::find_if(book_.merges_, [&](const auto &one) { return one.row == row && one.first_column == column + 1; });
        if (merged == book_.merges_.end()) {
            write_cell(row, column, cell, format);
            continue;
        }
        fit_height(row, cell);
        const auto last = lxw_col_t(merged->last_column - 1);
        check(worksheet_merge_range(sheet_, lxw_row_t(row - 1), column, lxw_row_t(row - 1), last, "", format));
        write_cell(row, std::exchange(column, last), cell, format);
    }
}

/// Spreadsheet programs fit a row's height to its cells, but not to merged ones.
void xlsx_file::fit_height(long row, const workbook::cell &merged)
{
    const double height = merged.own.size.value_or(0) * 1.5;
    if (height > LXW_DEF_ROW_HEIGHT) check(worksheet_set_row(sheet_, lxw_row_t(row - 1), height, nullptr));
}

void xlsx_file::write_cell(long row, lxw_col_t column, const workbook::cell &cell, lxw_format *format)
{
    constexpr int first_year = 1900; // of a spreadsheet's calendar
    const auto line = lxw_row_t(row - 1);
    switch (cell.holds) {
    case workbook::kind::empty: return check(worksheet_write_blank(sheet_, line, column, format));
    case workbook::kind::text: return write_text(row, column, cell.text, format);
    case workbook::kind::number: return check(worksheet_write_number(sheet_, line, column, number_in<double>(cell.text), format));
    case workbook::kind::date: {
        const auto [day, time] = moment_in(cell.text).value();
        if (day.year() < first_year) return write_text(row, column, cell.text, format);
        lxw_datetime when {day.year(), day.month(), day.day(), time.hour(), time.minute(), double(time.second())};
        return check(worksheet_write_datetime(sheet_, line, column, &when, format));
    }
    }
}

/// The library would write U+FFFE and U+FFFF as they are, and no program opens XML that holds them.
void xlsx_file::write_text(long row, lxw_col_t column, const char *text, lxw_format *format)
{
    QByteArray mended;
    if (std::strstr(text, "\xEF\xBF"))
        text = (mended = QByteArray(text).replace("\uFFFE", "\uFFFD").replace("\uFFFF", "\uFFFD")).constData();
    check(worksheet_write_string(sheet_, lxw_row_t(row - 1), column, text, format));
}

lxw_format *xlsx_file::format_of(lxw_col_t column, const workbook::cell &cell)
{
    const workbook::sheet_column &of = book_.columns_[column];
    workbook::look look = cell.own.over(of.common);
    if (cell.holds == workbook::kind::date && !look.numberformat) look.numberformat = workbook::format::date;

    auto &[look_above, format] = above_[column];
    if (format && look == look_above) return format;
    lxw_format *&known = formats_[{look, of.border}];
    if (!known) known = make_format({look, of.border});
    look_above = look;
    return format = known;
}

lxw_format *xlsx_file::make_format(const style &wanted)
{
    static constexpr const char *number_formats[] = {"General", "@", "yyyy-m-d", "0.00_   "};
    static constexpr uint8_t alignments[] = {LXW_ALIGN_NONE, LXW_ALIGN_CENTER, LXW_ALIGN_RIGHT};
    const auto &[look, border] = wanted;
    lxw_format *format = workbook_add_format(file_);
    if (look.numberformat) format_set_num_format(format, number_formats[int(*look.numberformat)]);
    if (look.horizontalalignment) format_set_align(format, alignments[int(*look.horizontalalignment)]);
    if (look.bold == true) format_set_bold(format);
    if (look.italic == true) format_set_italic(format);
    if (look.size) format_set_font_size(format, *look.size);
    if (border) format_set_border(format, LXW_BORDER_THIN);
    return format;
}

bool workbook::saveas(const QString &file) const
{
    if (const auto answer = switchboard::ask("saveas", {file})) return answer->result;
    QTemporaryFile packed;
    return packed.open() && xlsx_file(*this).write_to(packed.fileName()) && rt::copy_file(packed.fileName(), file);
}
