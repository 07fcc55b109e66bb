/*
 * Builds the masked field behind edit_mask: validators that reshape the text, a line edit whose
 * arrows step the value, and the control's methods that set both up. Date and time masks are cut
 * into sections for moment_validator; other masks become a regular expression in number_validator.
 * QLineEdit runs the validator on what is typed, while text set by the program passes through
 * show_text, which runs it by hand. Either way edit_mask then takes the result over with
 * keep_text, so that control and field hold the same string.
 */
#include "controls.h"

#include "clock.h"
#include "text.h"
#include "toolkit.h"
#include "window.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QToolButton>
#include <QValidator>

#include <algorithm>
#include <numeric>

namespace rt {

namespace {

/// "yyyy-mm-dd" in parts: how many digits each has, and what stands behind it.
struct section
{
    QChar letter;
    qsizetype digits;
    QString behind;
};

// "yyyy-mm-dd" gives y with 4 digits and "-", m with 2 and "-", d with 2 and nothing. Signs before
// the first letter are dropped.
std::vector<section> sections_of(const QString &pattern)
{
    std::vector<section> found;
    for (const QChar one : pattern) {
        // Only ASCII letters stand for digits. In "yyyy年mm月" the two characters, letters to Qt as
        // well, are separators.
        const bool digit = one.unicode() < 128 && one.isLetter();
        if (!digit && !found.empty())
            found.back().behind += one;
        else if (digit && !found.empty() && found.back().letter == one && found.back().behind.isEmpty())
            ++found.back().digits;
        else if (digit)
            found.push_back({one, 1, {}});
    }
    return found;
}

/// Lets nothing but digits in and puts the separators between them. Typed into a full part, a digit replaces the
/// one behind it.
class moment_validator : public QValidator
{
public:
    moment_validator(QObject *parent, std::vector<section> sections) : QValidator(parent), sections_(std::move(sections)) {}

    // Cuts the input into runs of digits, pushes what is too long for a part into the next one,
    // and writes the text anew with the mask's own separators. As the result always fits, nothing
    // is refused. The cursor is carried along as a part `at` and an `offset` in it.
    State validate(QString &input, int &cursor) const override
    {
        std::vector<QString> parts(1);
        std::size_t at = 0;
        qsizetype offset = 0;
        bool separated = false;
        for (qsizetype i = 0; i < input.size(); ++i) {
            const bool digit = input[i] >= '0' && input[i] <= '9';
            // A new part begins at the first digit after a gap, so several separators in a row
            // count as one and leading ones as none.
            if (digit && std::exchange(separated, false)) parts.emplace_back();
            if (digit) parts.back() += input[i];
            if (!digit) separated = !parts.back().isEmpty();
            // Right behind a separator the cursor belongs to the start of the next part, even if
            // that has no digits yet: "2015-" gives part 1, offset 0.
            if (i + 1 == cursor) at = parts.size() - 1 + separated, offset = separated ? 0 : parts.back().size();
        }
        // Sections without input get an empty part.
        parts.resize(std::max(sections_.size(), at + 1));

        QString carried;
        for (std::size_t i = 0; i < sections_.size(); ++i) {
            const qsizetype most = sections_[i].digits;
            QString &part = parts[i];
            if (at == i) offset += carried.size();
            part.prepend(carried);
            // Overwriting: a 9 typed behind the 2 of "2015" gives "29015" with offset 2, and the
            // digit at 2 is removed, which leaves "2915". With the cursor beyond the part's end
            // the surplus moves on instead.
            if (at == i && part.size() > most && offset <= most) part.remove(offset, part.size() - most);
            carried = part.mid(most);
            part.truncate(most);
            // The cursor follows its digit. "20150" with offset 5 goes on to part 1 with offset 5
            // - (4 + 1) = 0, and the next round adds the carried length again, which makes it 1:
            // "2015-0". In between the offset can be negative.
            if (at == i && offset > most) ++at, offset -= most + carried.size();
            // A part that the cursor has left is complete: "2015-6-" becomes "2015-06". An empty
            // part stays empty.
            if (at > i && most == 2 && part.size() == 1) part.prepend('0');
        }
        lay_out(parts, at, offset, input, cursor);
        return Acceptable;
    }

    // Counts digits alone; "yyyy-mm-dd" is full with 8.
    bool is_full(const QString &text) const
    {
        return std::ranges::count_if(text, [](QChar one) { return one.isDigit(); })
            == std::accumulate(sections_.begin(), sections_.end(), qsizetype(0), [](qsizetype sum, const section &one) { return sum + one.digits; });
    }

private:
    // Separators wait in `between` until a later part has digits, so "2015" does not get a "-"
    // that a backspace could not remove. There must be at least one section, as the last one is
    // read.
    void lay_out(const std::vector<QString> &parts, std::size_t at, qsizetype offset, QString &text, int &cursor) const
    {
        text.clear();
        // Stays -1 when the cursor is past the last section; it then goes to the end of the text.
        qsizetype place = -1;
        QString between;
        for (std::size_t i = 0; i < sections_.size(); ++i) {
            if (!parts[i].isEmpty()) text += std::exchange(between, {});
            if (at == i) place = text.size() + (parts[i].isEmpty() ? 0 : offset);
            text += parts[i];
            between += sections_[i].behind;
        }
        // A sign that closes the mask, as in "dd日", appears once all digits are there.
        if (is_full(text)) text += sections_.back().behind;
        cursor = int(place < 0 ? text.size() : std::min(place, text.size()));
    }

