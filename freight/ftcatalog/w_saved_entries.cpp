/*
 * Splits the opening parameter, loads the list it names and, on closing, tells the opener whether
 * entries may have changed and whether one was picked.
 */
#include "ftcatalog/w_saved_entries.h"

#include "ftcommon/issuing/issuing_period.h"
#include "globals.h"
#include "runtime/core/text.h"

w_saved_entries::w_saved_entries(const QString &class_name, const QString &title, rt::extent inside, const saved_table &table)
    : w_ancestor(class_name, title, inside, rt::window_kind::response), table(table)
{
    close += [this] {
        gstr_datastore.xgbz = ib_modify;
        gstr_datastore.xzjg = has_picked;
    };
}

QString w_saved_entries::given()
{
    const QString *text = parameter<QString>();
    return text ? *text : QString();
}

bool w_saved_entries::read_list_and_mode()
{
    // The parameter "B2001" gives code "B" and mode "2"; w_saved_form takes the rest, "001", as
    // the key.
    list = saved_list::of(table, given().left(1));
    is_czlx = given().mid(1, 1);
    return list && (is_czlx == "1" || is_czlx == "2");
}

bool w_saved_entries::load_or_close()
{
    const std::optional<QDateTime> now = read_disk_time();
    if (now) idt_skpdate = rt::start_of_day(now->date());
    // Without the disk's time the rows are not even loaded.
    ib_open = now && list->load();
    if (!ib_open) close_window();
    return ib_open;
}
