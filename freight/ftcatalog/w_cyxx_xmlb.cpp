/*
 * Fits the shared list window to saved names and hands the picked xmmc back through
 * gstr_datastore.
 */
#include "ftcatalog/w_cyxx_xmlb.h"

#include "globals.h"

w_cyxx_xmlb::w_cyxx_xmlb() : w_saved_list("w_cyxx_xmlb", "项目信息", 2994, saved_table::names(), "w_cyxx_xmlb_zjxg") { list_in(dw_show); }

static const rt::registered<w_cyxx_xmlb> registration("w_cyxx_xmlb");

void w_cyxx_xmlb::hand_back(const str_xmlb &picked) { gstr_datastore.s_xmmc = picked.xmmc; }
