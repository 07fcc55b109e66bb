#include "outside/device/ledger.h"

namespace device {

rt::value row::at(const char *column) const
{
    const auto found = columns_.constFind(column);
    if (found == columns_.constEnd()) throw ledger::failure {.text = QString("the file is damaged: it has no column ") + column};
    return *found;
}

QList<int> row::list(const char *column) const
{
    QList<int> numbers;
    for (const QString &one : text(column).split(',', Qt::SkipEmptyParts)) numbers << one.toInt();
    return numbers;
}

QByteArray row::bytes(const char *column) const { return QByteArray::fromHex(text(column).toLatin1()); }

void ledger::hold_read_lock()
{
    if (read_lock_ || file_.in_transaction()) return;
    read_lock_.emplace(rows(*this, file_.open_cursor("SELECT 1 FROM sqlite_schema")));
    read_lock_->fetch();
}

long ledger::run(const QString &sql, const std::vector<rt::value> &values)
{
    if (!file_.in_transaction()) {
        change([&] {
            run(sql, values);
            return true;
        });
        return written_;
    }
    if (!file_.run(sql, values)) fail();
    written_ += file_.rows;
    return file_.rows;
}

void ledger::insert(const QString &table, const QMap<QString, QString> &row)
{
    std::vector<rt::value> values;
    QStringList places;
    for (const QString &value : row) {
        values.emplace_back(value);
        places << "?";
    }
    run("INSERT INTO " + table + " (" + row.keys().join(", ") + ") VALUES (" + places.join(", ") + ")", values);
}

std::optional<row> ledger::rows::next()
{
    if (!fetch()) return {};
    row read;
    for (int i = 0; i < cursor_.column_count(); ++i) read.columns_.insert(cursor_.column_name(i), cursor_.column(i));
    return read;
}

} // namespace device
