#include "runtime/controls/controls.h"
#include "runtime/grid/grid.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTest>
#include <QTextEdit>

#include <gtest/gtest.h>

#include <map>
#include <random>

using namespace rt::testing;

namespace {

// Defines the grid's cells: one-line texts and masks, a remark of several lines, one that is only
// displayed, and a label that belongs to no column.
rt::definition d_cells()
{
    // The vertical position serves as tab order too, so the cells follow each other from top to
    // bottom. A height of 56 makes a field of one line; the remark with 208 gets several.
    const auto entry = [](const QString &column, int y, int height, rt::edit_style edit, rt::alignment align = rt::alignment::left) {
        return rt::field(column, {40, y, 1200, height},
                         {.tab = y, .align = align, .border = rt::border::lowered, .edit = edit, .one_line = height == 56});
    };
    rt::definition form;
    form.columns = {rt::text_column("name", 200), rt::decimal_column("amount", 2), rt::datetime_column("day"),
                    rt::text_column("remark", 250), rt::text_column("signed", 250)};
    form.detail = {600,
                   {entry("name", 20, 56, rt::text_edit(100)), entry("amount", 100, 56, rt::mask_edit("###,##0.00"), rt::alignment::right),
                    entry("day", 180, 56, rt::mask_edit("yyyy-mm-dd")), entry("remark", 260, 208, rt::lines_edit(200)),
                    entry("signed", 490, 100, rt::display_lines()), rt::text_object("label", "合计", {1300, 20, 200, 56})}};
    return form;
}
// Registered under the name by which the grid of the window below asks for it.
const rt::registered<rt::definition> cells("d_cells", d_cells);

// Has one field of each kind beside the grid, so the same steps can be tried on both. The button
// is where the focus goes when a field is to be left.
struct w_clicked : rt::window
{
    w_clicked() : window("w_clicked", "单击", {2600, 1400}, rt::window_kind::main) {}

    // clang-format off
    rt::command_button   other    {this, "other",    {2000,   40, 302, 100}, "返回", {.tab = 10}};
    rt::single_line_edit text     {this, "text",     {  40,   40, 900,  84}, "", {.tab = 20}};
    rt::single_line_edit password {this, "password", {  40,  140, 900,  84}, "", {.tab = 30, .password = true}};
    rt::edit_mask        margin   {this, "margin",   {  40,  240, 900,  84}, "", {.tab = 40, .mask = "####"}};
    rt::edit_mask        date     {this, "date",     {  40,  340, 900,  84}, "", {.tab = 50, .mask = "yyyy-mm-dd"}};
    rt::edit_mask        spoken   {this, "spoken",   {1000,  340, 900,  84}, "", {.tab = 55, .mask = "yyyy年mm月dd日"}};
    rt::multi_line_edit  lines    {this, "lines",    {1000,   40, 900, 200}, "", {.tab = 58}};
    rt::grid             form     {this, "form",     {  40,  500, 1800, 800}, "d_cells", {.tab = 60}};
    // clang-format on
};
const rt::registered<w_clicked> registration("w_clicked");

// Opens the window anew for each test, with row 1 in the grid, which all helpers work on.
class clicks : public testing::Test
{
protected:
    // The cast holds because w_clicked is the class registered under this name.
    clicks() : window(*static_cast<w_clicked *>(rt::open_window("w_clicked")))
    {
        window.form.insert_row();
        settle();
    }

    // Tells the columns of the grid from the fields of the window, so that the helpers can take
    // either by name.
    bool is_cell(const QString &field) const { return window.form.column_number(field) > 0; }

    // Moves the focus away first, so that no cell is open while its value is set. An empty text
    // becomes a null value in a cell.
    void put(const QString &field, const QString &text)
    {
        window.other.set_focus();
        if (is_cell(field))
            window.form.set(1, field, text.isEmpty() ? rt::value() : rt::value(text));
        else
            find(field).set_text(text);
        settle();
    }

    void go_to(const QString &field) { is_cell(field) ? window.form.set_focus_at(1, field) : find(field).set_focus(); }

    // Reading a cell has an effect: the focus goes to the button, which closes the cell and takes
    // over what was typed. A field of the window is read as it is and keeps the focus.
    QString text_of(const QString &field)
    {
        if (!is_cell(field)) return find(field).text();
        window.other.set_focus();
        settle();
        return window.form.text(1, field).value_or({});
    }

