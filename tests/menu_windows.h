#pragma once

#include "runtime/controls/controls.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/menu.h"

#include <QSet>

/// Chooses each item that names a window, hidden ones too, and closes that window again.
inline void open_each_window(const rt::menu_item &above)
{
    for (int i = 1; i <= above.count(); ++i) {
        rt::menu_item &item = *above.item(i);
        open_each_window(item);
        const QString name = item.opens();
        if (name.isEmpty()) continue;
        SCOPED_TRACE(name.toStdString());
        EXPECT_TRUE(item.is_enabled());

        rt::testing::messages(); // those of the start
        QString waited_for;
        rt::testing::accept_anything([&waited_for](rt::window &opened) {
            waited_for = opened.class_name();
            opened.close_window();
        });
        item.clicked.raise();
        rt::testing::settle();
        rt::testing::accept_anything({});
        EXPECT_EQ(rt::testing::messages(), QStringList());
        rt::window *sheet = rt::find_window(name);
        EXPECT_TRUE(waited_for == name || (sheet && sheet->close_window()));
    }
}

/// An operator who presses whatever can be pressed, in the windows of a menu and in those that their buttons open.
class button_presser
{
public:
    button_presser()
    {
        rt::testing::accept_anything([this](rt::window &opened) { work_in(opened); });
    }

    /// Opens each window again until no button of it is left that closed it for the first time.
    void go_through(const rt::menu_item &above)
    {
        for (int i = 1; i <= above.count(); ++i) {
            rt::menu_item &item = *above.item(i);
            go_through(item);
            if (item.opens().isEmpty()) continue;
            SCOPED_TRACE(item.opens().toStdString());
            for (qsizetype known = -1; std::exchange(known, closing_.size()) != closing_.size();) {
                item.clicked.raise();
                rt::testing::settle();
                if (rt::window *sheet = rt::find_window(item.opens())) work_in(*sheet);
            }
        }
    }

    qsizetype buttons_pressed() const { return pressed_.size(); }

private:
    /// Twice, since one button brings what another works on.
    void work_in(rt::window &opened)
    {
        if (press_all(opened, opened.class_name()) && press_all(opened, opened.class_name())) opened.close_window();
        rt::testing::settle();
    }

    /// False once the window has closed.
    bool press_all(rt::host &where, const QString &path)
    {
        auto *const pages = dynamic_cast<rt::tab *>(&where);
        int page = 0;
        for (rt::control *one : where.controls()) {
            if (pages) pages->select(++page);
            const QString name = path + "." + one->own_name();
            auto *const inner = dynamic_cast<rt::host *>(one);
            if (!(inner ? press_all(*inner, name) : press(*one, name))) return false;
        }
        return true;
    }

    bool press(rt::control &one, const QString &name)
    {
        if (!dynamic_cast<rt::command_button *>(&one) && !dynamic_cast<rt::picture_button *>(&one)) return true;
        if (closing_.contains(name) || !rt::testing::can_be_clicked(one)) return true;
        SCOPED_TRACE(name.toStdString());
        const QString window = one.host_window().class_name();
        pressed_ << name;
        rt::testing::click(one);
        if (rt::find_window(window)) return true;
        closing_ << name;
        return false;
    }

    QSet<QString> pressed_, closing_;
};
