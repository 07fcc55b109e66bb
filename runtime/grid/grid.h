#pragma once

#include "runtime/rows/store.h"
#include "runtime/windows/control.h"

namespace rt {

class grid_view;

/// A store with a view: shows its definition, and lets the operator edit it.
class grid : public control, public store
{
public:
    grid(host *where, const QString &own_name, place at, const QString &definition_name, const look &with = {});
    ~grid() override;

    event<int, int, long, QString> clicked {this, "clicked"}; ///< x, y, row, object, on the press; 1: the current cell stays
    event<> released {this, "released"};
    event<int, int, long, QString> doubleclicked {this, "doubleclicked"};
    event<long, QString> mousemove {this, "mousemove"}; ///< row, object; row 0 is the header or the empty area
    event<long> rowfocuschanged {this, "rowfocuschanged"};
    event<long, QString, QString> editchanged {this, "editchanged"}; ///< row, column, text, at each keystroke
    event<long, QString, QString> itemchanged {this, "itemchanged"}; ///< before the value is stored
    event<long, QString, QString> itemerror {this, "itemerror"};     ///< 1: refused without a word
    event<QString> dberror {this, "dberror"};                        ///< 1: no box
    event<QString> dropdown {this, "dropdown"};                      ///< column, before its list opens
    event<> enterkey {this, "enterkey"};                             ///< 1: the grid does nothing itself
    event<int, int> keydown {this, "keydown"};

    /// Takes over what is being typed; false when it does not fit the column, after `itemerror`.
    bool accept_text();
    void accept_what_fits();     ///< the same for who only reckons with it: without a word
    QString edited_text() const; ///< what stands in the editor now
    QString current_column() const;
    /// Scrolls there, makes it current and takes the focus, each where it can.
    void set_focus_at(long row, const QString &column);
    void come_back(); ///< takes the focus for who goes on where he was: also within a text, unless it was marked
    void next_cell(); ///< as Tab does; from the last cell the focus leaves the grid
    void previous_cell();
    void open_list();    ///< of the current column
    void show_matches(); ///< the same from within `editchanged`: without `dropdown`, and only while the list offers another text
    /// The view of a column's drop-down list, to share rows into; none when it has no such list.
    store *list(const QString &column);
    /// Within `itemchanged`: the row of that list that the operator picked; 0 when the value was typed.
    long picked_row() const;
    /// The place in the window of a row's object, or of a header's (row 0), for what opens beside it.
    place cell_place(long row, const QString &object) const;

    void set_scroll_bars(bool horizontal, bool vertical);
    bool keeps_key(int, int) const override { return true; }
    bool scroll_to_row(long row) override;

    using control::text;
    using store::text;

protected:
    void changed(change what, long row) override;
    void database_refused(const QString &reason) override;
    void take_flags(const look &with) override;

private:
    std::unique_ptr<grid_view> view_;
};

} // namespace rt
