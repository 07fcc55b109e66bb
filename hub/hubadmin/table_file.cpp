/*
 * Writes a database table to an XML file, one element per row and one attribute per cell that is
 * not null, and reads such a file back into the same table. table_columns, taken from the
 * database's own declaration, steers both ways with the names, the SQL and the kind of each
 * column. append_cell() and read_cell() mirror each other, as do append_escaped() and unescaped(),
 * so they must change in pairs. Reading inserts row by row, and restore() settles the transaction
 * once at the end.
 */
#include "hubadmin/table_file.h"

#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

#include <QFile>
#include <QRegularExpression>
#include <QTemporaryFile>
#include <QXmlStreamReader>

using rt::sqlca;

namespace table_file {

namespace {

using cells = std::vector<rt::value>;

// No written text can start with this, since append_escaped() doubles a backslash: the text \b is
// written as \\b.
constexpr QStringView bytes_mark = u"\\b";

enum class column_kind { text_or_bytes, money, number, moment };

column_kind kind_of(const QString &type)
{
    if (type.startsWith("currency")) return column_kind::money;
    if (type.startsWith("int") || type.startsWith("double")) return column_kind::number;
    return type.startsWith("datetime") || type.startsWith("timestamp") ? column_kind::moment : column_kind::text_or_bytes;
}

/// A table as the database declares it.
struct table_columns
{
    QString table;
    QStringList names;
    std::vector<column_kind> kinds;

    /// None unless it is a table of the database whose names can stand in SQL and XML as they are.
    static std::optional<table_columns> of(const QString &table)
    {
        // Names go into SQL between brackets and into XML unescaped, hence the strict pattern; \A
        // and \z bind it to the whole string, where $ would let a final line break pass.
        static const QRegularExpression plain_name("\\A[A-Za-z_][A-Za-z0-9_]*\\z");
        table_columns found {table.toLower(), {}, {}};
        QString name, type;
        rt::cursor declared = sqlca.open_cursor("SELECT lower(name), lower(type) FROM pragma_table_info(?)", table);
        while (declared.fetch(name, type)) {
            found.names << name;
            found.kinds.push_back(kind_of(type));
        }
        const bool is_plain = table.contains(plain_name) && found.names.filter(plain_name) == found.names;
        if (sqlca.code == -1 || found.names.isEmpty() || !is_plain) return {};
        return found;
    }

    /// A column with a unary plus has no declared type to be converted by: date-times keep every digit that is stored.
    QString selection() const { return "SELECT +[" + names.join("], +[") + "] FROM [" + table + "]"; }

    QString insertion() const
    {
        const QString marks = QStringList(names.size(), "?").join(", ");
        // Rows whose key is already in the table stay as they are and count as no error, so a
        // restore adds what is missing and overwrites nothing.
        return "INSERT INTO [" + table + "] ([" + names.join("], [") + "]) VALUES (" + marks + ") ON CONFLICT DO NOTHING";
    }
};

// --- Writing

void append_escaped(QString &line, const QString &text)
{
    for (const QChar character : text) {
        const char16_t code = character.unicode();
        if (code == '&' || code == '<' || code == '"' || code == '\t' || code == '\n' || code == '\r')
            line += QString::asprintf("&#%d;", code);
        else if (code < ' ' || code >= 0xFFFE)
            line += QString::asprintf("\\u%04X", code);
        else if (code == '\\')
            line += u"\\\\";
        else
            line += character;
    }
}

// Money is held as a whole number of ten-thousandths, so 12500 is written as the amount 1.25.
// Date-times get three zeros after the milliseconds, which makes six decimals.
void append_cell(QString &line, const rt::value &cell, bool is_money)
{
    if (const auto *bytes = std::get_if<QByteArray>(&cell.held()))
        line.append(bytes_mark).append(QLatin1String(bytes->toBase64()));
    else if (const auto *moment = std::get_if<QDateTime>(&cell.held()))
        line += moment->toString("yyyy-MM-dd HH:mm:ss.zzz") + "000";
    else if (const auto *stored = std::get_if<qint64>(&cell.held()); stored && is_money)
        line += rt::decimal::from_ten_thousandths(*stored).to_string();
    else
        append_escaped(line, cell.text());
}

class writer
{
public:
    // The temporary file lies beside the target, which stays untouched until finish(); a writer
    // dropped before that removes its file. columns is kept by reference and must outlive the
    // writer.
    writer(const table_columns &columns, const QString &file) : columns_(columns), target_(file), file_(rt::path(file) + ".XXXXXX")
    {
        failed_ = !file_.open();
        rt::share_like(file_.handle(), "database/vorn.db");
        put("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n");
        put("<table name=\"" + columns.table + "\" columns=\"" + columns.names.join(' ') + "\">\n");
    }

    /// `cell_at` gives the row's cell for a column's position.
    template <class Cells>
    bool add_row(Cells cell_at)
    {
        line_.resize(0);
        line_ += u"<row";
        for (int column = 0; column < columns_.names.size(); ++column) {
            const rt::value cell = cell_at(column);
            // Nulls are left out, while an empty text is written as an empty attribute, so the
            // file tells the two apart.
            if (cell.is_null()) continue;
            line_.append(u' ').append(columns_.names[column]).append(u"=\"");
            append_cell(line_, cell, columns_.kinds[column] == column_kind::money);
            line_ += u'"';
        }
        return put(line_ += u"/>\n");
    }

