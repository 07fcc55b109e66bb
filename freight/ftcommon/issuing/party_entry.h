#pragma once

#include "runtime/rows/store.h"

#include <optional>

/// A party as an invoice names it.
struct party
{
    QString name, number;
};

/// Keeps the name and the taxpayer number of one party together while an operator enters them. Blanks at their ends are dropped.
class party_entry
{
public:
    /// Where parties are looked up, the first one first: rows with `nsrmc`, `nsrsbh` and the initials `pyjm`.
    using lists = std::vector<const rt::store *>;

    /// What becomes of a party whose name is entered: a saved name brings its number; any other one takes away the number of
    /// the name before it, even where that was only misspelt: nobody can tell, and a wrong pair would be signed. For the same
    /// reason a name that is saved with several numbers brings none: one is from before the party got a new one, or a slip, or
    /// a branch's.
    party with_name(const party &before, const QString &text, const lists &saved);

    /// The same for its number: a saved one brings its name, except over a new name that was typed here. Where several parties
    /// have that number, it is the picked one's, else the one's whose name stands there.
    party with_number(const party &before, const QString &text, const lists &saved, const std::optional<party> &picked = {});

private:
    bool is_new_name(const QString &name, const lists &saved) const;

    QString typed_name_; ///< by the operator himself; it need not stand there any more
};