    /// In the left half of a character of the field that has the focus; -1: beside the first one.
    static QPoint place_of(int character)
    {
        QWidget *const field = QApplication::focusWidget();
        if (auto *lines = qobject_cast<QTextEdit *>(field)) {
            QTextCursor there(lines->document());
            // characterCount() includes the separator that ends the last paragraph, so one less is
            // the last place a cursor can have. Both -1 and 0 lead to the first.
            there.setPosition(std::clamp(character, 0, lines->document()->characterCount() - 1));
            return lines->viewport()->mapToGlobal(lines->cursorRect(there).center() + QPoint(3, 0));
        }
        auto *line = qobject_cast<QLineEdit *>(field);
        // Moves right until the cursor would go behind the character, which happens at its middle,
        // then steps back 2 pixels into its left half. For -1 it finds the first character and
        // goes back 15, beside the text. Past the last character it stops at the right edge.
        QPoint at(0, line->height() / 2);
        while (at.x() < line->width() && line->cursorPositionAt(at) <= std::max(character, 0)) ++at.rx();
        return line->mapToGlobal(at - QPoint(character < 0 ? 15 : 2, 0));
    }

    /// "click 3", "double 3", "drag 5 9", "aim 5 6", "type 200", "press Tab", "middle 0 77", "menu paste 77", "look away" and so on.
    void do_step(const QString &step, const std::function<QPoint(int)> &character)
    {
        // The first word is what the hand does and the rest its arguments: "drag 5 9" goes from
        // character 5 to character 9. A word not handled here, such as "focus", does nothing by
        // itself.
        const QString hand = step.section(' ', 0, 0), rest = step.section(' ', 1);
        // Looked up for each step, even where it is not used; a word that is no number counts as
        // 0.
        const QPoint at = character(rest.section(' ', 0, 0).toInt());
        if (hand == "click") click(at);
        if (hand == "double") click(at, 2);
        if (hand == "triple") click(at, 3);
        if (hand == "drag") drag(at, character(rest.section(' ', 1).toInt()));
        // The same movement as a drag but slower, in 600 ms, as when somebody aims at a single
        // character.
        if (hand == "aim") drag(at, character(rest.section(' ', 1).toInt()), 600);
        if (hand == "type") type(rest);
        if (hand == "press") press(rest);
        if (hand == "look") look_away();
        if (hand == "middle") {
            // The middle button pastes the selection, which is kept apart from the clipboard of
            // Ctrl+V.
            QApplication::clipboard()->setText(rest.section(' ', 1), QClipboard::Selection);
            click(at, 1, Qt::MiddleButton);
        }
        // Does another step while the left button is down: "held 1 middle 1 77" presses at 1,
        // pastes 77 with the middle button, then releases. The window is kept from the press, so
        // that the release reaches the same one.
        if (hand == "held") {
            QWindow *const hit = QGuiApplication::topLevelAt(at);
            QTest::mousePress(hit, Qt::LeftButton, {}, hit->mapFromGlobal(at));
            do_step(rest.section(' ', 1), character);
            QTest::mouseRelease(hit, Qt::LeftButton, {}, hit->mapFromGlobal(at));
        }
        // From "menu paste 77" this takes the 77. A plain "menu" leaves the text empty, and the
        // menu only opens and closes.
        if (hand == "menu") open_menu(character(0), rest.section(' ', 1));
    }

    /// Closes it again without a text to paste.
    static void open_menu(QPoint at, const QString &pasted)
    {
        QApplication::clipboard()->setText(pasted);
        click(at, 1, Qt::RightButton);
        QWidget *const hit = QApplication::widgetAt(at);
        QContextMenuEvent wanted(QContextMenuEvent::Mouse, hit->mapFromGlobal(at), at); // the desktop makes it of the click
        QApplication::sendEvent(hit, &wanted);
        auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        // The void() after the comma lets a function without a result return here, before the menu
        // is used.
        if (!menu) return ADD_FAILURE() << "no menu has opened", void();
        // Found by the shortcut at the end of its text, which does not depend on the language of
        // the menu.
        for (QAction *one : menu->actions())
            if (!pasted.isEmpty() && one->text().endsWith("Ctrl+V")) one->trigger();
        menu->close();
        settle();
    }

    /// What the field holds when its operator has done these steps, divided by ", ", and gone on to another one.
    QString after(const QString &field, const QString &held, const QString &steps)
    {
        // The field is opened once just to measure it, before any step is done.
        put(field, held);
        go_to(field);
        settle();
        std::map<int, QPoint> places;
        // Taken before the steps, so a number means the same pixel throughout, even after the text
        // has changed. The longest texts have 16 characters, and 16 is the place behind the last.
        for (int character = -1; character < 17; ++character) places[character] = place_of(character);
        // Putting the value again closes the field, so the first click meets it closed. Steps that
        // begin with "focus" find it open, as if reached by the keyboard.
        if (!steps.startsWith("focus")) put(field, held);
        for (const QString &step : steps.split(", ")) do_step(step, [&](int character) { return places[character]; });
        // A day is stored as a date with a time; midnight is dropped to compare the date alone.
        return text_of(field).remove(" 00:00:00");
    }

