#include "ftcommon/print/nvo_printsetup.h"

#include "ftcommon/settings/print_sides.h"
#include "ftcommon/settings/stored_setting.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

using rt::decimal;

void nvo_printsetup::of_setup_initial(str_print &astr_print)
{
    const rt::wait_pointer waiting;
    for (const print_side &side : print_sides) {
        const rt::value stored = stored_setting {"tskymsz", gs_fplx, side.xmlx}.read_or_add(double(standard_margin));
        const auto margin = stored.number();
        astr_print.*side.margin = margin >= 0 ? int(margin.value_or(0)) : standard_margin;
    }
}

void nvo_printsetup::of_setup_modify(str_print &astr_print)
{
    for (const print_side &side : print_sides) {
        auto &margin = astr_print.*side.margin;
        margin = int(of_setup_update(gs_fplx, side.xmlx, decimal(margin), decimal(standard_margin)).to_integer());
    }
}

void nvo_printsetup::of_setup_restore(str_print &astr_print)
{
    for (const print_side &side : print_sides) {
        auto &margin = astr_print.*side.margin;
        margin = int(of_setup_update(gs_fplx, side.xmlx, decimal(standard_margin), decimal(margin)).to_integer());
    }
}

decimal nvo_printsetup::of_setup_update(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<decimal> &adc_xmxx,
                                        const decimal &adc_default)
{
    const rt::wait_pointer waiting;
    const decimal margin = adc_xmxx >= decimal(0) ? adc_xmxx.value_or(0) : adc_default;
    return stored_setting {"tskymsz", as_fplx, as_xmlx}.write(margin.to_double()) ? margin : adc_default;
}
