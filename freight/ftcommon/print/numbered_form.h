#pragma once

#include "ftcommon/invoice/device_invoice.h"

/// Lays the invoice out in a print grid that has its margins, asks the operator for the form with its number, and prints.
/// False when the printer did not take it.
bool print_on_numbered_form(const invoice_stores &invoice, rt::store &dw_print);
