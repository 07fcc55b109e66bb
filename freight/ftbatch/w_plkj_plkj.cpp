/*
 * Reads an XML file of the operator's choice, lists its invoices in dw_show, opens one for mending
 * on a double click and issues the ticked ones. The batch inside `issuing` is what the list is
 * filled from. Opening ends in ue_open, which closes the window if issuing may not begin and
 * leaves just the exit usable if preparing fails.
 */
#include "ftbatch/w_plkj_plkj.h"

#include "ftbatch/batch_file.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/issuing/issuing_period.h"
#include "runtime/core/files.h"
#include "runtime/windows/dialogs.h"

/// An imported invoice has no number of its own to be known by.
static void by_parties(rt::store &results, long row, const invoice_number &, const rt::store &main)
{
    for (const char *column : {"shrmc", "shrsbh", "fhrmc", "fhrsbh", "hjje", "se", "jshj"}) results.set(row, column, main.cell(1, column));
}

w_plkj_plkj::w_plkj_plkj()
    : w_ancestor("w_plkj_plkj", "发票批量开具", {3333, 1756}),
      issuing(*this, dw_show, {"2", rules_of_import(), results_of_import, by_parties})
{
    // clang-format off
    open                  += [this] { post([this] { ue_open(); }); };
    dw_show.doubleclicked += [this](int, int, long row, const QString &) { issuing.edit(row); };
    cb_import.clicked     += [this] { import_file(); };
    cb_make.clicked       += [this] { issuing.issue(ticks.rows()); };
    cb_exit.clicked       += [this] { close_window(); };
    // clang-format on
}

// Posted from open, so it runs once that event is through and may close the window.
void w_plkj_plkj::ue_open()
{
    const rt::wait_pointer wait;
    if (!may_begin_issuing()) {
        close_window();
        return;
    }
    if (issuing.prepare()) return;
    cb_import.disable();
    dw_show.disable();
    cb_exit.set_focus();
}

void w_plkj_plkj::import_file()
{
    const QString file = rt::choose_file("选择文件", "XML", "XML Files (*.XML)");
    if (file.isEmpty()) return;
    ticks.tick_all(false); // if the file is refused, the batch before it must not go out in its place
    // A file that is_open_here reports is not read at all; it gets the same message as a malformed
    // one.
    const bool is_database = rt::is_open_here(file);
    QByteArray content;
    if (!is_database && !nvo_common::of_readblobfile(file, content, true)) return;
    if (is_database || !read_into_list(content)) return rt::message_box("错误信息", "文件格式错误！");
    cb_select.enable(dw_show.row_count() > 0);
}

bool w_plkj_plkj::read_into_list(const QByteArray &content)
{
    const please_wait waiting;
    if (!read_batch_file(content, issuing.batch)) return false;
    // Reached only after a good read, so a refused file leaves the listed rows in place.
    issuing.batch.list_in(dw_show);
    return true;
}

static const rt::registered<w_plkj_plkj> registration("w_plkj_plkj");
