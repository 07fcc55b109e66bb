#include "ftcommon/disk/invoice_sections.h"

#include "ftcommon/disk/field_reader_p.h"
#include "globals.h"

invoice_sections read_invoice_sections(const QString &reply)
{
    field_reader next(reply);
    invoice_sections all;
    all.code = next.text(gi_len_jddm);
    all.number = next.text(gi_len_jdhm);
    all.left = next.number(8);
    all.sections.resize(next.number(2));
    for (invoice_section &one : all.sections) {
        one.bought = next.text(8);
        one.buyer = next.name(40);
        one.code = next.text(gi_len_jddm);
        one.first = next.text(gi_len_jdhm);
        one.count = next.number(4);
        one.left = next.number(4);
    }
    return all;
}
