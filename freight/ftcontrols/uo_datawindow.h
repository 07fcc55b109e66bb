#pragma once

#include "runtime/grid/grid.h"

/// What the window of one invoice's details is opened with.
struct str_datawindow
{
    QString fpdm, fphm;
    QString kplx;       ///< who issues
    QString fpbz;       ///< "1" positive, "2" negative, "3" voided, "4" voided blank; "" shows nothing
    bool print = false; ///< offers printing

    static QString kind_of(const rt::store &rows, long row); ///< `fpbz` for the invoice in that row
};

/// The grid that windows place: sorts by its headers, Enter moves on when the operator wants it to.
class uo_datawindow : public rt::grid
{
public:
    uo_datawindow(rt::host *where, const QString &own_name, rt::place at, const QString &definition_name = {}, const rt::look &with = {});

    /// Set-up at run time: a hidden grid gets its definition and nothing else; without a definition's name it keeps
    /// the one it has, a place without a size leaves it where it stands.
    void of_initial(const QString &definition_name, bool tablesort, rt::place at, const rt::look &with = {});
    void of_tablesort(bool on) { ib_tablesort = on; }
    /// Opens the details of the invoice in that row.
    void of_show_cxfpmx(const QString &window_name, long row, const QString &kplx, bool print);

private:
    int press(long row, const QString &object);
    void sort_by_pressed_header();
    int enter();
    int page_key(int key);

    bool ib_tablesort = false;
    QString is_clickedtitle; ///< the header text that is held down
    bool descending = false; ///< the next sort
};
