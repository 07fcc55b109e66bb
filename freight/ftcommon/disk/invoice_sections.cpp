#include "ftcommon/disk/invoice_sections.h"

#include "ftcommon/disk/field_reader_p.h"
#include "globals.h"

#include <algorithm>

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

blank_range invoice_sections::blanks_up_to(const QString &end) const
{
    blank_range found {number, number};
    for (const invoice_section &one : sections) {
        if (one.left == 0) continue;
        const qint64 next = one.first.toLongLong() + one.count - one.left;
        const qint64 wanted = std::min<qint64>(end.toLongLong() - next + 1, one.left);
        if (one.code != code || next < number.toLongLong() || wanted <= 0) break;
        found.last = QString::number(next + wanted - 1).rightJustified(number.size(), '0');
        found.count += int(wanted);
        if (wanted < one.left) break;
    }
    return found;
}
