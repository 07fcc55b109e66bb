#include "ftcommon/issuing/party_entry.h"

#include "runtime/core/text.h"

static std::optional<party> find(const party_entry::lists &saved, const rt::condition &holds)
{
    for (const rt::store *list : saved)
        if (const long row = list->find(1, list->row_count(), holds)) return party {list->text(row, "nsrmc"), list->text(row, "nsrsbh")};
    return {};
}

static bool has_name(const rt::row &one, const QString &name) { return one.text("nsrmc") == name; }
static bool has_number(const rt::row &one, const QString &number) { return rt::same_text(one.text("nsrsbh"), number); }

party party_entry::with_name(const party &before, const QString &text, const lists &saved)
{
    const QString name = typed_name_ = rt::trim_invisible(text);
    if (const auto found = find(saved, [&](const rt::row &one) { return has_name(one, name); })) return *found;
    const bool is_same_party = before.name.isEmpty() || name == rt::trim_invisible(before.name);
    return {name, is_same_party ? before.number : ""};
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