    /// The left edge of a character of the closed cell as it is drawn: with its commas, and a long line set narrower.
    QPoint drawn(const QString &field, const QString &text, qsizetype character)
    {
        // The number of parts up to the character tells its line: for "4714" in many_lines there
        // are four, so it stands in the fourth line, 36 pixels below the first.
        const QStringList above = text.left(character).split('\n');
        const QString line = text.split('\n')[above.size() - 1];
        const rt::place cell = window.form.cell_place(1, field);
        const int left = rt::units::x_to_pixels(cell.x) + 2, right = rt::units::x_to_pixels(cell.x + cell.width) - 2;
        const QFontMetricsF metrics(QApplication::font());
        const double wide = metrics.horizontalAdvance(line), before = metrics.horizontalAdvance(above.back());
        // An amount ends at the right edge, so its place is counted back from there: in
        // "12,850.75" character 7 lies two widths left of the edge. Other text starts at the left,
        // and a line twice as wide as the cell has its distances halved.
        const double x = field == "amount" ? right - wide + before : left + before * std::min(1.0, (right - left) / wide);
        const int y = rt::units::y_to_pixels(cell.y) + 8 + 12 * int(above.size() - 1);
        return QApplication::activeWindow()->mapToGlobal(QPoint(qRound(x), y));
    }

    /// Its lower right one, where the border meets.
    QPoint corner_of(const QString &field)
    {
        const rt::place cell = window.form.cell_place(1, field);
        return QApplication::activeWindow()->mapToGlobal(
            QPoint(rt::units::x_to_pixels(cell.x + cell.width), rt::units::y_to_pixels(cell.y + cell.height)));
    }

