#pragma once

#include "runtime/rows/store.h"

/// The rows of a table as an XML file in UTF-8, written and read one by one, so that their number does not matter.
///
///     <table name="t09fpmxqtxm1" columns="jddm jdhm xh xmmc sjje sfhs bhsje">
///     <row jddm="1100131730" jdhm="00000001" xh="1" xmmc="运费" sjje="1234.5" sfhs=""/>
///     </table>
///
/// A null cell is left out. What XML cannot hold follows a backslash: "\u0001" for such a character, "\\" for the
/// backslash itself, "\b" and Base64 for bytes.
namespace table_file {

/// Both replace the file when all is written, and only its owner can read it.
bool write_table(const QString &table, const QString &file); ///< a table without rows succeeds and writes nothing
bool write_rows(const rt::store &rows, const QString &file); ///< which have all columns of the table that they name

enum class outcome { restored, cannot_open, empty, no_rows, damaged, other_table, refused };

/// Inserts the rows whose key the table lacks, and commits: all of them or none. `shown` gets every row that was read.
outcome restore(const QString &table, const QString &file, rt::store *shown = nullptr);

} // namespace table_file
