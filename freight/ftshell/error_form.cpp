#include "ftshell/error_form.h"

#include "ftcommon/helpers/nvo_common.h"

rt::definition error_form(long background)
{
    rt::definition form;
    form.background = background;
    form.detail.height = 1112;
    const auto add = [&form](const QString &label, const QString &column, int width, int y, int height) {
        const rt::edit_style edit = height > 56 ? rt::lines_edit() : rt::text_edit();
        form.columns.push_back(rt::text_column(column, width));
        form.detail.objects.push_back(rt::text_object(column + "_t", label, {101, y, 357, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column, {512, y, 1486, height}, {.border = rt::border::lowered, .edit = edit}));
    };
    // clang-format off
    add("错误代码：", "errornum",     10,  52,  56);
    add("错误信息：", "message",     255, 152, 144);
    add("对象名称：", "where",       255, 340,  56);
    add("部件名称：", "object",      255, 440,  56);
    add("所在事件：", "objectevent", 255, 540,  56);
    add("所在行号：", "line",        255, 640,  56);
    add("综合信息：", "detail",      255, 740, 336);
    // clang-format on
    return form;
}

static QString in_one_sentence(const rt::error_record &what)
{
    const QString kind = what.window.startsWith("w", Qt::CaseInsensitive) ? "窗口" : "菜单";
    return "在[" + what.window + "]" + kind + "上<" + what.object + ">部件的“" + what.event + "”事件脚本第" + QString::number(what.line)
         + "行中，导致系统错误操作！错误信息是：" + what.text;
}

void show_error(rt::store &form)
{
    constexpr int columns = 50;
    const rt::error_record &what = rt::error;
    form.insert_row();
    // clang-format off
    form.set(1, "errornum",    QString::number(what.number));
    form.set(1, "message",     nvo_common::of_get_string(what.text, columns));
    form.set(1, "where",       what.window);
    form.set(1, "object",      what.object);
    form.set(1, "objectevent", what.event);
    form.set(1, "line",        QString::number(what.line));
    form.set(1, "detail",      nvo_common::of_get_string(in_one_sentence(what), columns));
    // clang-format on
}
