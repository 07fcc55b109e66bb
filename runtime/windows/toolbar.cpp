/*
 * Shows a menu in a main window: the bar's items on its menu bar, and the items with a picture on
 * a toolbar that can be docked or float. Both places use the items' own actions, so text, picture
 * and state follow by themselves. While a `frame_toolbar` lives, it has entered the menu bar and a
 * refill callback in the menu's body, and its destructor takes both back, so the menu must outlive
 * it. The settings are shared by all toolbars, and `set_toolbars` passes a change on to each
 * living one.
 */
#include "runtime/windows/menu.h"

#include "runtime/windows/menu_body_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QContextMenuEvent>
#include <QMainWindow>
#include <QMenuBar>
#include <QPointer>
#include <QProxyStyle>
#include <QStyleOption>
#include <QToolBar>
#include <QToolButton>
#include <QWindow>

#include <algorithm>

namespace rt {

namespace {

/// The toolkit marks a title on the menu bar only while its list is open; whoever comes by Alt and the arrows would see nothing.
class menu_bar_style : public QProxyStyle
{
public:
    void drawControl(ControlElement element, const QStyleOption *option, QPainter *painter, const QWidget *bar) const override
    {
        const auto *title = qstyleoption_cast<const QStyleOptionMenuItem *>(option);
        // Other elements, and titles while the bar has no keyboard focus, are drawn as usual.
        if (element != CE_MenuBarItem || !title || !bar->hasFocus()) return QProxyStyle::drawControl(element, option, painter, bar);
        QStyleOptionMenuItem marked = *title;
        // The sunken look is what an open title has; here the selected title gets it and the
        // others lose it.
        marked.state.setFlag(State_Sunken, title->state.testFlag(State_Selected));
        QProxyStyle::drawControl(element, &marked, painter, bar);
    }
};

// One set for the whole program, read by each toolbar in `follow_settings`.
toolbar_settings settings;

/// All items with a picture, in menu order; numbered ones last, by their numbers.
std::vector<menu_item::body *> items_with_pictures(menu &from)
{
    std::vector<menu_item::body *> found;
    // A named `std::function`, because the lambda has to call itself for the items below. An item
    // comes before those under it.
    const std::function<void(menu_item &)> collect = [&](menu_item &above) {
        for (menu_item *item : above.internals().items) {
            if (!item->internals().entry.picture.isEmpty()) found.push_back(&item->internals());
            collect(*item);
        }
    };
    collect(from.bar());
    // The sort must be stable to keep menu order among equal numbers: orders 0, 20, 0, 10 give the
    // two zeros as they stood, then 10, then 20.
    std::ranges::stable_sort(found, {}, [](const menu_item::body *item) { return item->entry.toolbar_order; });
    return found;
}

Qt::ToolBarArea area_of(toolbar_side side)
{
    switch (side) {
    case toolbar_side::left: return Qt::LeftToolBarArea;
    case toolbar_side::right: return Qt::RightToolBarArea;
    case toolbar_side::bottom: return Qt::BottomToolBarArea;
    default: return Qt::TopToolBarArea;
    }
}

/// The toolbar of a frame; while it lives the frame shows the menu too.
class frame_toolbar : public toolbar
{
public:
    frame_toolbar(menu *what, QMainWindow &into);
    ~frame_toolbar() override;

    bool is_visible() const override { return !bar_.isHidden(); }
    void show(bool on) override { bar_.setVisible(on); }
    toolbar_side side() const override;
    void set_side(toolbar_side side) override;
    QString title() const override { return bar_.windowTitle(); }
    void set_title(const QString &title) override { bar_.setWindowTitle(title); }
    place where() const override;
    void set_place(place where) override;

    void follow_settings();

