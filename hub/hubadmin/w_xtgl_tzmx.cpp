/*
 * Registers the form of a notice, its date shown with the time, and the window around it.
 */
#include "hubadmin/w_xtgl_tzmx.h"

static const rt::registered<rt::definition> form("d_xtgl_tzmx", [] { return w_notice_detail::form("[shortdate] [time]"); });
static const rt::registered<w_xtgl_tzmx> registration("w_xtgl_tzmx");
