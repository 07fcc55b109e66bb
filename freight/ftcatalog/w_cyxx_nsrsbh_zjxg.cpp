#include "ftcatalog/w_cyxx_nsrsbh_zjxg.h"

w_cyxx_nsrsbh_zjxg::w_cyxx_nsrsbh_zjxg() : w_ancestor("w_cyxx_nsrsbh_zjxg", "客户编码", {2441, 1364}, rt::window_kind::response) {}