    const std::vector<section> sections_;
};

/// "####" and "###,##0.00": so many digits before and behind the point.
class number_validator : public QValidator
{
public:
    // "###,##0.00" becomes -?[0-9]{0,6}(\.[0-9]{0,2})? and "####" becomes [0-9]{0,4}. All parts
    // may be empty, so a lone "-" passes on the way to a number where a sign is allowed.
    number_validator(QObject *parent, const QString &pattern, bool digits_only) : QValidator(parent)
    {
        const qsizetype point = pattern.indexOf('.');
        const auto places = [](const QString &part) { return part.count('#') + part.count('0'); };
        const QString whole = QString("[0-9]{0,%1}").arg(places(pattern.left(point < 0 ? pattern.size() : point)));
        const QString behind = point < 0 ? QString() : QString("(\\.[0-9]{0,%1})?").arg(places(pattern.mid(point)));
        admitted_.setPattern(QRegularExpression::anchoredPattern((digits_only ? "" : "-?") + whole + behind));
        digits_only_ = digits_only;
    }

    State validate(QString &input, int &cursor) const override
    {
        const auto drops = [this](QChar one) { return digits_only_ ? one < '0' || one > '9' : one == ',' || one == ' '; };
        // Counted before the removal, while the cursor still refers to the old text: at the end of
        // "1,234" it goes from 5 to 4.
        cursor -= int(std::count_if(input.begin(), input.begin() + cursor, drops));
        input.removeIf(drops);
        return admitted_.match(input).hasMatch() ? Acceptable : Invalid;
    }

private:
    QRegularExpression admitted_;
    bool digits_only_;
};

// The order matters: "yyyy-mm-dd hh:mm" has a colon too but is a date.
mask_kind kind_of(const QString &pattern)
{
    if (pattern.contains('y')) return mask_kind::date;
    if (pattern.contains(':')) return mask_kind::time;
    return pattern.contains(QRegularExpression("[^#]")) ? mask_kind::number : mask_kind::digits;
}

} // namespace

/// The field with its mask and, at its right end, the arrows that step.
class mask_field : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;

    mask_kind kind = mask_kind::digits;
    QString pattern;
    int step = 0;
    // Limits for stepping dates and numbers, empty for none. Typed text is not held to them.
    QString lowest, highest;
    bool auto_skip = false;

    void set_mask(mask_kind new_kind, const QString &new_pattern)
    {
        kind = new_kind;
        pattern = new_pattern;
        const QValidator *old = validator();
        if (pattern.isEmpty())
            setValidator(nullptr);
        else if (kind == mask_kind::date || kind == mask_kind::time)
            setValidator(new moment_validator(this, sections_of(pattern)));
        else
            setValidator(new number_validator(this, pattern, kind == mask_kind::digits));
        // The field does not own its validator. The old one may go only after the new one is set,
        // since the field refers to it until then.
        delete old;
        show_text(text());
    }

    /// As the mask shows it; what does not fit is left out.
    void show_text(const QString &given)
    {
        QString shown = given;
        if (kind == mask_kind::date && is_date(given)) shown = format(value(to_date(given)), pattern);
        int cursor = int(shown.size());
        while (validator() && validator()->validate(shown, cursor) == QValidator::Invalid) shown.chop(1);
        // setText does not emit textEdited, so callers have to pass the result on to the control
        // themselves.
        setText(shown);
    }

    // A number mask is never full, so auto_skip does not leave such a field.
    bool is_full() const
    {
        if (const auto *moment = dynamic_cast<const moment_validator *>(validator())) return moment->is_full(text());
        return kind == mask_kind::digits && !pattern.isEmpty() && text().size() == pattern.size();
    }

