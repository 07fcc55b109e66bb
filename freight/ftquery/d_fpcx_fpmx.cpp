#include "ftcommon/invoice/invoice_tables.h"
#include "runtime/windows/registry.h"

/// The forms of the detail window, one for each kind of invoice.
namespace {

rt::definition marked(invoice_form_kind kind, const QString &mark)
{
    rt::definition form = invoice_form(kind);
    for (const char *lines : {"qtxm1", "bz"}) form.find(lines)->look.tab = 10; // paper has more room than their boxes
    form.detail.objects.push_back(rt::text_object("t_show", mark, {2821, 380, 155, 72},
                                                  {.align = rt::alignment::centre, .size = 12, .colour = rt::colour::dark_red}));
    return form;
}

/// Its fees are one text.
rt::definition voided_blank()
{
    rt::definition form = marked(invoice_form_kind::plain, "作废");
    form.detail.objects.push_back(rt::field("qtxm2", {114, 720, 1728, 488}, {.border = rt::border::lowered, .edit = rt::display_lines()}));
    return form;
}

// clang-format off
const rt::registered<rt::definition> forms[] = {
    {"d_fpcx_fpmx_zskj",  [] { return marked(invoice_form_kind::plain, "正数"); }},
    {"d_fpcx_fpmx_fskj",  [] { return marked(invoice_form_kind::with_original, "负数"); }},
    {"d_fpcx_fpmx_zfsj",  [] { return marked(invoice_form_kind::short_fee_area, "作废"); }},
    {"d_fpcx_fpmx_zfzz",  voided_blank},
    {"d_fpcx_fpmx_qtxm1", fee_item_form},
    {"d_fpcx_fpmx_qtxm2", second_item_table},
};
// clang-format on

} // namespace
