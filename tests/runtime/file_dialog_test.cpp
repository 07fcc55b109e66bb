#include "runtime/core/files.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"
#include "tests/held_locks.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QContextMenuEvent>
#include <QDir>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QMenu>
#include <QProxyStyle>
#include <QTest>
#include <QTimer>
#include <QToolButton>

using namespace rt::testing;

namespace {

/// The toolkit makes what it drags a child of the list where that begins.
struct drags : QObject
{
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::ChildAdded && !static_cast<QChildEvent *>(event)->child()->isWidgetType()) ++begun;
        return false;
    }
    int begun = 0;
};

/// As on desktops where one click opens.
class one_click_style : public QProxyStyle
{
public:
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *more) const override
    {
        return hint == SH_ItemView_ActivateItemOnSingleClick || QProxyStyle::styleHint(hint, option, widget, more);
    }
};

class file_dialogs : public testing::Test
{
protected:
    /// Does the work in each of the three dialogs and cancels it.
    void in_each(const std::function<void()> &work) const
    {
        const std::pair<QString, std::function<QString()>> dialogs[] {
            {"打开", [] { return rt::choose_file("打开", "xml", "XML文件(*.xml)"); }},
            {"保存", [] { return rt::save_file("保存", {}, "xml", "XML文件(*.xml)"); }},
            {"目录", [] { return rt::choose_folder("目录"); }},
        };
        for (const auto &[title, run] : dialogs)
            for (const QFileDialog::ViewMode view : {QFileDialog::Detail, QFileDialog::List}) {
                SCOPED_TRACE(title.toStdString() + (view == QFileDialog::List ? ", icons" : ""));
                expect_box(title, [&] {
                    dialog().setViewMode(view);
                    wait_for_list();
                    work();
                    dialog().reject();
                });
                EXPECT_EQ(run(), "");
            }
    }

