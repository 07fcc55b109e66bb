/*
 * Shorthands for building an invoice_refusal: told can point at a grid cell, locked sets stop and
 * unanswered sets leave. money formats amounts for the messages, so that 1234.5 reads 1,234.50.
 */
#pragma once

#include "ftcommon/issuing/invoice_rules.h"
#include "runtime/core/text.h"

/// How the rules that ask the disk refuse.

inline invoice_refusal told(const QString &message, rt::store *grid = nullptr, long row = 0, const QString &column = {})
{
    return {.message = message, .grid = grid, .row = row, .column = column, .title = "提示信息"};
}

inline invoice_refusal locked(const QString &message) { return {.message = message, .stop = true, .title = "提示信息"}; }

inline invoice_refusal unanswered(const QString &message, const QString &title = "提示信息")
{
    return {.message = message, .leave = true, .title = title};
}

inline QString money(const rt::decimal &amount) { return rt::format(amount, "###,##0.00"); }
