#pragma once

#include <QString>

/// What an invoice's column `fpbz` says of it.
namespace invoice_flag {
inline constexpr char positive[] = "0", voided[] = "1", negative[] = "2";
}

/// The disk's status of an invoice number.
namespace number_status {
inline constexpr QStringView positive = u"00", negative = u"01", blank = u"10", not_on_this_disk = u"11",
                             purged = u"12"; ///< issued, and its details deleted
inline constexpr QStringView voided_blank = u"02", voided_positive = u"03", voided_negative = u"04";
} // namespace number_status

inline bool is_issued(QStringView status)
{
    return status == number_status::positive || status == number_status::negative || status == number_status::purged;
}

inline bool is_voided(QStringView status)
{
    return status == number_status::voided_blank || status == number_status::voided_positive || status == number_status::voided_negative;
}

inline QString named_invoice(const QString &code, const QString &number) { return "发票代码为：" + code + "  发票号码为：" + number; }

/// What is the matter with a number that is neither blank nor issued, a sentence without its end.
inline QString unusable_number(const QString &status, const QString &code, const QString &number)
{
    if (is_voided(status)) return named_invoice(code, number) + " 的发票已经作废";
    if (status == number_status::not_on_this_disk) return named_invoice(code, number) + " 的发票不在本税控盘中";
    return "发票的发票代码：" + code + "  发票号码：" + number + " 有问题";
}
