/*
 * Registers the window that w_xtgl_czy::unlock() opens by this name.
 */
#include "ftadmin/w_xtgl_czy_sfyz.h"

static const rt::registered<w_xtgl_czy_sfyz> registration("w_xtgl_czy_sfyz");
