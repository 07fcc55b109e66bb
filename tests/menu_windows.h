#pragma once

#include "runtime/testing/testing.h"
#include "runtime/windows/menu.h"

/// Chooses each item that names a window, hidden ones too, and closes that window again; their number.
/// `waited_for`: the response windows among them.
inline int open_each_window(const rt::menu_item &above, const QStringList &waited_for)
{
    int opened = 0;
    for (int i = 1; i <= above.count(); ++i) {
        rt::menu_item &item = *above.item(i);
        opened += open_each_window(item, waited_for);
        const QString name = item.opens();
        if (name.isEmpty()) continue;
        SCOPED_TRACE(name.toStdString());
        EXPECT_TRUE(item.is_enabled());

        const bool is_waited_for = waited_for.contains(name);
        if (is_waited_for) rt::testing::expect_window(name, [](rt::window &window) { window.close_window(); });
        item.clicked.raise();
        rt::testing::settle();
        rt::testing::messages();
        rt::window *sheet = rt::find_window(name);
        opened += is_waited_for || (sheet && sheet->close_window());
    }
    return opened;
}
