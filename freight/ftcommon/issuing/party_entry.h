#pragma once

#include "runtime/rows/store.h"

#include <optional>

/// A party as an invoice names it.
struct party
{
    QString name, number;

    bool has_valid_number() const;
    bool is_same(const party &other) const;
};

/// Where parties are looked up: rows with `nsrmc`, `nsrsbh` and the initials `pyjm`.
struct known_parties
{
    std::vector<const rt::store *> saved;
    const rt::store *on_invoice = nullptr; ///< what it says is certain, whatever else is saved

    bool has_saved(const QString &name) const;
    bool has(const party &one) const; ///< that name with that number
};

/// Keeps the name and the taxpayer number of one party together while an operator enters them; a wrong pair would be signed. The half
/// that he enters brings the other one only where exactly one is known, and never keeps one that belonged to another firm. Blanks at
/// their ends are dropped. What he picks from a list is a pair already.
class party_entry
{
public:
    party with_name(const party &before, const QString &text, const known_parties &known);
    party with_number(const party &before, const QString &text, const known_parties &known);
    /// Takes note of who stands there, and gives him: while his number is mistyped or taken away, with the one that he had.
    party settle(const party &now);

private:
    bool stands_for_itself(const QString &name, const known_parties &known) const;

    QString typed_name_; ///< by the operator himself; it need not stand there any more
    QString new_name_;   ///< no search for a saved one: unless it is saved, it stays with whatever number is entered
    party settled_;
};

/// The recipient is often the same firm as another party, and then becomes what that one becomes, once its number is whole. Another name
/// means another firm, unless it came with the mended number, as a saved spelling does.
class following_recipient
{
public:
    /// What he becomes when the party that was `before` is `now`; nothing where he stays as he is. He loses a number that
    /// was new under the old name when it turns out to be another firm's, unless he is known by it himself.
    std::optional<party> follow(const party &recipient, const party &before, const party &now, bool mends_number,
                                const known_parties &known);

private:
    std::vector<party> doubtful_; ///< with a new number under an old name, which may still be replaced
};
