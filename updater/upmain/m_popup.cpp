/*
 * Builds the menu from a table and registers it under the name by which w_main sets it. Leaving
 * closes the frame, so that w_main's close handler still runs.
 */
#include "runtime/windows/dialogs.h"
#include "runtime/windows/menu.h"

#include <QProcess>

namespace {

/// Each desktop has its own.
void start_calculator()
{
    // The first one that starts ends the search; if none does, nothing happens.
    for (const char *calculator : {"gnome-calculator", "kcalc", "mate-calc", "galculator", "xcalc"})
        if (QProcess::startDetached(calculator, {})) return;
}

// clang-format off
const std::vector<rt::menu_entry> table {
    {.name = "m_item", .text = "popup", .items = {
        {.name = "m_恢复r",   .text = "恢复(&R)",   .does = [] { rt::open_window("w_popup"); }},
        {.name = "m_计算器c", .text = "计算器(&C)", .does = start_calculator},
        {.name = "m_关于a",   .text = "关于(&A)",   .does = [] { rt::message_box("关于", "系统升级"); }},
        {.name = "m_-",       .text = "-"},
        {.name = "m_退出x",   .text = "退出(&X)",   .does = [] { rt::frame()->close_window(); }},
    }},
};
// clang-format on

/// The menu of the updater's frame.
class m_popup : public rt::menu
{
public:
    m_popup() : rt::menu("m_popup", table) {}
};
// Must stay below the table, which is initialised first only because it is defined first.
const rt::registered<m_popup> registration("m_popup");

} // namespace
