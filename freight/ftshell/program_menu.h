#pragma once

#include "runtime/windows/menu.h"

/// A program's menu: an item opens the window that its row names, with the parameter beside it.
class program_menu : public rt::menu
{
protected:
    program_menu(const QString &class_name, const std::vector<rt::menu_entry> &table);

private:
    void open_windows(const std::vector<rt::menu_entry> &table);
};

// What rows can do that open no window.
void leave_program();
void show_help(const QString &file);
