/*
 * Builds the one-line and the many-line edit controls on Qt widgets, with helpers that hold input
 * to a character limit. The one-line control keeps its own copy of the text, refreshed at each
 * edit. The many-line one leaves the text in its widget, where long lines are cut into blocks, and
 * a block's user state tells whether its line goes on in the next. Reading and copying join the
 * blocks again, while keys, pastes and composed input pass through keep_marks so that those states
 * stay true.
 */
#include "runtime/controls/controls.h"

#include "runtime/controls/line_field_p.h"
#include "runtime/controls/widgets_p.h"
#include "runtime/core/large_blocks.h"
#include "runtime/windows/toolkit_p.h"

#include <QInputMethodEvent>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTextBlock>

#include <limits>

namespace rt {

Qt::Alignment to_qt(alignment align)
{
    return Qt::AlignVCenter | (align == alignment::centre ? Qt::AlignHCenter : align == alignment::right ? Qt::AlignRight : Qt::AlignLeft);
}

// What is marked will be replaced, so it counts as room: limit 10, 8 characters, 3 of them marked,
// gives 5. characterCount includes the document's closing separator, hence the 1. The result is
// negative when the text already exceeds the limit.
qsizetype room_for_text(const QTextCursor &marked, int limit)
{
    if (limit <= 0) return std::numeric_limits<qsizetype>::max();
    return limit - (marked.document()->characterCount() - 1) + marked.selectionEnd() - marked.selectionStart();
}

QString as_much_as_fits(const QString &text, qsizetype room)
{
    if (room >= text.size()) return text;
    // A low surrogate just after the cut means that a pair would be split, so one unit less is
    // taken. The index is in range because room is smaller than the size here.
    return room > 0 ? text.left(room - text[room].isLowSurrogate()) : QString();
}

bool types_text(const QKeyEvent &key)
{
    // Control, with or without Shift, makes a command; Control with Alt does not, as some keyboard
    // layouts type characters that way.
    const bool commands = (key.modifiers() & ~Qt::ShiftModifier) == Qt::ControlModifier;
    return !commands && !key.text().isEmpty() && (key.text()[0].isPrint() || key.text()[0] == '\r');
}

// Limits what is committed; the text still being composed is left as it is.
void cut_composed_text(QInputMethodEvent &event, qsizetype room)
{
    if (event.commitString().size() > room) event.setCommitString(as_much_as_fits(event.commitString(), room));
}

namespace {

/// A long line would cost the toolkit seconds at each key: it stands in pieces, and a piece that goes on in the
/// next one is marked.
class text_widget : public QPlainTextEdit
{
public:
    using QPlainTextEdit::QPlainTextEdit;

    void set_text(const QString &text)
    {
        QString pieces;
        // One break per full piece and one spare: 5000 characters ask for 5003.
        make_room(pieces, text.size() + text.size() / piece_length + 1);
        std::vector<int> marked;
        int block = 0;
        qsizetype end = -1; // of the line that holds `start`
        for (qsizetype start = 0; start <= text.size(); ++block) {
            // The search runs once per real line, not once per piece, so a very long line is not
            // scanned over and over.
            if (start > end) end = text.indexOf('\n', start);
            if (end < 0) end = text.size();
            // A line of 5000 becomes 2000, 2000 and 1000, with the first two marked; one of
            // exactly 2000 stays whole.
            const bool goes_on = end - start > piece_length;
            if (goes_on) marked.push_back(block);
            const qsizetype length = goes_on ? piece_length - text[start + piece_length - 1].isHighSurrogate() : end - start;
            pieces += QStringView(text).mid(start, length);
            // Steps over the line break only when a real line ended. After the last line start is
            // past the size and the loop ends; a text ending in a break gets one more, empty
            // block.
            start += length + !goes_on;
            if (start <= text.size()) pieces += '\n';
        }
        setPlainText(pieces);
        // States belong to blocks, so they can be set only once setPlainText has made them. The
        // numbers in marked ascend, so one walk through the document is enough.
        QTextBlock one = document()->begin();
        int number = 0;
        for (const int wanted : marked) {
            for (; number < wanted; ++number) one = one.next();
            one.setUserState(goes_on_in_next);
        }
    }

    QString joined(const QTextCursor &part) const
    {
        QString whole;
        for (QTextBlock one = document()->findBlock(part.selectionStart()); one.isValid() && one.position() <= part.selectionEnd();
             one = one.next()) {
            const int from = std::max(0, part.selectionStart() - one.position());
            const int to = std::min(one.length() - 1, part.selectionEnd() - one.position());
            whole += QStringView(one.text()).mid(from, to - from);
            // A break is written if the selection reaches past this block and the line really ends
            // here. With blocks "abc" and "de", a selection from 1 to 5 gives "bc", a break and
            // "d"; were the first one marked, it would give "bcd".
            if (one.userState() != goes_on_in_next && part.selectionEnd() > one.position() + one.length() - 1) whole += '\n';
        }
        return whole;
    }

    // The toolkit's own plain text would include the breaks between pieces.
    QString whole() const
    {
        QTextCursor all(document());
        all.select(QTextCursor::Document);
        return joined(all);
    }

