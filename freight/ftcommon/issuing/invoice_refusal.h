#pragma once

#include "runtime/core/text.h"
#include "runtime/rows/store.h"

/// Why an invoice cannot be issued as it stands, and where the operator can mend it.
struct invoice_refusal
{
    QString message;           ///< or `without_a_word`
    rt::store *grid = nullptr; ///< one of the invoice's stores, whose field gets the focus; none: the focus stays
    long row = 0;
    QString column {};
    bool stop = false;          ///< no entry can mend it: the form is locked
    bool leave = false;         ///< the disk did not answer: only the focus goes to the exit button
    QString title = "错误信息"; ///< of the message's box

    // --- The ways to refuse. A wrong entry needs none of these names: `invoice_refusal {message, &grid, row, column}`.

    /// The entry is right, but not allowed.
    static invoice_refusal notice(const QString &message, rt::store *grid = nullptr, long row = 0, const QString &column = {})
    {
        return {.message = message, .grid = grid, .row = row, .column = column, .title = "提示信息"};
    }
    static invoice_refusal locked(const QString &message, const QString &title = "提示信息")
    {
        return {.message = message, .stop = true, .title = title};
    }
    static invoice_refusal unanswered(const QString &message) { return {.message = message, .leave = true, .title = "提示信息"}; }
};

/// The message of a refusal of which the operator knows already, or need not know.
inline constexpr char without_a_word[] = "";

/// An amount as a message names it.
inline QString money_text(const rt::decimal &amount) { return rt::format(amount, "###,##0.00"); }