    void show_arrows()
    {
        // The arrows are made once. They read `step` when clicked, so a later set_spin still takes
        // effect.
        if (arrows_[0]) return;
        for (const int direction : {1, -1}) {
            auto *arrow = new QToolButton(this);
            arrow->setArrowType(direction > 0 ? Qt::UpArrow : Qt::DownArrow);
            arrow->setFocusPolicy(Qt::NoFocus);
            arrow->setCursor(Qt::ArrowCursor);
            arrow->setAutoRepeat(true);
            connect(arrow, &QToolButton::clicked, this, [this, direction] {
                // Focus by tab would select the whole text. This way the cursor stays in its part,
                // which decides what is stepped.
                setFocus(Qt::MouseFocusReason);
                step_by(direction * step);
            });
            arrows_[direction < 0] = arrow;
        }
        setTextMargins(0, 0, arrow_width, 0);
    }

protected:
    void resizeEvent(QResizeEvent *event) override
    {
        QLineEdit::resizeEvent(event);
        if (!arrows_[0]) return;
        // One pixel stays free at the edges. At a height of 23 each arrow gets 10, and the odd
        // pixel lies between them.
        const int half = (height() - 2) / 2;
        arrows_[0]->setGeometry(width() - arrow_width - 1, 1, arrow_width, half);
        arrows_[1]->setGeometry(width() - arrow_width - 1, height() - 1 - half, arrow_width, half);
    }

private:
    // setText moves the cursor to the end, so it is put back for the next click to step the same
    // part. textEdited is emitted by hand because the control listens to it.
    void step_by(int by)
    {
        const int cursor = cursorPosition();
        const QString stepped = kind == mask_kind::date ? stepped_date(by) : kind == mask_kind::time ? stepped_time(by) : stepped_number(by);
        show_text(stepped);
        setCursorPosition(cursor);
        emit textEdited(text());
    }

    /// The part that the cursor stands in.
    QChar letter_at_cursor() const
    {
        // Looks back from the cursor: in "yyyy-mm-dd" position 5 still means the year and 6 the
        // month. The mask must begin with a letter, or the search at the very start finds none to
        // read.
        const QString letters = pattern.left(std::max(1, cursorPosition()));
        return *std::find_if(letters.rbegin(), letters.rend(), [](QChar one) { return one.unicode() < 128 && one.isLetter(); });
    }

    QString stepped_date(int by) const
    {
        const bool no_day = !pattern.contains('d');
        // Under "yyyy-mm" the text "2015-06" is read as "2015-06-01"; the limits are completed in
        // the same way.
        const auto read = [&](const QString &text) { return to_date(no_day && !text.isEmpty() ? text + "-01" : text); };
        QDate day = read(text()).value_or(today());
        const QChar letter = letter_at_cursor();
        // Qt keeps to the month's length: a month after January 31 is the last day of February.
        day = letter == 'y' ? day.addYears(by) : letter == 'm' ? day.addMonths(by) : day.addDays(by);
        // A limit that cannot be read falls back to the day itself and changes nothing. The upper
        // one comes last and wins if the two cross.
        day = std::max(day, read(lowest).value_or(day));
        day = std::min(day, read(highest).value_or(day));
        return format(value(day), pattern);
    }

    QString stepped_time(int by) const
    {
        const QChar letter = letter_at_cursor();
        const int seconds = by * (letter == 'h' ? 3600 : letter == 'm' ? 60 : 1);
        // The time wraps at midnight, 23:30 plus an hour giving 00:30; today's date merely carries
        // it. Unreadable text counts as 00:00.
        return format(value(QDateTime(today(), to_time(text()).value_or(QTime(0, 0)).addSecs(seconds))), pattern);
    }

    QString stepped_number(int by) const
    {
        qint64 number = to_integer(text()) + by;
        if (!lowest.isEmpty()) number = std::max(number, to_integer(lowest));
        if (!highest.isEmpty()) number = std::min(number, to_integer(highest));
        // Zero is the floor, even under a negative `lowest`.
        return QString::number(std::max<qint64>(number, 0));
    }

    static constexpr int arrow_width = 16;
    QToolButton *arrows_[2] {};
};

edit_mask::edit_mask(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : edit(where, own_name, at, text, with)
{
    auto *field = new mask_field(where->host_widget());
    field->setFrame(with.border != border::none);
    QObject::connect(field, &QLineEdit::textEdited, field, [this, field](const QString &typed) {
        // Must come before keep_text, which replaces the old text. Deleting, or a step that keeps
        // the length, thus does not move the focus on.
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
    // The mask may have changed or shortened the text, so the control takes back what the field
    // shows.
    keep_text(field->text());
}

void edit_mask::take_flags(const look &with)
{
    set_display_only(with.display_only);
    static_cast<mask_field *>(widget())->auto_skip = with.auto_skip;
    // A look without a mask leaves the present one in place.
    if (!with.mask.isEmpty()) set_mask(kind_of(with.mask), with.mask);
    if (with.spin) set_spin(1);
}

void edit_mask::set_mask(mask_kind kind, const QString &pattern)
{
    auto *field = static_cast<mask_field *>(widget());
    field->set_mask(kind, pattern);
    keep_text(field->text());
}

void edit_mask::set_spin(int step, const QString &lowest, const QString &highest)
{
    auto *field = static_cast<mask_field *>(widget());
    field->step = step;
    field->lowest = lowest;
    field->highest = highest;
    field->show_arrows();
}

void edit_mask::select_text()
{
    static_cast<mask_field *>(widget())->selectAll();
}

void edit_mask::set_display_only(bool on)
{
    // Read-only rather than disabled: the text can still be focused, marked and copied.
    static_cast<mask_field *>(widget())->setReadOnly(on);
}

} // namespace rt
