#pragma once

#include "runtime/core/files.h"
#include "runtime/windows/dialogs.h"

/// Lets the operator name a file, and asks before one is replaced; "" when he cancels.
inline QString file_to_write(const QString &default_extension, const QString &filter)
{
    const QString file = rt::save_file("保存文件", {}, default_extension, filter);
    if (file.isEmpty() || !rt::file_exists(file)) return file;
    if (rt::is_open_here(file)) { // a link to the database
        rt::message_box("错误信息", "写文件失败！");
        return {};
    }
    return rt::ask("提示信息", file + " 已经存在，是否覆盖？") ? file : QString();
}
