#pragma once

#include "ftcommon/helpers/shown_condition.h"
#include "runtime/controls/controls.h"

namespace rt {
class store;
}

/// The controls that windows place, one class a kind.

/// What all controls have: their set-up at run time.
template <class Kind>
class uo_control : public Kind
{
public:
    using Kind::Kind;

    /// Hides the control and leaves all else, or gives it its state, flags, place, text and tag; a place without
    /// a size leaves it where it stands.
    void of_initial(rt::place at, const QString &text, const rt::look &with)
    {
        Kind::show(with.visible);
        if (with.visible) Kind::set_up(at, text, with);
    }
};

/// A field that starts empty, whatever text its window gives it.
template <class Kind>
class uo_emptied : public uo_control<Kind>
{
public:
    uo_emptied(rt::host *where, const QString &own_name, rt::place at, const QString &text, const rt::look &with = {})
        : uo_control<Kind>(where, own_name, at, text, with)
    {
        this->constructor += [this] { this->set_text({}); };
    }
};

// clang-format off
class uo_picturebutton   : public uo_control<rt::picture_button>   { using uo_control::uo_control; };
class uo_statictext      : public uo_control<rt::static_text>      { using uo_control::uo_control; };
class uo_groupbox        : public uo_control<rt::group_box>        { using uo_control::uo_control; };
class uo_checkbox        : public uo_control<rt::check_box>        { using uo_control::uo_control; };
class uo_radiobutton     : public uo_control<rt::radio_button>     { using uo_control::uo_control; };
class uo_picture         : public uo_control<rt::picture>          { using uo_control::uo_control; };
class uo_listbox         : public uo_control<rt::list_box>         { using uo_control::uo_control; };
class uo_treeview        : public uo_control<rt::tree>             { using uo_control::uo_control; };
class uo_editmask        : public uo_control<rt::edit_mask>        { using uo_control::uo_control; };
class uo_dropdownlistbox : public uo_control<rt::drop_down_list>   { using uo_control::uo_control; };
class uo_singlelineedit  : public uo_emptied<rt::single_line_edit> { using uo_emptied::uo_emptied; };
class uo_multilineedit   : public uo_emptied<rt::multi_line_edit>  { using uo_emptied::uo_emptied; };
// clang-format on

class uo_commandbutton : public uo_control<rt::command_button>
{
public:
    using uo_control::uo_control;

    /// What the save button of a list does: asks, then writes title, conditions and rows as a spreadsheet.
    static void of_saveexcel(const rt::store &dw_win, const QString &as_title, const shown_conditions &as_param);
};

/// The legend of the invoice lists' row colours.
class uo_statictext1 : public uo_statictext
{
public:
    uo_statictext1(rt::host *where, const QString &own_name, rt::place at, const rt::look &with = {});
};

/// A click opens the web address in its text.
class uo_statichyperlink : public uo_control<rt::link_text>
{
public:
    uo_statichyperlink(rt::host *where, const QString &own_name, rt::place at, const QString &text, const rt::look &with = {});

private:
    void open_address();
};
