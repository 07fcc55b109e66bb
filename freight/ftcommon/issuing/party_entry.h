#pragma once

#include "runtime/rows/store.h"

/// A party as an invoice names it.
struct party
{
    QString name, number;

    bool has_valid_number() const;
};

/// Where parties are looked up: rows with `nsrmc`, `nsrsbh` and the initials `pyjm`.
struct known_parties
{
    std::vector<const rt::store *> saved;
    const rt::store *on_invoice = nullptr; ///< what it says is certain, whatever else is saved

    bool has_saved(const QString &name) const;
};

/// Keeps the name and the taxpayer number of one party together while an operator enters them; a wrong pair would be signed. The half
/// that he enters brings the other one only where exactly one is known, and never keeps one that belonged to another firm. Blanks at
/// their ends are dropped. What he picks from a list is a pair already.
class party_entry
{
public:
    party with_name(const party &before, const QString &text, const known_parties &known);
    party with_number(const party &before, const QString &text, const known_parties &known);
    /// Who stands there: while his number is mistyped or taken away, it is still the one that he had.
    party settled(const party &now);

private:
    bool stands_for_itself(const QString &name, const known_parties &known) const;

    QString typed_name_; ///< by the operator himself; it need not stand there any more
    QString new_name_;   ///< no search for a saved one: unless it is saved, it stays with whatever number is entered
    party settled_;
};

/// Whether the recipient becomes what a party becomes: where he is the same firm, once its number is whole. Another name means another
/// firm, unless it came with the mended number, as a saved spelling does.
bool takes_recipient_along(const party &recipient, const party &before, const party &now, bool mends_number);
