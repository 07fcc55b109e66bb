#include "ftcommon/invoice/invoice_tables.h"

#include "runtime/windows/registry.h"

/// The invoice row as the blank voiding window shows it: the goods' fees are one text.
static rt::definition d_fpzf_zfzz()
{
    rt::definition form = invoice_form();
    form.detail.objects.push_back(rt::field("qtxm2", {114, 720, 1728, 488}, {.border = rt::border::lowered, .edit = rt::display_lines()}));
    return form;
}

static const rt::registered<rt::definition> registration("d_fpzf_zfzz", d_fpzf_zfzz);
static const rt::registered<rt::definition> fee_items("d_fpzf_zfzz_qtxm1", fee_item_form);
static const rt::registered<rt::definition> second_items("d_fpzf_zfzz_qtxm2", second_item_table);
