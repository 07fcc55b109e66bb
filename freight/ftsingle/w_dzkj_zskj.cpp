/*
 * Registers the issuing window with the base window's behaviour unchanged.
 */
#include "ftsingle/w_dzkj_zskj.h"

w_dzkj_zskj::w_dzkj_zskj() : w_dzkj("w_dzkj_zskj", "正数发票开具") {}

static const rt::registered<w_dzkj_zskj> registration("w_dzkj_zskj");
