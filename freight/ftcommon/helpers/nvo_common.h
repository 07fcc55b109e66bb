#pragma once

#include "runtime/core/decimal.h"

#include <QByteArray>
#include <QDate>
#include <QStringList>

#include <utility>
#include <vector>

namespace rt {
class store;
}

/// The helpers that all windows and services share. They keep nothing between calls.
class nvo_common
{
public:
    // --- Codes. The checks accept an empty text.
    static bool of_isfphm(const QString &as_fphm);     ///< digits only
    static bool of_isswjgdm(const QString &as_swjgdm); ///< digits only
    static bool of_isnsrsbh(const QString &as_nsrsbh); ///< digits and Latin letters only
    /// Why this is no taxpayer number, "" when it is one.
    static QString taxpayer_number_fault(const QString &number);
    /// The same for a day in a query's conditions.
    static QString day_fault(const QDate &day, const QString &name, int first_year);
    /// The leading part that such a check accepts, of at most that many characters.
    static QString of_get_swjgdm(const QString &as_swjgdm, long al_len);
    static QString of_get_nsrsbh(const QString &as_nsrsbh, long al_len);

    // --- Texts and numbers
    /// Pads to a length in bytes of GBK, on the left (0) or on the right; never cuts.
    static QString of_fill_character(const QString &as_str, int ai_type, long al_len, const QString &as_character);
    /// Breaks into lines of at most that many columns, a Chinese character taking two; 0 breaks nothing.
    static QString of_get_string(const QString &as_str, long al_len);
    /// The words that refuse a field's text for a character that the disk cannot take; empty when it has none.
    static QString unknown_character(const QString &label, const QString &text);
    static QString unfit(const QString &label, const QString &text, int limit); ///< the same, or for more bytes of GBK than that
    static QString of_get_initialspell(const QString &as_data);                 ///< pinyin initials in capitals, at most 25
    static QString of_numtocap(const rt::decimal &adc_rmb);                     ///< an amount in capitals: "壹佰元零柒分"
    static QString of_itoz(quint32 n);                                          ///< eight hexadecimal digits
    static QString of_changejz(long ll_decimal, int ai_how);                    ///< in base 2, 8 or 16; "" for 0 and below
    /// An invoice type as programs and descriptors are named after it: 11 gives "0b".
    static QString type_code(int ai_fplx);
    /// A list of any length, for a box: the first ten, then " 等 231 天" with the number of all and what is counted.
    static QString first_ten(const QStringList &names, const QString &separator, const QString &counted);

    // --- Grids and stores
    /// Copies rows by column name; each goes before the same row, 0 puts them at the end.
    static int of_rowscopy(const rt::store &source, long startrow, long endrow, rt::store &target, long beforerow);
    /// Whether something can be printed; why not is told.
    static bool has_printer(bool ab_tip);
    static constexpr int b4_paper = 12; ///< the code of 250 x 354 mm
    /// Gives a grid the program's margins, moved by the offsets, and a paper (0: the printer's own); false when there is no printer.
    static bool of_printer_setup(rt::store &dw_win, bool ab_tip, int ai_top, int ai_bottom, int ai_left, int ai_right, int ai_papersize);
    /// Columns that take so many digits and nothing else.
    static bool of_fphm_setmask(rt::store &adw_win, const std::vector<std::pair<QString, int>> &columns);

    // --- Spreadsheets, in ftcommon/spreadsheet. Both ask for the file, tell how it went and offer to show it.
    /// Title, conditions (see `pack_conditions`), headings and the shown columns of all rows; true when it was saved.
    static bool of_saveto_excel(const rt::store &dw_win, const QString &as_title, const QString &as_param);
    /// The same without conditions, each cell as the list shows it.
    static bool of_saveas_excel(const rt::store &dw_win, const QString &as_title);

    // --- Whole files. A relative name stands under the installation directory; `ab_tip` tells the operator of a failure.
    static bool of_readtxtfile(const QString &as_filename, QString &as_data, bool ab_tip); ///< without its line ends
    static bool of_readblobfile(const QString &as_filename, QString &as_data, bool ab_tip);
    static bool of_readblobfile(const QString &as_filename, QByteArray &ablb_data, bool ab_tip);
    static bool of_writetxtfile(const QString &as_filename, const QString &as_data, bool ab_tip);
    static bool of_writeblobfile(const QString &as_filename, const QByteArray &ablb_data, bool ab_tip);

    /// The place where every operation reports its outcome. The suite keeps no log of them.
    static void of_write_log(const QString & /*as_yhid*/, const QString & /*as_yhlx*/, const QString & /*as_fplx*/,
                             const QString & /*as_czlx*/, const QString & /*as_czym*/, const QString & /*as_czjg*/)
    {
    }
    /// In ftcommon/invoice: sets what was sent to the disk against what it gave back, column by column, in a file under report/.
    static void of_write_report(const QString &as_fplx, const QString &as_skpbh, const QDate &as_date, const QString &as_fpdm,
                                const QString &as_fphm, const QString &as_front, const QString &as_after);
};
