#include "ftcommon/settings/nvo_profile.h"

#include "runtime/controls/controls.h"
#include "runtime/core/text.h"

#include <array>

namespace {

struct proxy_type
{
    const char *name;
    int code;
    int state;
    bool uses_server;
};

// clang-format off
constexpr std::array proxy_types {
    proxy_type {"HTTP",  0, 0, true},
    proxy_type {"SOCK4", 1, 0, true},
    proxy_type {"SOCK5", 2, 1, true},
    proxy_type {"直连",  3, 0, false},
};
// clang-format on

const proxy_type *find(const QString &name)
{
    for (const proxy_type &one : proxy_types)
        if (rt::same_text(rt::trim(name), one.name)) return &one;
    return nullptr;
}

} // namespace

int nvo_profile::of_proxy_get_value(const QString &as_proxytype)
{
    const proxy_type *found = find(as_proxytype);
    return found ? found->code : -1;
}

int nvo_profile::of_proxy_get_state(const QString &as_proxytype)
{
    const proxy_type *found = find(as_proxytype);
    return found ? found->state : -1;
}

bool nvo_profile::of_proxy_get_use(const QString &as_proxytype)
{
    const proxy_type *found = find(as_proxytype);
    return found && found->uses_server;
}

void nvo_profile::of_proxy_set_value(rt::drop_down_list &addlb_list, const QString &as_proxytype)
{
    addlb_list.clear();
    for (const proxy_type &one : proxy_types) addlb_list.add_item(one.name);
    const proxy_type *found = find(as_proxytype);
    addlb_list.select(addlb_list.find_item(found ? found->name : "直连"));
}
