#pragma once

#include "ftcommon/helpers/nvo_cipher.h"
#include "runtime/rows/store.h"

#include <optional>
#include <vector>

/// One user of the suite in a form of one row. There the password stands plain, in the table enciphered.
class user_record
{
public:
    /// What the programs do differently.
    struct rules
    {
        QString without_type; ///< the message
        QString unset_isidkl; ///< what a null becomes
    };
    user_record(rt::store &form, rules with) : form_(form), rules_(std::move(with)) {}

    /// False when the table or the password cannot be read. An id without a user leaves a new record.
    bool read(const QString &yhid);
    void start_new();
    bool is_new() const { return stored_.empty(); }

    struct fault
    {
        QString message, column;
    };
    /// Trims and completes the fields. Returns the first that breaks a rule, if any.
    std::optional<fault> check();

    /// Adds the user, or writes what has changed since the record was read; false when nothing was stored. In the operator's own
    /// record a new password replaces only the one that was read: who is locked out meanwhile stays so.
    bool save(bool is_own);
    bool has_other_password_by_now() const;
    /// It is stored even if it is the one that was read: somebody may have changed it since.
    void password_typed() { has_typed_password_ = true; }

private:
    bool write(const std::vector<rt::value> &row, bool is_own) const;

    rt::store &form_;
    const rules rules_;
    nvo_cipher iuo_cmd;
    std::vector<rt::value> stored_; ///< the row as the table has it; empty while the user is new
    bool has_typed_password_ = false;
};
