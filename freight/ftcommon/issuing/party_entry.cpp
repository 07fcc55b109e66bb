#include "ftcommon/issuing/party_entry.h"

#include "runtime/core/text.h"

#include <algorithm>

static std::optional<party> find(const party_entry::lists &saved, const rt::condition &holds)
{
    for (const rt::store *list : saved)
        if (const long row = list->find(1, list->row_count(), holds)) return party {list->text(row, "nsrmc"), list->text(row, "nsrsbh")};
    return {};
}

static bool has_name(const rt::row &one, const QString &name) { return one.text("nsrmc") == name; }
static bool has_number(const rt::row &one, const QString &number) { return rt::same_text(one.text("nsrsbh"), number); }

/// As the first list has it that knows the name; none where that list has a second number for it, or another list has one that
/// was used since. What stands on the invoice itself has no day of last use, and is certain.
static std::optional<party> find_named(const party_entry::lists &saved, const QString &name)
{
    for (const rt::store *list : saved) {
        const long row = list->find(1, list->row_count(), [&](const rt::row &one) { return has_name(one, name); });
        if (row == 0) continue;
        const party found {name, list->text(row, "nsrsbh")};
        const bool is_certain = std::ranges::none_of(saved, [&](const rt::store *any) {
            return any->find(1, any->row_count(), [&](const rt::row &one) {
                return has_name(one, name) && !has_number(one, found.number)
                    && (any == list || one.datetime("syrq") >= list->datetime(row, "syrq"));
            });
        });
        return is_certain ? std::optional(found) : std::nullopt;
    }
    return {};
}

party party_entry::with_name(const party &before, const QString &text, const lists &saved)
{
    const QString name = typed_name_ = rt::trim_invisible(text);
    if (name == rt::trim_invisible(before.name) && !before.number.isEmpty()) return {name, before.number};
    if (const auto found = find_named(saved, name)) return *found;
    return {name, before.name.isEmpty() ? before.number : ""};
}

party party_entry::with_number(const party &before, const QString &text, const lists &saved, const std::optional<party> &picked)
{
    const QString number = rt::trim_invisible(text);
    std::optional<party> found = picked;
    if (!found) found = find(saved, [&](const rt::row &one) { return has_number(one, number) && has_name(one, before.name); });
    if (!found && !number.isEmpty()) found = find(saved, [&](const rt::row &one) { return has_number(one, number); });

    if (!found) return {before.name, number};
    return {is_new_name(before.name, saved) ? before.name : found->name, found->number};
}

/// Initials are no name, but a search for one.
bool party_entry::is_new_name(const QString &name, const lists &saved) const
{
    if (name.isEmpty() || name != typed_name_) return false;
    const QString initials = name.toUpper();
    return !find(saved, [&](const rt::row &one) { return has_name(one, name) || QString(one.text("pyjm")).contains(initials); });
}
