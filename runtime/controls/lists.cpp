/*
 * Lists that keep texts and values in `items_` and mirror the texts in a Qt widget, either a combo
 * box or a list widget. Items are numbered from 1 and rows from 0, so numbers are converted where
 * the two meet, and 0 stands for no item. The base changes `items_` first and then calls the
 * derived class, which reads the new state from there. Adding, clearing and selecting by code run
 * with the widget's signals blocked, so that the events are left to what the operator does.
 */
#include "runtime/controls/controls.h"

#include "runtime/controls/line_field_p.h"
#include "runtime/controls/widgets_p.h"
#include "runtime/core/text.h"
#include "runtime/windows/toolkit_p.h"

#include <QComboBox>
#include <QListWidget>
#include <QMouseEvent>
#include <QProxyStyle>
#include <QSignalBlocker>

#include <algorithm>

namespace rt {

namespace {

/// The list opens below its field.
class list_style : public QProxyStyle
{
public:
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *more) const override
    {
        if (hint == SH_ComboBox_Popup) return 0;
        return QProxyStyle::styleHint(hint, option, widget, more);
    }
};

// In pixels, on top of the font's size: a font of 16 makes a closed field of 25.
constexpr int room_around_text = 9;

/// A click beside the items leaves the selection as it is. Where several can be selected, Shift adds all between.
class list_widget : public QListWidget
{
public:
    using QListWidget::QListWidget;

protected:
    void mousePressEvent(QMouseEvent *event) override
    {
        if (itemAt(event->pos())) QListWidget::mousePressEvent(event);
    }

    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex &to, const QEvent *event) const override
    {
        // The event may be null, and only these types are known to be a `QInputEvent`, which the
        // cast below needs. `Select` without `Clear` or `Toggle` adds the range to what is
        // selected already.
        const bool moves = event && (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress);
        if (moves && selectionMode() == MultiSelection && static_cast<const QInputEvent *>(event)->modifiers() & Qt::ShiftModifier)
            return QItemSelectionModel::Select | QItemSelectionModel::Current;
        return keeps_start_ ? QItemSelectionModel::Current : QListWidget::selectionCommand(to, event);
    }

    /// Newer toolkits ask for the command here, too, and without `Current` the range would start anew where it ends.
    void currentChanged(const QModelIndex &to, const QModelIndex &from) override
    {
        keeps_start_ = true;
        QListWidget::currentChanged(to, from);
        keeps_start_ = false;
    }

private:
    bool keeps_start_ = false;
};

} // namespace

// Returns the number of the new item. In a sorted list it goes behind its equals: "B" added to
// "A", "B", "C" becomes number 3.
int item_list::add_item(const QString &text, const QString &value)
{
    auto place = items_.end();
    if (sorted_)
        place = std::ranges::upper_bound(
            items_, text, [](const QString &a, const QString &b) { return compare_chinese(a, b) < 0; }, &entry::text);
    // Counted before the insertion, which makes `place` invalid.
    const int number = int(place - items_.begin()) + 1;
    items_.insert(place, {text, value});
    item_added(number);
    return number;
}

void item_list::clear()
{
    items_.clear();
    items_cleared();
}

int item_list::count() const { return int(items_.size()); }

// A number out of range gives an empty text, which `drop_down_list::select(0)` relies on to empty
// the field.
QString item_list::item(int number) const { return number > 0 && number <= count() ? items_[number - 1].text : QString(); }

QString item_list::value(int number) const { return number > 0 && number <= count() ? items_[number - 1].value : QString(); }

int item_list::find_item(const QString &text) const
{
    const auto found = std::ranges::find_if(items_, [&](const entry &one) { return same_text(one.text, text); });
    return found == items_.end() ? 0 : int(found - items_.begin()) + 1;
}

// Where several are selected, this is the one with the lowest number.
int item_list::selected() const
{
    for (int number = 1; number <= count(); ++number)
        if (is_selected(number)) return number;
    return 0;
}

// Affects only items added from now on; those already there keep their order.
void item_list::take_flags(const look &with) { sorted_ = with.sorted; }

// --- Drop-down list

