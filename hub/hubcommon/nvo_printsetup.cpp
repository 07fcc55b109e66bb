#include "hubcommon/nvo_printsetup.h"

#include "ftcommon/settings/print_sides.h"
#include "ftcommon/settings/stored_setting.h"
#include "globals.h"

using rt::decimal;

void nvo_printsetup::of_setup_initial(str_print &astr_print)
{
    astr_print.top = astr_print.bottom = astr_print.left = astr_print.right = standard_margin;
    of_setup_modify(astr_print);
}

void nvo_printsetup::of_setup_modify(str_print &astr_print)
{
    for (const print_side &side : print_sides) {
        int &margin = astr_print.*side.margin;
        margin = int(of_setup_print(gs_fplx, side.xmlx, decimal(margin), decimal(standard_margin)).to_integer());
    }
}

decimal nvo_printsetup::of_setup_print(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<decimal> &adc_xmxx,
                                       const decimal &adc_default)
{
    const decimal margin = adc_xmxx >= decimal(0) ? adc_xmxx.value_or(0) : decimal(0);
    const stored_setting setting {"tskymsz", as_fplx, as_xmlx};
    rt::value before = adc_default;
    setting.read(before);
    return setting.write(margin.to_double()) ? margin : before.decimal().value_or(adc_default);
}
