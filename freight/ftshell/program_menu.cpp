#include "ftshell/program_menu.h"

#include "runtime/core/files.h"
#include "runtime/windows/dialogs.h"

program_menu::program_menu(const QString &class_name, const std::vector<rt::menu_entry> &table) : rt::menu(class_name, table)
{
    open_windows(table);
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

void leave_program() { rt::frame()->close_window(); }

void show_help(const QString &file)
{
    if (rt::file_exists(file) && !rt::open_document(file))
        rt::message_box("提示信息", "无法打开帮助，请用浏览器打开以下文件：\r\n" + rt::path(file));
}
