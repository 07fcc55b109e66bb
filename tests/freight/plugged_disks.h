#pragma once

#include "outside/device/disk_file.h"
#include "runtime/core/files.h"

#include <QMap>

inline const QString tax_disk = "660000000001", carrier_disk = "770000000001", first_code = "1100123456";

inline void add_section(const QString &disk, int first, int count)
{
    device::disk_file(disk).tables().execute("INSERT INTO section (code, first, count, bought, buyer) VALUES (?, ?, ?, '20130601', '张三')",
                                             first_code, first, count);
}

/// Makes a disk with the PIN 88888888 and 100 blank invoices, on 3 June 2013, and plugs it in.
inline void plug_new_disk(device::disk_type type, const QMap<QString, QString> &different = {})
{
    const bool is_tax_control = type == device::tax_control_disk;
    QMap<QString, QString> values {{"number", is_tax_control ? tax_disk : carrier_disk},
                                   {"taxpayer", "110108123456789"},
                                   {"secret", QString(64, '7')},
                                   {"clock", "20130603090000"}};
    if (is_tax_control)
        values.insert({{"deadline", "20130715"},
                       {"period_from", "20130601"},
                       {"period_to", "20130630"},
                       {"single_limit", "1000000"},
                       {"positive_limit", "10000000"},
                       {"negative_limit", "10000000"},
                       {"office_code", "110108000"},
                       {"office_name", "示范区国家税务局"},
                       {"taxpayer_name", "示范货运有限公司"}});
    values.insert(different);
    values["pin_check"] = device::pin_check(values["number"], "88888888");
    EXPECT_TRUE(device::make_disk(type, values));
    EXPECT_TRUE(rt::write_private_file(device::slot_path(type), values["number"].toLatin1()));
    if (is_tax_control) add_section(values["number"], 1, 100);
}

/// A text with fields put at their positions.
inline QString with_fields(QString text, std::initializer_list<std::pair<int, QString>> fields)
{
    for (const auto &[position, field] : fields) text.replace(position - 1, field.size(), field);
    return text;
}

/// A positive invoice over 12.34 yuan, as far as the disk reads it.
inline QString invoice_detail(int number, const QString &day = "20130603")
{
    return with_fields(QString(292, '0'), {{1, day},
                                           {9, "0000000004D2"},
                                           {21, "0000000004D2"},
                                           {105, "200110108000"},
                                           {157, "110108123456789     "},
                                           {177, "090000"},
                                           {237, first_code},
                                           {247, QString("%1").arg(number, 8, 10, QChar('0'))}});
}

inline QString void_record(int number, const QString &day = "20130603")
{
    return with_fields(QString(150, '0'), {{1, day}, {133, first_code}, {143, QString("%1").arg(number, 8, 10, QChar('0'))}});
}
