#include "ftcontrols/uo_controls.h"

#include "runtime/core/files.h"

namespace {

rt::look centred(rt::look with)
{
    if (!with.align) with.align = rt::alignment::centre;
    return with;
}

} // namespace

uo_statictext1::uo_statictext1(rt::host *where, const QString &own_name, rt::place at, const rt::look &with)
    : uo_statictext(where, own_name, at, "注意：    白底：正数发票    紫底：作废发票    绿底：负数发票", centred(with))
{
}

uo_statichyperlink::uo_statichyperlink(rt::host *where, const QString &own_name, rt::place at, const QString &text, const rt::look &with)
    : uo_control(where, own_name, at, text, with)
{
    clicked += [this] { open_address(); };
}

void uo_statichyperlink::open_address()
{
    const qsizetype start = text().indexOf("http:");
    if (start < 0) return;
    set_colour(rt::colour::dark_red);
    rt::open_document(text().mid(start));
}
