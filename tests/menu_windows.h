#pragma once

#include "runtime/testing/testing.h"
#include "runtime/windows/menu.h"

/// Chooses each item that names a window, hidden ones too, and closes that window again; their number.
/// `expect_before` tells the driver what comes up ahead of a window.
inline int open_each_window(const rt::menu_item &above, const std::function<void(const QString &window)> &expect_before)
{
    int opened = 0;
    for (int i = 1; i <= above.count(); ++i) {
        rt::menu_item &item = *above.item(i);
        opened += open_each_window(item, expect_before);
        const QString name = item.opens();
        if (name.isEmpty()) continue;
        SCOPED_TRACE(name.toStdString());
        const std::unique_ptr<rt::window> unopened = rt::make_window(name);
        EXPECT_TRUE(unopened && item.is_enabled());
        if (!unopened) continue;

        const bool is_waited_for = unopened->kind() == rt::window_kind::response;
        expect_before(name);
        if (is_waited_for) rt::testing::expect_window(name, [](rt::window &window) { window.close_window(); });
        item.clicked.raise();
        rt::testing::settle();
        rt::testing::messages();
        rt::window *sheet = rt::find_window(name);
        opened += is_waited_for || (sheet && sheet->close_window());
    }
    return opened;
}
