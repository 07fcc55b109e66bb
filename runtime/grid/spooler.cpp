#include "runtime/grid/spooler_p.h"

#include <cups/cups.h>

#include <span>

namespace rt::spooler {

namespace {

/// All queues as the user sees them.
class destinations
{
public:
    destinations() : count_(cupsGetDests2(CUPS_HTTP_DEFAULT, &first_)) {}
    ~destinations() { cupsFreeDests(count_, first_); }
    destinations(const destinations &) = delete;

    std::span<cups_dest_t> all() const { return {first_, std::size_t(count_)}; }
    /// An instance of a queue is named "queue/instance".
    cups_dest_t *find(const QString &name) const
    {
        const QByteArray queue = name.section('/', 0, 0).toUtf8(), instance = name.section('/', 1).toUtf8();
        return cupsGetDest(queue.constData(), instance.isEmpty() ? nullptr : instance.constData(), count_, first_);
    }
    bool store() const { return cupsSetDests2(CUPS_HTTP_DEFAULT, count_, first_) == 0; }

private:
    cups_dest_t *first_ = nullptr;
    const int count_;
};

} // namespace

options options_of(const QString &queue)
{
    const destinations known;
    options read;
    if (const cups_dest_t *found = known.find(queue))
        for (const cups_option_t &one : std::span(found->options, std::size_t(found->num_options))) read.insert(one.name, one.value);
    return read;
}

bool set_options(const QString &queue, const options &changed)
{
    const destinations known;
    cups_dest_t *found = known.find(queue);
    if (!found) return false;
    for (const auto &[name, value] : changed.asKeyValueRange())
        found->num_options = cupsAddOption(qUtf8Printable(name), qUtf8Printable(value), found->num_options, &found->options);
    return known.store();
}

bool make_default(const QString &queue)
{
    const destinations known;
    const cups_dest_t *found = known.find(queue);
    for (cups_dest_t &one : known.all()) one.is_default = &one == found;
    return found && known.store();
}

} // namespace rt::spooler
