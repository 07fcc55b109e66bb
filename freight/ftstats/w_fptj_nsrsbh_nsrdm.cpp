/*
 * Lets the operator mark one taxpayer in a modal list and hands that taxpayer back. The static
 * call and the window exchange a single text: the number padded to a fixed width, then the name.
 * The mark is kept in the rows themselves, in the column `xzbz`, so marking and confirming share
 * no other state.
 */
#include "ftstats/w_fptj_nsrsbh_nsrdm.h"

#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static constexpr int number_width = 40; ///< in the result, before the name

w_fptj_nsrsbh_nsrdm::w_fptj_nsrsbh_nsrdm()
    : w_ancestor("w_fptj_nsrsbh_nsrdm", "", {1893, 1136}, rt::window_kind::response, {.title_bar = false})
{
    // clang-format off
    open              += [this] { show_candidates(); };
    dw_show.clicked   += [this](int, int, long row, const QString &) { mark_only(row); return 1; }; // else the grid takes the mark back
    cb_affirm.clicked += [this] { confirm(); };
    cb_cancel.clicked += [this] { close_with(""); };
    // clang-format on
}

std::optional<taxpayer> w_fptj_nsrsbh_nsrdm::pick(rt::store &candidates)
{
    // Empty means Cancel. A confirmed text is padded to 40 characters or more, so it cannot be
    // taken for that.
    const QString picked = rt::open_response("w_fptj_nsrsbh_nsrdm", candidates);
    if (picked.isEmpty()) return {};
    return taxpayer {rt::trim(picked.left(number_width)), picked.mid(number_width)};
}

void w_fptj_nsrsbh_nsrdm::show_candidates()
{
    if (const rt::store *candidates = parameter<rt::store>()) candidates->copy_rows(1, candidates->row_count(), dw_show);
    dw_show.sort("nsrdm");
    dw_show.scroll_to_row(1);
}

long w_fptj_nsrsbh_nsrdm::marked_after(long row) const
{
    return dw_show.find(row + 1, dw_show.row_count(), [](const rt::row &one) { return one.text("xzbz") == "1"; });
}

void w_fptj_nsrsbh_nsrdm::mark_only(long row)
{
    // Each pass clears the mark it found and searches on behind it; 0 ends the loop.
    for (long marked = 0; (marked = marked_after(marked)) > 0;) dw_show.set(marked, "xzbz", "0");
    dw_show.set(row, "xzbz", "1");
    dw_show.scroll_to_row(row);
}

void w_fptj_nsrsbh_nsrdm::confirm()
{
    const long row = marked_after(0);
    // The second search starts behind the first mark, so two marks are refused just as none is.
    if (row == 0 || marked_after(row) > 0) return rt::message_box("提示信息", "请选定唯一的纳税人识别号！");
    close_with(QString(dw_show.text(row, "nsrdm")).leftJustified(number_width) + dw_show.text(row, "nsrmc"));
}

static const rt::registered<w_fptj_nsrsbh_nsrdm> registration("w_fptj_nsrsbh_nsrdm");
