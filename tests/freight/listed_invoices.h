/*
 * Gives the tests of listing windows a client at a day of their choice, whose printer writes into
 * the session's folder. A test prepares rows with change, opens a window, then reads its grids or
 * prints, so open has to come before list, form and print.
 */
#pragma once

#include "tests/bench/many_invoices.h"
#include "tests/freight/local_database.h"
#include "tests/freight/printed_page.h"

inline const QString nothing_found = "没有找到符合条件的数据！";

/// A client with a printer and without a disk, for the windows that list what the database holds.
class listed_invoices : public local_database
{
protected:
    explicit listed_invoices(const QDate &today)
    {
        rt::testing::set_clock(QDateTime(today, QTime(10, 30)));
        qputenv("PRINT_TO", session.folder().toUtf8());
        gs_yhmc = "王五";
        EXPECT_TRUE(database.of_database_create(gstr_datastore));
    }
    ~listed_invoices() override { qunsetenv("PRINT_TO"); }

    static void change(const QString &sql) { EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute(sql))) << qPrintable(rt::sqlca.text); }

    static void open(const QString &window)
    {
        // list, form and print find controls by name alone, so a window left open could answer in
        // place of the new one.
        for (rt::window *other : rt::open_windows()) other->close_window();
        rt::open_window(window);
        rt::testing::settle();
    }
    static rt::grid &list() { return rt::testing::find<rt::grid>("dw_show"); }
    static rt::grid &form() { return rt::testing::find<rt::grid>("dw_query"); }

    /// The text of each page.
    static QStringList print()
    {
        rt::testing::expect_question("是否打印？", rt::answer::yes);
        rt::testing::expect_message("数据打印成功！");
        rt::testing::click(rt::testing::find("cb_print"));
        return pages_printed();
    }
};
