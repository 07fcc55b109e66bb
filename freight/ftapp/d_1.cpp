/*
 * Defines the print layout d_1 by altering a ready one: printed_invoice() supplies the plain-paper
 * invoice, and lowered(), with_whole_date() and with_places() are applied to it from the inside
 * out. A place is given as left, top, width and height, so the label kprq_t ends at 2629 + 274 =
 * 2903, just before the date at 2926. The detail height of 2560 leaves room below the lowest place
 * listed, which ends at 2356 + 56 = 2412.
 */
#include "ftcommon/print/printed_invoice.h"
#include "runtime/windows/registry.h"

/// The lowered invoice with its form on plain paper, with shorter places for most values.
static rt::definition d_1()
{
    // clang-format off
    rt::definition invoice = with_places(with_whole_date(lowered(printed_invoice(invoice_paper::plain)), {2926, 196, 635, 76}), {
        {"l_32",      {1801, 1960,    0, 372}},
        {"kprq_t",    {2629,  212,  274,  56}},
        {"jddm",      { 137,  164,  594,  68}},
        {"jdhm",      { 137,  240,  594,  68}},
        {"cyrmc",     { 530,  384, 1033,  56}},
        {"cyrsbh",    { 567,  464, 1006,  76}},
        {"spfmc",     { 530,  612, 1033,  56}},
        {"spfsbh",    { 567,  684, 1006,  76}},
        {"shrmc",     { 530,  840, 1033,  56}},
        {"shrsbh",    { 567,  912, 1006,  76}},
        {"fhrmc",     {2222,  824, 1033,  56}},
        {"fhrsbh",    {2286,  908, 1006,  76}},
        {"t_skm_01",  {1865,  364, 1568,  76}},
        {"t_skm_02",  {1865,  468, 1568,  76}},
        {"t_skm_03",  {1865,  572, 1568,  76}},
        {"t_skm_04",  {1865,  676, 1568,  76}},
        {"dz",        { 855, 1040, 2213,  56}},
        {"qtxm1",     {2350, 1148, 1166, 556}},
        {"t_hjje",    { 402, 1756,  745,  76}},
        {"t_slv",     {1417, 1756,  114,  76}},
        {"t_se",      {1774, 1756,  453,  76}},
        {"t_jshj_xx", {2642, 1876,  640,  76}},
        {"p_rmb",     { 567, 1892,   69,  60}},
        {"t_jshj_dx", { 645, 1896, 1650,  56}},
        {"czch",      { 402, 2004,  544,  56}},
        {"ccdw",      {1568, 2004,   64,  56}},
        {"zgswjg_mc", { 539, 2140,  965,  56}},
        {"zgswjg_dm", { 567, 2232,  937,  76}},
        {"bz",        {1897, 1992, 1618, 324}},
        {"bz_t",      {1728, 2080,   64, 152}},
        {"skr",       { 393, 2356,  439,  56}},
        {"fhr",       {1376, 2356,  210,  56}},
        {"kpr",       {2121, 2356,  325,  56}},
    });
    // clang-format on
    invoice.detail.height = 2560;
    // Renamed only after with_places(), which is given the new place under the name l_32.
    invoice.find("l_32")->name = "l_34";
    return invoice;
}

// Runs at program start and makes the layout available under its name.
static const rt::registered<rt::definition> registration("d_1", d_1);
