/*
 * Asks for a printer, its paper, orientation and driver options, and for margins if
 * `ask_for_margins` was called. All that can be chosen comes from one function, which is called
 * again for each printer shown; its answer stays in `offer_`. Paper list and option fields keep
 * the order of that answer, so an index in them is an index in the offer. Another printer refills
 * papers and options, another paper sets the measures, and the results are read back from the
 * fields.
 */
#include "runtime/grid/printer_dialog_p.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QScrollArea>
#include <QVBoxLayout>

#include <cmath>

namespace rt {

namespace {

const std::pair<const char *, int page_setting::*> sides[] {{"左边界：", &page_setting::left},
                                                            {"右边界：", &page_setting::right},
                                                            {"上边界：", &page_setting::top},
                                                            {"下边界：", &page_setting::bottom}};

/// Drivers name these in English.
QString name_of(const spooler::driver_option &option)
{
    static const QHash<QString, QString> names {
        {"InputSlot", "纸盒"}, {"Resolution", "分辨率"}, {"Duplex", "双面打印"}, {"MediaType", "纸张种类"}, {"ColorModel", "颜色"}};
    // A key that is not in the table keeps the driver's own name.
    return names.value(option.key, option.name);
}

QDoubleSpinBox *millimetres(double most)
{
    auto *field = new QDoubleSpinBox;
    field->setDecimals(1);
    field->setMaximum(most);
    field->setSuffix(" 毫米");
    return field;
}

bool is_same_paper(const page_setting &one, const page_setting &other)
{
    // Custom papers have the same code and differ only in their measures: 210.0 and 210.4 mm count
    // as one, 210.0 and 210.5 do not.
    const auto near = [](double a, double b) { return std::abs(a - b) < 0.5; };
    return one.paper == other.paper
        && (one.paper != custom_paper || (near(one.width_mm, other.width_mm) && near(one.height_mm, other.height_mm)));
}

} // namespace

printer_dialog::printer_dialog(const QStringList &printers, const QString &in_use, offers offer_of)
    : offer_of_(std::move(offer_of)), fields_(new QFormLayout), printers_(new QComboBox), papers_(new QComboBox),
      orientations_(new QComboBox), width_(millimetres(2000)), height_(millimetres(2000)), options_area_(new QScrollArea)
{
    setWindowTitle("打印机设置");
    printers_->addItems(printers);
    printers_->setCurrentText(in_use);
    papers_->setMinimumContentsLength(28); // another printer may name its papers at greater length
    orientations_->addItems({"纵向", "横向"});
    options_area_->setWidgetResizable(true);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);

    fields_->addRow("打印机：", printers_);
    fields_->addRow("纸张：", papers_);
    fields_->addRow("宽度：", width_);
    fields_->addRow("高度：", height_);
    fields_->addRow("方向：", orientations_);
    auto *all = new QVBoxLayout(this);
    all->addLayout(fields_);
    all->addWidget(options_area_);
    all->addWidget(buttons);

    // Connected only now, so that filling the fields above does not ask for offers; the call at
    // the end shows the first printer.
    connect(printers_, &QComboBox::currentIndexChanged, this, [this] { show_printer(); });
    connect(papers_, &QComboBox::currentIndexChanged, this, [this] { show_paper(); });
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    show_printer();
}

void printer_dialog::ask_for_margins(const page_setting &shown)
{
    setWindowTitle("页面设置");
    for (const auto &[caption, margin] : sides) {
        margins_.push_back(millimetres(500));
        // Settings count in tenths of a millimetre: 127 shows as 12.7.
        margins_.back()->setValue(shown.*margin / 10.0);
        fields_->addRow(caption, margins_.back());
    }
}

void printer_dialog::show_printer()
{
    offer_ = offer_of_(printer());
    papers_->clear();
    for (const printer_offer::paper &one : offer_.papers) papers_->addItem(one.name);
    if (offer_.takes_any_size) papers_->addItem("自定义");

    // Set after the list is filled, since clearing it and adding the first paper run `show_paper`,
    // which puts other measures here.
    width_->setValue(offer_.page.width_mm);
    height_->setValue(offer_.page.height_mm);
    const auto known = std::ranges::find_if(offer_.papers, [this](const auto &one) { return is_same_paper(one.page, offer_.page); });
    // No match gives the index behind the papers. With six papers that is 6, the custom entry
    // where there is one; otherwise the last paper, 5, is taken.
    papers_->setCurrentIndex(std::min(int(known - offer_.papers.begin()), papers_->count() - 1));
    orientations_->setCurrentIndex(offer_.page.landscape);
    show_options();
}

void printer_dialog::show_paper()
{
    // The index -1 of an empty list turns into a huge number and so counts as unknown, like the
    // custom entry. That entry keeps the measures last shown and opens them to typing.
    const std::size_t number = std::size_t(papers_->currentIndex());
    const bool is_known = number < offer_.papers.size();
    if (is_known) {
        width_->setValue(offer_.papers[number].page.width_mm);
        height_->setValue(offer_.papers[number].page.height_mm);
    }
    for (QDoubleSpinBox *side : {width_, height_}) side->setEnabled(!is_known);
}

void printer_dialog::show_options()
{
    auto *inside = new QWidget;
    auto *fields = new QFormLayout(inside);
    options_.clear();
    for (const spooler::driver_option &option : offer_.options) {
        auto *field = options_.emplace_back(new QComboBox);
        for (const auto &[key, name] : option.choices) field->addItem(name, key);
        // A setting that is not among the choices is found at -1; the first choice is shown
        // instead.
        field->setCurrentIndex(std::max(field->findData(option.set), 0));
        fields->addRow(name_of(option) + "：", field);
    }
    // The area deletes its former content with the old fields, which is why `options_` was emptied
    // first.
    options_area_->setWidget(inside);
    options_area_->setVisible(!options_.empty());
    adjustSize();
}

QString printer_dialog::printer() const { return printers_->currentText(); }

page_setting printer_dialog::page() const
{
    const std::size_t number = std::size_t(papers_->currentIndex());
    page_setting page = number < offer_.papers.size() ? offer_.papers[number].page : page_setting {.paper = custom_paper};
    page.width_mm = width_->value();
    page.height_mm = height_->value();
    page.landscape = orientations_->currentIndex() == 1;
    // If margins were not asked for, the list is empty and those of the paper's setting stay.
    // Rounding keeps a product just below 127 from becoming 126.
    for (std::size_t i = 0; i < margins_.size(); ++i) page.*sides[i].second = qRound(margins_[i]->value() * 10);
    return page;
}

spooler::options printer_dialog::driver_options() const
{
    spooler::options chosen;
    // Gives the key kept as the item's data, not the name that the operator reads.
    for (std::size_t i = 0; i < options_.size(); ++i) chosen.insert(offer_.options[i].key, options_[i]->currentData().toString());
    return chosen;
}

} // namespace rt
