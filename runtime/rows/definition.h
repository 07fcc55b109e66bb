#pragma once

#include "runtime/core/value.h"
#include "runtime/windows/control.h"

#include <functional>
#include <vector>

/// Grid definitions: where rows come from, which columns they have, and how they look on screen and paper.
/// A definition is a function that returns one value, registered under its name.
namespace rt {

class store;

enum class column_type { text, decimal, integer, datetime };

struct column
{
    QString name;
    column_type type = column_type::text;
    int size = 0;     ///< a text's width in bytes, a decimal's places
    value initial {}; ///< in new rows
    bool is_money = false;
};

inline column text_column(const QString &name, int width, value initial = {})
{
    return {name, column_type::text, width, std::move(initial)};
}
inline column decimal_column(const QString &name, int places = 4, value initial = {})
{
    return {name, column_type::decimal, places, std::move(initial)};
}
inline column integer_column(const QString &name, value initial = {}) { return {name, column_type::integer, 0, std::move(initial)}; }
inline column datetime_column(const QString &name, value initial = {}) { return {name, column_type::datetime, 0, std::move(initial)}; }

/// For a sum or another expression over money, which no declared type tells for what it is.
inline column money_column(const QString &name, int places = 2) { return {name, column_type::decimal, places, {}, true}; }

/// A typed argument of the SELECT, named there as ":name". Money is compared with money columns; a key loses its
/// trailing blanks.
enum class argument_type { text, key, money, number, datetime };
struct argument
{
    QString name;
    argument_type type = argument_type::text;
};

/// How a column's cell is edited.
struct edit_style
{
    enum class kind { text, lines, password, mask, check_box, code_table, drop_down };

    struct code
    {
        QString shown, stored;
    };

