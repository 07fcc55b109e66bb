#include "ftcommon/disk/device_errors.h"

#include "ftcommon/disk/disk_type.h"

#include <QHash>

// clang-format off
/// Codes of the class "09", without their class.
static const QHash<QString, QString> &detail_messages()
{
    static const QHash<QString, QString> messages {
        {"2000", "非法的命令代码！"},
        {"2100", "读写大容量存储介质时超过介质容量！"},
        {"2400", "命令中的参数有错！"},
        {"2700", "大容量存储介质写保护！"},
        {"C000", "权限不够！"},
        {"C001", "%1未个性化！"},
        {"C002", "数据未完全读取！"},
        {"D101", "已超过单张发票开票金额限额！"},
        {"D102", "已超过开票累计金额限额！"},
        {"D103", "发票已用完！"},
        {"D104", "此发票已作废票处理！"},
        {"D105", "未找到对应的发票明细数据！"},
        {"D106", "没有找到指定的数据！"},
        {"D107", "日期有误！"},
        {"D108", "开票信息中的发票号码、代码不合法！"},
        {"D109", "已到开票截止日期，禁止开票！"},
        {"D10A", "开票信息中的纳税人识别号错误！"},
        {"D10B", "PIN锁定！"},
        {"D10C", "传输盘保存的税控盘数据类型已满！"},
        {"D10D", "税控盘中的发票领购信息已满！"},
        {"D10E", "开票金额不等于分类金额的合计！"},
        {"D10F", "发票类型已存在！"},
        {"D110", "发票类型错误、发票类型不存在！"},
        {"D111", "存储介质已满，不能增加新的数据！"},
        {"D112", "开负数发票时原发票不存在！"},
        {"D113", "子用户不存在！"},
        {"D114", "税务应用类型不存在！"},
        {"D115", "存储介质已满，且发票明细数据不能自动滚存！"},
        {"D116", "税控盘保存的发票类型已满！"},
        {"D117", "未选择发票类型！"},
        {"D118", "时钟校准因子失效，重新报税！"},
        {"D119", "发票领购信息已存在！"},
        {"D11A", "开票信息中的主管税务机关错误！"},
        {"D11B", "汇总签名日期有误！"},
        {"D11C", "此发票已报税不能作废！"},
        {"E102", "命令执行超时！"},
        {"E103", "卡片操作错误！"},
    };
    return messages;
}
// clang-format on

/// A wrong PIN's code ends with the number of tries left, as one hexadecimal digit.
static QString wrong_pin_message(QChar tries_left)
{
    const int left = QString(tries_left).toInt(nullptr, 16);
    return left > 0 ? QString("口令输入错误，还有 %1 次输入口令机会！").arg(left) : "口令输入错误，盘已被锁死，不能继续输入口令！";
}

/// "" when the code is unknown.
static QString detail_message(int ai_type, const QString &detail)
{
    if (detail.startsWith("D1C")) return wrong_pin_message(detail.back());
    const bool is_cascade = detail >= "D2" && detail < "D6";
    return detail_messages().value(detail, is_cascade ? "级联操作错误！" : "").replace("%1", disk_name(ai_type));
}

QString device_error_text(int ai_type, const QString &operation, const QString &code)
{
    const QString disk = disk_name(ai_type);
    const QString during = operation.isEmpty() ? QString() : operation + "时，";
    if (code.isEmpty()) return during + disk + "返回错误代码为空 ！";

    if (code.size() == 6) {
        if (code.startsWith("04")) return during + "硬件错误！读写大容量存储介质时发生错误！";
        if (code.startsWith("05")) return during + "非法请求！命令有错或不支持！";
        const QString message = code.startsWith("09") ? detail_message(ai_type, code.mid(2)) : QString();
        if (!message.isEmpty()) return "操作" + disk + "错误：" + during + message;
    }
    return during + disk + "操作错误！错误代码为：" + code + " ！";
}
