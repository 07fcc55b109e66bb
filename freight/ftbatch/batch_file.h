#pragma once

#include "ftbatch/invoice_batch.h"

/// Makes the records of a batch file the batch's invoices, with their totals; code and number of each are its position
/// in the file. False when the file cannot be read exactly; then the batch stays as it was. Nothing is checked yet.
bool read_batch_file(const QByteArray &content, invoice_batch &batch);
