#pragma once

#include "runtime/windows/control.h"
#include "runtime/windows/host.h"
#include "runtime/windows/keys.h"

#include <map>
#include <vector>

class QTreeWidgetItem;

/// The plain controls. All take: host, own name, place, text, what differs from the defaults.
namespace rt {

/// What all that can be clicked share.
class clickable : public control
{
public:
    event<> clicked {this, "clicked"}; ///< raise it to press from code

    bool has_accelerator() const override { return true; }

protected:
    using control::control;
};

class command_button : public clickable
{
public:
    command_button(host *where, const QString &own_name, place at, const QString &text, const look &with = {});

private:
    void text_changed() override;
};

class picture_button : public clickable
{
public:
    picture_button(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    void set_picture(const QString &file);

private:
    void text_changed() override;
};

/// Plain text; breaks after any character when the box is narrow.
class static_text : public clickable
{
public:
    static_text(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    void set_place(place where) override;

protected:
    void text_changed() override;

private:
    int overhang_ = 0; ///< pixels below the box, for the tails of Latin letters
};

class link_text : public static_text
{
public:
    link_text(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
};

class picture : public clickable
{
public:
    picture(host *where, const QString &own_name, place at, const QString &file, const look &with = {});
    void set_picture(const QString &file);

private:
    QString file_;
};

class check_box : public clickable
{
public:
    check_box(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    bool checked() const;
    void set_checked(bool on);

private:
    void text_changed() override;
    void take_flags(const look &with) override;
};

class group_box;

/// One group per window or panel, and one per group box around some.
class radio_button : public clickable
{
public:
    radio_button(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    bool checked() const;
    void set_checked(bool on);

private:
    void text_changed() override;
    void take_flags(const look &with) override;
    const group_box *box_around() const;
    void clear_others();
};

class group_box : public control
{
public:
    group_box(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    void set_place(place where) override;

private:
    void text_changed() override;
};

/// What the edit fields share.
class edit : public control
{
public:
    event<int, int> keydown {this, "keydown"};

    int take_key(int key, int modifiers) override { return keydown.raise(key, modifiers); }
    void set_focus() override; ///< also marks the text, for who is led there to type it anew
    virtual void select_text() = 0;
    virtual void set_display_only(bool on) = 0;

protected:
    using control::control;
};

class single_line_edit : public edit
{
public:
    single_line_edit(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    void select_text() override;
    void set_display_only(bool on) override;
    void set_limit(int characters);

private:
    void text_changed() override;
    void take_flags(const look &with) override;
};

/// Holds ten million characters, most of them in one line.
class multi_line_edit : public edit
{
public:
    multi_line_edit(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    QString text() const override;
    bool keeps_key(int key, int) const override { return moves_about(key); }
    void select_text() override;
    void set_display_only(bool on) override;
    void set_limit(int characters);

private:
    void text_changed() override;
    void take_flags(const look &with) override;
};

enum class mask_kind { digits, number, date, time };

/// A field that takes only what its mask admits: "####", "###,##0.00", "yyyy-mm-dd", "hh:mm:ss". It may be empty
/// or hold an incomplete date, whose text is no date.
class edit_mask : public edit
{
public:
    edit_mask(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    void set_mask(mask_kind kind, const QString &pattern);
    /// Arrows that step within a range, written as the mask shows it; "" is no end. Typing may leave it.
    void set_spin(int step, const QString &lowest = {}, const QString &highest = {});
    void select_text() override;
    void set_display_only(bool on) override;

private:
    void text_changed() override;
    void take_flags(const look &with) override;
};

/// Items count from 1. Each has a text and a value of the caller's.
class item_list : public control
{
public:
    event<int> selectionchanged {this, "selectionchanged"};

    int add_item(const QString &text, const QString &value = {}); ///< its number
    void clear();
    int count() const;
    QString item(int number) const;
    QString value(int number) const;
    int find_item(const QString &text) const; ///< 0: none
    virtual void select(int number) = 0;      ///< 0: none
    virtual bool is_selected(int number) const = 0;
    int selected() const; ///< the first selected; 0: none

protected:
    using control::control;
    void take_flags(const look &with) override;
    virtual void item_added(int number) = 0;
    virtual void items_cleared() = 0;

    struct entry
    {
        QString text, value;
    };
    std::vector<entry> items_;
    bool sorted_ = false;
};

/// The height includes the open list; closed it is one line high.
class drop_down_list : public item_list
{
public:
    drop_down_list(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    event<> modified {this, "modified"}; ///< the operator changed the text and left the field or pressed Enter

    bool keeps_key(int key, int modifiers) const override { return moves_about(key) && modifiers & with_alt; }
    void set_place(place where) override;
    void select(int number) override;
    bool is_selected(int number) const override;
    void set_focus() override; ///< also marks the text
    void select_text();

private:
    void item_added(int number) override;
    void items_cleared() override;
    void text_changed() override;
    void take_flags(const look &with) override;
    void picked(int number);
    void typing_ended();

    QString settled_; ///< the text that the program knows of
};

class list_box : public item_list
{
public:
    list_box(host *where, const QString &own_name, place at, const QString &text, const look &with = {});
    event<int> doubleclicked {this, "doubleclicked"};

    bool keeps_key(int key, int) const override { return moves_about(key); }
    void select(int number) override;
    bool is_selected(int number) const override;

private:
    void item_added(int number) override;
    void items_cleared() override;
    void take_flags(const look &with) override;
};

/// From the place's corner by its width and height, either of which may be negative.
class line : public control
{
public:
    line(host *where, const QString &own_name, place from_and_extent, const look &with = {});
    void set_place(place from_and_extent) override;

private:
    int pen_;
};

class oval : public control
{
public:
    oval(host *where, const QString &own_name, place at, const look &with = {});
};

/// A control with controls of its own.
class panel : public control, public host
{
public:
    panel(host *where, const QString &own_name, place at, const QString &text = {}, const look &with = {});
    window &host_window() override { return control::host_window(); }
    QWidget *host_widget() override { return widget(); }

private:
    void text_changed() override;
};

/// Its pages are panels whose host it is; their texts are the tabs' captions.
class tab : public control, public host
{
public:
    tab(host *where, const QString &own_name, place at, const look &with = {});
    event<int, int> selectionchanged {this, "selectionchanged"}; ///< old and new page, from 1; also when code selects

    void select(int page);
    int selected() const;
    window &host_window() override { return control::host_window(); }
    QWidget *host_widget() override { return widget(); }

private:
    friend class panel;
    void add_page(panel &page);
    void set_caption(const panel &page);

    int shown_ = 0;
};

/// Items are handles; 0 is none, as a parent the root. Never sorts.
class tree : public control
{
public:
    tree(host *where, const QString &own_name, place at, const look &with = {});
    event<long> clicked {this, "clicked"};

    bool keeps_key(int key, int) const override { return moves_about(key); }
    long insert_last(long parent, const QString &label);
    long first_child(long item) const;
    long next(long item) const;
    void remove(long item); ///< 0: all
    void expand(long item);
    void select(long item);
    long selected() const;
    QString label(long item) const;
    void set_label(long item, const QString &label);
    int state(long item) const;
    void set_state(long item, int state);

private:
    QTreeWidgetItem *find(long item) const;

    std::map<long, QTreeWidgetItem *> items_;
    long last_ = 0; ///< handle given out
};

/// A service that a window holds as a control; never seen.
class service : public control
{
public:
    service(host *where, const QString &own_name);
};

} // namespace rt
