#pragma once

#include "runtime/windows/event.h"
#include "runtime/windows/window.h"

#include <functional>
#include <memory>
#include <vector>

namespace rt {

/// One row of a program's menu table.
struct menu_entry
{
    QString name;
    QString text; ///< "发票查询[&Q]", with a tab and a shortcut's name behind; "-" is a separator
    QString microhelp {};
    QString tag {};
    QString picture {};      ///< a file or a stock name ("table!"); with one the item stands on the toolbar
    QString toolbar_text {}; ///< text, and behind a comma its tip
    int toolbar_order = 0;
    bool visible = true;
    bool enabled = true;
    QString opens {};              ///< a window's class
    QString with {};               ///< its parameter
    std::function<void()> does {}; ///< what else choosing it does
    bool sheet_list = false;       ///< open sheets list themselves below its items
    std::vector<menu_entry> items {};
};

/// An item of a menu; stays valid when it leaves its place.
class menu_item : public event_source
{
public:
    menu_item(menu &owner, const menu_entry &entry);
    ~menu_item() override;

    event<> clicked {this, "clicked"}; ///< of an item on the bar: before its drop-down appears

    QString class_name() const override;
    QString text() const;
    QString microhelp() const;
    QString tag() const;
    QString opens() const;
    bool is_visible() const;
    bool is_enabled() const;
    void set_text(const QString &text);
    void set_microhelp(const QString &text);
    void set_tag(const QString &tag);
    void set_picture(const QString &picture);
    void show(bool on = true);
    void hide() { show(false); }
    void enable(bool on = true);

    int count() const;
    menu_item *item(int position) const;                       ///< from 1
    menu_item &add(const menu_entry &entry, int position = 0); ///< 0: at the end
    void move_to(menu_item &parent, int position = 0);

    struct body;
    body &internals() { return *body_; } ///< for the runtime itself

private:
    std::unique_ptr<body> body_;
};

/// A program's menu: a tree of items that code can change while the program runs.
class menu : public event_source
{
public:
    menu(const QString &class_name, const std::vector<menu_entry> &table);
    ~menu() override;

    QString class_name() const override { return own_name(); }
    menu_item &bar();                           ///< whose items stand on the bar
    menu_item *find(const QString &name) const; ///< also one that has left the bar

    struct body;
    body &internals() { return *body_; } ///< for the runtime itself

private:
    std::unique_ptr<body> body_;
};

enum class toolbar_side { left, top, right, bottom, floating };

/// The bar of a menu's items with pictures.
class toolbar
{
public:
    virtual ~toolbar() = default;
    virtual bool is_visible() const = 0;
    virtual void show(bool on) = 0;
    virtual toolbar_side side() const = 0;
    virtual void set_side(toolbar_side side) = 0;
    virtual QString title() const = 0;
    virtual void set_title(const QString &title) = 0;
    virtual place where() const = 0; ///< of a floating one
    virtual void set_place(place where) = 0;
};

/// What holds for all toolbars of the program; acts at once.
struct toolbar_settings
{
    bool movable = true;
    bool texts = true;
    bool tips = true;
    /// Of the menu that a right click on a toolbar opens: the five sides, then texts and tips.
    QString popup_texts = "左侧[&L],顶部[&T],右侧[&R],底部[&B],浮动[&F],显示文本[&X],显示提示条[&P]";
};
toolbar_settings toolbars();
void set_toolbars(const toolbar_settings &settings);

} // namespace rt
