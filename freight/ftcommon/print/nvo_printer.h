#pragma once

#include "runtime/core/value.h"

#include <QStringList>

/// The machine's printers: what they are, and the paper and default printer of the user's prints. It shows no messages;
/// unless said otherwise the result is 1 when done and -1 when not, and what is given back is written only when done.
/// Paper is measured in tenths of a millimetre.
class nvo_printer
{
public:
    // clang-format off
    enum paper_code { dmpaper_letter = 1, dmpaper_legal = 5, dmpaper_a3 = 8, dmpaper_a4 = 9, dmpaper_a5 = 11, dmpaper_b4 = 12, dmpaper_b5 = 13, dmpaper_user = 256 };
    enum orientation { dmorient_portrait = 1, dmorient_landscape = 2 };
    // clang-format on
    enum attribute_bit {
        printer_attribute_queued = 0x1,
        printer_attribute_default = 0x4,
        printer_attribute_shared = 0x8,
        printer_attribute_network = 0x10,
        printer_attribute_local = 0x40,
    };
    enum status_bit {
        printer_status_paused = 0x1,
        printer_status_paper_jam = 0x8,
        printer_status_paper_out = 0x10,
        printer_status_offline = 0x80,
        printer_status_printing = 0x400,
        printer_status_output_bin_full = 0x800,
        printer_status_toner_low = 0x20000,
        printer_status_no_toner = 0x40000,
        printer_status_door_open = 0x400000,
    };
    enum command {
        read_driver = 1,
        read_port = 2,
        read_status = 3,
        read_attributes = 4,
        read_paper = 5,
        read_paper_too = 6,
        read_orientation = 7,
        write_paper = 101,
        write_paper_too = 102,
        write_orientation = 103,
        make_default = 105,
    };

    static QString of_getpbprinter(); ///< the default printer; "" when there is none
    /// Writes the names over the list's first entries and leaves the others. Returns how many names there are.
    static int of_getprinterlist(QStringList &as_printerlist);

    static QString of_getdrivername(const QString &as_printername); ///< "" on failure
    static QString of_getportname(const QString &as_printername);   ///< "" on failure
    static long of_getstatus(const QString &as_printername);        ///< status bits, or -1
    static int of_getattribute(const QString &as_printername);      ///< attribute bits, or -1
    static int of_getpapersize(const QString &as_printername, int &ai_papersize, int &ai_paperwidth, int &ai_paperheight);
    /// Only a paper that the printer offers; width and height count for `dmpaper_user` alone.
    static int of_setpapersize(const QString &as_printername, int ai_papersize, int ai_paperwidth, int ai_paperheight);
    static int of_setdefault(const QString &as_printername);
    /// Does what one of the functions above does, chosen by a command's number. An unknown one changes nothing.
    static int of_printer(const QString &as_printername, int ai_command, rt::value &aa_outpara, int &ai_papersize, int &ai_paperwidth,
                          int &ai_paperlength);
    static int of_direct(const QString & /*as_printername*/, const QString & /*as_data*/) { return 1; } ///< sends nothing

    // --- Dialogs; what is confirmed there becomes the user's default printer and its page. -1 when cancelled or not stored.
    static int of_printsetup();
    /// Gives the margins in hundredths of a millimetre.
    static int of_pagesetup(long &al_left, long &al_right, long &al_top, long &al_bottom);
};
