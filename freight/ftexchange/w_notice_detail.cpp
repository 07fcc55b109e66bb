/*
 * Shows one stored notice in a response window whose key arrives as a single string of padded type
 * and id. The window hides itself on opening; the posted ue_open() then splits the key, loads the
 * head fields through the definition and the text by a second query, and either shows the window
 * or reports the failure and closes it. The text takes its own path because it is stored as UTF-16
 * bytes, which have to be decoded before they go into the form.
 */
#include "ftexchange/w_notice_detail.h"

#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <QStringDecoder>

/// The notice's text is shown in the column `xzbz`, and never saved from there.
rt::definition w_notice_detail::form(const QString &date_format)
{
    const rt::cell_look label {.align = rt::alignment::right};
    const rt::edit_style shown {.display_only = true};
    const auto lowered = rt::border::lowered;
    const long white = rt::colour::window_background;
    // clang-format off
    return {
        .columns = {rt::text_column("bt", 255), rt::datetime_column("fbrq"), rt::text_column("fbjg_mc", 255), rt::text_column("xzbz", 1)},
        .select = "SELECT bt, fbrq, fbjg_mc, xzbz FROM tsktzmx WHERE fplx = :as_fplx AND id = :as_id",
        .arguments = {{"as_fplx", rt::argument_type::key}, {"as_id", rt::argument_type::key}},
        .background = rt::colour::button_face,
        .detail = {1272, {
            rt::text_object("bt_t",      "标题：",     {18,   52, 288, 56}, label),
            rt::text_object("fbrq_t",    "发布日期：", {18,  156, 288, 56}, label),
            rt::text_object("xzbz_t",    "通知内容：", {18,  260, 288, 56}, label),
            rt::text_object("fbjg_mc_t", "发布机关：", {18, 1176, 288, 56}, label),
            rt::field("bt",      {329,   48, 2121,  64}, {.tab = 10, .background = white, .border = lowered, .edit = shown}),
            rt::field("fbrq",    {329,  152, 2121,  64}, {.background = white, .border = lowered, .format = date_format}),
            rt::field("xzbz",    {329,  256, 2121, 868}, {.tab = 20, .background = white, .border = lowered, .edit = rt::display_lines()}),
            rt::field("fbjg_mc", {329, 1172, 2121,  64}, {.tab = 30, .background = white, .border = lowered, .edit = shown}),
        }},
    };
    // clang-format on
}

w_notice_detail::w_notice_detail(const QString &class_name, const QString &definition)
    : w_ancestor(class_name, "通知信息", {2629, 1540}, rt::window_kind::response)
{
    dw_show.set_definition(definition);
    // Hidden until the notice is read, so a failure shows its message without an empty form behind
    // it.
    open += [this] {
        hide();
        post([this] { ue_open(); });
    };
    cb_back.clicked += [this] { close_window(); };
}

void w_notice_detail::ue_open()
{
    const QString *given = parameter<QString>();
    const QString key = given ? *given : QString();
    // The type fills positions 1 to 10, so the id begins at 11. Without a parameter the key is
    // empty, and both halves with it.
    if (read_notice(rt::as_key(rt::gbk_left(key, type_width)), rt::as_key(rt::gbk_mid(key, type_width + 1)))) return show();
    rt::message_box("错误信息", "读取数据失败！");
    close_window();
}

bool w_notice_detail::read_notice(const QString &fplx, const QString &id)
{
    QByteArray body;
    // The order matters: retrieve() brings in the row that set() writes to, and the query fills
    // body before it is decoded. The first step that fails ends the chain, and the caller shows
    // one message for all of them. The bytes 2D 4E, low byte first, become the character U+4E2D.
    return dw_show.retrieve(fplx, id) > 0 && rt::sqlca.select("SELECT tzmx FROM tsktzmx WHERE fplx = ? AND id = ?", fplx, id).into(body)
        && dw_show.set(1, "xzbz", QString(QStringDecoder(QStringDecoder::Utf16LE)(body)));
}
