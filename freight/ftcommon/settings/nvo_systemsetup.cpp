#include "ftcommon/settings/nvo_systemsetup.h"

#include "ftcommon/settings/stored_setting.h"
#include "globals.h"
#include "runtime/controls/controls.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/menu.h"
#include "runtime/windows/window.h"

#include <array>

namespace {

struct toolbar_option
{
    const char *xmlx;
    bool rt::toolbar_settings::*on;
};

constexpr std::array options {
    toolbar_option {"1", &rt::toolbar_settings::movable},
    toolbar_option {"2", &rt::toolbar_settings::texts},
    toolbar_option {"3", &rt::toolbar_settings::tips},
};

} // namespace

void nvo_systemsetup::of_setup_initial()
{
    rt::toolbar_settings settings = rt::toolbars();
    for (const toolbar_option &one : options) settings.*one.on = of_toolbar_read(gs_fplx, one.xmlx, "1") == "1";
    rt::set_toolbars(settings);
    gs_tooltip = settings.tips ? "1" : "0";
    if (rt::frame() && rt::frame()->menu()) rt::frame()->toolbar().set_title("工具条");
}

void nvo_systemsetup::of_toolbar_initial(rt::check_box &acbx_usercontrol, rt::check_box &acbx_showtext, rt::check_box &acbx_powertips)
{
    const std::array boxes {&acbx_usercontrol, &acbx_showtext, &acbx_powertips};
    const rt::toolbar_settings settings = rt::toolbars();
    for (std::size_t i = 0; i < options.size(); ++i) boxes[i]->set_checked(settings.*options[i].on);
}

void nvo_systemsetup::of_toolbar_modify(rt::check_box &acbx_usercontrol, rt::check_box &acbx_showtext, rt::check_box &acbx_powertips)
{
    const std::array boxes {&acbx_usercontrol, &acbx_showtext, &acbx_powertips};
    rt::toolbar_settings settings = rt::toolbars();
    for (std::size_t i = 0; i < options.size(); ++i) {
        const QString wanted = boxes[i]->checked() ? "1" : "0";
        settings.*options[i].on = of_toolbar_update(gs_fplx, options[i].xmlx, wanted, "1") == "1";
    }
    rt::set_toolbars(settings);
}

QString nvo_systemsetup::of_toolbar_read(const QString &as_fplx, const QString &as_xmlx, const QString &as_default)
{
    const rt::wait_pointer waiting;
    return stored_setting {"tskcssz", as_fplx, as_xmlx}.read_or_add(as_default).text();
}

QString nvo_systemsetup::of_toolbar_update(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<QString> &as_xmxx,
                                           const QString &as_default)
{
    const rt::wait_pointer waiting;
    const QString wanted = as_xmxx.value_or(as_default);
    return stored_setting {"tskcssz", as_fplx, as_xmlx}.write(wanted) ? wanted : as_default;
}
