#pragma once

#include "runtime/rows/definition.h"

/// How a tax rate is shown wherever it stands: with the places it has, "11" and "6.5".
inline constexpr char rate_format[] = "###,##0.####";

/// What the grid definitions over the invoice tables have in common: columns, source and key.
/// Each is read by invoice code and number. None of them shows anything yet.
rt::definition invoice_table();     ///< `t09fpmx`, 48 columns
rt::definition fee_item_table();    ///< `t09fpmxqtxm1`
rt::definition second_item_table(); ///< `t09fpmxqtxm2`

/// Where the invoice form has its rows: the shorter fee area leaves room for one more row below,
/// with the original invoice's code and number in it or empty. A shorter one still leaves room for the original's look-up
/// above the form as well.
enum class invoice_form_kind { plain, with_original, short_fee_area, below_look_up };

/// The invoice as a form, all fields read-only; the fee area is left free for what lies over it.
/// An entry form is made from it by giving its fields their edit styles.
rt::definition invoice_form(invoice_form_kind kind = invoice_form_kind::plain);

/// The fee items in three boxes a row, read-only: name, amount, whether tax is included.
rt::definition fee_item_form();
