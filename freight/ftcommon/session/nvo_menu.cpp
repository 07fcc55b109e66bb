#include "ftcommon/session/nvo_menu.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/session/program_item.h"
#include "ftcommon/suite/program_descriptor.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

static rt::menu_item &programs_of(rt::menu &menu) { return *menu.find("m_发票模板切换"); }

void nvo_menu::of_update_menu(const QString &as_fplx)
{
    constexpr int digits = 5;
    const rt::frame_window *frame = rt::frame();
    if (!frame || !frame->menu()) return;
    rt::menu_item &programs = programs_of(*frame->menu());
    programs.hide();
    for (int i = 1; i <= programs.count(); ++i) programs.item(i)->hide();

    for (qsizetype start = 0; start < as_fplx.size(); start += digits) {
        const QString code = nvo_common::type_code(as_fplx.mid(start, digits).trimmed().toInt());
        if (!rt::file_exists(rt::program_file("vorn" + code + "app"))) continue;
        const QString name = of_read_appname(code, program_descriptor::file(code));
        if (name.isEmpty()) continue;
        add_program_item(programs, name, code);
        programs.show();
    }
}

void nvo_menu::of_create_level_3(rt::menu &am_menu, const QString &as_text, const QString &as_tag)
{
    const rt::menu_item &programs = programs_of(am_menu);
    rt::menu_item *last = programs.item(programs.count());
    if (!last || !last->is_visible()) return rt::message_box("提示信息", "请先点击-添加二级菜单-按钮创建一个二级菜单！");
    add_program_item(*last, as_text, as_tag);
}

QString nvo_menu::of_read_appname(const QString &as_fplx, const QString &as_filename)
{
    if (!rt::file_exists(as_filename)) return {};
    const auto descriptor = program_descriptor::read(as_filename);
    const bool is_own = descriptor && descriptor->fplx.compare(as_fplx, Qt::CaseInsensitive) == 0;
    return is_own ? descriptor->appname : QString();
}
