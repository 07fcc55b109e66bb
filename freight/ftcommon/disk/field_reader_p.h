#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"

/// Takes a reply's fields one after the other.
class field_reader
{
public:
    explicit field_reader(const QString &reply, int passed_over = 0) : reply_(reply), at_(passed_over) {}

    QString text(int width)
    {
        at_ += width;
        return reply_.mid(at_ - width, width);
    }
    rt::decimal decimal(int width, int places = 0) { return disks_.of_switch_hex2dec(text(width), places); }
    int number(int width) { return int(decimal(width).to_integer()); }
    rt::decimal amount() { return decimal(12, 2); }
    QString name(int width) { return disks_.of_switch_hex2asc(text(width)); }

private:
    nvo_skpcmd disks_;
    const QString &reply_;
    int at_;
};
