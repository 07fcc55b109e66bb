#pragma once

#include "runtime/core/nullable.h"
#include "runtime/core/value.h"
#include "runtime/rows/definition.h"
#include "runtime/windows/event.h"

#include <functional>
#include <memory>

namespace rt {

struct row_buffer;
struct stored_row;

/// A column by its name or its number, from 1.
class column_id
{
public:
    column_id(const char *name) : name_(QString::fromUtf8(name)) {}
    column_id(const QString &name) : name_(name) {}
    column_id(int number) : number_(number) {}

private:
    friend struct row_buffer;
    QString name_;
    int number_ = 0;
};

/// One row as conditions see it; hidden rows too.
class row
{
public:
    nullable<QString> text(const column_id &column) const;
    nullable<qint64> number(const column_id &column) const;
    nullable<rt::decimal> decimal(const column_id &column) const;
    nullable<QDateTime> datetime(const column_id &column) const;

private:
    friend class store;
    friend struct row_buffer;
    row(const row_buffer &buffer, const stored_row &found) : buffer_(buffer), row_(found) {}
    const row_buffer &buffer_;
    const stored_row &row_;
};
using condition = std::function<bool(const row &)>;

enum class direction { ascending, descending };
enum class text_order { codes, chinese };

/// What `columns` tells of each.
struct column_info
{
    QString name;
    QString type; ///< "char(20)", "decimal(2)", "datetime", "long"
    int width = 0;
    bool visible = false;
    QString format;
    QString header;
};

/// One object of a store's layout, by name. Where there is none, setting changes nothing and answers false.
class object_access
{
public:
    bool exists() const { return object_; }
    QString text() const;
    bool visible() const;
    place where() const;
    QString tag() const;
    int tab() const;
    int limit() const;
    QString format() const;
    object_kind kind() const;

    bool set_text(const QString &text);
    bool set_visible(bool on);
    bool set_place(place where);
    bool set_border(border edge);
    bool set_colour(long colour);
    bool set_background(long colour);
    bool set_tab(int order);
    bool set_limit(int characters);
    bool set_mask(const QString &mask);
    bool set_format(const QString &format);
    bool set_tag(const QString &tag);
    bool set_font(const QString &face, int points);

private:
    friend class store;
    object_access(store &owner, object *found) : owner_(owner), object_(found) {}
    template <class Change>
    bool change(Change apply);
    store &owner_;
    object *object_;
};

/// Rows with typed columns. They count from 1; any cell may be null, and one of a missing row reads as null.
/// Several stores and grids can show the rows of one.
class store
{
public:
    store();
    explicit store(const QString &definition_name);
    explicit store(const definition &layout);
    virtual ~store();
    store(const store &) = delete;
    store &operator=(const store &) = delete;

    /// Drops rows and pending changes and ends a sharing; false when the name is not registered.
    bool set_definition(const QString &name);
    void set_definition(const definition &layout);
    const definition &layout() const;
    const QString &definition_name() const;
    std::vector<column_info> columns() const;     ///< hidden ones included, computed ones not
    int column_number(const QString &name) const; ///< 0: none
    object_access object(const QString &name);
    void set_page(const page_setting &page); ///< for its next prints; `layout().page` tells it

    // --- Rows
    long row_count() const;
    long insert_row(long before = 0); ///< 0: at the end; its number
    bool delete_row(long row);        ///< pending until `update`
    void reset();                     ///< forgets all rows and pending changes
    /// By column position, computed columns left out; they arrive as new rows. False when there is nothing to copy.
    bool copy_rows(long from, long to, store &target, long before = 0) const;
    long current_row() const;
    virtual bool scroll_to_row(long row);      ///< makes it current
    void select_row(long row, bool on = true); ///< highlight; 0: all
    bool is_selected(long row) const;
    /// Writes the file that the spreadsheet program takes over; 1 when done.
    int save(const QString &file) const;

    // --- Cells
    nullable<QString> text(long row, const column_id &column) const;
    nullable<qint64> number(long row, const column_id &column) const;
    nullable<rt::decimal> decimal(long row, const column_id &column) const;
    nullable<QDateTime> datetime(long row, const column_id &column) const;
    value cell(long row, const column_id &column) const;
    bool set(long row, const column_id &column, const value &to);
    bool set_null(long row, const column_id &column) { return set(row, column, value()); }

    // --- Search and order; act when called, not on rows that come later
    long find(long from, long to, const condition &holds) const; ///< 0: none
    void filter(const condition &shown);                         ///< {} shows all
    void sort(const column_id &column, direction way = direction::ascending, text_order order = text_order::codes);
    static int compare(const value &a, const value &b, text_order order = text_order::codes); ///< nulls first; below, 0 or above 0

    // --- Sharing: same rows, order and filter; current row and highlight are each view's own
    bool share(store &view); ///< false unless both have the same columns in the same order
    void end_sharing();      ///< of this view, which it leaves empty; of a store that others show: of all of them

    // --- Database, through `sqlca`
    event<> &retrievestart(); ///< 2: rows are appended
    template <class... Values>
    [[nodiscard]] long retrieve(const Values &...arguments)
    {
        return retrieve_with({value(arguments)...});
    }
    [[nodiscard]] long retrieve_with(const std::vector<value> &arguments); ///< row count; -1: the database refused
    [[nodiscard]] int update();                                            ///< 1 or -1; within the open transaction, see `save_all`
    void accept_as_read();                                                 ///< what is pending counts as stored
    bool is_changed() const;                                               ///< whether `update` would write anything

protected:
    enum class change { cells, rows, order, layout, current_row, highlight };
    /// Called after each change, so that a view can draw it; row 0: all.
    virtual void changed(change what, long row);
    /// Called when `retrieve` or `update` failed.
    virtual void database_refused(const QString &reason);

private:
    friend class object_access;
    friend struct row_buffer;
    friend bool save_all(std::initializer_list<store *>);
    struct state;
    std::unique_ptr<state> state_;
};

/// Writes what is pending in all of them and commits. When that fails nothing is stored, all stays pending, and `sqlca`
/// tells why.
[[nodiscard]] bool save_all(std::initializer_list<store *> stores);

/// A definition's column for a table's, by its declared type: "varchar(20) not null", "currency".
column column_declared(const QString &name, const QString &type);
/// A definition of all columns of a table.
definition definition_of_table(const QString &table);

} // namespace rt
