#pragma once

#include "ftparts/list_printing.h"
#include "runtime/controls/controls.h"
#include "runtime/core/text.h"
#include "runtime/grid/grid.h"

#include <QMap>

#include <optional>

/// Days from the first to the last, both whole.
struct query_period
{
    QDate first, last;

    QDateTime start() const { return rt::start_of_day(first); }
    QDateTime end() const;

    void show_in(rt::control &first_field, rt::control &last_field) const;

    static query_period this_month(); ///< up to today
    /// Reads two date fields. When they hold no period the operator is told, the field at fault gets the focus, and there is none.
    /// `bounded` takes only days from 2006-01-01 to 2100-01-01.
    static std::optional<query_period> read(rt::control &first, rt::control &last, bool bounded = false);
};

struct condition_field;
class condition_form;

/// What the operator has asked for in a `condition_form`, checked and tidied.
struct query_conditions
{
    const condition_form *form = nullptr;
    query_period period {};
    QMap<QString, QString> texts {}; ///< by the form's columns, as typed: no patterns

    std::vector<rt::value> values() const; ///< for the form's `arguments()`, in their order
    shown_conditions shown() const;        ///< none before the first query
    /// Whether the invoice in that row meets all conditions but the period. No character is a wildcard here.
    bool admits(const rt::store &invoices, long row) const;
};

/// A form of conditions over `t09fpmx`, and the SQL that they stand for.
class condition_form
{
public:
    static const condition_form &composite(); ///< `d_fpcx_cxtj`: each party apart
    static const condition_form &taxpayer();  ///< `d_fpcx_cxtj_nsrsbh`: consignee or consignor as one
    static const condition_form &numbers();   ///< `d_fpzf_cxtj`, `d_xtgl_fpbf_cxtj`: dates, machine, code and numbers

    rt::definition layout() const;
    list_heading heading(const QString &title) const; ///< of a printed list, with a line for each condition
    QString where() const;
    std::vector<rt::argument> arguments() const;

    /// One row: this month, all kinds, the operator's own invoices (`numbers`: this disk's). The form takes the focus.
    void preset(rt::grid &dw_query) const;
    /// Checks the form and writes the tidied conditions back. None when one is wrong: the operator has been told, and
    /// stands in its field. `number_length`: of invoice numbers, where the disk's template tells it; else they have 8 digits.
    std::optional<query_conditions> read(rt::grid &dw_query, std::optional<int> number_length = {}) const;

private:
    friend struct query_conditions;
    struct geometry
    {
        int top, step, height;
        int label_x[2], label_width[2], field_width; ///< left and right half
        const char *colon;
    };

    condition_form(const QStringList &left, const QStringList &right, const geometry &places);

    std::vector<const condition_field *> fields_; ///< in the order of checks, arguments and export
    QStringList halves_[2];                       ///< from the top, as Tab runs
    geometry places_;
};

QString like_pattern(const QString &text); ///< finds the text anywhere; "%" for none
QString framed(const QString &text);       ///< a condition as it is printed and exported: "#text#"
QString framed(const QDate &day);
QString kind_names(const QString &mask); ///< "101": "正数发票＋负数发票"

/// Fills the list behind the please-wait popup; whether it has rows then. The operator is told when there are none, and
/// when the database refused.
bool find_rows(rt::store &list, const std::vector<rt::value> &arguments);
