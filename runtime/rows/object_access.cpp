/*
 * Reads and alters one object of a store's layout through a pointer that is null when the lookup
 * found nothing. Getters on a missing object answer from a shared default one, so callers need no
 * check first. Setters go through change, which refuses a missing object and otherwise tells the
 * owning store. The pointer leads into that store's layout, so an access should not be used after
 * a new definition is set.
 */
#include "runtime/rows/store.h"

namespace rt {

namespace {

// The object is static because the getters need a reference that outlives the call.
const object &nothing()
{
    static const object none;
    return none;
}

} // namespace

QString object_access::text() const { return (object_ ? *object_ : nothing()).text; }

bool object_access::visible() const { return object_ && object_->look.visible; }

place object_access::where() const { return (object_ ? *object_ : nothing()).at; }

QString object_access::tag() const { return (object_ ? *object_ : nothing()).look.tag; }

int object_access::tab() const { return (object_ ? *object_ : nothing()).look.tab; }

int object_access::limit() const { return (object_ ? *object_ : nothing()).look.edit.limit; }

QString object_access::format() const { return (object_ ? *object_ : nothing()).look.format; }

object_kind object_access::kind() const { return (object_ ? *object_ : nothing()).kind; }

template <class Change>
bool object_access::change(Change apply)
{
    if (!object_) return false;
    apply(*object_);
    // Told after the edit, so a listener that reads the object finds the new value.
    owner_.changed(store::change::layout, 0);
    return true;
}

bool object_access::set_text(const QString &text)
{
    // For any other kind the text stays as it is and no notice goes out.
    const bool has_text = kind() == object_kind::text || kind() == object_kind::picture;
    return has_text && change([&](object &one) { one.text = text; });
}

bool object_access::set_mask(const QString &mask)
{
    return change([&](object &one) {
        // An empty mask turns the field back to plain text, whatever edit style it had before.
        one.look.edit.how = mask.isEmpty() ? edit_style::kind::text : edit_style::kind::mask;
        one.look.edit.mask = mask;
    });
}

bool object_access::set_font(const QString &face, int points)
{
    return change([&](object &one) {
        one.look.face = face;
        one.look.size = points;
    });
}

// clang-format off
bool object_access::set_visible(bool on)              { return change([&](object &one) { one.look.visible = on; }); }
bool object_access::set_place(place where)            { return change([&](object &one) { one.at = where; }); }
bool object_access::set_border(border edge)           { return change([&](object &one) { one.look.border = edge; }); }
bool object_access::set_colour(long colour)           { return change([&](object &one) { one.look.colour = colour; }); }
bool object_access::set_background(long colour)       { return change([&](object &one) { one.look.background = colour; }); }
bool object_access::set_tab(int order)                { return change([&](object &one) { one.look.tab = order; }); }
bool object_access::set_limit(int characters)         { return change([&](object &one) { one.look.edit.limit = characters; }); }
bool object_access::set_format(const QString &format) { return change([&](object &one) { one.look.format = format; }); }
bool object_access::set_tag(const QString &tag)       { return change([&](object &one) { one.look.tag = tag; }); }
// clang-format on

} // namespace rt
