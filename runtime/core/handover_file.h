#pragma once

/// The file in which `store::save` hands its rows to the spreadsheet program; `workbook::open` reads it. It is UTF-8 with a line for each
/// row, the first for the column names, and tabs between the cells. A cell is one of these letters and its text, or nothing when empty.
namespace rt::handover {

inline constexpr char text = 't';   ///< a backslash, tab or line feed in it is written "\\", "\t" or "\n"
inline constexpr char number = 'n'; ///< "-12.5"
inline constexpr char date = 'd';   ///< "YYYY-MM-DD HH:MM:SS"

} // namespace rt::handover
