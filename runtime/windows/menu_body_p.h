#pragma once

#include "runtime/windows/menu.h"

#include <QAction>
#include <QMenu>

#include <functional>

/// How menus stand in the toolkit; for the runtime's own sources.
namespace rt {

struct menu_item::body
{
    menu &owner;
    menu_entry entry; ///< as it stands now, without its items
    QAction action;
    std::unique_ptr<QMenu> list {}; ///< its drop-down, once it has items
    std::vector<menu_item *> items {};
    menu_item *above = nullptr;
    bool clicked_before_list = false; ///< the drop-down that opens now has had its `clicked`
};

struct menu::body
{
    std::vector<std::unique_ptr<menu_item>> all; ///< in the order of creation, the bar first
    QWidget *bar = nullptr;                      ///< where the bar's items are shown
    std::function<void()> toolbar_changed;
};

} // namespace rt
