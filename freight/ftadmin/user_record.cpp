/*
 * Loads, checks and stores one row of tskyhxx. read() keeps the row as the table has it in stored_
 * and puts the deciphered password into the form; check() tidies and judges the form; save()
 * enciphers a copy, which write() compares with stored_. An empty stored_ means a new user and
 * leads to an INSERT instead of an UPDATE. save() does not call check(), so the caller has to do
 * that first.
 */
#include "ftadmin/user_record.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

using rt::sqlca;

namespace {

const QStringList columns {"yhid", "yhmc", "yhkl", "yhlx", "isenter", "fpsyzs", "bssyts", "isidkl", "xzbz"};
// Positions in columns, here 0 and 2, which also hold for stored_ and the rows from cells(). They
// must stand after columns, since variables of one file are initialised in order.
const qsizetype yhid = columns.indexOf("yhid"), yhkl = columns.indexOf("yhkl");

constexpr int longest = 20; ///< an id or a name, in bytes

std::vector<rt::value> cells(const rt::store &form)
{
    std::vector<rt::value> row;
    for (const QString &column : columns) row.push_back(form.cell(1, column));
    return row;
}

bool is_warning_count(const rt::nullable<qint64> &count) { return count >= 1 && count <= 9999; }

} // namespace

void user_record::start_new()
{
    const std::pair<const char *, rt::value> fields[] = {{"yhid", ""},  {"yhmc", ""},  {"yhkl", ""},     {"yhlx", "2"}, {"isenter", "1"},
                                                         {"fpsyzs", 5}, {"bssyts", 5}, {"isidkl", "10"}, {"xzbz", "0"}};
    stored_.clear();
    form_.reset();
    form_.insert_row();
    for (const auto &[column, value] : fields) form_.set(1, column, value);
}

bool user_record::read(const QString &yhid)
{
    has_typed_password_ = false;
    const long found = form_.retrieve(rt::as_key(yhid));
    if (found < 0) return false;
    if (found == 0) {
        start_new();
        return true;
    }
    // Taken before the password is deciphered, so that write() compares enciphered text with
    // enciphered text.
    stored_ = cells(form_);
    QString password = form_.text(1, "yhkl");
    // The null stays when there is no password or it cannot be deciphered, so the form does not
    // keep the enciphered text.
    form_.set_null(1, "yhkl");
    if (password.isEmpty()) return true; // nobody can log in with that id
    if (!iuo_cmd.of_cipher_des(password)) return false;
    form_.set(1, "yhkl", password);
    return true;
}

std::optional<user_record::fault> user_record::check()
{
    const auto trimmed = [this](const char *column) { return rt::trim_invisible(form_.text(1, column)); };

    form_.set(1, "yhid", trimmed("yhid").toUpper());
    const QString id = form_.text(1, "yhid");
    if (rt::is_blank(id)) return fault {"用户ＩＤ内容不能为空！", "yhid"};
    if (const QString unknown = nvo_common::unknown_character("用户ＩＤ", id); !unknown.isEmpty()) return fault {unknown, "yhid"};
    // The length counts GBK bytes: ten Chinese characters of 2 bytes just fit, and one more letter
    // makes 21 and is refused.
    if (rt::gbk_length(id) > longest) return fault {"用户ＩＤ内容最长不超过２０个字符与数字或１０个汉字！", "yhid"};

    const QString name = trimmed("yhmc");
    if (rt::is_blank(name)) return fault {"用户名称内容不能为空！", "yhmc"};
    form_.set(1, "yhmc", name);
    if (const QString unknown = nvo_common::unknown_character("用户名称", name); !unknown.isEmpty()) return fault {unknown, "yhmc"};
    if (rt::gbk_length(name) > longest) return fault {"用户名称内容最长不超过２０个字符与数字或１０个汉字！", "yhmc"};
    if (const QString refusal = nvo_cipher::refusal_of(form_.text(1, "yhkl")); !refusal.isEmpty()) return fault {refusal, "yhkl"};

    const QString type = trimmed("yhlx"), enter = trimmed("isenter");
    if (type != "1" && type != "2") return fault {rules_.without_type, "yhlx"};
    form_.set(1, "yhlx", type);
    if (enter != "0" && enter != "1") return fault {"选择是否用回车键代替Tab键！", "isenter"};
    form_.set(1, "isenter", enter);

    if (!is_warning_count(form_.number(1, "fpsyzs"))) return fault {"发票剩余张数为１－９９９９的数！", "fpsyzs"};
    if (!is_warning_count(form_.number(1, "bssyts"))) return fault {"报税剩余天数为１－９９９９的数！", "bssyts"};

    form_.set(1, "isidkl", rt::trim(form_.text(1, "isidkl").value_or(rules_.unset_isidkl)));
    form_.set(1, "xzbz", "0");
    return {};
}

bool user_record::save(bool is_own)
{
    std::vector<rt::value> row = cells(form_);
    // A null password stays null. Any other is enciphered in the copy only, so the form keeps the
    // plain text.
    if (!row[yhkl].is_null()) {
        QString password = row[yhkl].text();
        if (!iuo_cmd.of_cipher_enc(password)) return false;
        row[yhkl] = password;
    }
    if (!sqlca.finish(write(row, is_own))) return false;
    stored_ = row;
    has_typed_password_ = false;
    return true;
}

bool user_record::write(const std::vector<rt::value> &row, bool is_own) const
{
    if (is_new())
        return sqlca.run("INSERT INTO tskyhxx (" + columns.join(", ") + ") VALUES (" + QStringList(columns.size(), "?").join(", ") + ")",
                         row);

    QStringList changes;
    std::vector<rt::value> values;
    const bool changes_password = has_typed_password_ || row[yhkl] != stored_[yhkl];
    if (changes_password) changes << "isidkl = replace(isidkl, '11', '10')"; // the login window does not fill it in
    for (std::size_t i = 0; i < row.size(); ++i) {
        // Unchanged columns are left out, so what somebody else has written there meanwhile
        // survives.
        if (row[i] == stored_[i] && !(qsizetype(i) == yhkl && changes_password)) continue;
        changes << columns[qsizetype(i)] + " = ?";
        values.push_back(row[i]);
    }
    if (changes.isEmpty()) return true;
    QString unchanged = "yhid = ?";
    // Values must follow the order of the question marks: with only the name changed, SET yhmc = ?
    // takes the name and WHERE yhid = ? the stored id, which finds the row even if the id was
    // edited.
    values.push_back(stored_[yhid]);
    // IS also matches a null password, where = would not.
    if (changes_password && is_own) unchanged += " AND yhkl IS ?", values.push_back(stored_[yhkl]);
    // An update that hits no row, as when the password was changed meanwhile, counts as a failure.
    return sqlca.run("UPDATE tskyhxx SET " + changes.join(", ") + " WHERE " + unchanged, values) && sqlca.rows > 0;
}

bool user_record::has_other_password_by_now() const
{
    QString password;
    // is_new() goes first because stored_ is empty then and has no id to look up. A failed read
    // answers false.
    return !is_new() && sqlca.select("SELECT yhkl FROM tskyhxx WHERE yhid = ?", stored_[yhid]).into(password)
        && password != stored_[yhkl].text();
}
