/*
 * Registers the window that lists a blank range's outcomes, using the same row definition that
 * `void_results` fills.
 */
#include "ftvoid/w_fpzf_plzfzz_czjg.h"

#include "ftvoid/void_results.h"

w_fpzf_plzfzz_czjg::w_fpzf_plzfzz_czjg()
    : w_result_list("w_fpzf_plzfzz_czjg", "空白发票批量作废清单", "d_fpzf_plzfzz_czjg", "退出已开具发票作废清单！")
{
}

static const rt::registered<w_fpzf_plzfzz_czjg> registration("w_fpzf_plzfzz_czjg");
static const rt::registered<rt::definition> list("d_fpzf_plzfzz_czjg", void_result_list);
