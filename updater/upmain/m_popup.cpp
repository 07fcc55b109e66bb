#include "runtime/windows/dialogs.h"
#include "runtime/windows/menu.h"

#include <QProcess>

namespace {

// clang-format off
const std::vector<rt::menu_entry> table {
    {.name = "m_item", .text = "popup", .items = {
        {.name = "m_恢复r",   .text = "恢复(&R)"},
        {.name = "m_计算器c", .text = "计算器(&C)"},
        {.name = "m_关于a",   .text = "关于(&A)"},
        {.name = "m_-",       .text = "-"},
        {.name = "m_退出x",   .text = "退出(&X)"},
    }},
};
// clang-format on

/// Each desktop has its own.
void start_calculator()
{
    for (const char *calculator : {"gnome-calculator", "kcalc", "mate-calc", "galculator", "xcalc"})
        if (QProcess::startDetached(calculator, {})) return;
}

/// The menu of the updater's frame.
class m_popup : public rt::menu
{
public:
    m_popup() : rt::menu("m_popup", table)
    {
        // clang-format off
        find("m_恢复r")->clicked   += [] { rt::open_window("w_popup"); };
        find("m_计算器c")->clicked += [] { start_calculator(); };
        find("m_关于a")->clicked   += [] { rt::message_box("关于", "系统升级"); };
        find("m_退出x")->clicked   += [] { rt::frame()->close_window(); };
        // clang-format on
    }
};
const rt::registered<m_popup> registration("m_popup");

} // namespace