    int limit = 0;

protected:
    // Copy, cut and drag take their text from here, so the breaks between pieces stay out of the
    // clipboard.
    QMimeData *createMimeDataFromSelection() const override
    {
        auto *data = new QMimeData;
        data->setText(joined(textCursor()));
        return data;
    }

    bool canInsertFromMimeData(const QMimeData *source) const override { return source->hasText(); }

    void insertFromMimeData(const QMimeData *source) override
    {
        const QString coming = as_much_as_fits(source->text(), room());
        if (!coming.isEmpty()) keep_marks(end_of_selection(), [&] { insertPlainText(coming); }); // else what is marked would go
    }

    void inputMethodEvent(QInputMethodEvent *event) override
    {
        cut_composed_text(*event, room());
        keep_marks(end_of_selection(), [&] { QPlainTextEdit::inputMethodEvent(event); });
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        // A full field still lets Backspace, arrows and commands through, and typing over a
        // selection, which makes room.
        if (types_text(*event) && room() <= 0) return;
        QTextCursor end = end_of_selection();
        // Delete at the end of a block pulls up the next one, so it is the next block's mark that
        // must survive.
        if (event->key() == Qt::Key_Delete && !textCursor().hasSelection()) end.movePosition(QTextCursor::NextCharacter);
        keep_marks(end, [&] { QPlainTextEdit::keyPressEvent(event); });
    }

private:
    qsizetype room() const { return room_for_text(textCursor(), limit); }

    QTextCursor end_of_selection() const
    {
        QTextCursor end = textCursor();
        end.setPosition(end.selectionEnd());
        return end;
    }

    /// What is typed in the middle of a piece ends real lines; the piece's mark goes along with its rest.
    template <class Change>
    void keep_marks(const QTextCursor &end, Change change)
    {
        // Both are read before the change, which may merge or remove the blocks they come from.
        const int mark = end.block().userState(), first = document()->findBlock(textCursor().selectionStart()).blockNumber();
        const int revision = document()->revision();
        change();
        // Moving the caret alters no text, so the marks must stay untouched.
        if (document()->revision() == revision) return;
        QTextBlock last = textCursor().block();
        // Enter inside marked block 4 leaves blocks 4 and 5: 4 now ends a real line and gets -1, 5
        // holds the rest and gets the mark.
        for (QTextBlock one = document()->findBlockByNumber(first); one.isValid() && one.blockNumber() < last.blockNumber();
             one = one.next())
            one.setUserState(-1);
        last.setUserState(mark);
    }

    static constexpr qsizetype piece_length = 2000;
    // Must differ from -1, the state of a block that nobody has set.
    static constexpr int goes_on_in_next = 1;
};

} // namespace

void edit::set_focus()
{
    control::set_focus();
    select_text();
}

// --- One line

single_line_edit::single_line_edit(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : edit(where, own_name, at, text, with)
{
    auto *field = new line_field(where->host_widget());
    field->setAlignment(to_qt(with.align.value_or(alignment::left)));
    field->setFrame(with.border != border::none);
    field->setTextMargins(line_margins);
    // textEdited is not emitted by setText, so text set by code does not come back through here.
    QObject::connect(field, &QLineEdit::textEdited, field, [this](const QString &typed) { keep_text(typed); });
    adopt(field, with);
}

void single_line_edit::text_changed() { static_cast<line_field *>(widget())->setText(text()); }

void single_line_edit::take_flags(const look &with)
{
    static_cast<line_field *>(widget())->setEchoMode(with.password ? QLineEdit::Password : QLineEdit::Normal);
    set_display_only(with.display_only);
    set_limit(with.limit);
}

void single_line_edit::select_text() { static_cast<line_field *>(widget())->selectAll(); }

void single_line_edit::set_display_only(bool on) { static_cast<line_field *>(widget())->setReadOnly(on); }

void single_line_edit::set_limit(int characters) { static_cast<line_field *>(widget())->set_rules({.limit = characters}); }

// --- Several lines

multi_line_edit::multi_line_edit(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : edit(where, own_name, at, text, with)
{
    auto *field = new text_widget(where->host_widget());
    field->setTabChangesFocus(true);
    field->setWordWrapMode(QTextOption::WrapAnywhere);
    field->setLineWrapMode(with.horizontal_scroll ? QPlainTextEdit::NoWrap : QPlainTextEdit::WidgetWidth);
    if (with.border == border::none) field->setFrameShape(QFrame::NoFrame);
    adopt(field, with);
}

// Joined afresh at each call, since edits are not copied into the control.
QString multi_line_edit::text() const { return static_cast<const text_widget *>(widget())->whole(); }

void multi_line_edit::text_changed()
{
    // The base class's text is meant: text() here would return what the widget still shows.
    static_cast<text_widget *>(widget())->set_text(control::text());
    // Emptied once the widget has the text, so that a large one is not held twice.
    keep_text({});
}

void multi_line_edit::take_flags(const look &with)
{
    set_display_only(with.display_only);
    set_limit(with.limit);
}

void multi_line_edit::select_text() { static_cast<text_widget *>(widget())->selectAll(); }

void multi_line_edit::set_display_only(bool on) { static_cast<text_widget *>(widget())->setReadOnly(on); }

// Applies to later input; text already there is not shortened.
void multi_line_edit::set_limit(int characters) { static_cast<text_widget *>(widget())->limit = characters; }

} // namespace rt