    // The living toolbars, entered by the constructor and removed by the destructor, so that
    // `set_toolbars` can reach them.
    static inline std::vector<frame_toolbar *> all;

private:
    /// With a menu of its own, opened by a right click. The keyboard stays where it is, also when the bar floats.
    struct strip : QToolBar
    {
        explicit strip(frame_toolbar &owner) : owner(owner) { setAttribute(Qt::WA_ShowWithoutActivating); }
        void showEvent(QShowEvent *event) override
        {
            // The native window exists by the time of this event, so the flag can be set on it; a
            // docked bar is no window and needs none.
            if (isWindow()) windowHandle()->setFlag(Qt::WindowDoesNotAcceptFocus);
            QToolBar::showEvent(event);
        }
        void contextMenuEvent(QContextMenuEvent *event) override { owner.open_popup(event->globalPos()); }
        frame_toolbar &owner;
    };

    void fill();
    void open_popup(const QPoint &at);
    /// Where places count from, so that a floating bar leaves the menu free.
    QPoint below_menu() const { return into_.mapToGlobal(into_.menuBar()->geometry().bottomLeft()); }

    // May be null; the toolbar then stays empty and starts hidden.
    menu *const what_;
    QMainWindow &into_;
    strip bar_ {*this};
};

frame_toolbar::frame_toolbar(menu *what, QMainWindow &into) : what_(what), into_(into)
{
    all.push_back(this);
    bar_.setWindowTitle("工具条");
    bar_.setIconSize({24, 24});
    into.addToolBar(Qt::TopToolBarArea, &bar_);
    follow_settings();
    if (what) {
        QMenuBar *shown = into.menuBar();
        // A widget does not take ownership of its style, so this one has to outlive the menu bars
        // that share it.
        static menu_bar_style style;
        shown->setStyle(&style);
        shown->setNativeMenuBar(false);
        what->internals().bar = shown;
        // These items were placed while the menu had no widget for its bar, so they are added here
        // by hand. Later ones arrive through the menu's own code, now that `bar` is set.
        for (menu_item *item : what->bar().internals().items) shown->addAction(&item->internals().action);
        what->internals().toolbar_changed = [this] { fill(); };
    }
    fill();
    // Decided once, at the start; refilling the bar later does not change whether it shows.
    bar_.setVisible(!bar_.actions().isEmpty());
}

frame_toolbar::~frame_toolbar()
{
    std::erase(all, this);
    into_.removeToolBar(&bar_);
    if (!what_) return;
    // The callback holds `this`, so it must not outlast the toolbar. The items keep their places
    // in the menu; they merely leave the widget.
    what_->internals().toolbar_changed = {};
    what_->internals().bar = nullptr;
    for (menu_item *item : what_->bar().internals().items) into_.menuBar()->removeAction(&item->internals().action);
}

void frame_toolbar::fill()
{
    // The bar is rebuilt from nothing at each change. The actions belong to the menu's items, so
    // they are removed here but not deleted.
    for (QAction *old : bar_.actions()) bar_.removeAction(old);
    if (!what_) return;
    for (menu_item::body *item : items_with_pictures(*what_)) {
        bar_.addAction(&item->action);
        // The toolkit makes a new button whenever an action is added, so the connection below has
        // to be made again at each refill.
        auto *button = qobject_cast<QToolButton *>(bar_.widgetForAction(&item->action));
        // A floating bar takes no keyboard, so the desktop leaves it with the window that had it, which may be another program's.
        QObject::connect(button, &QToolButton::pressed, &into_, [this] { into_.activateWindow(); });
    }
}

void frame_toolbar::follow_settings()
{
    bar_.setMovable(settings.movable);
    bar_.setToolButtonStyle(settings.texts ? Qt::ToolButtonTextUnderIcon : Qt::ToolButtonIconOnly);
    // A docked bar is sized by the frame's layout, but a floating one has to be fitted when its
    // texts come or go.
    if (bar_.isWindow()) bar_.adjustSize();
}

toolbar_side frame_toolbar::side() const
{
    if (bar_.isWindow()) return toolbar_side::floating;
    switch (into_.toolBarArea(const_cast<strip *>(&bar_))) {
    case Qt::LeftToolBarArea: return toolbar_side::left;
    case Qt::RightToolBarArea: return toolbar_side::right;
    case Qt::BottomToolBarArea: return toolbar_side::bottom;
    default: return toolbar_side::top;
    }
}

void frame_toolbar::set_side(toolbar_side side)
{
    if (side == this->side()) return;
    // Remembered because taking the bar out of the frame hides it, as does giving it a new parent.
    const bool shown = is_visible();
    into_.removeToolBar(&bar_);
    if (side == toolbar_side::floating) {
        // The flags turn the bar into a small window with a title that still belongs to the frame.
        bar_.setParent(&into_, Qt::Tool | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
        bar_.setOrientation(Qt::Horizontal);
        bar_.adjustSize();
        // Puts centre on centre: with the frame's at 500,400 and a bar of 200 by 40, whose own is
        // 99,19, the bar goes to 401,381.
        bar_.move(into_.geometry().center() - bar_.rect().center());
    } else {
        into_.addToolBar(area_of(side), &bar_);
    }
    bar_.setVisible(shown);
}

place frame_toolbar::where() const
{
    // Counted from the lower left of the menu: a bar at 130,200 with that corner at 100,150 is at
    // 30,50, which is then converted to units. `set_place` adds the corner back.
    const QRect at = bar_.geometry().translated(-below_menu());
    return {units::x_from_pixels(at.x()), units::y_from_pixels(at.y()), units::x_from_pixels(at.width()),
            units::y_from_pixels(at.height())};
}

void frame_toolbar::set_place(place where)
{
    // A docked bar is placed by the frame, so the call has no effect on it.
    if (side() == toolbar_side::floating) bar_.setGeometry(to_pixels(where).translated(below_menu()));
}

void frame_toolbar::open_popup(const QPoint &at)
{
    if (!settings.movable) return;
    constexpr toolbar_side sides[] {toolbar_side::left, toolbar_side::top, toolbar_side::right, toolbar_side::bottom,
                                    toolbar_side::floating};
    // The order of the texts is fixed: 0 to 4 name the sides as in `sides`, 5 is for texts and 6
    // for tips. `value` gives an empty text where the list is too short.
    const QStringList texts = settings.popup_texts.split(',');
    QMenu popup;
    const auto add = [&](int text, bool checked, const std::function<void()> &choose) {
        QAction *action = popup.addAction(texts.value(text));
        action->setCheckable(true);
        action->setChecked(checked);
        QObject::connect(action, &QAction::triggered, action, choose);
    };
    for (int i = 0; i < 5; ++i) add(i, side() == sides[i], [this, side = sides[i]] { set_side(side); });
    popup.addSeparator();
    // Changes a copy and hands it to `set_toolbars`, so the choice reaches all toolbars and not
    // just the one clicked.
    const auto toggle = [](bool toolbar_settings::*what) {
        toolbar_settings changed = settings;
        changed.*what = !(changed.*what);
        set_toolbars(changed);
    };
    add(5, settings.texts, [toggle] { toggle(&toolbar_settings::texts); });
    add(6, settings.tips, [toggle] { toggle(&toolbar_settings::tips); });
    // Returns when the popup has closed, so the popup and its actions can live on the stack.
    popup.exec(at);
}

} // namespace

// The caller must keep the result for as long as the menu is to show, and let it go before the
// menu and the window.
std::unique_ptr<toolbar> attach_menu(menu *what, QMainWindow &into) { return std::make_unique<frame_toolbar>(what, into); }

toolbar_settings toolbars() { return settings; }

void set_toolbars(const toolbar_settings &changed)
{
    // Stored first, because `follow_settings` reads the shared settings.
    settings = changed;
    for (frame_toolbar *one : frame_toolbar::all) one->follow_settings();
}

} // namespace rt
