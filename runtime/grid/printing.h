#pragma once

#include "runtime/rows/definition.h"

#include <QStringList>

#include <optional>

namespace rt {

class control;
class store;

/// The environment variable PRINT_TO (a folder) makes a printer of that name that writes PDF files there.
QStringList printer_names();
/// "" when there is none, and while the one that was chosen or used is gone: another one may hold numbered forms.
QString default_printer();
bool set_default_printer(const QString &name); ///< of all programs of this user
/// Paper codes that the printer takes, with their names.
struct paper
{
    int code;
    QString name;
};
std::vector<paper> printer_papers(const QString &printer);

struct printer_description
{
    QString driver {}, port {};
    QStringList conditions {}; ///< in the words of the printing protocol: "processing", "paused", "media-empty"
    bool is_shared = false, is_remote = false;
    page_setting page {}; ///< paper and orientation of a print that names no paper
};
std::optional<printer_description> describe_printer(const QString &name);
/// Paper and orientation, for all programs of this user; false for a paper that the printer does not take.
bool set_printer_page(const QString &name, const page_setting &page);

// --- Dialogs. Printer, paper, orientation, tray ... that are chosen there hold for the program's later prints, until it ends.
// False when cancelled, or without a printer, of which they tell.
inline const QString no_printer = "本机没有安装打印机，请先安装打印机！";
bool printer_setup();
bool page_setup(page_setting &page); ///< asks for margins too, which the caller gets
/// What is chosen for the printer in use holds from now on for all programs of this user; false when it could not be stored.
bool store_printer_choice();

// --- Printing: 1 when the printer, or its queue, has taken it all

/// Prints a store or a grid, hidden ones too. `page` holds over the definition's. Margins count from the paper's edge. Unless
/// the page has a size of its own, for a form, they are no smaller than what the printer leaves blank, and what is wider than
/// the room between them is drawn smaller.
int print(const store &rows, const QString &job_name = {});
int print(const store &rows, const page_setting &page, const QString &job_name = {});
/// One page with one control, so many thousandths of an inch from the paper's corner; smaller where it would not fit.
int print(control &what, int left, int top, const QString &job_name = {});

} // namespace rt
