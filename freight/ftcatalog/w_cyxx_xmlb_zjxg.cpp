/*
 * Fits the shared entry form to names, with check_name as its rules.
 */
#include "ftcatalog/w_cyxx_xmlb_zjxg.h"

w_cyxx_xmlb_zjxg::w_cyxx_xmlb_zjxg() : w_saved_form("w_cyxx_xmlb_zjxg", "项目信息", saved_table::names(), "d_cyxx_xmlb_zjxg", check_name) {}

static const rt::registered<w_cyxx_xmlb_zjxg> registration("w_cyxx_xmlb_zjxg");
