#include "ftcontrols/ticked_list.h"

#include "runtime/windows/dialogs.h"

static constexpr const char *select_all = "全选[&A]", *select_none = "取消[&C]";

ticked_list::ticked_list(rt::grid &list, rt::command_button &select, std::function<void(long)> follow)
    : list_(list), select_(select), follow_(std::move(follow))
{
    select.clicked += [this] {
        if (list_.row_count() > 0) tick_all(select_.text() == select_all);
    };
    list.itemchanged += [this](long row, const QString &column, const QString &text) {
        if (column == "xzbz") ticked_by_hand(row, text == "1");
    };
}

std::vector<long> ticked_list::rows() const
{
    std::vector<long> ticked;
    const int column = list_.column_number("xzbz");
    for (long row = 1; row <= list_.row_count(); ++row)
        if (list_.text(row, column) == "1") ticked.push_back(row);
    return ticked;
}

QStringList ticked_list::texts(const QString &column) const
{
    QStringList texts;
    for (const long row : rows()) texts << list_.text(row, column);
    return texts;
}

void ticked_list::tick_all(bool on)
{
    const int column = list_.column_number("xzbz");
    const rt::value mark = on ? "1" : "0";
    for (long row = 1; row <= list_.row_count(); ++row) list_.set(row, column, mark);
    list_.select_row(0, false);
    show_count(on ? list_.row_count() : 0);
}

/// The row still holds its old mark.
void ticked_list::ticked_by_hand(long row, bool on) { show_count(long(rows().size()) - (list_.text(row, "xzbz") == "1") + on); }

void ticked_list::show_count(long ticked)
{
    select_.set_text(ticked > 0 ? select_none : select_all);
    follow_(ticked);
}

bool confirms_deletion(const QStringList &names, const QString &what)
{
    const QString which = names.size() == 1 && !names.front().isEmpty() ? names.front() : QString("共 %1 项").arg(names.size());
    return rt::ask("提示信息", which + "。是否删除所选" + what + "？");
}

bool confirms_deletion(const ticked_list &ticks, const QString &what, const QString &name_column)
{
    const QStringList names = ticks.texts(name_column);
    if (!names.isEmpty()) return confirms_deletion(names, what);
    rt::message_box("提示信息", "请选择所要删除的" + what + "！");
    return false;
}