drop_down_list::drop_down_list(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : item_list(where, own_name, at, text, with)
{
    // Shared by all drop-down lists, since `setStyle()` does not take ownership; it has to outlive
    // each of them.
    static list_style style;
    auto *field = new QComboBox(where->host_widget());
    field->setStyle(&style);
    // `activated` comes only from the operator's choice, unlike `currentIndexChanged`, and also
    // when he picks the same item again.
    QObject::connect(field, &QComboBox::activated, field, [this](int index) { picked(index + 1); });
    QObject::connect(field, &QComboBox::editTextChanged, field, [this](const QString &typed) { keep_text(typed); });
    adopt(field, with);
}

// The height given covers the closed field and its open list. With a font of 16 pixels and a
// height of 125, the field takes 25 and the list shows (125 - 25) / 16 = 6 items, but never fewer
// than 3. The font must be set in pixels, or `pixelSize()` is -1.
void drop_down_list::set_place(place where)
{
    auto *field = static_cast<QComboBox *>(widget());
    const int line = field->font().pixelSize(), closed = line + room_around_text;
    field->setFixedHeight(closed);
    field->setMaxVisibleItems(std::max(3, (units::y_to_pixels(where.height) - closed) / line));
    control::set_place(where);
}

void drop_down_list::take_flags(const look &with)
{
    item_list::take_flags(with);
    auto *field = static_cast<QComboBox *>(widget());
    // The line edit is replaced only when the flag changes, as a new one starts empty and without
    // connections. The combo box owns it and deletes the one before.
    if (field->isEditable() != with.editable) {
        field->setEditable(with.editable);
        if (with.editable) {
            field->setLineEdit(new line_field(field));
            QObject::connect(field->lineEdit(), &QLineEdit::editingFinished, field, [this] { typing_ended(); });
        }
        text_changed();
    }
    if (!with.editable) return;
    // Otherwise Return would add the typed text to the widget's items, and they would no longer
    // match `items_`.
    field->setInsertPolicy(QComboBox::NoInsert);
    // Has to follow `setLineEdit()`, which gives the field a completer of its own.
    field->setCompleter(nullptr);
    static_cast<line_field *>(field->lineEdit())->set_rules({.mask = with.mask, .limit = with.limit});
}

void drop_down_list::item_added(int number)
{
    const QSignalBlocker quiet(widget());
    static_cast<QComboBox *>(widget())->insertItem(number - 1, items_[number - 1].text);
    text_changed(); // the toolkit selects the first item by itself
}

void drop_down_list::items_cleared()
{
    const QSignalBlocker quiet(widget());
    static_cast<QComboBox *>(widget())->clear();
    text_changed();
}

// Brings the widget in line with the control's text. That text counts as settled, so leaving the
// field afterwards does not raise `modified`.
void drop_down_list::text_changed()
{
    const QString wanted = settled_ = text();
    const QSignalBlocker quiet(widget());
    auto *field = static_cast<QComboBox *>(widget());
    // An index that shows the right text already is kept: with "A", "B", "B" and the third
    // selected, `findText()` would jump to the second. The index comes before the edit text
    // because setting it overwrites what is typed there.
    if (field->currentText() != wanted || field->currentIndex() < 0)
        field->setCurrentIndex(field->findText(wanted, Qt::MatchExactly | Qt::MatchCaseSensitive));
    if (field->isEditable())
        field->setEditText(wanted);
    else
        field->setPlaceholderText(wanted); // a text that is no item
}

// The index is set before `text_changed()`, so that among items of equal text the one asked for
// stays selected.
void drop_down_list::select(int number)
{
    keep_text(item(number));
    const QSignalBlocker quiet(widget());
    static_cast<QComboBox *>(widget())->setCurrentIndex(number - 1);
    text_changed();
}

// The text is compared too, since in an editable field the index can stay while something else is
// typed.
bool drop_down_list::is_selected(int number) const
{
    const auto *field = static_cast<QComboBox *>(widget());
    return field->currentIndex() == number - 1 && field->currentText() == item(number);
}

void drop_down_list::set_focus()
{
    control::set_focus();
    select_text();
}

void drop_down_list::select_text()
{
    if (QLineEdit *typed = static_cast<QComboBox *>(widget())->lineEdit()) typed->selectAll();
}

void drop_down_list::picked(int number)
{
    keep_text(item(number));
    // The choice is settled at once, or leaving the field would raise `modified` for it as well.
    settled_ = text();
    deliver([&] { selectionchanged.raise(number); });
}

// `editingFinished` comes on Return and again when the focus goes. `settled_` is updated before
// the event is raised, so the second one finds nothing new.
void drop_down_list::typing_ended()
{
    if (text() == settled_) return;
    settled_ = text();
    deliver([this] { modified.raise(); });
}

// --- List box

list_box::list_box(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : item_list(where, own_name, at, text, with)
{
    auto *list = new list_widget(where->host_widget());
    QObject::connect(list, &QListWidget::itemSelectionChanged, list,
                     [this, list] { deliver([&] { selectionchanged.raise(list->currentRow() + 1); }); });
    QObject::connect(list, &QListWidget::doubleClicked, list,
                     [this](const QModelIndex &item) { deliver([&] { doubleclicked.raise(item.row() + 1); }); });
    adopt(list, with);
}

void list_box::take_flags(const look &with)
{
    item_list::take_flags(with);
    auto *list = static_cast<QListWidget *>(widget());
    list->setSelectionMode(with.several ? QAbstractItemView::MultiSelection : QAbstractItemView::SingleSelection);
    list->setHorizontalScrollBarPolicy(with.horizontal_scroll ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    list->setTextElideMode(Qt::ElideNone);
}

void list_box::item_added(int number)
{
    const QSignalBlocker quiet(widget());
    static_cast<QListWidget *>(widget())->insertItem(number - 1, items_[number - 1].text);
}

void list_box::items_cleared()
{
    const QSignalBlocker quiet(widget());
    static_cast<QListWidget *>(widget())->clear();
}

// Where several can be selected, this adds to the selection: after 2 and then 4, both are
// selected. Otherwise it replaces it.
void list_box::select(int number)
{
    const QSignalBlocker quiet(widget());
    auto *list = static_cast<QListWidget *>(widget());
    list->setCurrentRow(number - 1, list->selectionMode() == QAbstractItemView::MultiSelection ? QItemSelectionModel::Select
                                                                                               : QItemSelectionModel::ClearAndSelect);
    // Without a row there is nothing to select, and what was selected has to be cleared
    // separately.
    if (number < 1) list->clearSelection();
}

bool list_box::is_selected(int number) const
{
    const QListWidgetItem *item = static_cast<QListWidget *>(widget())->item(number - 1);
    return item && item->isSelected();
}

} // namespace rt
