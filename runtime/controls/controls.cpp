#include "runtime/controls/controls.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QCheckBox>
#include <QMouseEvent>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>
#include <QStyleOptionButton>
#include <QStylePainter>
#include <QTabBar>
#include <QTabWidget>

#include <algorithm>

namespace rt {

// --- What the controls' sources share

void plain_widget::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (paint) paint(painter);
}

void plain_widget::mousePressEvent(QMouseEvent *event) { pressed_ = event->button() == Qt::LeftButton; }

void plain_widget::mouseReleaseEvent(QMouseEvent *event)
{
    const bool clicked = std::exchange(pressed_, false) && rect().contains(event->pos());
    if (clicked && click) click();
}

void plain_widget::mouseDoubleClickEvent(QMouseEvent *event)
{
    pressed_ = event->button() == Qt::LeftButton;
    if (pressed_ && doubleclick) doubleclick();
}

QString plain_caption(const QString &text)
{
    QString plain;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == '&' && ++i == text.size()) break;
        plain += text[i];
    }
    return plain;
}

void draw_caption(QPainter &painter, const QRectF &box, const QString &text, const QFont &font, alignment align)
{
    const QString shown = plain_caption(text);
    const QFontMetricsF metrics(font);
    const double width = metrics.horizontalAdvance(shown), height = line_height(font);
    QRectF line(box.left(), std::round(box.center().y() - height / 2), width, height);
    if (align == alignment::centre) line.moveLeft(std::round(box.center().x() - width / 2));
    if (align == alignment::right) line.moveRight(box.right());
    draw_text(painter, line.adjusted(0, 0, 1, 0), shown, font, alignment::left);

    const qsizetype mark = text.indexOf('&');
    if (mark < 0 || mark + 1 >= text.size() || text[mark + 1] == '&') return;
    const double from = line.left() + metrics.horizontalAdvance(shown.left(mark));
    painter.fillRect(QRectF(from, line.bottom(), metrics.horizontalAdvance(shown[mark]), 1), painter.pen().color());
}

namespace {

QColor caption_colour(const QWidget &widget, QPalette::ColorRole role = QPalette::WindowText)
{
    return widget.palette().color(widget.isEnabled() ? QPalette::Active : QPalette::Disabled, role);
}

/// A border on the inside of a widget.
void draw_frame(QPainter &painter, const QWidget &widget, border kind)
{
    if (kind != border::none) draw_border(painter, QRectF(widget.rect()).adjusted(1, 1, -1, -1), kind);
}

// --- Buttons

class button_widget : public QPushButton
{
public:
    button_widget(QWidget *parent, const look &with) : QPushButton(parent), file(with.picture), original_size_(with.original_size)
    {
        setAutoDefault(false);
        if (with.hand_pointer) setCursor(Qt::PointingHandCursor);
    }

    QString file;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QStylePainter painter(this);
        QStyleOptionButton option;
        initStyleOption(&option);
        option.text.clear();
        painter.drawControl(QStyle::CE_PushButton, option);
        if (!file.isEmpty()) draw_picture(painter);
        painter.setPen(caption_colour(*this, QPalette::ButtonText));
        draw_caption(painter, rect(), text(), font(), alignment::centre);
    }

private:
    void draw_picture(QPainter &painter) const
    {
        const QRect inside = rect().adjusted(3, 3, -3, -3);
        const QPixmap drawn = original_size_ ? load_picture(file, 0, 0) : load_picture(file, inside.width(), inside.height());
        QRect place({}, drawn.deviceIndependentSize().toSize());
        place.moveCenter(inside.center());
        if (!isEnabled()) painter.setOpacity(0.4);
        painter.drawPixmap(place, drawn);
        painter.setOpacity(1);
    }

    bool original_size_;
};

/// The mark by the style, the caption in the same line as static texts.
template <class Base, QStyle::PrimitiveElement mark, QStyle::SubElement mark_place>
class marked_button : public Base
{
public:
    using Base::Base;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QStylePainter painter(this);
        QStyleOptionButton option;
        this->initStyleOption(&option);
        option.rect = this->style()->subElementRect(mark_place, &option, this);
        painter.drawPrimitive(mark, option);
        const QRect box = this->rect().adjusted(option.rect.right() + 5, 0, 0, 0);
        painter.setPen(caption_colour(*this));
        draw_caption(painter, box, this->text(), this->font(), alignment::left);
        if (!this->hasFocus()) return;
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        focus.rect = box.adjusted(-2, 0, 0, 0);
        painter.drawPrimitive(QStyle::PE_FrameFocusRect, focus);
    }

    bool hitButton(const QPoint &at) const override { return this->rect().contains(at); }
};

using check_widget = marked_button<QCheckBox, QStyle::PE_IndicatorCheckBox, QStyle::SE_CheckBoxIndicator>;

class radio_widget : public marked_button<QRadioButton, QStyle::PE_IndicatorRadioButton, QStyle::SE_RadioButtonIndicator>
{
public:
    using marked_button::marked_button;

protected:
    void nextCheckState() override { setChecked(true); }
};

