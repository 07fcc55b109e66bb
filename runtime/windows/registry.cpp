/*
 * Maps class names to the functions that make windows and menus. The maps are separate, so a
 * window and a menu may share a name, and each call of `make_window` or `make_menu` builds a new
 * object.
 */
#include "runtime/windows/registry.h"

#include "runtime/core/mistakes.h"
#include "runtime/windows/menu.h"
#include "runtime/windows/window.h"

#include <QMap>

namespace rt {

namespace {

struct names
{
    QMap<QString, std::function<std::unique_ptr<window>()>> windows;
    QMap<QString, std::function<std::unique_ptr<menu>()>> menus;
};

/// Made at its first use, since source files register in any order.
names &registered_names()
{
    static names all;
    return all;
}

template <class Make>
void add_once(QMap<QString, Make> &all, const QString &name, Make make)
{
    // The first registration stays in force; a second one is noted and dropped.
    if (all.contains(name)) return note_mistake(name + " is registered twice");
    all.insert(name, std::move(make));
}

} // namespace

void registry::add(const QString &name, std::function<std::unique_ptr<window>()> make)
{
    add_once(registered_names().windows, name, std::move(make));
}

void registry::add(const QString &name, std::function<std::unique_ptr<menu>()> make)
{
    add_once(registered_names().menus, name, std::move(make));
}

std::unique_ptr<window> make_window(const QString &class_name)
{
    // An unknown name yields an empty function, which tests false, so the result is null and
    // nothing is called.
    const auto make = registered_names().windows.value(class_name);
    return make ? make() : nullptr;
}

std::unique_ptr<menu> make_menu(const QString &class_name)
{
    const auto make = registered_names().menus.value(class_name);
    return make ? make() : nullptr;
}

} // namespace rt
