#include "outside/workbook/workbook.h"

#include "outside/switchboard/switchboard.h"
#include "outside/workbook/cell_texts_p.h"
#include "runtime/core/files.h"
#include "runtime/core/handover_file.h"

#include <QFile>

#include <cstring>

namespace {

/// Longer rows of digits are codes, which a spreadsheet program would round.
constexpr int most_general_digits = 11;

std::string_view without_midnight(std::string_view date) { return date.ends_with(" 00:00:00") ? date.substr(0, 10) : date; }

std::string_view without_trailing_zeros(std::string_view number)
{
    if (number.find('.') == number.npos) return number;
    number = number.substr(0, number.find_last_not_of('0') + 1);
    return number.ends_with('.') ? number.substr(0, number.size() - 1) : number;
}

/// Turns "\\", "\t" and "\n" into what they stand for; false at any other backslash.
bool unescape(char *text)
{
    char *to = std::strchr(text, '\\');
    if (!to) return true;
    for (const char *from = to; *from; ++from, ++to) {
        *to = *from;
        if (*from != '\\') continue;
        switch (*++from) {
        case '\\': break;
        case 't': *to = '\t'; break;
        case 'n': *to = '\n'; break;
        default: return false;
        }
    }
    *to = '\0';
    return true;
}

} // namespace

workbook::look workbook::look::over(const look &below) const
{
    const auto either = [](const auto &own, const auto &other) { return own ? own : other; };
    return {either(numberformat, below.numberformat), either(horizontalalignment, below.horizontalalignment), either(bold, below.bold),
            either(italic, below.italic), either(size, below.size)};
}

// --- The file that a store hands over

bool workbook::open(const QString &file)
{
    if (const auto answer = switchboard::ask("open", {file})) return answer->result;
    QFile source(rt::path(file));
    if (!source.open(QIODevice::ReadOnly) || source.atEnd()) return false;
    for (long row = 1; !source.atEnd(); ++row) {
        const QByteArray line = source.readLine();
        if (!line.endsWith('\n')) return false;
        std::string_view rest(line.constData(), std::size_t(line.size()));
        for (int column = 1; !rest.empty(); ++column) {
            const std::size_t length = std::min(rest.find('\t'), rest.size() - 1);
            if (!take_over(row, column, rest.substr(0, length))) return false;
            rest.remove_prefix(length + 1);
        }
    }
    return true;
}

bool workbook::take_over(long row, int column, std::string_view field)
{
    if (field.empty()) return true;
    const std::string_view content = field.substr(1);
    if (field[0] == rt::handover::text && content.empty()) return true;
    char *kept = keep(content);
    const auto put = [&](kind holds) {
        cell_at(row, column) = {kept, holds};
        return true;
    };
    switch (field[0]) {
    case rt::handover::text: return unescape(kept) && put(kind::text);
    case rt::handover::number: return is_decimal(content) && put(kind::number);
    case rt::handover::date: return moment_in(content) && put(kind::date);
    default: return false;
    }
}

/// With a closing zero byte; one inside the text would end it early, and becomes a blank.
char *workbook::keep(std::string_view text)
{
    auto *kept = static_cast<char *>(memory_.allocate(text.size() + 1, 1));
    kept[text.copy(kept, text.size())] = '\0';
    if (text.find('\0') != text.npos) std::replace(kept, kept + text.size(), '\0', ' ');
    return kept;
}

// --- Cells

const workbook::cell &workbook::sheet_column::at(long row) const
{
    static const cell unused;
    return std::size_t(row) <= cells.size() ? cells[std::size_t(row) - 1] : unused;
}

workbook::cell &workbook::cell_at(long row, int column)
{
    std::pmr::deque<cell> &cells = column_at(column).cells;
    while (cells.size() < std::size_t(row)) cells.emplace_back();
    return cells[std::size_t(row) - 1];
}

QString workbook::value(long row, int column) const
{
    if (std::size_t(column) > columns_.size()) return {};
    const cell &found = columns_[std::size_t(column) - 1].at(row);
    std::string_view text = found.text;
    if (found.holds == kind::number) text = without_trailing_zeros(text);
    if (found.holds == kind::date) text = without_midnight(text);
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

void workbook::set_value(long row, int column, const QString &text)
{
    cell &target = cell_at(row, column);
    const QByteArray bytes = text.toUtf8();
    const std::string_view typed(bytes.constData(), std::size_t(bytes.size()));
    const auto kind_under = [typed](format numberformat) {
        switch (numberformat) {
        case format::text: return kind::text;
        case format::date: return moment_in(typed) ? kind::date : kind::text;
        case format::general:
            if (std::ranges::count_if(typed, is_digit) > most_general_digits) return kind::text;
            break;
        case format::amount: break;
        }
        return is_decimal(typed) ? kind::number : kind::text;
    };
    target.text = keep(typed);
    target.holds =
        typed.empty() ? kind::empty : kind_under(target.own.over(column_at(column).common).numberformat.value_or(format::general));
}

void workbook::set_look(long row, int column, const look &with)
{
    look &own = cell_at(row, column).own;
    own = with.over(own);
}

void workbook::merge(long row, int first_column, int last_column)
{
    if (last_column <= first_column) return;
    cell_at(row, last_column);
    merges_.push_back({row, first_column, last_column});
}

void workbook::insert_first_row()
{
    for (sheet_column &column : columns_)
        if (!column.cells.empty()) column.cells.emplace_front();
    for (merged_cells &merged : merges_) ++merged.row;
}

// --- Columns

workbook::sheet_column &workbook::column_at(int column)
{
    while (columns_.size() < std::size_t(column)) columns_.push_back({std::pmr::deque<cell>(&memory_)});
    return columns_[std::size_t(column) - 1];
}

void workbook::set_column_look(int column, const look &with)
{
    sheet_column &target = column_at(column);
    target.common = with.over(target.common);
    for (cell &one : target.cells) one.own = with.over(one.own);
}

void workbook::set_column_width(int column, double characters) { column_at(column).width = characters; }

void workbook::set_column_border(int column) { column_at(column).border = true; }

void workbook::delete_column(int column)
{
    if (std::size_t(column) <= columns_.size()) columns_.erase(columns_.begin() + column - 1);
    for (merged_cells &merged : merges_) {
        if (merged.first_column > column) --merged.first_column;
        if (merged.last_column >= column) --merged.last_column;
    }
    std::erase_if(merges_, [](const merged_cells &merged) { return merged.last_column <= merged.first_column; });
}
