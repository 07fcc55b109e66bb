/*
 * Puts a masked field on screen and keeps the control's own text equal to what that field shows.
 * Text set by code goes through text_changed to show_text, which trims it to the mask, and the
 * result is written back with keep_text. Typing and the arrows instead arrive through the
 * textEdited signal, whose handler keeps the text and may move the focus on. The field holds the
 * mask, the step and the range; the control's methods reach it by casting widget(), so it has to
 * exist before they run.
 */
#include "runtime/controls/controls.h"

#include "runtime/controls/line_field_p.h"
#include "runtime/controls/widgets_p.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"

#include <QToolButton>

#include <algorithm>

namespace rt {

namespace {

mask_kind kind_of(const QString &pattern)
{
    // A 'y' decides between the two: "yyyy-mm" counts as a date, "hh:mm" as a time.
    if (is_moment_mask(pattern)) return pattern.contains('y') ? mask_kind::date : mask_kind::time;
    return is_digit_mask(pattern) ? mask_kind::digits : mask_kind::number;
}

} // namespace

/// The field with its mask and, at its right end, the arrows that step.
class mask_field : public line_field
{
public:
    using line_field::line_field;

    mask_kind kind = mask_kind::digits;
    QString pattern;
    int step = 0;
    QString lowest, highest;
    bool auto_skip = false;

    // The rules come before show_text, which asks the validator; the text already shown is thereby
    // fitted to the new mask.
    void set_mask(mask_kind new_kind, const QString &new_pattern)
    {
        kind = new_kind;
        pattern = new_pattern;
        set_rules({.mask = pattern});
        show_text(text());
    }

    /// As the mask shows it; what does not fit is left out.
    void show_text(const QString &given)
    {
        QString shown = given;
        if (kind == mask_kind::date && is_date(given)) shown = format(value(to_date(given)), pattern);
        // Characters go from the end until the validator stops answering Invalid. Intermediate is
        // good enough, so an incomplete date stays. The loop relies on an empty text not being
        // Invalid, since chop cannot shorten it further.
        int cursor = int(shown.size());
        while (validator()->validate(shown, cursor) == QValidator::Invalid) shown.chop(1);
        // Equal length means that the old caret and mark positions still exist in the new text.
        if (hasFocus() && shown.size() == text().size())
            replace_in_place(shown);
        else
            setText(shown);
    }

    bool is_full() const { return checker().is_full(text()); }

    // Repeated calls add no second pair. The click handler reads step when it runs, so a later
    // set_spin takes effect on arrows already there.
    void show_arrows()
    {
        if (arrows_[0]) return;
        for (const int direction : {1, -1}) {
            auto *arrow = new QToolButton(this);
            arrow->setArrowType(direction > 0 ? Qt::UpArrow : Qt::DownArrow);
            arrow->setFocusPolicy(Qt::NoFocus);
            arrow->setCursor(Qt::ArrowCursor);
            arrow->setAutoRepeat(true);
            connect(arrow, &QToolButton::clicked, this, [this, direction] {
                setFocus(Qt::OtherFocusReason);
                step_by(direction * step);
            });
            // Up is index 0, down is index 1; resizeEvent relies on this order.
            arrows_[direction < 0] = arrow;
        }
        // Widens the right margin so that text does not run beneath the arrows.
        setTextMargins(line_margins + QMargins(0, 0, arrow_width, 0));
    }

protected:
    /// In a date it chooses the part that the arrows step.
    bool first_click_marks() const override { return !is_moment_mask(pattern); }

    void resizeEvent(QResizeEvent *event) override
    {
        line_field::resizeEvent(event);
        if (!arrows_[0]) return;
        // A height of 23 gives two halves of 10: up starts at 1, down at 12, and the odd pixel
        // stays between them.
        const int half = (height() - 2) / 2;
        arrows_[0]->setGeometry(width() - arrow_width - 1, 1, arrow_width, half);
        arrows_[1]->setGeometry(width() - arrow_width - 1, height() - 1 - half, arrow_width, half);
    }

private:
    /// A running clock must not take caret and mark from one who is about to type.
    void replace_in_place(const QString &shown)
    {
        const int cursor = cursorPosition(), marked = selectionLength();
        // The anchor is the end of the mark opposite the caret. With 2 to 5 marked and the caret
        // at 2, the anchor is 5 and the length -3, which puts the caret back on the left.
        const int anchor = cursor == selectionStart() ? cursor + marked : cursor - marked;
        setText(shown);
        setSelection(anchor, cursor - anchor);
    }

    void step_by(int by)
    {
        // Read before show_text, because setText may move the cursor and with it the chosen part.
        const int cursor = cursorPosition();
        const QString stepped = kind == mask_kind::date ? stepped_date(by)
                              : kind == mask_kind::time ? stepped_time(by)
                                                        : stepped_number(by);
        show_text(stepped);
        if (is_moment_mask(pattern))
            mark_part_at(cursor);
        else
            selectAll();
        // setText does not emit textEdited, so without this the control would not learn of the
        // step.
        emit textEdited(text());
    }

