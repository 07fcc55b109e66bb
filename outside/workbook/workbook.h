#pragma once

#include "runtime/core/large_blocks.h"

#include <QString>

#include <deque>
#include <memory_resource>
#include <optional>
#include <string_view>
#include <vector>

/// Stands for the spreadsheet program: one sheet, saved as an .xlsx file. Rows and columns count from 1.
class workbook
{
public:
    enum class format : char { general, text, date, amount }; ///< none, "@", "yyyy-m-d", "0.00_   "
    enum class alignment : char { general, centre, right };

    /// What is left out stays as it is; a cell's own goes before its column's.
    struct look
    {
        std::optional<format> numberformat {};
        std::optional<alignment> horizontalalignment {};
        std::optional<bool> bold {};
        std::optional<bool> italic {};
        std::optional<char> size {}; ///< in points

        look over(const look &below) const;
        friend auto operator<=>(const look &, const look &) = default;
    };

    /// Fills an empty workbook from the file that a store has saved; false when that is missing or faulty.
    [[nodiscard]] bool open(const QString &file);
    /// Replaces the file at the very end, so that a failure leaves the old one.
    [[nodiscard]] bool saveas(const QString &file) const;

    /// The text, a number's plain digits, or "YYYY-MM-DD" with " HH:MM:SS" unless it is midnight.
    QString value(long row, int column) const;
    /// Types the text under the cell's number format. What does not fit stays a text; nothing becomes a formula.
    void set_value(long row, int column, const QString &text);
    void set_look(long row, int column, const look &with);
    void merge(long row, int first_column, int last_column); ///< keeps the first cell's value and look
    void insert_first_row();

    void set_column_look(int column, const look &with); ///< takes the same away from its cells
    void set_column_width(int column, double characters);
    void set_column_border(int column); ///< around each cell, down to the last used row
    void delete_column(int column);     ///< those to its right move left

private:
    friend class xlsx_file;

    enum class kind : char { empty, text, number, date };
    struct cell
    {
        const char *text = ""; ///< in UTF-8, of numbers and dates too
        kind holds = kind::empty;
        look own {};
    };
    struct sheet_column
    {
        std::pmr::deque<cell> cells;
        look common {};
        double width = 0;
        bool border = false;

        const cell &at(long row) const;
    };
    struct merged_cells
    {
        long row;
        int first_column, last_column;
    };

    sheet_column &column_at(int column);
    cell &cell_at(long row, int column);
    bool take_over(long row, int column, std::string_view field);
    char *keep(std::string_view text);

    std::pmr::monotonic_buffer_resource memory_ {rt::large_blocks()};
    std::deque<sheet_column> columns_;
    std::vector<merged_cells> merges_;
};
