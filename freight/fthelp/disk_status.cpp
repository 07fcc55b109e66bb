#include "fthelp/disk_status.h"

#include "ftcommon/disk/disk_type.h"

namespace {

struct state
{
    int position;
    const char *text;
    bool usable = false;
    bool tax_control_only = false;
};

// clang-format off
/// In the order in which they are looked at.
constexpr state states[] = {
    { 4, "未通过ＰＩＮ认证！"},
    { 6, "无监控管理数据状态！",       /*usable=*/false, /*tax_control_only=*/true},
    { 7, "未选择发票类型状态！",       /*usable=*/false, /*tax_control_only=*/true},
    { 8, "",                           /*usable=*/true,  /*tax_control_only=*/true},
    { 9, "时钟异常！"},
    {10, "电池低于警戒线！"},
    {11, "存储介质损坏状态！"},
    {12, "未个性化状态！没有用户基本登记信息和用户一般登记信息！"},
    {13, "存储区数据满状态！"},
    {14, "%1ＰＩＮ锁死！"},
    {16, "发票用完、无未开发票状态！", /*usable=*/true,  /*tax_control_only=*/true},
    {15, "不能开票状态！",             /*usable=*/false, /*tax_control_only=*/true},
};
// clang-format on

} // namespace

disk_status read_status_word(int ai_type, const QString &word)
{
    for (const state &one : states)
        if ((ai_type == tax_control_disk || !one.tax_control_only) && word.mid(one.position - 1, 1) == "1")
            return {QString(one.text).replace("%1", disk_name(ai_type)), one.usable};
    return {};
}
