#include "ftcatalog/w_cyxx_nsrsbh.h"

w_cyxx_nsrsbh::w_cyxx_nsrsbh() : w_ancestor("w_cyxx_nsrsbh", "客户编码", {2994, 1580}, rt::window_kind::response) {}
