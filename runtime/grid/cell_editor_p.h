#pragma once

#include "runtime/grid/grid.h"
#include "runtime/grid/rows_area_p.h"

#include <QPointer>

#include <functional>

class QKeyEvent;

namespace rt {

/// The field over a grid's cell, and the rules by which the grid takes over what was typed there.
class cell_editor : public QObject
{
public:
    cell_editor(grid &owner, rows_area &area);
    ~cell_editor() override;

    std::function<bool(QKeyEvent &)> key; ///< keys that are the grid's own
    std::function<void()> types;          ///< the operator does, before anything follows from it
    bool comes_back = false;              ///< who was typing a text when he left goes on there, once the field opens again

    /// Shows the row's value in a field over the cell, all of it marked. The grid must have the focus.
    void open(long row, const object &of);
    void close(); ///< without taking over
    bool is_open() const { return frame_; }
    bool is_at(long row, const QString &column) const { return frame_ && row == row_ && column == column_; }
    bool has_focus() const;
    void place();
    void look_closed();               ///< for the press that has just opened it, which meant what stood there
    void open_menu(QPoint on_screen); ///< the field's own
    /// Where a press in its cell, or on the border, goes on; none on the arrow of a list.
    QWidget *field_at(QPoint in_rows) const;

    QString text() const;
    void mark_text();                            ///< for who is led back to it
    bool accept();                               ///< takes over what was typed; false when it does not fit, which is told
    bool accept_what_fits();                     ///< the same without a word
    bool accept_on_leaving();                    ///< the same for who has gone to another control: told when his click is over
    bool accept_to_go_on();                      ///< the same for who wants to go on to another cell: always told
    void accept_for_now();                       ///< for who only looks elsewhere: the field keeps its text, also one that does not fit yet
    bool is_touched() const { return touched_; } ///< what stands there is not the row's
    bool is_changing() const { return changing_; }
    /// `itemchanged`, then the value is stored: for a typed text, a ticked box and a picked entry.
    void change(long row, const QString &column, const value &to, const QString &text, long picked_row = 0);
    long picked_row() const { return changing_ ? changing_->picked_row : 0; }
    void cell_written(); ///< code may have written into the edited cell
    void look_changed();

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    /// Where the operator's caret stood in a text that was not marked.
    struct typing_place
    {
        long row = 0;
        QString column, text;
        int caret = 0;
    };

    struct pending_change
    {
        long row;
        QString column;
        value to;
        long picked_row;
        bool stored = false;
    };

    QWidget *pressed_part() const;
    void make_line(const object &of);
    void make_lines();
    void apply_look(const object &of);
    void load();
    void set_text(const QString &text);
    void typed();
    void leave_text_alone(const std::function<void()> &work);
    void refuse(bool always_tells = false);
    typing_place typing_at() const;
    void put_caret_back(const typing_place &left);
    void store_change(pending_change &one);
    bool read(value &into) const;
    const object *cell() const;

    grid &owner_;
    rows_area &area_;
    QPointer<QWidget> frame_;
    QWidget *field_ = nullptr;
    long row_ = 0;
    QString column_;
    value loaded_;                       ///< the row's value when the field last showed it
    bool touched_ = false;               ///< the field's text is the operator's
    bool owes_refusal_ = false;          ///< the operator has left a text that does not fit, and nothing has told him yet
    bool keeps_text_ = false;            ///< whatever happens to the cell
    typing_place was_typing_at_;         ///< when the keyboard went elsewhere
    pending_change *changing_ = nullptr; ///< the one whose `itemchanged` runs
};

/// How a value stands in the field: without grouping, a date by its mask.
QString text_to_edit(const object &of, const value &held);
/// What a typed text means in a column; false when it does not fit.
bool read_text(column_type type, const QString &typed, value &into);

} // namespace rt
