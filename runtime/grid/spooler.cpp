/*
 * Reads and changes the user's CUPS destinations with their saved options, lists the choices in a
 * queue's PPD, and hands files to the spooler. Destinations and PPD are fetched anew by the calls
 * that need them and freed on return, so nothing is kept in between. Changes are made in the
 * fetched array, which is then stored as a whole. Destinations are looked up by queue and
 * instance, while the PPD and the print job go by the queue alone.
 */
#include "runtime/grid/spooler_p.h"

#include <QFile>

#include <cups/cups.h>
#include <cups/ppd.h>

#include <algorithm>
#include <memory>
#include <span>

namespace rt::spooler {

namespace {

/// An instance of a queue is named "queue/instance".
QByteArray queue_of(const QString &name) { return name.section('/', 0, 0).toUtf8(); }

/// All queues as the user sees them.
class destinations
{
public:
    destinations() : count_(cupsGetDests2(CUPS_HTTP_DEFAULT, &first_)) {}
    ~destinations() { cupsFreeDests(count_, first_); }
    // A copy would free the same array a second time.
    destinations(const destinations &) = delete;

    // The elements can be written to although the method is const: make_default edits them in
    // place before store().
    std::span<cups_dest_t> all() const { return {first_, std::size_t(count_)}; }
    cups_dest_t *find(const QString &name) const
    {
        const QByteArray instance = name.section('/', 1).toUtf8();
        // CUPS takes null for the queue without an instance; an empty string would be looked up as
        // an instance's name. "laser/draft" is asked for as "laser" and "draft".
        return cupsGetDest(queue_of(name).constData(), instance.isEmpty() ? nullptr : instance.constData(), count_, first_);
    }
    bool store() const { return cupsSetDests2(CUPS_HTTP_DEFAULT, count_, first_) == 0; }

private:
    // Must stay declared before count_: members are initialised in this order, and the call that
    // yields the count also writes this pointer. The other way round, the null would replace the
    // fetched array.
    cups_dest_t *first_ = nullptr;
    const int count_;
};

} // namespace

options options_of(const QString &queue)
{
    const destinations known;
    options read;
    // The strings are copied into the hash, since `known` frees its own on return.
    if (const cups_dest_t *found = known.find(queue))
        for (const cups_option_t &one : std::span(found->options, std::size_t(found->num_options))) read.insert(one.name, one.value);
    return read;
}

bool set_options(const QString &queue, const options &changed)
{
    const destinations known;
    cups_dest_t *found = known.find(queue);
    if (!found) return false;
    // An option that is already there gets the new value, and those not named in `changed` stay.
    // Adding can move the array, so both the count and the pointer are updated.
    for (const auto &[name, value] : changed.asKeyValueRange())
        found->num_options = cupsAddOption(qUtf8Printable(name), qUtf8Printable(value), found->num_options, &found->options);
    return known.store();
}

bool make_default(const QString &queue)
{
    const destinations known;
    const cups_dest_t *found = known.find(queue);
    // At most one entry keeps the flag. For an unknown queue `found` is null and all flags go, but
    // that array is then dropped without being stored.
    for (cups_dest_t &one : known.all()) one.is_default = &one == found;
    return found && known.store();
}

// --- Drivers. CUPS would rather have their options asked for in another way, but that way leaves most of them out.

QT_WARNING_PUSH
QT_WARNING_DISABLE_DEPRECATED

namespace {

using driver = std::unique_ptr<ppd_file_t, decltype(&ppdClose)>;

/// With the user's own options marked; none for a queue without a driver.
driver driver_of(const QString &queue)
{
    const char *copy = cupsGetPPD(queue_of(queue).constData());
    driver found(copy ? ppdOpenFile(copy) : nullptr, ppdClose);
    // cupsGetPPD leaves a temporary file for its caller to remove. By now ppdOpenFile has read it
    // into memory.
    if (copy) QFile::remove(copy);
    if (!found) return found;
    ppdLocalize(found.get());
    // Defaults come first, for the user's options have to override them.
    ppdMarkDefaults(found.get());
    const destinations known;
    if (const cups_dest_t *own = known.find(queue)) cupsMarkOptions(found.get(), own->num_options, own->options);
    return found;
}

/// Not what describes the printer's parts, nor what belongs to a single job.
bool is_offered(const ppd_group_t &group, const ppd_option_t &option)
{
    static const QStringList others {"PageSize", "PageRegion", "Copies", "Collate", "OutputOrder"};
    return qstrcmp(group.name, "InstallableOptions") != 0 && !others.contains(option.keyword);
}

driver_option read_option(ppd_file_t *from, const ppd_option_t &option)
{
    // `set` moves off the default only for a marked choice that gets past the conflict test below.
    driver_option read {.key = option.keyword, .name = option.text, .choices = {}, .standard = option.defchoice, .set = option.defchoice};
    for (const ppd_choice_t &one : std::span(option.choices, std::size_t(option.num_choices))) {
        if (ppdInstallableConflict(from, option.keyword, one.choice)) continue; // a tray that is not there
        read.choices.push_back({one.choice, one.text});
        if (one.marked) read.set = one.choice;
    }
    return read;
}

} // namespace

std::vector<driver_option> driver_options(const QString &queue)
{
    std::vector<driver_option> options;
    const driver found = driver_of(queue);
    if (!found) return options;
    for (const ppd_group_t &group : std::span(found->groups, std::size_t(found->num_groups)))
        for (const ppd_option_t &option : std::span(group.options, std::size_t(group.num_options)))
            if (is_offered(group, option)) options.push_back(read_option(found.get(), option));
    // Conflicting choices are gone by now, so an option can be down to a single one, which leaves
    // nothing to choose.
    std::erase_if(options, [](const driver_option &one) { return one.choices.size() < 2; });
    return options;
}

QT_WARNING_POP

bool print(const QString &queue, const QString &file, const QString &job_name, const options &with)
{
    cups_option_t *list = nullptr;
    int count = 0;
    for (const auto &[name, value] : with.asKeyValueRange())
        count = cupsAddOption(qUtf8Printable(name), qUtf8Printable(value), count, &list);
    // The job number, or 0 on failure. Just the options in `with` go along; those saved for the
    // queue are not looked up here.
    const int job = cupsPrintFile2(CUPS_HTTP_DEFAULT, queue_of(queue).constData(), QFile::encodeName(file).constData(),
                                   qUtf8Printable(job_name), count, list);
    cupsFreeOptions(count, list);
    return job != 0;
}

} // namespace rt::spooler
