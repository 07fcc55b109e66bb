#pragma once

#include <QString>

/// The disk's status of an invoice number: "10" blank, "00" positive, "01" negative, "12" issued and its details deleted,
/// "02" to "04" voided, "11" not on this disk.

inline bool is_issued(const QString &status) { return status == "00" || status == "01" || status == "12"; }
inline bool is_voided(const QString &status) { return status == "02" || status == "03" || status == "04"; }

inline QString named_invoice(const QString &code, const QString &number) { return "发票代码为：" + code + "  发票号码为：" + number; }

/// What is the matter with a number that is neither blank nor issued, a sentence without its end.
inline QString unusable_number(const QString &status, const QString &code, const QString &number)
{
    if (is_voided(status)) return named_invoice(code, number) + " 的发票已经作废";
    if (status == "11") return named_invoice(code, number) + " 的发票不在本税控盘中";
    return "发票的发票代码：" + code + "  发票号码：" + number + " 有问题";
}