    // Positions in the text are taken to match those in the pattern, each letter forming one run.
    // In "yyyy-mm-dd" a cursor at 6 finds 'm' and marks two characters from 5; the cursor then
    // rests at 7, which again finds 'm', so repeated clicks step the same part.
    void mark_part_at(int cursor)
    {
        setCursorPosition(cursor);
        const QChar letter = letter_at_cursor();
        setSelection(int(pattern.indexOf(letter)), int(pattern.count(letter)));
    }

    /// The part that the cursor stands in.
    QChar letter_at_cursor() const
    {
        // At least one character is taken, so a cursor at 0 still finds the first letter. The
        // pattern must begin with a letter, or the search could come back with nothing to
        // dereference.
        const QString letters = pattern.left(std::max(1, cursorPosition()));
        return *std::find_if(letters.rbegin(), letters.rend(), [](QChar one) { return one.unicode() < 128 && one.isLetter(); });
    }

    QString stepped_date(int by) const
    {
        const bool no_day = !pattern.contains('d');
        // A mask without days yields "2024-05", which becomes a whole date by adding "-01"; the
        // ends of the range are read the same way.
        const auto read = [&](const QString &text) { return to_date(no_day && !text.isEmpty() ? text + "-01" : text); };
        QDate day = read(text()).value_or(today());
        const QChar letter = letter_at_cursor();
        // addMonths stays within the target month: January 31 plus one month is the last day of
        // February.
        day = letter == 'y' ? day.addYears(by) : letter == 'm' ? day.addMonths(by) : day.addDays(by);
        day = std::max(day, read(lowest).value_or(day));
        // The default end keeps the year at four digits.
        day = std::min(day, read(highest).value_or(QDate(9999, 12, 31)));
        return format(value(day), pattern);
    }

    // addSecs wraps at midnight, so 23:30:00 plus an hour is 00:30:00. An unreadable text counts
    // as midnight; today only supplies the date that the value needs.
    QString stepped_time(int by) const
    {
        const QChar letter = letter_at_cursor();
        const int seconds = by * (letter == 'h' ? 3600 : letter == 'm' ? 60 : 1);
        return format(value(date_time(today(), to_time(text()).value_or(QTime(0, 0)).addSecs(seconds))), pattern);
    }

    QString stepped_number(int by) const
    {
        qint64 number = to_integer(text()) + by;
        if (!lowest.isEmpty()) number = std::max(number, to_integer(lowest));
        if (!highest.isEmpty()) number = std::min(number, to_integer(highest));
        // Results below zero become 0: 3 stepped by -5 shows 0.
        QString stepped = QString::number(std::max<qint64>(number, 0));
        int cursor = 0;
        if (validator()->validate(stepped, cursor) == QValidator::Invalid) stepped.fill('9'); // as many as fit will be shown
        return stepped;
    }

    static constexpr int arrow_width = 16;
    QToolButton *arrows_[2] {};
};

edit_mask::edit_mask(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : edit(where, own_name, at, text, with)
{
    auto *field = new mask_field(where->host_widget());
    field->setFrame(with.border != border::none);
    field->setTextMargins(line_margins);
    field->set_mask(field->kind, {});
    QObject::connect(field, &QLineEdit::textEdited, field, [this, field](const QString &typed) {
        // Compared before keep_text, while text() still gives the previous text. Deleting or
        // overwriting at equal length therefore does not skip to the next control.
        const bool grew = typed.size() > this->text().size();
        keep_text(typed);
        if (grew && field->auto_skip && field->is_full()) host_window().focus_next();
    });
    adopt(field, with);
}

void edit_mask::text_changed()
{
    auto *field = static_cast<mask_field *>(widget());
    field->show_text(text());
    // Takes back what the mask left of the text, so that text() agrees with the screen.
    keep_text(field->text());
}

void edit_mask::take_flags(const look &with)
{
    set_display_only(with.display_only);
    static_cast<mask_field *>(widget())->auto_skip = with.auto_skip;
    if (!with.mask.isEmpty()) set_mask(kind_of(with.mask), with.mask);
    // This also empties both ends of the range, as they default to "".
    if (with.spin) set_spin(1);
}

void edit_mask::set_mask(mask_kind kind, const QString &pattern)
{
    auto *field = static_cast<mask_field *>(widget());
    field->set_mask(kind, pattern);
    keep_text(field->text());
}

// Each call replaces both ends; leaving them out lifts the limits.
void edit_mask::set_spin(int step, const QString &lowest, const QString &highest)
{
    auto *field = static_cast<mask_field *>(widget());
    field->step = step;
    field->lowest = lowest;
    field->highest = highest;
    field->show_arrows();
}

void edit_mask::select_text() { static_cast<mask_field *>(widget())->selectAll(); }

void edit_mask::set_display_only(bool on) { static_cast<mask_field *>(widget())->setReadOnly(on); }

} // namespace rt
