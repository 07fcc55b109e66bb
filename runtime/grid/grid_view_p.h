#pragma once

#include "runtime/grid/cell_editor_p.h"
#include "runtime/grid/grid.h"
#include "runtime/grid/pick_list_p.h"
#include "runtime/grid/rows_area_p.h"

#include <map>
#include <memory>

namespace rt {

/// What the operator sees of a grid, and what his hands do there.
class grid_view : public QObject
{
public:
    explicit grid_view(grid &owner);
    ~grid_view() override;

    rows_area &area() { return *area_; }
    cell_editor &editor() { return *editor_; }
    const QString &column(); ///< the current one; "": none
    pick_list *list(const QString &column);

    /// False when what is typed does not fit, and the edit stays where it is.
    bool go_to(long row, const QString &column);
    bool step(bool forward); ///< to the next cell; false when there is none in that direction
    bool open_list();
    void show_matches();
    void follow_rows();
    void follow_cells(long row);
    void follow_layout();
    void follow_current_row();

protected:
    bool eventFilter(QObject *area, QEvent *event) override;

private:
    const object *cell();
    std::vector<const object *> stops() const;
    void edit();
    void show_mark();
    void focus_left();
    void follow_focus(const control *now);
    void close_lists();
    void show_change();
    QRect on_screen(const object &of) const;

    bool walk_to(long row, const QString &column);
    void press(const rows_area::spot &at, QPoint point);
    bool is_beside_cells(const rows_area::spot &at) const;
    bool open_field(const rows_area::spot &at);
    bool press_key(QKeyEvent &event);
    bool handle_key(int key, int modifiers);
    bool move_with_key(int key);
    void move_row(long by);
    void tick(long row, const object &box);
    void step_entry(int by);
    bool spell(const QKeyEvent &key);
    void end_spelling();

    grid &owner_;
    rows_area *area_; ///< the control's widget
    std::unique_ptr<cell_editor> editor_;
    std::map<QString, std::unique_ptr<pick_list>> lists_;
    QString column_;
    bool looks_elsewhere_ = false; ///< the operator does, at another window
};

} // namespace rt
