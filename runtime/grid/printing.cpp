#include "runtime/grid/printing.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/core/files.h"
#include "runtime/grid/layout_painter_p.h"
#include "runtime/grid/spooler_p.h"
#include "runtime/windows/control.h"
#include "runtime/windows/toolkit_p.h"

#include <QDir>
#include <QFile>
#include <QPageSetupDialog>
#include <QPainter>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <QRegularExpression>
#include <QWidget>

#include <cmath>
#include <optional>

namespace rt {

namespace {

constexpr int custom_paper = 256;
constexpr double millimetres_per_inch = 25.4;
const QString folder_printer = "PRINT_TO";

/// What the operator chose in the dialogs.
QString chosen_printer;
std::optional<page_setting> chosen_page;

page_setting folder_page {.paper = 9, .width_mm = 210, .height_mm = 297};

const QString orientation_option = "orientation-requested", portrait = "3", landscape = "4";

QString print_folder() { return qEnvironmentVariable("PRINT_TO"); }

/// "发票.pdf", "发票-2.pdf" …
QString next_file(const QString &job_name)
{
    QString base = job_name.isEmpty() ? "打印" : job_name;
    for (QChar &one : base)
        if (QString("/\\:").contains(one)) one = '_';
    const QDir folder(print_folder());
    folder.mkpath(".");
    QString name = base + ".pdf";
    for (int number = 2; folder.exists(name); ++number) name = QString("%1-%2.pdf").arg(base).arg(number);
    return folder.filePath(name);
}

QPageSize page_size(const page_setting &page)
{
    if (page.paper == custom_paper && page.width_mm > 0 && page.height_mm > 0)
        return QPageSize(QSizeF(page.width_mm, page.height_mm), QPageSize::Millimeter, {}, QPageSize::ExactMatch);
    const QPageSize::PageSizeId id = QPageSize::id(page.paper);
    return QPageSize(id == QPageSize::Custom ? QPageSize::A4 : id);
}

page_setting page_of(const QPageLayout &chosen)
{
    const QSizeF size = chosen.pageSize().size(QPageSize::Millimeter);
    const QMarginsF margins = chosen.margins(QPageLayout::Millimeter) * 10;
    const int code = chosen.pageSize().windowsId();
    return {.paper = code > 0 ? code : custom_paper,
            .width_mm = size.width(),
            .height_mm = size.height(),
            .landscape = chosen.orientation() == QPageLayout::Landscape,
            .left = qRound(margins.left()),
            .top = qRound(margins.top()),
            .right = qRound(margins.right()),
            .bottom = qRound(margins.bottom())};
}

QList<QPageSize> page_sizes(const QString &printer)
{
    if (printer != folder_printer) return QPrinterInfo::printerInfo(printer).supportedPageSizes();
    return {QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::B4, QPageSize::B5, QPageSize::Letter};
}

/// The page's paper as the printer knows it; invalid when it takes no such paper.
QPageSize offered_size(const QString &printer, const page_setting &page)
{
    if (page.paper == custom_paper) {
        const bool takes_any = printer == folder_printer || QPrinterInfo::printerInfo(printer).supportsCustomPageSizes();
        return takes_any && page.width_mm > 0 && page.height_mm > 0 ? page_size(page) : QPageSize();
    }
    for (const QPageSize &one : page_sizes(printer))
        if (one.windowsId() == page.paper && page.paper > 0) return one;
    return {};
}

page_setting page_of(const QPageSize &size, bool is_landscape)
{
    return page_of(QPageLayout(size, is_landscape ? QPageLayout::Landscape : QPageLayout::Portrait, {}));
}

/// The toolkit follows the user's choice among a queue's papers, but not that of a size of his own.
page_setting page_of_queue(const QPrinterInfo &queue, const spooler::options &options)
{
    static const QRegularExpression own_size(R"(^Custom\.([\d.]+)x([\d.]+)mm$)");
    const QRegularExpressionMatch own = own_size.match(options["PageSize"]);
    const bool is_landscape = options[orientation_option] == landscape;
    if (!own.hasMatch()) return page_of(queue.defaultPageSize(), is_landscape);
    return {custom_paper, own.captured(1).toDouble(), own.captured(2).toDouble(), is_landscape};
}

std::optional<printer_description> describe_queue(const QString &name)
{
    static const QRegularExpression severity("-(report|warning|error)$");
    const QPrinterInfo queue = QPrinterInfo::printerInfo(name);
    if (queue.isNull()) return {};
    const spooler::options options = spooler::options_of(name);
    QStringList conditions = options["printer-state-reasons"].split(',').replaceInStrings(severity, "");
    if (queue.state() == QPrinter::Active) conditions << "processing";
    return printer_description {.driver = queue.makeAndModel(),
                                .port = options["device-uri"],
                                .conditions = conditions,
                                .is_shared = options["printer-is-shared"] == "true",
                                .is_remote = queue.isRemote(),
                                .page = page_of_queue(queue, options)};
}

QString custom_size_key(const page_setting &page) { return QString("Custom.%1x%2mm").arg(page.width_mm).arg(page.height_mm); }

/// Where that size is the queue's default, the toolkit tells the spooler "Custom" without the measures.
void name_custom_size(QPrinter &printer, const page_setting &page)
{
    constexpr auto spooler_options = QPrintEngine::PrintEnginePropertyKey(0xfe00);
    printer.printEngine()->setProperty(spooler_options, QStringList {"PageSize", custom_size_key(page)});
}

/// None when there is no printer. The paper's upper left corner is the painter's origin.
std::unique_ptr<QPrinter> open_printer(const page_setting &page, const QString &job_name)
{
    const QString name = default_printer();
    if (name.isEmpty()) return nullptr;
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    if (name == folder_printer) {
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setOutputFileName(next_file(job_name));
    } else {
        printer->setPrinterName(name);
    }
    printer->setDocName(job_name);
    printer->setFullPage(true);
    if (page.paper != 0 || name == folder_printer) printer->setPageSize(page_size(page));
    printer->setPageOrientation(page.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer->setPageMargins({});
    if (page.paper == custom_paper && name != folder_printer) name_custom_size(*printer, page);
    return printer;
}

/// Whether all was printed. The toolkit does not tell when a disk was too full for the file.
bool finish(QPainter &painter, const QPrinter &printer)
{
    if (!painter.end()) return false;
    QFile file(printer.outputFileName());
    if (file.fileName().isEmpty() || (file.open(QIODevice::ReadOnly) && file.readAll().trimmed().endsWith("%%EOF"))) return true;
    file.remove();
    return false;
}

/// Sets a store's rows on pages: header, foreground and footer on each, the summary behind the last row.
class page_maker
{
public:
    page_maker(const store &rows, const page_setting &page, QPrinter &printer)
        : rows_(rows), printer_(printer), pixel_(printer.resolution() / 96.0), layout_(rows, pixel_)
    {
        const double dots = printer.resolution() / millimetres_per_inch / 10;
        const QRectF paper = printer.pageLayout().fullRectPixels(printer.resolution());
        inside_ = paper.adjusted(page.left * dots, page.top * dots, -page.right * dots, -page.bottom * dots);
    }

    bool print()
    {
        const std::vector<long> first_rows = break_pages();
        QPainter painter;
        if (!painter.begin(&printer_)) return false;
        const int pages = int(first_rows.size()) - 1;
        for (int page = 1; page <= pages; ++page) {
            if (page > 1 && !printer_.newPage()) return false;
            draw_page(painter, first_rows[page - 1], first_rows[page], page, pages);
        }
        return finish(painter, printer_);
    }

private:
    /// The first row of each page, and what would be the next page's.
    std::vector<long> break_pages() const
    {
        const double room = inside_.height() - layout_.height(section::header) - layout_.height(section::footer);
        const long count = rows_.row_count();
        std::vector<long> first_rows {1};
        double used = 0;
        for (long row = 1; row <= count; ++row) {
            const double needed = layout_.row_height(row) + (row == count ? layout_.height(section::summary) : 0);
            if (used + needed > room + pixel_ && row > first_rows.back()) {
                first_rows.push_back(row);
                used = 0;
            }
            used += needed;
        }
        first_rows.push_back(count + 1);
        return first_rows;
    }

    void draw_page(QPainter &painter, long first, long behind_last, int page, int pages) const
    {
        const auto where = [&](long row) { return cell_context {rows_, row, page, pages}; };
        QPointF at = inside_.topLeft();
        layout_.draw(painter, section::header, at, where(first));
        at.ry() += layout_.height(section::header);
        for (long row = first; row < behind_last; ++row) {
            layout_.draw(painter, section::detail, at, where(row));
            at.ry() += layout_.row_height(row);
        }
        if (page == pages) layout_.draw(painter, section::summary, at, where(rows_.row_count()));
        layout_.draw(painter, section::footer, {at.x(), inside_.bottom() - layout_.height(section::footer)}, where(behind_last - 1));
        layout_.draw(painter, section::foreground, inside_.topLeft(), where(first));
    }

    const store &rows_;
    QPrinter &printer_;
    const double pixel_;
    const layout_painter layout_;
    QRectF inside_;
};

} // namespace

// --- Printers

QStringList printer_names()
{
    QStringList names = QPrinterInfo::availablePrinterNames();
    if (!print_folder().isEmpty()) names.prepend(folder_printer);
    return names;
}

QString default_printer()
{
    const QStringList names = printer_names();
    if (names.contains(chosen_printer)) return chosen_printer;
    if (names.contains(folder_printer)) return folder_printer;
    const QString systems_own = QPrinterInfo::defaultPrinterName();
    return names.contains(systems_own) ? systems_own : names.value(0);
}

bool set_default_printer(const QString &name)
{
    if (!printer_names().contains(name) || (name != folder_printer && !spooler::make_default(name))) return false;
    chosen_printer = name;
    return true;
}

std::vector<paper> printer_papers(const QString &printer)
{
    std::vector<paper> papers;
    for (const QPageSize &one : page_sizes(printer))
        if (one.windowsId() > 0) papers.push_back({one.windowsId(), one.name()});
    return papers;
}

std::optional<printer_description> describe_printer(const QString &name)
{
    if (!printer_names().contains(name)) return {};
    auto printer =
        name == folder_printer ? printer_description {.driver = "PDF", .port = print_folder(), .page = folder_page} : describe_queue(name);
    if (printer && chosen_page && name == default_printer()) printer->page = *chosen_page;
    return printer;
}

bool set_printer_page(const QString &name, const page_setting &page)
{
    const QPageSize size = offered_size(name, page);
    if (!size.isValid()) return false;
    const QString key = page.paper == custom_paper ? custom_size_key(page) : size.key();
    if (name == folder_printer)
        folder_page = page_of(size, page.landscape);
    else if (!spooler::set_options(name, {{"PageSize", key}, {"media", key}, {orientation_option, page.landscape ? landscape : portrait}}))
        return false;
    if (name == default_printer()) chosen_page.reset();
    return true;
}

bool printer_setup()
{
    QPrinter printer;
    printer.setPrinterName(default_printer());
    QPrintDialog dialog(&printer);
    if (run_dialog(dialog) != QDialog::Accepted) return false;
    chosen_printer = printer.printerName();
    chosen_page = page_of(printer.pageLayout());
    return true;
}

bool page_setup(page_setting &page)
{
    QPrinter printer;
    printer.setPrinterName(default_printer());
    if (printer.outputFormat() != QPrinter::NativeFormat) return false; // it has no page dialog
    printer.setPageSize(page_size(page));
    printer.setPageOrientation(page.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer.setPageMargins(QMarginsF(page.left, page.top, page.right, page.bottom) / 10, QPageLayout::Millimeter);
    QPageSetupDialog dialog(&printer);
    if (run_dialog(dialog) != QDialog::Accepted) return false;

    chosen_page = page = page_of(printer.pageLayout());
    return true;
}

// --- Printing

int print(const store &rows, const QString &job_name)
{
    page_setting page = rows.layout().page;
    if (const auto printer = page.paper == 0 ? describe_printer(default_printer()) : std::nullopt) {
        page.paper = printer->page.paper;
        page.width_mm = printer->page.width_mm;
        page.height_mm = printer->page.height_mm;
        page.landscape = printer->page.landscape || (page.landscape && !chosen_page);
    }
    return print(rows, page, job_name);
}

int print(const store &rows, const page_setting &page, const QString &job_name)
{
    const std::unique_ptr<QPrinter> printer = open_printer(page, job_name);
    return printer && page_maker(rows, page, *printer).print() ? 1 : -1;
}

int print(control &what, int left, int top, const QString &job_name)
{
    const std::unique_ptr<QPrinter> printer = open_printer(chosen_page.value_or(page_setting()), job_name);
    QPainter painter;
    if (!printer || !what.widget() || !painter.begin(printer.get())) return -1;
    const QRectF room = printer->pageRect(QPrinter::DevicePixel);
    const QPointF corner = QPointF(left, top) * printer->resolution() / 1000 - room.topLeft();
    const QSizeF size = what.widget()->size();
    const double pixel =
        std::min({printer->resolution() / 96.0, (room.width() - corner.x()) / size.width(), (room.height() - corner.y()) / size.height()});
    painter.translate(corner);
    painter.scale(pixel, pixel);
    if (const auto *drawn = dynamic_cast<plain_widget *>(what.widget()))
        drawn->paint(painter); // as lines and letters; `render` makes pixels of them
    else
        what.widget()->render(&painter, {}, {}, QWidget::DrawChildren);
    return finish(painter, *printer) ? 1 : -1;
}

} // namespace rt
