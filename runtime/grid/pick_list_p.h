#pragma once

#include "runtime/grid/rows_area_p.h"

#include <functional>
#include <memory>
#include <optional>
#include <utility>

class QKeyEvent;

namespace rt {

/// The list of a drop-down column: rows that a store shares into it, or a code table's entries.
/// Open, it takes neither focus nor grab, so that typing goes on in the field above it.
class pick_list : public store
{
public:
    explicit pick_list(const edit_style &style);
    ~pick_list() override;

    std::function<void(long row, const value &)> picked;

    const edit_style &style() const { return style_; }
    void open(QWidget &owner, QRect cell, const value &current); ///< the cell on the screen
    void close();
    bool is_open() const;
    bool closed_by_this_press() const { return closed_by_press_; }
    /// Picks the row so many below the one that holds the current value, unless that is no other. The first time after an entry was
    /// spelled this takes that one, as in a list that typing has opened.
    void pick_beside(const value &current, int below);
    /// Moves the highlight, picks what it was moved to, closes; false when the key means more than that.
    bool press(int key);
    /// For a field that takes no typing: picks the entry that keys spell, at once. What spells none brings back what stood there
    /// before; BackSpace takes the last sign back.
    void spell(const QKeyEvent &key, const value &current);
    void end_spelling() { ended_ = std::exchange(spelled_, {}); } ///< by another key, or with the cell
    void follow_typing();                                         ///< the rows have become others, and none is highlighted
    /// Whether picking could change that text.
    bool offers_more_than(const QString &typed) const;
    QWidget *widget() const { return area_.get(); }

protected:
    void changed(change what, long row) override;

private:
    class outside_watcher;
    class late_clicks;
    void make_area(QWidget &owner);
    void close_by_press();
    bool can_be_meant(QPoint on_screen) const;
    void forget_highlight();
    void fit();
    void mark(long row);
    void pick(long row);
    bool move_highlight(long by);
    QString stored_column() const;
    long row_of(const value &stored) const;
    long row_spelled(const QString &typed) const;

    struct spelling
    {
        QString text {};
        value before {}, after {}; ///< what the cell held, and holds now
        quint64 at_ms = 0;         ///< when its last key was pressed
        bool is_entry = false;
    };

    const edit_style style_;
    spelling spelled_;
    spelling ended_; ///< by the key that was pressed last
    std::unique_ptr<rows_area> area_;
    std::unique_ptr<outside_watcher> watcher_;
    std::unique_ptr<late_clicks> late_clicks_;
    std::optional<qint64> typed_at_; ///< when typing last changed the rows
    QRect cell_;
    bool marked_ = false; ///< the current row is highlighted
    bool chosen_by_key_ = false;
    bool closed_by_press_ = false;
};

} // namespace rt
