/*
 * Registers the identity check that `change_user` opens by this name.
 */
#include "hubadmin/w_xtgl_yhxx_sfyz.h"

static const rt::registered<w_xtgl_yhxx_sfyz> registration("w_xtgl_yhxx_sfyz");
