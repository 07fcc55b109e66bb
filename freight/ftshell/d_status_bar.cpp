#include "runtime/rows/definition.h"
#include "runtime/windows/registry.h"

namespace {

rt::definition d_status_bar()
{
    rt::definition bar;
    bar.background = rt::colour::button_face;
    bar.detail.height = 68;
    const auto add = [&bar](const QString &column, int x, int width, const QString &icon, int icon_x, int icon_y) {
        bar.columns.push_back(rt::text_column(column, 200));
        bar.detail.objects.push_back(rt::field(column, {x, 4, width, 56}, {.border = rt::border::lowered}));
        bar.detail.objects.push_back(rt::picture_object(column + "_icon", ".\\image\\" + icon, {icon_x, icon_y, 69, 52}));
    };
    // clang-format off
    add("department",    0,  946, "home.bmp",   14, 0);
    add("user",        969,  635, "man.bmp",   978, 4);
    add("sysdate",    1627, 1143, "sun.bmp",  1641, 4);
    add("systime",    2793,  507, "time.bmp", 2807, 4);
    add("other",      3323, 9998, "desk.bmp", 3337, 4);
    // clang-format on
    return bar;
}

const rt::registered<rt::definition> registration("d_status_bar", d_status_bar);

} // namespace
