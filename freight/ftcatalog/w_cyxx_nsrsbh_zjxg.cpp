/*
 * Fits the shared entry form to parties: their table, layout and check_party.
 */
#include "ftcatalog/w_cyxx_nsrsbh_zjxg.h"

w_cyxx_nsrsbh_zjxg::w_cyxx_nsrsbh_zjxg()
    : w_saved_form("w_cyxx_nsrsbh_zjxg", "客户编码", saved_table::parties(), "d_cyxx_nsrsbh_zjxg", check_party)
{
}

static const rt::registered<w_cyxx_nsrsbh_zjxg> registration("w_cyxx_nsrsbh_zjxg");
