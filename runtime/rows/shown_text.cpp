/*
 * Picks the text a cell shows, and the first rule that fits wins: for a column, a password or code
 * table comes before the format, and a mask after it.
 */
#include "runtime/rows/shown_text.h"

#include "runtime/core/text.h"

namespace rt {

QString shown_text(const object &of, const value &held)
{
    const edit_style &edit = of.look.edit;
    if (held.is_null()) return {};
    const QString text = held.text();
    if (of.kind != object_kind::column) return of.look.format.isEmpty() ? text : format(held, of.look.format);
    if (edit.how == edit_style::kind::password) return of.look.format.isEmpty() ? QString(text.size(), u'●') : of.look.format;
    // A value that no code lists goes on to the rules below.
    if (edit.how == edit_style::kind::code_table)
        for (const edit_style::code &one : edit.codes)
            if (one.stored == text) return one.shown;
    if (!of.look.format.isEmpty()) return format(held, of.look.format);
    if (edit.how == edit_style::kind::mask && !std::holds_alternative<QString>(held.held())) return format(held, edit.mask);
    return text;
}

} // namespace rt
