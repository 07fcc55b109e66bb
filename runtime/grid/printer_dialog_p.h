#pragma once

#include "runtime/grid/spooler_p.h"
#include "runtime/rows/definition.h"

#include <QDialog>

#include <functional>
#include <vector>

class QComboBox;
class QDoubleSpinBox;
class QFormLayout;
class QScrollArea;

namespace rt {

constexpr int custom_paper = 256; ///< its code

/// What a printer can do, and what of it is in force.
struct printer_offer
{
    struct paper
    {
        QString name;
        page_setting page;
    };
    std::vector<paper> papers {};
    bool takes_any_size = false;
    page_setting page {};
    std::vector<spooler::driver_option> options {};
};

/// Asks for the printer, its paper and its driver's options. The toolkit's own dialogs begin anew each time, and offer what
/// belongs to a single job.
class printer_dialog : public QDialog
{
public:
    using offers = std::function<printer_offer(const QString &printer)>;
    printer_dialog(const QStringList &printers, const QString &in_use, offers offer_of);

    void ask_for_margins(const page_setting &shown);

    QString printer() const;
    page_setting page() const; ///< with the margins, where they are asked for
    spooler::options driver_options() const;

private:
    void show_printer();
    void show_paper();
    void show_options();

    const offers offer_of_;
    printer_offer offer_; ///< of the printer that is shown
    QFormLayout *fields_;
    QComboBox *printers_, *papers_, *orientations_;
    QDoubleSpinBox *width_, *height_;
    std::vector<QDoubleSpinBox *> margins_; ///< as the dialog's table of sides
    QScrollArea *options_area_;
    std::vector<QComboBox *> options_; ///< as in the offer
};

} // namespace rt
