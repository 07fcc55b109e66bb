#pragma once

#include "outside/device/invoices.h"
#include "outside/device/office_texts.h"
#include "outside/office/tax_office.h"

/// The invoices of these days as the disk signs them for the tax office.
inline tax_office::report signed_report(const QString &number, const QString &from, const QString &to)
{
    device::disk_file disk(number);
    return {.disk = number,
            .signature = report_signature(disk, from, to).text + monitoring_state(disk, 1, 9).text,
            .details = read_invoices(disk, {.mode = 1, .code = {}, .from = from, .to = to}).text};
}
