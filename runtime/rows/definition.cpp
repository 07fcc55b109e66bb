/*
 * Keeps a table of grid definitions by name and builds the bands of list definitions. Registering
 * stores just the function; find_definition calls it at the first request and hands out the same
 * object from then on.
 */
#include "runtime/rows/definition.h"

#include "runtime/core/mistakes.h"
#include "runtime/windows/registry.h"

#include <map>
#include <mutex>
#include <optional>

namespace rt {

namespace {

struct registered_definition
{
    std::function<definition()> make;
    // Empty until the first find_definition for this name.
    std::optional<definition> made {};
};

struct definition_names
{
    std::recursive_mutex lock; ///< a definition may be made from another
    // A map's entries stay where they are when others are added, so pointers handed out earlier
    // remain valid.
    std::map<QString, registered_definition> all;
};

/// Made at its first use, since source files register in any order.
definition_names &registered_definitions()
{
    static definition_names names;
    return names;
}

constexpr int column_gap = 9; ///< room for the borders of two neighbours
constexpr int cell_top = 8;

} // namespace

registered<definition>::registered(const char *name, std::function<definition()> make) { registry::add(name, std::move(make)); }

void registry::add(const QString &name, std::function<definition()> make)
{
    // The first one registered under a name stays; a second is noted and dropped.
    if (!registered_definitions().all.try_emplace(name, registered_definition {std::move(make)}).second)
        note_mistake(name + " is registered twice");
}

const definition *find_definition(const QString &name)
{
    definition_names &names = registered_definitions();
    const std::scoped_lock locked(names.lock);
    const auto found = names.all.find(name);
    if (found == names.all.end()) return nullptr;
    registered_definition &one = found->second;
    // Runs under the lock. A definition must not ask for itself while it is being made: `made` is
    // still empty then, and the calls would never end.
    if (!one.made) one.made = one.make();
    return &*one.made;
}

void lay_out_list(definition &target, const std::vector<list_column> &columns, int header_height, int line_height)
{
    // Objects are appended, so those already in the bands lie behind the new ones.
    target.arranged = arrangement::list;
    target.header.height = header_height;
    target.detail.height = line_height;
    int x = column_gap;
    for (const list_column &one : columns) {
        const cell_look caption {.visible = one.look.visible, .align = alignment::centre, .border = border::raised};
        // With the default heights a cell and its caption are both 56 high, 68 - 12 and 72 - 16.
        const place at {x, cell_top, one.width, line_height - 12};
        target.header.objects.push_back(text_object(one.column + "_t", one.caption, {x, cell_top, one.width, header_height - 16}, caption));
        target.detail.objects.push_back(one.compute ? computed(one.column, at, one.compute, one.look) : field(one.column, at, one.look));
        // A hidden column gets its objects but takes no room. After one of width 100 at 9 the next
        // starts at 118.
        if (one.look.visible) x += one.width + column_gap;
    }
}

value row_number(const cell_context &where) { return where.row; }

} // namespace rt
