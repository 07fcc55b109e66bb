/*
 * Keeps a program's menu as a tree of items and mirrors each change into the toolkit's actions and
 * lists. The menu owns its items in one flat vector, `all`, while the tree itself is plain
 * pointers, so an item taken out of its place lives on. `add` makes an item and hands it to
 * `move_to`, which detaches it, gives the new parent a drop-down if needed and attaches it there.
 * Changes of picture or place also call `toolbar_changed`, when it is set, so that the toolbar can
 * refill. Choosing an action raises `clicked` through `deliver`.
 */
#include "runtime/windows/menu.h"

#include "runtime/windows/menu_body_p.h"
#include "runtime/windows/registry.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QPainter>
#include <QPointer>

#include <algorithm>

namespace rt {

namespace {

/// Where the items of an item are shown: the bar or its drop-down; none while there is no bar.
QWidget *shown_in(menu_item &above)
{
    // The bar item has no list of its own; its widget is set from outside and is null until then,
    // so callers must test the result.
    menu_item::body &body = above.internals();
    if (&body.owner.bar() == &above) return body.owner.internals().bar;
    return body.list.get();
}

// An item that was not placed yet has no parent and is left as it is. `above` is cleared last,
// because finding the old widget still needs it.
void detach(menu_item &item)
{
    menu_item::body &body = item.internals();
    if (!body.above) return;
    std::erase(body.above->internals().items, &item);
    if (QWidget *old = shown_in(*body.above)) old->removeAction(&body.action);
    body.above = nullptr;
}

// Positions count from 1, and anything outside 1 to the size means the end. With A, B, C and
// position 2, `before` points at B and `next` is B's action, giving A, X, B, C in both the vector
// and the widget.
void attach(menu_item &item, menu_item &above, int position)
{
    std::vector<menu_item *> &items = above.internals().items;
    const bool at_end = position < 1 || position > int(items.size());
    const auto before = at_end ? items.end() : items.begin() + position - 1;
    // Taken before the insertion below, which may invalidate `before`. A null action makes the
    // toolkit append.
    QAction *next = at_end ? nullptr : &(*before)->internals().action;
    items.insert(before, &item);
    item.internals().above = &above;
    if (QWidget *shown = shown_in(above)) shown->insertAction(next, &item.internals().action);
}

// Runs each time the list is about to open, so titles and the set of sheets are current. The
// property "sheet" marks what was added here, the separator included, so that the next run removes
// just that.
void list_sheets(QMenu &list)
{
    for (QAction *old : list.actions())
        if (old->property("sheet").toBool()) delete old;
    if (!frame()) return;
    const auto add = [&list](QAction *action) { action->setProperty("sheet", true); };
    std::vector<window *> sheets = frame()->sheets();
    std::erase_if(sheets, [](window *one) { return !qobject_cast<QMdiSubWindow *>(one->host_widget()->parentWidget()); }); // the background
    if (!sheets.empty()) add(list.addSeparator());
    for (window *sheet : sheets) {
        // A single ampersand would mark a shortcut letter: "A & B" has to become "A && B" to show
        // as written.
        QAction *action = list.addAction(sheet->title().replace('&', "&&"));
        action->setCheckable(true);
        action->setChecked(sheet == sheets.front());
        add(action);
        // Holds the name, not the pointer, because the sheet may be gone when the entry is chosen;
        // it is then looked up again.
        QObject::connect(action, &QAction::triggered, action, [name = sheet->class_name()] {
            deliver([&] {
                if (window *open = find_window(name)) open->bring_to_front();
            });
        });
    }
}

/// A drop-down opens inside the toolkit's grab, where no window may open: it closes again, `clicked` runs, and then
/// it opens for good.
void click_before_list(menu_item &item)
{
    menu_item::body &body = item.internals();
    auto *bar = qobject_cast<QMenuBar *>(body.owner.internals().bar);
    // Goes on only for an item directly on a real menu bar whose `clicked` has handlers. The flag
    // stops the second opening from starting the whole round again.
    if (!bar || body.above != &body.owner.bar() || !item.clicked.has_handlers() || body.clicked_before_list) return;
    item.post([&item, &body, bar] {
        if (!body.list->isVisible()) return;                        // it has been left meanwhile
        const QPointer<QAction> marked = body.list->activeAction(); // the first item, when a key has opened it
        while (QWidget *open = QApplication::activePopupWidget()) open->close();
        deliver([&item] { item.clicked.raise(); });
        // Set just around the call that reopens the list, since `aboutToShow` comes from within it
        // and asks for the flag. The sheet entries are made anew there, so `marked` may be null
        // afterwards.
        body.clicked_before_list = true;
        bar->setActiveAction(&body.action);
        body.clicked_before_list = false;
        if (marked) body.list->setActiveAction(marked);
    });
}

// Made when the first item is placed below this one, and kept even if its items leave again.
// Sheets are listed before the click is considered, so the list is complete when it opens.
void make_list(menu_item &item)
{
    menu_item::body &body = item.internals();
    body.list = std::make_unique<QMenu>();
    body.action.setMenu(body.list.get());
    QObject::connect(body.list.get(), &QMenu::aboutToShow, &body.action, [&item] {
        if (item.internals().entry.sheet_list) list_sheets(*item.internals().list);
        click_before_list(item);
    });
}

/// On the highlight of a drop-down, which is as blue as the pictures, one stands in the colour of its text.
QIcon make_icon(const QString &picture)
{
    constexpr int in_list = 16, on_toolbar = 24;
    const QPixmap small = load_picture(picture, in_list, in_list), large = load_picture(picture, on_toolbar, on_toolbar);
    QPixmap chosen = small;
    // SourceIn keeps each pixel's transparency and replaces its colour. A picture without
    // transparency would turn into a plain filled square, so it stays as it is.
    if (chosen.hasAlphaChannel()) {
        QPainter painter(&chosen);
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(QRect(0, 0, in_list, in_list), QApplication::palette().highlightedText());
    }
    QIcon icon(small);
    icon.addPixmap(large);
    icon.addPixmap(chosen, QIcon::Active);
    // Without a large picture for the active state, a toolbar button under the pointer could be
    // given the small recoloured one.
    icon.addPixmap(large, QIcon::Active);
    return icon;
}

void show_picture(menu_item::body &body)
{
    body.action.setIcon(body.entry.picture.isEmpty() ? QIcon() : make_icon(body.entry.picture));
    if (body.owner.internals().toolbar_changed) body.owner.internals().toolbar_changed();
}

} // namespace

menu_item::menu_item(menu &owner, const menu_entry &entry) : event_source(entry.name), body_(new body {owner, entry, QAction()})
{
    // The rows below become items of their own through `add`, so this copy keeps the state of one
    // item alone.
    body_->entry.items.clear();
    if (entry.does) clicked += entry.does;
    QAction &action = body_->action;
    QObject::connect(&action, &QAction::triggered, &action, [this] { deliver([this] { clicked.raise(); }); });
    action.setSeparator(entry.text == "-");
    action.setMenuRole(QAction::NoRole);
    action.setVisible(entry.visible);
    action.setEnabled(entry.enabled);
    action.setStatusTip(entry.microhelp);
    if (action.isSeparator()) return; // a text would make a heading of it
    // "Print,Print the list" gives the button text "Print" and the tip "Print the list"; without a
    // comma both are the whole text.
    const QString on_bar = entry.toolbar_text.isEmpty() ? entry.text : entry.toolbar_text;
    action.setIconText(on_bar.section(',', 0, 0));
    action.setToolTip(on_bar.section(',', -1));
    set_text(entry.text);
    show_picture(*body_);
}

menu_item::~menu_item() = default;

QString menu_item::class_name() const { return body_->owner.class_name(); }

QString menu_item::text() const { return body_->entry.text; }

QString menu_item::microhelp() const { return body_->entry.microhelp; }

QString menu_item::opens() const { return body_->entry.opens; }

QString menu_item::tag() const { return body_->entry.tag; }

bool menu_item::is_visible() const { return body_->entry.visible; }

bool menu_item::is_enabled() const { return body_->entry.enabled; }

// "Find\tCtrl+F" shows "Find" and sets Ctrl+F. Without a tab the second part is empty, which
// clears an earlier shortcut. The entry keeps the whole text, so `text()` returns what was set.
void menu_item::set_text(const QString &text)
{
    body_->entry.text = text;
    body_->action.setText(text.section('\t', 0, 0));
    body_->action.setShortcut(QKeySequence(text.section('\t', 1)));
}

void menu_item::set_microhelp(const QString &text)
{
    body_->entry.microhelp = text;
    body_->action.setStatusTip(text);
}

void menu_item::set_tag(const QString &tag) { body_->entry.tag = tag; }

void menu_item::set_picture(const QString &picture)
{
    body_->entry.picture = picture;
    show_picture(*body_);
}

void menu_item::show(bool on)
{
    body_->entry.visible = on;
    body_->action.setVisible(on);
}

void menu_item::enable(bool on)
{
    body_->entry.enabled = on;
    body_->action.setEnabled(on);
}

int menu_item::count() const { return int(body_->items.size()); }

menu_item *menu_item::item(int position) const { return position > 0 && position <= count() ? body_->items[position - 1] : nullptr; }

menu_item &menu_item::add(const menu_entry &entry, int position)
{
    std::vector<std::unique_ptr<menu_item>> &all = body_->owner.internals().all;
    // The reference survives later growth of `all`, because the vector holds pointers and the
    // items themselves do not move.
    menu_item &added = *all.emplace_back(std::make_unique<menu_item>(body_->owner, entry));
    added.move_to(*this, position);
    // Reads the caller's entry, whose rows are still there, and appends them one by one, so they
    // keep the order of the table at every depth.
    for (const menu_entry &below : entry.items) added.add(below);
    return added;
}

// The position counts after the item has left its old place: in A, B, C, moving A to 2 gives B, A,
// C.
void menu_item::move_to(menu_item &parent, int position)
{
    detach(*this);
    // Has to come before `attach`, which puts the action into the parent's list and would find
    // none.
    if (!parent.body_->list && &parent != &parent.body_->owner.bar()) make_list(parent);
    attach(*this, parent, position);
    if (body_->owner.internals().toolbar_changed) body_->owner.internals().toolbar_changed();
}

menu::menu(const QString &class_name, const std::vector<menu_entry> &table) : event_source(class_name), body_(std::make_unique<body>())
{
    // The bar must be the first item made, because `bar()` takes the front of `all`.
    body_->all.push_back(std::make_unique<menu_item>(*this, menu_entry {.name = class_name, .text = {}}));
    for (const menu_entry &entry : table) bar().add(entry);
}

menu::~menu() = default;

menu_item &menu::bar() { return *body_->all.front(); }

// Searches from the newest item back, so of several with one name the last made is found.
menu_item *menu::find(const QString &name) const
{
    const auto found = std::find_if(body_->all.rbegin(), body_->all.rend(), [&](const auto &one) { return one->own_name() == name; });
    return found == body_->all.rend() ? nullptr : found->get();
}

} // namespace rt