void connect_clicks(QAbstractButton *button, const event<> &clicked)
{
    QObject::connect(button, &QAbstractButton::clicked, button, [&clicked] { deliver([&clicked] { clicked.raise(); }); });
}

plain_widget *clickable_widget(QWidget *parent, const event<> &clicked, const look &with)
{
    auto *widget = new plain_widget(parent);
    widget->click = [&clicked] { deliver([&clicked] { clicked.raise(); }); };
    if (with.hand_pointer) widget->setCursor(Qt::PointingHandCursor);
    return widget;
}

look without_tip(look with)
{
    if (!with.tooltiptype) with.tooltiptype = 0;
    return with;
}

look like_a_link(look with)
{
    if (!with.tooltiptype) with.tooltiptype = 1;
    if (!with.colour) with.colour = colour::link;
    with.underline = with.hand_pointer = true;
    return with;
}

} // namespace

command_button::command_button(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : clickable(where, own_name, at, text, with)
{
    auto *button = new button_widget(where->host_widget(), with);
    connect_clicks(button, clicked);
    adopt(button, with);
}

void command_button::text_changed() { static_cast<QPushButton *>(widget())->setText(text()); }

picture_button::picture_button(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : clickable(where, own_name, at, text, with)
{
    auto *button = new button_widget(where->host_widget(), with);
    connect_clicks(button, clicked);
    adopt(button, with);
}

void picture_button::text_changed() { static_cast<QPushButton *>(widget())->setText(text()); }

void picture_button::set_picture(const QString &file)
{
    static_cast<button_widget *>(widget())->file = file;
    widget()->update();
}

check_box::check_box(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : clickable(where, own_name, at, text, with)
{
    auto *button = new check_widget(where->host_widget());
    connect_clicks(button, clicked);
    adopt(button, with);
}

void check_box::text_changed() { static_cast<QCheckBox *>(widget())->setText(text()); }

void check_box::take_flags(const look &with) { set_checked(with.checked); }

bool check_box::checked() const { return static_cast<QCheckBox *>(widget())->isChecked(); }

void check_box::set_checked(bool on) { static_cast<QCheckBox *>(widget())->setChecked(on); }

radio_button::radio_button(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : clickable(where, own_name, at, text, with)
{
    auto *button = new radio_widget(where->host_widget());
    button->setAutoExclusive(false);
    QObject::connect(button, &QRadioButton::toggled, button, [this](bool on) {
        if (on) clear_others();
    });
    connect_clicks(button, clicked);
    adopt(button, with);
}

void radio_button::text_changed() { static_cast<QRadioButton *>(widget())->setText(text()); }

void radio_button::take_flags(const look &with)
{
    const QSignalBlocker alone(widget()); // its group box may be yet to come
    set_checked(with.checked);
}

bool radio_button::checked() const { return static_cast<QRadioButton *>(widget())->isChecked(); }

void radio_button::set_checked(bool on) { static_cast<QRadioButton *>(widget())->setChecked(on); }

const group_box *radio_button::box_around() const
{
    for (const control *one : parent().controls())
        if (const auto *box = dynamic_cast<const group_box *>(one);
            box && box->widget()->geometry().contains(widget()->geometry().center()))
            return box;
    return nullptr;
}

void radio_button::clear_others()
{
    for (control *one : parent().controls())
        if (auto *other = dynamic_cast<radio_button *>(one);
            other && other != this && other->widget() && other->box_around() == box_around())
            other->set_checked(false);
}

// --- Texts, pictures, shapes

static_text::static_text(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : clickable(where, own_name, at, text, with)
{
    plain_widget *shown = clickable_widget(where->host_widget(), clicked, with);
    if (!with.border && !with.background) overhang_ = 3;
    shown->paint = [this, align = with.align.value_or(alignment::left), border = with.border.value_or(border::none)](QPainter &painter) {
        const int inset = border == border::none ? 0 : 1;
        painter.setPen(caption_colour(*widget()));
        const QRect box = widget()->rect().adjusted(inset, inset, -inset, -inset - overhang_);
        draw_text(painter, box, this->text(), widget()->font(), align, box.height() + overhang_);
        draw_frame(painter, *widget(), border);
    };
    adopt(shown, without_tip(with));
}

void static_text::set_place(place where)
{
    control::set_place(where);
    widget()->resize(widget()->width(), widget()->height() + overhang_);
}

void static_text::text_changed() { widget()->update(); }

link_text::link_text(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : static_text(where, own_name, at, text, like_a_link(with))
{
}

picture::picture(host *where, const QString &own_name, place at, const QString &file, const look &with)
    : clickable(where, own_name, at, {}, with), file_(file)
{
    plain_widget *shown = clickable_widget(where->host_widget(), clicked, with);
    shown->paint = [this, with, read = QPixmap(), from = QString(), for_size = QSize()](QPainter &painter) mutable {
        const QSize size = with.original_size ? QSize(0, 0) : widget()->size();
        if (from != file_ || for_size != size) read = load_picture(from = file_, size.width(), size.height()), for_size = size;
        painter.drawPixmap(0, 0, read);
        draw_frame(painter, *widget(), with.border.value_or(border::none));
    };
    adopt(shown, with);
}

void picture::set_picture(const QString &file)
{
    file_ = file;
    widget()->update();
}

group_box::group_box(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : control(where, own_name, at, text, with)
{
    auto *frame = new plain_widget(where->host_widget());
    frame->paint = [this](QPainter &painter) {
        const QFont font = widget()->font();
        const int top = int(line_height(font)) / 2, left = 8;
        const QString caption = plain_caption(this->text());
        const double width = caption.isEmpty() ? 0 : QFontMetricsF(font).horizontalAdvance(caption) + 6;
        painter.setPen(QColor("#a7adb7"));
        painter.save();
        painter.setClipRegion(QRegion(widget()->rect()) - QRect(left, 0, int(width), int(line_height(font)) + 1));
        painter.drawRoundedRect(QRectF(widget()->rect()).adjusted(0.5, top + 0.5, -0.5, -0.5), 3, 3);
        painter.restore();
        painter.setPen(caption_colour(*widget()));
        draw_text(painter, QRectF(left + 3, 0, width, line_height(font)), caption, font, alignment::left);
    };
    adopt(frame, with);
}

void group_box::set_place(place where)
{
    control::set_place(where);
    const QRect inside = widget()->rect().adjusted(2, int(line_height(widget()->font())) + 1, -2, -2);
    widget()->setMask(QRegion(widget()->rect()) - inside); // what stands in it can be clicked and seen
}

void group_box::text_changed() { widget()->update(); }

static QLine in_pixels(const place &at)
{
    return {units::x_to_pixels(at.x), units::y_to_pixels(at.y), units::x_to_pixels(at.x + at.width), units::y_to_pixels(at.y + at.height)};
}

line::line(host *where, const QString &own_name, place from_and_extent, const look &with)
    : control(where, own_name, from_and_extent, {}, with), pen_(with.pen)
{
    auto *shown = new plain_widget(where->host_widget());
    shown->setAttribute(Qt::WA_TransparentForMouseEvents);
    shown->paint = [this](QPainter &painter) {
        painter.setRenderHint(QPainter::Antialiasing, this->where().width && this->where().height);
        painter.setPen(QPen(caption_colour(*widget()), pen_, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(in_pixels(this->where()).translated(-widget()->pos()));
    };
    adopt(shown, with);
}

void line::set_place(place from_and_extent)
{
    control::set_place(from_and_extent);
    const QLine ends = in_pixels(from_and_extent);
    widget()->setGeometry(QRect::span(ends.p1(), ends.p2()).adjusted(-pen_, -pen_, pen_, pen_));
    widget()->update();
}

oval::oval(host *where, const QString &own_name, place at, const look &with) : control(where, own_name, at, {}, with)
{
    auto *shown = new plain_widget(where->host_widget());
    shown->setAttribute(Qt::WA_TransparentForMouseEvents);
    shown->paint = [this, filling = with.background.value_or(colour::transparent)](QPainter &painter) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(caption_colour(*widget()));
        if (filling != colour::transparent) painter.setBrush(to_qcolor(filling));
        painter.drawEllipse(QRectF(widget()->rect()).adjusted(0.5, 0.5, -0.5, -0.5));
    };
    look unfilled = with;
    unfilled.background.reset();
    adopt(shown, unfilled);
}

// --- Hosts

panel::panel(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : control(where, own_name, at, text, with)
{
    adopt(new plain_widget(where->host_widget()), with);
    if (auto *tabs = dynamic_cast<tab *>(where)) tabs->add_page(*this);
}

void panel::text_changed()
{
    if (auto *tabs = dynamic_cast<tab *>(&parent())) tabs->set_caption(*this);
}

tab::tab(host *where, const QString &own_name, place at, const look &with) : control(where, own_name, at, {}, with)
{
    auto *pages = new QTabWidget(where->host_widget());
    pages->tabBar()->setFocusPolicy(Qt::StrongFocus);
    pages->tabBar()->setExpanding(false);
    QObject::connect(pages, &QTabWidget::currentChanged, pages, [this](int page) {
        const int old = std::exchange(shown_, page + 1);
        if (old > 0) deliver([&] { selectionchanged.raise(old, shown_); });
    });
    adopt(pages, with);
}

void tab::add_page(panel &page) { static_cast<QTabWidget *>(widget())->addTab(page.widget(), page.text()); }

void tab::set_caption(const panel &page)
{
    auto *pages = static_cast<QTabWidget *>(widget());
    if (const int number = pages->indexOf(page.widget()); number >= 0) pages->setTabText(number, page.text());
}

void tab::select(int page)
{
    if (const quiet_focus quiet; widget()->isAncestorOf(widget()->window()->focusWidget()))
        widget()->setFocus(); // not into the page that comes
    call_toolkit([&] { static_cast<QTabWidget *>(widget())->setCurrentIndex(page - 1); });
}

int tab::selected() const { return shown_; }

service::service(host *where, const QString &own_name) : control(where, own_name, {}, {}, {}) {}

} // namespace rt
