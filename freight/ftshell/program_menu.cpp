#include "ftshell/program_menu.h"

#include "runtime/core/files.h"
#include "runtime/windows/dialogs.h"

static void show_help(const QString &file)
{
    if (rt::file_exists(file) && !rt::open_document(file))
        rt::message_box("提示信息", "无法打开帮助，请用浏览器打开以下文件：\r\n" + rt::path(file));
}

program_menu::program_menu(const QString &class_name, const QString &help_file, const std::vector<rt::menu_entry> &table)
    : rt::menu(class_name, table)
{
    open_windows(table);
    // clang-format off
    find("m_退出")->clicked  += [] { rt::frame()->close_window(); };
    find("m_帮助0")->clicked += [help_file] { show_help(help_file); };
    // clang-format on
}

void program_menu::open_windows(const std::vector<rt::menu_entry> &table)
{
    for (const rt::menu_entry &row : table) {
        open_windows(row.items);
        if (row.opens.isEmpty()) continue;
        const rt::parameter with = row.with.isEmpty() ? rt::parameter() : rt::parameter(row.with);
        find(row.name)->clicked += [opens = row.opens, with] { rt::open_window(opens, with); };
    }
}
