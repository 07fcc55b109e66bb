/*
 * Gathers the outcome of each number of a voiding run as a row, and at the end shows either one
 * message or the whole list. One definition gives the columns both of the store filled here and of
 * the windows that list it, so the two stay alike.
 */
#include "ftvoid/void_results.h"

#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

rt::definition void_result_list()
{
    const rt::cell_look centred {.align = rt::alignment::centre};
    rt::definition list;
    list.background = rt::colour::button_face;
    list.columns = {rt::text_column("xh", 20), rt::text_column("fpdm", 30), rt::text_column("fphm", 30), rt::text_column("czjg", 100),
                    rt::text_column("sbyy", 200)};
    // clang-format off
    rt::lay_out_list(list, {
        {"序号",     "xh",    201, centred},
        {"发票代码", "fpdm",  407, centred},
        {"发票号码", "fphm",  402, centred},
        {"操作结果", "czjg",  320, centred},
        {"失败原因", "sbyy", 1975, {.one_line = true}},
    });
    // clang-format on
    return list;
}

void_results::void_results(const QString &list_window) : list_window_(list_window), ids_result(void_result_list()) {}

void void_results::add(const QString &code, const QString &number, const void_outcome &outcome)
{
    const long row = ids_result.insert_row();
    // The new row's number doubles as the running number shown.
    ids_result.set(row, "xh", QString::number(row));
    ids_result.set(row, "fpdm", code);
    ids_result.set(row, "fphm", number);
    ids_result.set(row, "czjg", outcome.is_voided() ? "作废成功" : "作废失败");
    ids_result.set(row, "sbyy", outcome.reason);
    // One outcome other than `voided` clears this for good, and the list opens instead of the
    // message.
    went_well_ &= outcome.result == void_outcome::voided;
}

void void_results::show()
{
    if (is_empty()) return;
    if (went_well_) return rt::message_box("提示信息", QString("%1 张发票作废成功！").arg(ids_result.row_count()));
    rt::open_response(list_window_, ids_result);
}