    bool finish() { return put("</table>\n") && rt::put_in_place(file_, target_); }

private:
    bool put(const QString &text)
    {
        // Once set, failed_ stays set and stops further writes, so a caller may ignore single
        // results and rely on finish().
        failed_ = failed_ || file_.write(text.toUtf8()) < 0;
        return !failed_;
    }

    const table_columns &columns_;
    const QString target_;
    QTemporaryFile file_;
    QString line_;
    bool failed_ = false;
};

// --- Reading

QString unescaped(QStringView text)
{
    QString plain;
    for (qsizetype mark; (mark = text.indexOf(u'\\')) >= 0;) {
        const bool is_code = text.mid(mark + 1).startsWith(u'u');
        plain.append(text.left(mark)).append(is_code ? QChar(text.mid(mark + 2, 4).toUShort(nullptr, 16)) : QChar('\\'));
        text = text.mid(mark + (is_code ? 6 : 2));
    }
    return plain.append(text);
}

/// None when its column cannot hold it.
std::optional<rt::value> read_cell(QStringView written, column_kind column)
{
    const bool is_bytes = column == column_kind::text_or_bytes && written.startsWith(bytes_mark);
    if (is_bytes) return QByteArray::fromBase64(written.mid(bytes_mark.size()).toLatin1());
    const QString text = unescaped(written);
    if (column == column_kind::text_or_bytes) return text;
    if (column == column_kind::moment ? rt::value(text).datetime().is_null() : !rt::is_number(text)) return {};
    if (column != column_kind::money) return text;
    const rt::decimal amount = rt::decimal::parse(text);
    return amount.is_storable() ? std::optional<rt::value>(amount) : std::nullopt;
}

bool is_of_table(const QXmlStreamReader &xml, const table_columns &columns)
{
    // The order of the columns may differ from the table's, but not the set: a file that lacks one
    // or has one more counts as another table's.
    const QStringList written = xml.attributes().value("columns").toString().split(' ');
    return xml.name() == u"table" && xml.attributes().value("name") == columns.table && std::ranges::is_permutation(written, columns.names);
}

/// False when the element is no row that these columns can hold.
bool read_row(const QXmlStreamReader &xml, const table_columns &columns, cells &row)
{
    row.assign(columns.names.size(), {});
    qsizetype column = 0;
    const QXmlStreamAttributes written = xml.attributes();
    for (const QXmlStreamAttribute &cell : written) {
        // The search goes on from the last hit. With columns a, b, c and a row holding c and then
        // a, the a is not found from 2 on, and the second search finds it at 0.
        column = columns.names.indexOf(cell.name(), column); // most files have the table's order
        if (column < 0) column = columns.names.indexOf(cell.name());
        if (column < 0) return false;
        const std::optional<rt::value> value = read_cell(cell.value(), columns.kinds[column]);
        if (!value) return false;
        row[column] = *value;
    }
    return xml.name() == u"row";
}

void show_row(rt::store &shown, const table_columns &columns, const cells &row)
{
    const long added = shown.insert_row();
    for (int column = 0; column < columns.names.size(); ++column) shown.set(added, columns.names[column], row[column]);
}

outcome insert_rows(QXmlStreamReader &xml, const table_columns &columns, rt::store *shown)
{
    if (!xml.readNextStartElement()) return outcome::damaged;
    if (!is_of_table(xml, columns)) return outcome::other_table;
    const QString insertion = columns.insertion();
    cells row;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        if (!read_row(xml, columns, row)) return outcome::damaged;
        if (!sqlca.run(insertion, row)) return outcome::refused;
        if (shown) show_row(*shown, columns, row);
    }
    if (xml.hasError()) return outcome::damaged;
    // read_row() sizes row to the column count, which is never 0, so row is still empty just when
    // no element was read.
    return row.empty() ? outcome::no_rows : outcome::restored;
}

} // namespace

bool write_table(const QString &table, const QString &file)
{
    const auto columns = table_columns::of(table);
    if (!columns) return false;
    rt::cursor rows = sqlca.open_cursor(columns->selection());
    // An empty table succeeds without a file being written; otherwise the row fetched here is the
    // first that the loop below writes.
    if (!rows.fetch()) return sqlca.code != -1;
    writer out(*columns, file);
    while (out.add_row([&](int column) { return rows.column(column); }) && rows.fetch()) {
    }
    return sqlca.code != -1 && out.finish();
}

bool write_rows(const rt::store &rows, const QString &file)
{
    const auto columns = table_columns::of(rows.layout().table);
    if (!columns) return false;
    writer out(*columns, file);
    for (long row = 1; row <= rows.row_count(); ++row) out.add_row([&](int column) { return rows.cell(row, columns->names[column]); });
    return out.finish();
}

outcome restore(const QString &table, const QString &file, rt::store *shown)
{
    const auto columns = table_columns::of(table);
    if (!columns) return outcome::refused;
    if (rt::is_open_here(file)) return outcome::other_table; // a database
    QFile source(rt::path(file));
    if (!source.open(QIODevice::ReadOnly)) return outcome::cannot_open;
    if (source.size() == 0) return outcome::empty;

    QXmlStreamReader xml(&source);
    xml.setNamespaceProcessing(false);
    const outcome read = insert_rows(xml, *columns, shown);
    // Anything but a full read undoes the rows inserted so far; finish() may fail too, which turns
    // a good read into refused.
    if (sqlca.finish(read == outcome::restored)) return outcome::restored;
    return read == outcome::restored ? outcome::refused : read;
}

} // namespace table_file