    kind how = kind::text;
    int limit = 0; ///< in characters; 0: none
    bool upper_case = false;
    bool composing = true;     ///< input methods work there
    bool display_only = false; ///< takes the focus, scrolls and lets its text be marked
    QString mask {};
    QString on {}, off {};       ///< a check box's two values
    std::vector<code> codes {};  ///< a code table's entries
    QString list {};             ///< a drop-down's definition; its rows come by sharing from a store
    QString shown {}, stored {}; ///< the list's column that is shown and the one that is stored
    bool typing = true;          ///< a drop-down's field can be typed in
    int list_width = 100;        ///< in per cent of the field's
    int list_lines = 8;
    bool follows_pointer = true; ///< the list's highlight does
};

inline edit_style text_edit(int limit = 0) { return {.how = edit_style::kind::text, .limit = limit}; }
inline edit_style upper_case_edit(int limit = 0) { return {.how = edit_style::kind::text, .limit = limit, .upper_case = true}; }
inline edit_style lines_edit(int limit = 0) { return {.how = edit_style::kind::lines, .limit = limit}; }
inline edit_style display_lines() { return {.how = edit_style::kind::lines, .display_only = true}; }
inline edit_style password_edit(int limit = 0) { return {.how = edit_style::kind::password, .limit = limit}; }
inline edit_style mask_edit(const QString &mask) { return {.how = edit_style::kind::mask, .mask = mask}; }
inline edit_style check_edit(const QString &on = "1", const QString &off = "0")
{
    return {.how = edit_style::kind::check_box, .on = on, .off = off};
}
inline edit_style code_edit(std::vector<edit_style::code> codes)
{
    return {.how = edit_style::kind::code_table, .codes = std::move(codes), .typing = false};
}
inline edit_style list_edit(const QString &definition, const QString &shown, const QString &stored, int limit = 0)
{
    return {.how = edit_style::kind::drop_down, .limit = limit, .list = definition, .shown = shown, .stored = stored};
}
/// For numbers with letters: an input method would take their digits to choose what the letters become.
inline edit_style without_composing(edit_style edit)
{
    edit.composing = false;
    return edit;
}

/// What differs from an object's defaults.
struct cell_look
{
    QString tag {};
    int tab = 0; ///< 0: no entry
    bool visible = true;
    alignment align = alignment::left;
    QString face = "宋体";
    int size = 9;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    long colour = colour::window_text;
    long background = colour::transparent;
    rt::border border = border::none;
    QString format {}; ///< "###,##0.00", "yyyy-mm-dd"
    edit_style edit {};
    bool auto_height = false;   ///< the row grows with the text
    bool one_line = false;      ///< a line too long for its place is set narrower, not broken
    bool original_size = false; ///< of a picture
    int pen = 1;                ///< of lines and rectangles, in pixels
    bool dotted = false;        ///< lines and rectangles
};

/// What a computed value can rest on.
struct cell_context
{
    const store &rows;
    long row = 0;
    int page = 1;
    int page_count = 1;
};
using computation = std::function<value(const cell_context &)>;

enum class object_kind { text, column, computed, line, rectangle, picture };

struct object
{
    object_kind kind = object_kind::text;
    QString name {};
    QString text {}; ///< a text's words, a picture's file
    place at {};     ///< a line runs from its corner by width and height
    cell_look look {};
    computation compute {};
};

inline object text_object(const QString &name, const QString &text, place at, cell_look look = {})
{
    return {object_kind::text, name, text, at, std::move(look), {}};
}
inline object field(const QString &column, place at, cell_look look = {})
{
    return {object_kind::column, column, {}, at, std::move(look), {}};
}
inline object computed(const QString &name, place at, computation compute, cell_look look = {})
{
    return {object_kind::computed, name, {}, at, std::move(look), std::move(compute)};
}
inline object line_object(const QString &name, place from_and_extent, cell_look look = {})
{
    return {object_kind::line, name, {}, from_and_extent, std::move(look), {}};
}
inline object rectangle_object(const QString &name, place at, cell_look look = {})
{
    return {object_kind::rectangle, name, {}, at, std::move(look), {}};
}
inline object picture_object(const QString &name, const QString &file, place at, cell_look look = {})
{
    return {object_kind::picture, name, file, at, std::move(look), {}};
}

/// Later objects lie in front of earlier ones.
struct band
{
    int height = 0;
    std::vector<object> objects {};
};

/// Paper by its code, or a custom page in millimetres; margins in tenths of a millimetre.
struct page_setting
{
    int paper = 0; ///< 0: the printer's own, 9: A4, 256: custom
    double width_mm = 0, height_mm = 0;
    bool landscape = false;
    int left = 64, top = 64, right = 64, bottom = 64;
};

enum class arrangement { form, list };

struct definition
{
    std::vector<column> columns {};

    QString select {};
    std::vector<argument> arguments {};
    QString table {}; ///< written by `update`
    QStringList keys {};

    arrangement arranged = arrangement::form;
    long background = colour::window_background;
    band header {};
    band detail {};
    band summary {};
    band footer {};
    std::vector<object> foreground {}; ///< in front of all bands, on every page
    std::function<long(const store &, long row)> row_background {};
    page_setting page {};

    /// The object of that name, for a definition made from another; none when there is none.
    object *find(const QString &name);
};

/// A column of a list: its header text is named after the column with "_t" appended.
struct list_column
{
    QString caption;
    QString column;
    int width;
    cell_look look {};
    computation compute {}; ///< for a computed one
};

/// Lays columns out from left to right under a header line, one line a row.
void lay_out_list(definition &target, const std::vector<list_column> &columns, int header_height = 72, int line_height = 68);

inline object *definition::find(const QString &name)
{
    for (std::vector<object> *objects : {&header.objects, &detail.objects, &summary.objects, &footer.objects, &foreground})
        for (object &one : *objects)
            if (one.name == name) return &one;
    return nullptr;
}

/// The row's number, for "序号" columns.
value row_number(const cell_context &where);

} // namespace rt
