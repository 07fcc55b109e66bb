#include "ftcommon/disk/invoice_sections.h"

#include "ftcommon/disk/nvo_skpcmd.h"
#include "globals.h"

namespace {

/// Takes a reply's fields one after the other.
class field_reader
{
public:
    explicit field_reader(const QString &reply) : reply_(reply) {}

    QString text(int width)
    {
        at_ += width;
        return reply_.mid(at_ - width, width);
    }
    int number(int width) { return int(disks_.of_switch_hex2dec(text(width), 0).to_integer()); }
    QString name(int width) { return disks_.of_switch_hex2asc(text(width)); }

private:
    nvo_skpcmd disks_;
    const QString &reply_;
    int at_ = 0;
};

} // namespace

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
