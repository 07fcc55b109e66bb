/*
 * Registers the window that `w_fpzf_zfsj` names for its results, with the row definition that
 * `void_results` fills.
 */
#include "ftvoid/w_fpzf_zfsj_czjg.h"

#include "ftvoid/void_results.h"

w_fpzf_zfsj_czjg::w_fpzf_zfsj_czjg()
    : w_result_list("w_fpzf_zfsj_czjg", "已开具发票作废清单", "d_fpzf_zfsj_czjg", "退出已开具发票作废清单！")
{
}

static const rt::registered<w_fpzf_zfsj_czjg> registration("w_fpzf_zfsj_czjg");
static const rt::registered<rt::definition> list("d_fpzf_zfsj_czjg", void_result_list);
