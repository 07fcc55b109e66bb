#include "ftcommon/issuing/party_entry.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/text.h"

#include <algorithm>

namespace {

bool has_name(const rt::row &one, const QString &name) { return one.text("nsrmc") == name; }
bool has_number(const rt::row &one, const QString &number) { return rt::same_text(one.text("nsrsbh"), number); }

bool is_any(const std::vector<const rt::store *> &lists, const rt::condition &holds)
{
    return std::ranges::any_of(lists, [&](const rt::store *list) { return list->find(1, list->row_count(), holds) > 0; });
}

/// The complete ones for which it holds; once, however many lists have them.
std::vector<party> find_all(const std::vector<const rt::store *> &lists, const rt::condition &holds)
{
    std::vector<party> found;
    const auto add = [&found](const party &one) {
        const auto is_same = [&one](const party &other) { return other.is_same(one); };
        if (!one.name.isEmpty() && !one.number.isEmpty() && std::ranges::none_of(found, is_same)) found.push_back(one);
    };
    for (const rt::store *list : lists) {
        for (long row = 0; (row = list->find(row + 1, list->row_count(), holds)) > 0;)
            add({list->text(row, "nsrmc"), list->text(row, "nsrsbh")});
    }
    return found;
}

std::vector<party> find_all(const known_parties &known, const rt::condition &holds)
{
    if (known.on_invoice)
        if (const std::vector<party> certain = find_all({known.on_invoice}, holds); !certain.empty()) return certain;
    return find_all(known.saved, holds);
}

} // namespace

bool party::has_valid_number() const { return nvo_common::taxpayer_number_fault(number).isEmpty(); }

bool party::is_same(const party &other) const { return name == other.name && rt::same_text(number, other.number); }

bool known_parties::has_saved(const QString &name) const
{
    return is_any(saved, [&](const rt::row &one) { return has_name(one, name); });
}

bool known_parties::has(const party &one) const
{
    const auto is_it = [&one](const rt::row &row) { return has_name(row, one.name) && has_number(row, one.number); };
    return is_any(saved, is_it) || (on_invoice && is_any({on_invoice}, is_it));
}

party party_entry::settle(const party &now)
{
    if (now.has_valid_number() || now.name != settled_.name) settled_ = now;
    return settled_;
}

party party_entry::with_name(const party &before, const QString &text, const known_parties &known)
{
    const QString name = typed_name_ = rt::trim_invisible(text);
    const bool is_search =
        is_any(known.saved, [initials = name.toUpper()](const rt::row &one) { return QString(one.text("pyjm")).contains(initials); });
    new_name_ = is_search ? "" : name;
    if (name == rt::trim_invisible(before.name) && !before.number.isEmpty()) return {name, before.number};

    const std::vector<party> found = find_all(known, [&](const rt::row &one) { return has_name(one, name); });
    if (found.size() == 1) return found.front();
    return {name, found.empty() && before.name.isEmpty() ? before.number : ""};
}

party party_entry::with_number(const party &before, const QString &text, const known_parties &known)
{
    const QString number = rt::trim_invisible(text);
    if (!before.name.isEmpty() && rt::same_text(number, settle(before).number)) return {before.name, number};
    if (before.name != typed_name_ && !settle(before).has_valid_number()) new_name_ = before.name; // it came with the invoice

    const std::vector<party> found = find_all(known, [&](const rt::row &one) { return has_number(one, number); });
    const auto same_name = std::ranges::find(found, before.name, &party::name);
    if (same_name != found.end()) return *same_name;
    if (found.empty() || stands_for_itself(before.name, known)) return {before.name, number};
    return found.size() == 1 ? found.front() : party {"", number};
}

bool party_entry::stands_for_itself(const QString &name, const known_parties &known) const
{
    return !name.isEmpty() && name == new_name_ && !known.has_saved(name);
}

std::optional<party> following_recipient::follow(const party &recipient, const party &before, const party &now, bool mends_number,
                                                 const known_parties &known)
{
    const bool has_other_number = recipient.has_valid_number() && !rt::same_text(recipient.number, before.number);
    const bool is_same = !before.name.isEmpty() && before.name == recipient.name && !has_other_number;
    const bool stays_the_firm = now.has_valid_number() && (mends_number || now.name == before.name);
    const bool had_another = !rt::same_text(now.number, before.number) && (is_same || before.has_valid_number());
    if (stays_the_firm && had_another) doubtful_.push_back(now);

    if (!is_same) return {};
    if (stays_the_firm) return now;
    const bool is_doubtful = std::ranges::any_of(doubtful_, [&](const party &one) { return one.is_same(recipient); });
    if (now.name != before.name && is_doubtful && !known.has(recipient)) return party {recipient.name, ""};
    return {};
}
