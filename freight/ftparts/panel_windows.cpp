/*
 * Registers a set of windows by name, each a bare frame around one panel. The work is done by
 * constructors: building an entry of the three tables adds a factory to `rt::registry`, and the
 * entries themselves hold nothing. A window is created only when its factory runs, and `czlx` is
 * then handed to the panel to tell it which of its tasks to do.
 */
#include "ftcontrols/w_ancestor.h"
#include "ftparts/uo_fpcx_fhxx.h"
#include "ftparts/uo_fpcx_kprq.h"
#include "ftparts/uo_skcx_skpxx.h"

/// The windows that hold nothing but one panel; it titles them and does their work.
namespace {

template <class Panel>
class w_panel_host : public w_ancestor
{
public:
    w_panel_host(const QString &class_name, const QString &czlx, rt::extent inside)
        : w_ancestor(class_name, {}, inside), uo_1(this, "uo_1", {0, 0, inside.width, inside.height}, czlx)
    {
    }

    Panel uo_1;
};

template <class Panel>
struct hosting
{
    hosting(const char *class_name, const char *czlx, rt::extent inside = {3351, 1800})
    {
        // The factory keeps the two pointers, not copies of the texts, so they must outlive it, as
        // string literals do.
        rt::registry::add(class_name, [=] { return std::unique_ptr<rt::window>(new w_panel_host<Panel>(class_name, czlx, inside)); });
    }
};

// clang-format off
const hosting<uo_fpcx_kprq> simple_queries[] = {
    {"w_fpcx_kprq",   "1"},
    {"w_fpcx_zfrq",   "2"},
    {"w_fpcx_fphm",   "3"},
    {"w_fpcx_kpr",    "4"},
    {"w_fpcx_zfr",    "5"},
    {"w_fpcx_hjje",   "6"},
};
// An entry without a size gets 3351 by 1800; `w_fpcx_nsrsbh` brings its own.
const hosting<uo_fpcx_fhxx> composite_operations[] = {
    {"w_fpcx_fhxx",   "11"},
    {"w_fpcx_nsrsbh", "12", {3333, 1752}},
    {"w_fptj_shrsbh", "21"},
    {"w_fptj_fhrsbh", "22"},
    {"w_fptj_cyrsbh", "23"},
    {"w_fptj_fpdm",   "24"},
    {"w_xxjh_hfmxsj", "31"},
};
const hosting<uo_skcx_skpxx> disk_views[] = {
    {"w_skcx_fpdxx",  "1"},
    {"w_skcx_yhjbxx", "2"},
    {"w_skcx_jksj",   "3"},
    {"w_skcx_syzk",   "4"},
};
// clang-format on

} // namespace
