/*
 * Describes the stored table of notices, builds the displayed list on top of that description, and
 * opens one notice from a row of the list. The list starts from the table's definition, so its
 * rows also carry nsrsbh, swjgdm and skpbh, which the download needs but the screen doesn't show.
 * Opening tries the local detail table first, then the download, and marks the notice read before
 * the detail window comes up.
 */
#include "ftexchange/notice_list.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/transport/business_exchange.h"
#include "ftexchange/w_notice_detail.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

using rt::sqlca;

rt::definition notice_table()
{
    // clang-format off
    return {
        .columns = {
            rt::text_column("fplx", 4),    rt::text_column("id", 20),     rt::text_column("bt", 255),   rt::datetime_column("fbrq"), rt::text_column("sfbd", 1),
            rt::text_column("nsrsbh", 40), rt::text_column("swjgdm", 40), rt::text_column("skpbh", 30), rt::text_column("sfyd", 1),  rt::text_column("xzbz", 1),
        },
        .table = "tsktzlb",
        .keys = {"fplx", "id"},
    };
    // clang-format on
}

rt::definition notice_list(const QString &condition, const std::vector<rt::argument> &arguments, const QString &date_format)
{
    rt::definition list = notice_table();
    // The condition goes into the SQL as written; its placeholders are filled from the arguments.
    // The id settles the order of notices with the same date.
    list.select = "SELECT fplx, id, bt, fbrq, sfbd, nsrsbh, swjgdm, skpbh, sfyd, xzbz FROM tsktzlb WHERE " + condition
                + " ORDER BY fbrq DESC, id DESC";
    list.arguments = arguments;
    // clang-format off
    rt::lay_out_list(list, {
        {"序号",     "compute_xh", 160,  {.align = rt::alignment::centre}, rt::row_number},
        {"发布日期", "fbrq",       560,  {.align = rt::alignment::centre, .format = date_format}},
        {"标题",     "bt",         1800},
    });
    // clang-format on
    return list;
}

bool open_notice(const rt::store &list, long row, business_exchange &ole_inet, const QString &detail_window)
{
    // Row numbers begin at 1; a lower one means that no row was hit.
    if (row < 1) return false;
    const QString fplx = list.text(row, "fplx"), id = list.text(row, "id");
    // A detail row whose text is NULL counts as not stored and leads to a download.
    const bool is_stored = sqlca.select("SELECT 1 FROM tsktzmx WHERE fplx = ? AND id = ? AND tzmx IS NOT NULL", fplx, id).into();
    if (sqlca.code < 0) {
        rt::message_box("错误信息", "读取数据失败！");
        return false;
    }
    if (!is_stored
        && !ole_inet.of_internet_download_tzmx("2", fplx, id, list.text(row, "nsrsbh"), list.text(row, "swjgdm"), list.text(row, "skpbh")))
        return false;

    // When this fails, the notice is only listed once more.
    std::ignore = sqlca.finish(sqlca.execute("UPDATE tsktzlb SET sfyd = '1' WHERE fplx = ? AND id = ?", fplx, id));
    // For a three-character type the key is the type, seven blanks and the id; the window takes it
    // apart again at type_width.
    rt::open_response(detail_window, nvo_common::of_fill_character(fplx, 1, w_notice_detail::type_width, " ") + id);
    return true;
}