    // Declared before the window, because the session has to be running when the window is opened.
    session running;
    w_clicked &window;
};

// Plays the steps of each case and compares the text that results. A first click marks the whole
// amount, so typing replaces it, and a 0 stays marked by later clicks too. With 1850.75 a second
// click sets the cursor: after "click 0, click 4" it stands before the point, Backspace takes the
// 0, and a typed 6 gives 1856.75. A double click marks a word in a text, a part of a date, or the
// whole amount.
TEST_F(clicks, mean_what_an_operator_means)
{
    const struct
    {
        const char *field, *held, *steps, *text;
    } cases[] = {
        // clang-format off
        {"amount", "0",                  "click 0, type 200",                       "200"},
        {"amount", "0",                  "click 3, click 0, type 200",              "200"},
        {"amount", "0",                  "click -1, click 2, click 3, type 200",    "200"},
        {"amount", "0",                  "double 0, type 200",                      "200"},
        {"amount", "0",                  "double 3, type 200",                      "200"},
        {"amount", "0",                  "double -1, type 200",                     "200"},
        {"amount", "0",                  "triple 1, type 200",                      "200"},
        {"amount", "0",                  "focus, click 0, type 200",                "200"},
        {"amount", "0",                  "focus, double 2, type 200",               "200"},
        {"amount", "0",                  "click 0, look away, click 3, type 200",   "200"},
        {"amount", "1850.75",            "click 2, click -1, type 600",             "600"},
        {"amount", "1850.75",            "double 1, type 200",                      "200"},
        {"amount", "1850.75",            "double 5, type 200",                      "200"},
        {"amount", "1850.75",            "triple 5, type 200",                      "200"},
        {"amount", "1850.75",            "click 1, type 1850.75, double 5, type 200", "200"},
        {"amount", "1850.75",            "click 0, click 4, press Backspace, type 6", "1856.75"},
        {"amount", "",                   "focus, type 12, menu, type 34",           "1234"},
        {"amount", "5400",               "click 0, menu paste 77",                  "77"},
        {"amount", "5400",               "click 0, click 1, menu paste 77",         "77"},
        {"amount", "5400",               "click 0, middle 1 77",                    "77"},
        {"amount", "5400",               "double 0, middle 1 77",                   "77"},
        {"amount", "5400",               "middle 1 77",                             "77"},
        {"amount", "5400",               "held 1 middle 1 77",                      "77"},
        {"amount", "",                   "focus, type 100, menu paste 1234.50",     "1234.5"},
        {"day",    "",                   "focus, type 2026-11, look away, type 05", "2026-11-05"},
        {"day",    "",                   "focus, type 2026-11, look away, type 20260105", "2026-01-05"},
        {"day",    "2026-12-01",         "double 4, type 11",                       "2026-11-01"},
        {"day",    "2026-12-01",         "double 6, type 11",                       "2026-11-01"},
        {"day",    "2026-12-01",         "click 0, double 8, type 11",              "2026-12-11"},
        {"day",    "2026-12-01",         "triple 6, type 2027-11-05",               "2027-11-05"},
        {"day",    "2026-12-01",         "double 1, type 20271105",                 "2027-11-05"},
        {"day",    "2026-12-01",         "click 5, type 20271105",                  "2027-11-05"},
        {"name",   "alpha beta gamma",   "double 7, type X",                        "alpha X gamma"},
        {"name",   "alpha beta gamma",   "double 9, type X",                        "alpha X gamma"},
        {"name",   "alpha beta gamma",   "focus, double 7, type X",                 "alpha X gamma"},
        {"name",   "old",                "triple 1, type new",                      "new"},
        {"name",   "old",                "focus, triple 1, type new",               "new"},
        {"name",   "old",                "middle 1 new",                            "new"},
        {"name",   "old",                "held 1 middle 1 new",                     "new"},
        {"name",   "old",                "middle 1 \n, type new",                   "new"},
        {"name",   "old",                "focus, click 1, type new",                "new"},
        {"name",   "seal 4711, box 3",   "drag 5 9, type 55",                       "seal 55, box 3"},
        {"remark", "alpha beta gamma",   "double 7, type X",                        "alpha X gamma"},
        {"remark", "old",                "triple 1, type new",                      "new"},
        {"remark", "old",                "middle 1 new",                            "new"},
        {"remark", "old",                "middle 1",                                "old"},
        {"remark", "old",                "middle 1, type new",                      "new"},
        {"remark", "seal 4711, box 3",   "click 2, drag 5 9, type 55",              "seal 55, box 3"},
        {"remark", "seal 4711, box 3",   "drag 5 9, type 55",                       "seal 55, box 3"},
        {"remark", "seal 4711, box 3",   "click 2, click 4, type x",                "sealx 4711, box 3"},
        {"text",   "alpha beta gamma",   "double 7, type X",                        "alpha X gamma"},
        {"text",   "old",                "focus, click 1, type new",                "new"},
        {"text",   "old",                "triple 1, type new",                      "new"},
        {"password", "old",              "middle 1 new1",                           "new1"},
        {"password", "old",              "click 1, click 2, middle 1 new1",         "new1"},
        {"margin", "10",                 "focus, click 0, type 25",                 "25"},
        {"margin", "10",                 "focus, click 1, type 25",                 "25"},
        {"margin", "10",                 "click 0, click 1, press Backspace, type 2", "20"},
        {"date",   "2026-12-01",         "double 4, type 11",                       "2026-11-01"},
        {"date",   "2026-12-01",         "focus, double 4, type 11",                "2026-11-01"},
        {"date",   "2026-12-01",         "aim 4 5, type 05",                        "2026-05-01"},
        {"date",   "2026-12-01",         "aim 4 5, type -05",                       "2026-05-01"},
        {"spoken", "2026-12-01",         "double 10, type 05",                      "2026年12月05日"},
        // clang-format on
    };
    for (const auto &one : cases) {
        SCOPED_TRACE(one.steps);
        // Without a selection to paste from, as on some platforms, the cases with the middle
        // button cannot be played.
        if (QString(one.steps).contains("middle") && !QApplication::clipboard()->supportsSelection()) continue;
        EXPECT_EQ(after(one.field, one.held, one.steps), one.text) << one.field;
    }
}

// Wider than the cell, so that it is drawn narrower while closed and at full width once open; the
// same pixel then lies over different characters.
constexpr const char *long_name = "Nordwest Transport und Lagerhaus Gesellschaft Seal 4711 Bremen Kai 4 links";
// More lines than the cell can show. Each has its own number, so searching for one finds exactly
// one line.
constexpr const char *many_lines = "seal 4711 Kai\nseal 4712 Kai\nseal 4713 Kai\nseal 4714 Kai\nseal 4715 Kai\nseal 4716 Kai\n"
                                   "seal 4717 Kai\nseal 4718 Kai\nseal 4719 Kai\nseal 4720 Kai\nseal 4721 Kai\nseal 4722 Kai";

// A press opens the cell, and its text may move as it does, losing commas or its narrow setting.
// The mark must still cover what was drawn under the hand: ",850" in "12,850.75" replaced by 9
// leaves 129.75.
TEST_F(clicks, on_a_closed_cell_mean_what_stood_there)
{
    const struct
    {
        // `shown` is the text as drawn, with commas, and `marked` the piece of it to drag over.
        const char *field, *shown, *marked;
        int ms;
        const char *typed;
        QString text;
        bool clicked_before = false;
    } cases[] = {
        // clang-format off
        {"amount", "185.75",    "85",   200, "90", "190.75"},
        {"amount", "12,850.75", "12",   200, "34", "34850.75"},
        {"amount", "12,850.75", ",850", 200, "9",  "129.75"},
        {"amount", "5,400.00",  "4",    450, "9",  "5900"},
        {"amount", "5,400.00",  "4",    50,  "9",  "5900", true},
        {"amount", "5,400.00",  "4",    450, "9",  "5900", true},
        {"name",   long_name,   "4711", 200, "X",  "Nordwest Transport und Lagerhaus Gesellschaft Seal X Bremen Kai 4 links"},
        {"name",   long_name,   "und",  200, "X",  "Nordwest Transport X Lagerhaus Gesellschaft Seal 4711 Bremen Kai 4 links"},
        // clang-format on
    };
    for (const auto &one : cases) {
        const QString shown = one.shown, word = one.marked;
        const QPoint from = drawn(one.field, shown, shown.indexOf(word)), to = drawn(one.field, shown, shown.indexOf(word) + word.size());
        const auto after = [&](const std::function<void()> &mark) {
            // An amount is set without its commas, which come in only when it is drawn. A text
            // that does not start with a digit is kept as it is.
            put(one.field, is_cell(one.field) && shown[0].isDigit() ? QString(shown).remove(',') : shown);
            // This click opens the cell 20 pixels to the left of the piece. The drag then follows
            // over the pixels where the closed text stood.
            if (one.clicked_before) click(from - QPoint(20, 0));
            mark();
            type(one.typed);
            return text_of(one.field);
        };
        // Dragged from both ends, since the direction must make no difference.
        EXPECT_EQ(after([&] { drag(from, to, one.ms); }), one.text) << one.shown << one.ms;
        EXPECT_EQ(after([&] { drag(to, from, one.ms); }), one.text) << one.shown << one.ms;
        // Compares the two pointers, not the letters, which works because the cases hold this very
        // constant. These also get a double click in the middle of the word.
        if (one.shown == long_name) {
            EXPECT_EQ(after([&] { click((from + to) / 2, 2); }), one.text);
        }
    }
}

TEST_F(clicks, on_a_border_mean_the_text_beside_it)
{
    const QString shown = "12,850.75", lines = many_lines;
    const auto after = [&](const QString &field, const QString &held, QPoint from, QPoint to, const QString &typed) {
        put(field, held);
        drag(from, to);
        type(typed);
        return text_of(field).remove('\r');
    };
    // The two ends of "75": behind the last of 9 characters, and before character 7. Replaced by
    // 30 this gives 12850.30, which reads back as 12850.3.
    const QPoint behind = drawn("amount", shown, 9), before_cents = drawn("amount", shown, 7);
    // Starts right of the text, then below it, then above it. Only the height is carried over to
    // the end of the drag, so the hand moves level.
    for (const QPoint beside : {QPoint(2, 0), QPoint(4, 0), QPoint(0, 6), QPoint(0, 8), QPoint(0, -9), QPoint(0, -11)})
        EXPECT_EQ(after("amount", "12850.75", behind + beside, before_cents + QPoint(0, beside.y()), "30"), "12850.3")
            << beside.x() << ' ' << beside.y();

    // One pixel below the cell, at the left edge of 4714, and from there four characters of 6
    // pixels along. The press has to count for the fourth line, the last one in view.
    const QPoint below(drawn("remark", lines, lines.indexOf("4714")).x(), corner_of("remark").y() + 1), along(4 * 6, 0);
    EXPECT_EQ(after("remark", lines, below, below + along, "X"), QString(lines).replace("4714", "X")) << "the last line that is seen";
}

TEST_F(clicks, are_over_with_a_key_that_comes_before_the_release)
{
    // The 9 comes while the button is down and the 0 after its release. If the release still
    // marked something or moved the cursor, the 0 would not stand behind the 9.
    const auto type_while_held = [&](QPoint from, QPoint to) {
        QWindow *const hit = QGuiApplication::topLevelAt(from);
        const auto at = [&](QPoint point) { return hit->mapFromGlobal(point); };
        QTest::mousePress(hit, Qt::LeftButton, {}, at(from));
        QTest::mouseMove(hit, at((from + to) / 2));
        QTest::mouseMove(hit, at(to));
        type("9");
        QTest::mouseRelease(hit, Qt::LeftButton, {}, at(to));
        type("0");
    };
    const struct
    {
        const char *field, *shown;
        int from, to;
        const char *text;
    } cases[] = {
        {"amount", "185.75", 1, 3, "190.75"},
        {"amount", "12,850.75", 4, 4, "90"},
        {"name", "Seal 471 Kai", 5, 8, "Seal 90 Kai"},
        {"name", "Seal 471 Kai", 5, 5, "90"},
        {"remark", "Seal 471 Kai", 5, 8, "Seal 90 Kai"},
        {"remark", "Seal 471 Kai", 5, 5, "90"},
    };
    for (const auto &[field, shown, from, to, text] : cases) {
        put(field, QString(shown).remove(','));
        type_while_held(drawn(field, shown, from), drawn(field, shown, to));
        EXPECT_EQ(text_of(field), text) << shown << from;
    }
}

TEST_F(clicks, with_shift_mark_more_only_of_what_was_marked)
{
    const QString shown = "12,850.75";
    put("amount", "12850.75");
    // Dragged to the left, this marks "50" with the cursor at its left end. Shift+Left therefore
    // adds the 8, and 9 in place of 850 leaves 129.75.
    drag(drawn("amount", shown, 6), drawn("amount", shown, 4));
    press("Shift+Left");
    type("9");
    EXPECT_EQ(text_of("amount"), "129.75");

    put("amount", "12850.75");
    const QPoint at = drawn("amount", shown, 6);
    QWindow *const hit = QGuiApplication::topLevelAt(at);
    // In a closed cell nothing is marked that Shift could extend, so this counts as a plain click
    // and marks all.
    QTest::mouseClick(hit, Qt::LeftButton, Qt::ShiftModifier, hit->mapFromGlobal(at));
    type("9");
    EXPECT_EQ(text_of("amount"), "9");
}

TEST_F(clicks, in_a_long_remark_mean_the_line_that_is_seen)
{
    const QString text = many_lines;
    // The place of a word in the closed remark, or of the character that many further on.
    const auto at = [&](const char *word, int of_it = 0) { return drawn("remark", text, text.indexOf(word) + of_it); };
    const auto after = [&](const std::function<void()> &work) {
        put("remark", text);
        work();
        return text_of("remark").remove('\r');
    };
    const QString changed = QString(text).replace("4712", "X");
    EXPECT_EQ(after([&] { click(at("4712", 2), 2), type("X"); }), changed);
    EXPECT_EQ(after([&] { drag(at("4712"), at("4712", 4)), type("X"); }), changed);
    // A slow drag over one character, 3 pixels downwards as well: only the last digit of 4712 is
    // marked, so X makes it 471X.
    EXPECT_EQ(after([&] { drag(at("4712", 3), at("4712", 4) + QPoint(0, 3), 700), type("X"); }), QString(text).replace("4712", "471X"));
    EXPECT_EQ(after([&] {
                  click(at("4712"));
                  // Takes the cursor and the view to the end, so that the cursor is far from the
                  // line that is dragged on next.
                  press("Ctrl+End");
                  auto *lines = qobject_cast<QTextEdit *>(QApplication::focusWidget());
                  lines->verticalScrollBar()->setValue(0); // as the wheel does
                  // Moves by so little that it is a click behind 4711. Backspace then takes the
                  // last 1 and the typed 9 makes 4719; with the cursor still at the end, the last
                  // line would have changed.
                  drag(at("4711", 4), at("4711", 4) + QPoint(4, 1));
                  press("Backspace");
                  type("9");
              }),
              QString(text).replace("4711", "4719"));
}

TEST_F(clicks, on_the_scroll_bar_of_a_closed_remark_only_scroll)
{
    const QString text = many_lines;
    // Measured from the lower right corner of the cell: the arrow lies 9 pixels above it, the
    // groove 11 above the arrow, the handle 12 above that.
    const QPoint arrow = corner_of("remark") - QPoint(8, 9), groove = arrow - QPoint(0, 11), handle = arrow - QPoint(0, 23);
    // Two clicks, on the arrow and in the groove, and a drag of the handle downwards.
    for (const auto &[from, to] : {std::pair(arrow, arrow), {groove, groove}, {handle, arrow}}) {
        put("remark", text);
        drag(from, to);
        const auto *lines = qobject_cast<QTextEdit *>(QApplication::focusWidget());
        ASSERT_TRUE(lines);
        // The press opened the cell and also reached its scroll bar, which has left the top.
        EXPECT_GT(lines->verticalScrollBar()->value(), 0) << from.y();
        type("X");
        // The X goes to the end, so the scrolling has neither marked the text nor set the cursor
        // to the line under the hand.
        EXPECT_EQ(text_of("remark").remove('\r'), text + "X") << from.y();
    }
    put("remark", text);
    // The arrow moves the text up by one line, so 4713 now stands where 4712 was drawn, and the
    // click has to go by what is seen now.
    click(arrow);
    click(drawn("remark", text, text.indexOf("4712")));
    type("X");
    EXPECT_EQ(text_of("remark").remove('\r'), QString(text).replace("4713", "X4713")) << "the line that has come there";
}

TEST_F(clicks, of_an_unsteady_hand_are_no_drags)
{
    // How far the hand slips and how many ms it takes. The longer times go with small distances: a
    // slow hand may still not mark what it barely passes.
    constexpr std::pair<QPoint, int> slips[] = {{{8, 0}, 300}, {{-8, 3}, 300}, {{4, 12}, 300}, {{0, -14}, 300},
                                                {{6, 2}, 550}, {{9, -3}, 900}, {{-8, 2}, 900}};
    for (const auto &[slip, ms] : slips) {
        // The front, the inside and the end of "850.00". Each slip must count as a click and mark
        // the whole amount.
        for (const int at : {0, 2, 6}) {
            put("amount", "850");
            const QPoint from = drawn("amount", "850.00", at);
            drag(from, from + slip, ms);
            type("920");
            EXPECT_EQ(text_of("amount"), "920") << slip.x() << " at " << at;
        }
        put("name", "Seal 471");
        // This click uses up the marking of the whole name, so the next one sets a cursor.
        click(drawn("name", "Seal 471", 2));
        // The place behind all 8 characters. Half the sideways slip still leaves the cursor there,
        // and the 9 is added at the end.
        const QPoint behind = drawn("name", "Seal 471", 8);
        drag(behind, behind + QPoint(slip.x() / 2, slip.y()), 100);
        type("9");
        EXPECT_EQ(text_of("name"), "Seal 4719") << slip.x();

        put("name", "Port Hamburg 3");
        // The b within Hamburg. A click and a slipping press close behind it make a double click,
        // so the whole word gives way to Rom.
        const QPoint word = drawn("name", "Port Hamburg 3", 8);
        click(word);
        drag(word, word + slip, ms, 80);
        type("Rom");
        EXPECT_EQ(text_of("name"), "Port Rom 3") << slip.x();
    }
}

// A drag that covers only a comma, a point or empty space leaves nothing worth replacing, and then
// the whole entry is marked as by a click. In "1,850.75" the comma lies from 6 to 12 and the point
// from 30 to 36.
TEST_F(clicks, that_mark_nothing_to_replace_mark_all)
{
    const struct
    {
        const char *field, *shown;
        int from, to; // in pixels from where the text begins; a character is 6 wide
        int ms;
    } cases[] = {
        // clang-format off
        {"amount", "1,850.75",  6,  12, 600}, // the comma
        {"amount", "1,850.75",  4,  14, 200},
        {"amount", "1,850.75", 36,  30, 600}, // the point
        {"amount", "1,850.75",  0, -30, 200},
        {"name",   "Hamburg",  47,  82, 200},
        // clang-format on
    };
    const auto draw = [&](const QString &field, const QString &shown, int from, int to, int ms) {
        // Set without the comma, but measured in the text as it is drawn.
        put(field, QString(shown).remove(','));
        const QPoint begin = drawn(field, shown, 0);
        drag(begin + QPoint(from, 0), begin + QPoint(to, 0), ms);
        type("920");
        return text_of(field);
    };
    for (const auto &one : cases) EXPECT_EQ(draw(one.field, one.shown, one.from, one.to, one.ms), "920") << one.shown << one.from;
    // Hamburg takes 42 pixels, so both ends of the drag lie beyond it. A one-line name is marked
    // whole there, while a remark gets the cursor at the end of the line.
    EXPECT_EQ(draw("remark", "Hamburg", 47, 82, 200), "Hamburg920"); // or who stops short of a line's end would lose them all
}

TEST_F(clicks, that_drop_a_text_on_an_amount_replace_it)
{
    put("amount", "0");
    go_to("amount");
    settle();
    // The events only point to these data, which therefore have to outlive both.
    QMimeData marked_elsewhere;
    marked_elsewhere.setText("1850");
    QDragEnterEvent comes(QPoint(3, 3), Qt::CopyAction, &marked_elsewhere, Qt::LeftButton, {});
    QDropEvent drops(QPointF(3, 3), Qt::CopyAction, &marked_elsewhere, Qt::LeftButton, {});
    QWidget *const field = QApplication::focusWidget();
    // A field is told of a drag that comes in before it is dropped, so this event is sent first,
    // as the desktop would.
    QApplication::sendEvent(field, &comes);
    QApplication::sendEvent(field, &drops);
    EXPECT_EQ(text_of("amount"), "1850");
}

/// The menu comes up beneath the hand, its first entry a few pixels further down.
TEST_F(clicks, that_open_a_menu_choose_nothing_from_it)
{
    const struct
    {
        // A release after a small and quick movement leaves the menu open. One that comes late, or
        // 40 pixels away, is meant for an entry.
        QPoint slip;
        int ms;
        bool chooses;
    } cases[] = {{{7, 8}, 200, false}, {{-3, -7}, 200, false}, {{7, 8}, 600, true}, {{40, 12}, 200, true}};
    for (const QString field : {"name", "remark", "text"}) {
        for (const auto &[slip, ms, chooses] : cases) {
            // Types into an empty field, so that choosing Undo from the menu shows at once: the
            // text is gone if it was chosen and "new" if not. Gives true if an entry was chosen.
            const auto undo_by = [&](const std::function<void(QPoint)> &hand) {
                put(field, "");
                go_to(field);
                type("new");
                hand(place_of(1));
                QWidget *const menu = QApplication::activePopupWidget();
                // A menu that is still up has chosen nothing. It is closed here, as the next round
                // needs the field.
                const bool is_open = menu && menu->close();
                EXPECT_EQ(text_of(field), is_open ? "new" : "") << field.toStdString() << slip.x();
                return !is_open;
            };
            EXPECT_EQ(undo_by([&](QPoint at) { drag(at, at + slip, ms, 2000, Qt::RightButton); }), chooses)
                << field.toStdString() << slip.x() << ' ' << ms;
            EXPECT_TRUE(undo_by([](QPoint at) {
                click(at, 1, Qt::RightButton);
                // Just as short a slip, but on a menu that an earlier click had opened: here the
                // release does choose.
                drag(at + QPoint(20, 8), at + QPoint(24, 12), 50, 500, Qt::RightButton);
            })) << "its menu is open already";
        }
    }
}

TEST_F(clicks, and_keys_that_paste_no_text_erase_nothing)
{
    // Functions rather than data, because the clipboard takes ownership of what it is given and
    // each round needs a new object.
    const std::map<QString, std::function<QMimeData *()>> copied {
        {"nothing", [] { return new QMimeData; }},
        {"picture",
         [] {
             auto *data = new QMimeData;
             data->setImageData(QImage(2, 2, QImage::Format_RGB32));
             return data;
         }},
        {"empty text",
         [] {
             auto *data = new QMimeData;
             data->setText("");
             return data;
         }},
    };
    for (const QString field : {"name", "amount", "day", "remark", "text", "password", "margin", "lines"}) {
        const QString held = field == "day" ? "2026-12-01" : "1850";
        for (const auto &[what, data] : copied) {
            for (const QString keys : {"Ctrl+V", "Shift+Ins"}) {
                put(field, held);
                go_to(field);
                // With everything marked, a paste of nothing would erase the whole text if it were
                // carried out.
                press("Ctrl+A");
                QApplication::clipboard()->setMimeData(data());
                press(keys);
                EXPECT_EQ(text_of(field).remove(" 00:00:00"), held) << field.toStdString() << ", " << what.toStdString();
            }
        }
    }
    for (const QString field : {"name", "text"}) // an empty cell of a spreadsheet
        EXPECT_EQ(after(field, "old", "focus, press Ctrl+A, menu paste \r\n"), "old");
}

TEST_F(clicks, and_keys_leave_a_text_that_is_only_shown)
{
    // The cell "signed" is for display by its definition; these two fields of the window are made
    // so here.
    window.text.set_display_only(true);
    window.lines.set_display_only(true);
    for (const QString field : {"signed", "text", "lines"}) {
        put(field, "old");
        for (const QString keys : {"Ctrl+Return", "Return", "Delete", "Ctrl+X", "Ctrl+V", "Ctrl+Z"}) {
            // Done again for each key, since reading a cell has moved the focus away.
            go_to(field);
            press("Ctrl+A");
            // Filled after marking and before the key, so that Ctrl+V has a text to bring in if it
            // were let through.
            QApplication::clipboard()->setText("pasted");
            press(keys);
            EXPECT_EQ(text_of(field), "old") << field.toStdString() << ", " << keys.toStdString();
        }
        go_to(field);
        press("Ctrl+A");
        type("a水");
        EXPECT_EQ(text_of(field), "old") << field.toStdString() << ", an input method that finishes late";
    }
}

TEST_F(clicks, beside_the_cells_of_any_row_leave_the_keyboard_where_it_is)
{
    // A second row, so that the label is clicked both in the row being edited and in another.
    window.form.insert_row();
    for (const long row : {1, 2}) {
        window.form.set_focus_at(1, "amount");
        type("12");
        click(window.form, row, "label");
        type("34");
        // Read from the open cell without leaving it, unlike text_of(): the second half must have
        // arrived behind the first in the same entry.
        EXPECT_EQ(window.form.edited_text(), "1234") << row;
    }
}

/// Whatever he clicks before it, a hand that then marks the whole amount, or finds one that nobody has entered, types a new one.
TEST_F(clicks, at_random_lead_to_the_amount_that_is_typed)
{
    // A fixed seed gives the same numbers in every run, so a failure can be repeated.
    std::mt19937 any(42);
    const auto pick = [&](const QStringList &from) { return from[any() % from.size()]; };
    for (int round = 0; round < 150; ++round) {
        const QString held = pick({"0", "1850.75"}), amount = QString::number(100 + any() % 90000) + pick({"", ".5", ".07"});
        // A place from -1 to 6, so beside the text as well as on it. The remainder becomes an int
        // first, because taking 1 from an unsigned 0 would give a huge number.
        const auto anywhere = [&](const QString &hand) { return hand + " " + QString::number(int(any() % 8) - 1); };
        QStringList steps;
        if (any() % 2) steps << "focus";
        // Up to three steps at random before the one that matters.
        for (int more = int(any() % 4); more > 0; --more) steps << pick({anywhere("click"), anywhere("double"), "look away", "menu"});
        // The last step must be one that marks everything. For 0 each kind of click does. For
        // 1850.75 it is a double or triple click, a single one if none came before, and otherwise
        // a click beside the text, since one inside would only set the cursor.
        if (held == "0")
            steps << anywhere(pick({"click", "double", "triple"}));
        else
            steps << pick({anywhere("double"), anywhere("triple"),
                           steps.filter(QRegularExpression("click|double")).isEmpty() ? anywhere("click") : "click -1"});
        steps << pick({"type ", "menu paste "}) + amount;
        // Compared as numbers, so that the way an amount is written makes no difference.
        EXPECT_EQ(rt::decimal::parse(after("amount", held, steps.join(", "))), rt::decimal::parse(amount))
            << (held + ": " + steps.join(", ")).toStdString();
    }
}

} // namespace
