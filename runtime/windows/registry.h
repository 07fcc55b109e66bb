#pragma once

#include <QString>

#include <functional>
#include <memory>

namespace rt {

class window;
class menu;
struct definition;

/// The registry through which windows, menus and grid definitions find each other by name.
namespace registry {
void add(const QString &name, std::function<std::unique_ptr<window>()> make);
void add(const QString &name, std::function<std::unique_ptr<menu>()> make);
void add(const QString &name, std::function<definition()> make);
} // namespace registry

std::unique_ptr<window> make_window(const QString &class_name); ///< none when the name is not registered
std::unique_ptr<menu> make_menu(const QString &class_name);
/// Made at its first use and kept; none when the name is not registered.
const definition *find_definition(const QString &name);

/// Put one beside each class: `static const rt::registered<w_x> registration("w_x");`
/// and beside each grid definition: `static const rt::registered<rt::definition> registration("d_x", d_x);`
template <class T>
class registered
{
public:
    explicit registered(const char *name)
    {
        if constexpr (std::is_base_of_v<menu, T>)
            registry::add(name, [] { return std::unique_ptr<menu>(std::make_unique<T>()); });
        else
            registry::add(name, [] { return std::unique_ptr<window>(std::make_unique<T>()); });
    }
};

template <>
class registered<definition>
{
public:
    registered(const char *name, std::function<definition()> make);
};

} // namespace rt
