/*
 * A tree view whose items callers know by number. `items_` leads from the number to the Qt item,
 * and the item carries its number in `handle_role` for the way back. 0 means no item, or the root
 * where a parent is asked for, and unknown numbers are ignored or give 0 or an empty text. The
 * widget owns the items, so whatever deletes one has to take it and all below it out of `items_`
 * as well.
 */
#include "runtime/controls/controls.h"
#include "runtime/windows/toolkit_p.h"

#include <QKeyEvent>
#include <QTreeWidget>

namespace rt {

namespace {

constexpr int handle_role = Qt::UserRole;
constexpr int state_role = Qt::UserRole + 1;

class tree_widget : public QTreeWidget
{
public:
    using QTreeWidget::QTreeWidget;

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        // These keys take the same way as a mouse click, through `itemClicked`, and so raise
        // `clicked`.
        const bool clicks = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space;
        if (clicks && currentItem())
            emit itemClicked(currentItem(), 0);
        else
            QTreeWidget::keyPressEvent(event);
    }
};

// Accepts null, so the callers can pass on what Qt returns for a missing child or neighbour.
long handle_of(const QTreeWidgetItem *item) { return item ? long(item->data(0, handle_role).toLongLong()) : 0; }

// Has to run before the item is deleted: Qt deletes the children with it, and their entries would
// point to freed memory.
void forget(std::map<long, QTreeWidgetItem *> &items, const QTreeWidgetItem &gone)
{
    for (int i = 0; i < gone.childCount(); ++i) forget(items, *gone.child(i));
    items.erase(handle_of(&gone));
}

} // namespace

tree::tree(host *where, const QString &own_name, place at, const look &with) : control(where, own_name, at, {}, with)
{
    auto *shown = new tree_widget(where->host_widget());
    shown->setHeaderHidden(true);
    shown->setIndentation(16);
    shown->setUniformRowHeights(true);
    QObject::connect(shown, &QTreeWidget::itemClicked, shown,
                     [this](QTreeWidgetItem *item) { deliver([&] { clicked.raise(handle_of(item)); }); });
    adopt(shown, with);
}

QTreeWidgetItem *tree::find(long item) const
{
    const auto found = items_.find(item);
    return found == items_.end() ? nullptr : found->second;
}

long tree::insert_last(long parent, const QString &label)
{
    auto *item = new QTreeWidgetItem({label});
    // Numbers are not used again after a removal, so an old one finds nothing rather than another
    // item.
    item->setData(0, handle_role, qlonglong(++last_));
    // With 0 or an unknown parent the item goes to the top level.
    if (QTreeWidgetItem *above = find(parent))
        above->addChild(item);
    else
        static_cast<QTreeWidget *>(widget())->addTopLevelItem(item);
    items_[last_] = item;
    return last_;
}

long tree::first_child(long item) const
{
    if (item == 0) return handle_of(static_cast<QTreeWidget *>(widget())->topLevelItem(0));
    const QTreeWidgetItem *above = find(item);
    return above ? handle_of(above->child(0)) : 0;
}

long tree::next(long item) const
{
    QTreeWidgetItem *before = find(item);
    if (!before) return 0;
    // Top-level items have no parent; the invisible root stands in, so that both kinds find their
    // neighbour alike. Behind the last one `child()` gives null, and so 0.
    QTreeWidgetItem *above = before->parent() ? before->parent() : before->treeWidget()->invisibleRootItem();
    return handle_of(above->child(above->indexOfChild(before) + 1));
}

void tree::remove(long item)
{
    if (item == 0) {
        items_.clear();
        return static_cast<QTreeWidget *>(widget())->clear();
    }
    QTreeWidgetItem *gone = find(item);
    if (!gone) return;
    forget(items_, *gone);
    delete gone;
}

void tree::expand(long item)
{
    if (QTreeWidgetItem *opened = find(item)) opened->setExpanded(true);
}

// 0 or an unknown number leaves no item current. `clicked` is not raised.
void tree::select(long item) { static_cast<QTreeWidget *>(widget())->setCurrentItem(find(item)); }

long tree::selected() const { return handle_of(static_cast<QTreeWidget *>(widget())->currentItem()); }

QString tree::label(long item) const
{
    const QTreeWidgetItem *found = find(item);
    return found ? found->text(0) : QString();
}

void tree::set_label(long item, const QString &label)
{
    if (QTreeWidgetItem *found = find(item)) found->setText(0, label);
}

int tree::state(long item) const
{
    const QTreeWidgetItem *found = find(item);
    // 0 as well for an item whose state was never set.
    return found ? found->data(0, state_role).toInt() : 0;
}

void tree::set_state(long item, int state)
{
    if (QTreeWidgetItem *found = find(item)) found->setData(0, state_role, state);
}

} // namespace rt