    /// The toolkit sorts the folders some time after it has found them; only then they stay where they are.
    void wait_for_list() const
    {
        const auto shown = [] {
            QStringList names;
            const QModelIndex folder = list().rootIndex();
            for (int row = 0; row < list().model()->rowCount(folder); ++row)
                names << list().model()->index(row, 0, folder).data().toString();
            return names;
        };
        EXPECT_TRUE(QTest::qWaitFor([&] { return shown() == folders(); }, 30'000)) << shown().join(" ").toStdString();
    }

    static QFileDialog &dialog() { return dynamic_cast<QFileDialog &>(*QApplication::activeModalWidget()); }
    static QAbstractItemView &list()
    {
        return *dialog().findChild<QAbstractItemView *>(dialog().viewMode() == QFileDialog::List ? "listView" : "treeView");
    }
    static QRect place_of(const QString &name)
    {
        const QModelIndex first = list().model()->index(0, 0, list().rootIndex());
        return list().visualRect(list().model()->match(first, Qt::DisplayRole, name, 1, Qt::MatchExactly).value(0));
    }
    static QPoint at(const QString &name) { return list().viewport()->mapToGlobal(place_of(name).center()); }

    /// For what the hands cannot do while a menu is open.
    static void send(QEvent::Type what, QPoint where, Qt::MouseButton with, quint64 ms)
    {
        QMouseEvent event(what, where, list().viewport()->mapToGlobal(where), with, with, {});
        event.setTimestamp(ms);
        QCoreApplication::sendEvent(list().viewport(), &event);
    }

    QStringList folders() const { return QDir(session_.folder()).entryList(QDir::Dirs | QDir::NoDotAndDotDot); }

    session session_;
    const QStringList all = folders();
};

} // namespace

TEST_F(file_dialogs, open_what_a_double_click_hits)
{
    in_each([this] {
        const QString start = dialog().directory().path();
        const QPoint edge = at("database") + QPoint(0, place_of("database").bottom() - place_of("database").center().y());
        const std::pair<QPoint, QPoint> slips[] {{{}, {}}, {{1, 0}, {0, 1}}, {{1, 0}, {0, 25}}, {{0, 2}, {}}};
        for (const auto &[first, second] : slips) {
            SCOPED_TRACE(testing::Message() << "slips by " << first.x() << ", " << first.y() << " and " << second.x() << ", "
                                            << second.y());
            drag(edge, edge + first, 40);
            drag(edge + first, edge + first + second, 40, 80);
            EXPECT_EQ(dialog().directory().path(), rt::path("database"));
            dialog().setDirectory(start);
            wait_for_list();
        }
    });
}

TEST_F(file_dialogs, open_one_folder_by_a_double_click_where_one_click_opens)
{
    const QString first = all.front();
    ASSERT_TRUE(rt::make_folder(first + "/inner"));
    one_click_style style;
    in_each([&] {
        for (const char *view : {"treeView", "listView"}) dialog().findChild<QWidget *>(view)->setStyle(&style);
        for (const QPoint slip : {QPoint(), QPoint(1, 1)}) {
            const QString start = dialog().directory().path();
            const QPoint hit = at(first);
            drag(hit, hit, 40);
            EXPECT_TRUE(QTest::qWaitFor([] { return place_of("inner").isValid(); }, 30'000));
            drag(hit + slip, hit + slip, 40, 80);
            EXPECT_EQ(dialog().directory().path(), rt::path(first));
            dialog().setDirectory(start);
            wait_for_list();
        }
        const QPoint hit = place_of(first).center();
        send(QEvent::MouseButtonPress, hit, Qt::RightButton, 1000);
        send(QEvent::MouseButtonDblClick, hit, Qt::LeftButton, 2000); // the click before it has closed the menu
        send(QEvent::MouseButtonRelease, hit, Qt::LeftButton, 2040);
        EXPECT_EQ(dialog().directory().path(), rt::path(first));
    });
}

TEST_F(file_dialogs, mark_what_is_clicked_after_a_menu)
{
    in_each([] {
        const QPoint last_line(place_of("database").center().x(), place_of("database").bottom()), next = last_line + QPoint(0, 4);
        for (const QPoint menu : {place_of("image").center(), next}) {
            const QModelIndex other = list().indexAt(menu);
            send(QEvent::MouseButtonPress, menu, Qt::RightButton, 1000);
            EXPECT_EQ(list().currentIndex(), other);
            // The first click of a double one closes the menu, and the list hears of the second alone.
            send(QEvent::MouseButtonDblClick, last_line, Qt::LeftButton, 2000);
            EXPECT_EQ(list().currentIndex().data(), "database");
            EXPECT_TRUE(list().selectionModel()->isSelected(list().currentIndex()));
        }
    });
}

TEST_F(file_dialogs, change_nothing_that_stands_there)
{
    in_each([this] {
        drags watcher;
        list().installEventFilter(&watcher);
        for (const char *before : {"not marked", "marked"}) {
            SCOPED_TRACE(before);
            drag(at("database"), at("image"));
            EXPECT_EQ(watcher.begun, 0) << "the folder would be moved";
            EXPECT_EQ(list().currentIndex().data(), "database") << "a slip has marked another one";
            EXPECT_TRUE(list().selectionModel()->isSelected(list().currentIndex())) << "a slip has marked another one";
        }

        EXPECT_FALSE(list().viewport()->acceptDrops()) << "another program could move its files here";

        press(rt::key_f1 + 1);
        type("other");
        click(at("image"));

        QTimer question;
        question.callOnTimeout([files = &dialog()] {
            QWidget *box = QApplication::activeModalWidget();
            if (box == files) return;
            box->close();
            ADD_FAILURE() << "the folder would be deleted";
        });
        question.start(10);
        press(rt::key_delete);
        EXPECT_EQ(folders(), all);

        QStringList entries;
        QTimer::singleShot(0, [&] {
            auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
            for (const QAction *one : menu->actions())
                if (one->isVisible() && !one->isSeparator()) entries << one->text().section('(', 0, 0);
            menu->close();
        });
        QContextMenuEvent wanted(QContextMenuEvent::Mouse, place_of("image").center(), at("image"));
        QCoreApplication::sendEvent(list().viewport(), &wanted);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !entries.isEmpty(); })); // not every toolkit stays here while the menu is open
        EXPECT_EQ(entries, QStringList({"显示隐藏文件", "新建文件夹"}));

        auto *places = dialog().findChild<QAbstractItemView *>("sidebar");
        places->installEventFilter(&watcher);
        const QPoint first = places->viewport()->mapToGlobal(places->visualRect(places->model()->index(0, 0)).center());
        drag(first, first + QPoint(0, 60));
        EXPECT_EQ(watcher.begun, 0) << "the desktop could take the folder";
    });
}

TEST_F(file_dialogs, leave_the_database_locked_for_other_programs)
{
    ASSERT_TRUE(rt::sqlca.connect({.file = "database/vorn.db", .create = true}));
    ASSERT_TRUE(rt::sqlca.finish(rt::sqlca.execute("CREATE TABLE used (number)")));
    in_each([this] {
        const QString folder = rt::path("database");
        bool is_read = false;
        const QObject meanwhile;
        QObject::connect(dialog().findChild<QFileSystemModel *>(), &QFileSystemModel::directoryLoaded, &meanwhile,
                         [&](const QString &loaded) { is_read |= loaded == folder; });
        click(at("database"), 2);
        EXPECT_TRUE(QTest::qWaitFor([&] { return is_read; }, 30'000));
        for (const char *file : {"database/vorn.db", "database/vorn.db-shm"}) EXPECT_TRUE(is_locked_for_others(file)) << file;
    });
}

TEST_F(file_dialogs, name_a_new_folder_and_no_other)
{
    QStringList made = all;
    in_each([&] {
        const QString name(made.size(), QLatin1Char('n')); // which sorts alike here and there
        QAbstractButton *button = dialog().findChild<QToolButton *>("newFolderButton");
        click(button->mapToGlobal(button->rect().center()));
        type(name);
        press(rt::key_tab);
        type("other");
        press(rt::key_tab);
        made << name;
        made.sort();
        EXPECT_EQ(folders(), made);
    });
}
