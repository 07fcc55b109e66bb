/*
 * Drives one window full of controls with simulated clicks, keys, wheel turns, pastes and
 * input-method commits, then compares texts, selections, focus and raised events with expected
 * values. Handlers attached in the window's constructor append short notes to a shared list; a
 * test that checks events empties it with taken() before the action, where earlier steps may have
 * left notes, and reads it the same way afterwards. The fixture opens the window for a test and
 * closes it when the test ends. The later tests are about editing text: a click that enters a
 * field has another effect than a second click in it, so the order of clicks and focus changes is
 * part of what they check.
 */
#include "runtime/controls/controls.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/application.h"
#include "runtime/windows/keys.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QHelpEvent>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMenu>
#include <QRegularExpression>
#include <QScrollArea>
#include <QScrollBar>
#include <QSpinBox>
#include <QTest>
#include <QToolButton>
#include <QToolTip>

#include <gtest/gtest.h>

#include <array>
#include <random>

using namespace rt::testing;

namespace {

QStringList happened; ///< notes of the events, in order

// Reading also empties the list, so a call returns just the notes made since the previous one,
// joined by a comma and a space, or an empty string if there were none.
std::string taken() { return std::exchange(happened, {}).join(", ").toStdString(); }

/// One control of each kind that notes what it tells.
struct w_controls : rt::window
{
    w_controls() : window("w_controls", "控件", {2994, 1580}, rt::window_kind::main)
    {
        // The handlers keep a reference to the control, which works because the controls passed in
        // are members of the window and live as long as it does.
        const auto follow = [](rt::control &one) {
            // clang-format off
            one.getfocus  += [&one] { happened << one.own_name() + " got"; };
            one.losefocus += [&one] { happened << one.own_name() + " lost"; };
            // clang-format on
        };
        // Only these two fields note focus. Expected strings therefore say "sle lost" without a
        // matching "cb got" when the focus moves to the button.
        follow(sle);
        follow(ddlb);
        // clang-format off
        cb.clicked            += [] { happened << "cb clicked"; };
        cb_off.clicked        += [] { happened << "cb_off clicked"; };
        // The mark is read inside the handler, so the note shows whether it had already changed
        // when the click was told.
        cbx.clicked           += [this] { happened << (cbx.checked() ? "cbx on" : "cbx off"); };
        rb_a1.clicked         += [] { happened << "rb_a1 clicked"; };
        // The text is read at the moment of the event too, so the note proves that the number and
        // the text already agree.
        ddlb.selectionchanged += [this](int number) { happened << QString("ddlb %1 %2").arg(number).arg(ddlb.text()); };
        ddlb.modified         += [this] { happened << "ddlb typed " + ddlb.text(); };
        lb.selectionchanged   += [](int number) { happened << QString("lb %1").arg(number); };
        tabs.selectionchanged += [](int old, int now) { happened << QString("tabs %1 to %2").arg(old).arg(now); };
        tv.clicked            += [this](long item) { happened << "tv " + tv.label(item); };
        // clang-format on
    }

    // clang-format off
    rt::single_line_edit sle    {this, "sle",    {  50,  50,  600,  84}, "", {.tab = 20, .limit = 4}};
    rt::command_button   cb     {this, "cb",     { 700,  50,  302, 100}, "保存[&S]", {.tag = "保存 <b>全部</b>！", .tab = 10}};
    // Its place at 15 lies between cb at 10 and sle at 20, so a walk with the tab key would show
    // it if disabled controls were not passed over.
    rt::command_button   cb_off {this, "cb_off", {1100,  50,  302, 100}, "删除[&D]", {.tag = "删除！", .tab = 15, .enabled = false}};
    rt::edit_mask        em     {this, "em",     {  50, 150,  600,  84}, "", {.tab = 40}};
    rt::drop_down_list   ddlb   {this, "ddlb",   {  50, 250,  600, 400}, "", {.tab = 30, .sorted = true, .editable = true}};
    rt::check_box        cbx    {this, "cbx",    { 700, 250,  302,  60}, "打印", {}};
    // The radio buttons and the group boxes are all children of the window; position alone ties
    // them together. rb_a1 spans 700 to 1002 across and 450 to 510 down, which lies inside gb_a
    // with 680 to 1030 and 400 to 600. Moving a button out of its box would change which buttons
    // exclude one another.
    rt::radio_button     rb_a1  {this, "rb_a1",  { 700, 450,  302,  60}, "甲一", {.checked = true}};
    rt::radio_button     rb_a2  {this, "rb_a2",  { 700, 520,  302,  60}, "甲二"};
    rt::radio_button     rb_b1  {this, "rb_b1",  {1100, 450,  302,  60}, "乙一", {.checked = true}};
    rt::radio_button     rb_b2  {this, "rb_b2",  {1100, 520,  302,  60}, "乙二"};
    rt::group_box        gb_a   {this, "gb_a",   { 680, 400,  350, 200}, "甲"};
    rt::group_box        gb_b   {this, "gb_b",   {1080, 400,  350, 200}, "乙"};
    rt::list_box         lb     {this, "lb",     {  50, 700,  500, 300}, "", {.tab = 50, .several = true}};
    rt::tree             tv     {this, "tv",     { 600, 700,  500, 300}, {.tab = 60}};
    rt::multi_line_edit  mle    {this, "mle",    {1500,  50, 1000, 500}, ""};
    rt::tab              tabs   {this, "tabs",   {1500, 700, 1000, 600}};
    // clang-format on

    struct page : rt::panel
    {
        using panel::panel;
        // Declared before first but given the later tab number, so the order of declaration and
        // the order of tabbing differ and a test can tell them apart.
        rt::single_line_edit second {this, "second", {50, 50, 400, 84}, "", {.tab = 2}};
        // clang-format off
        rt::single_line_edit first  {this, "first",  {50, 200, 400, 84}, "", {.tab = 1}};
        // clang-format on
    };
    // The pages take the address of tabs and must be declared after it: members are built in order
    // of declaration and destroyed in reverse, so the pages go before their host.
    page page_1 {&tabs, "page_1", {}, "一"};
    page page_2 {&tabs, "page_2", {}, "二"};
};
// Ties the name to the class before the tests run; the fixture opens the window by this name.
const rt::registered<w_controls> registration("w_controls");

class controls : public testing::Test
{
protected:
    // The cast is not checked at run time, so the name must stay registered for w_controls. Notes
    // made while the window opens are thrown away, which lets a test start from an empty list.
    controls() : window(*static_cast<w_controls *>(rt::open_window("w_controls")))
    {
        settle();
        taken();
    }
    // The body of a destructor runs before the members are destroyed, so the window is closed
    // while the session still exists.
    ~controls() override { window.close_window(); }

    // Gives "none" when nothing has the focus, so a test fails with a readable text and no null
    // pointer is followed.
    std::string focused() const { return window.focused() ? window.focused()->own_name().toStdString() : "none"; }

    // Must stay declared before window: members are initialised in this order, and the window may
    // be opened only once the session exists.
    session running;
    w_controls &window;
};

// Seven presses from cb give eight stops. The disabled cb_off is skipped, and controls declared
// without a tab number, such as cbx and mle, do not turn up among them.
TEST_F(controls, tab_follows_the_order_given_within_each_host)
{
    std::string visited = focused();
    for (int i = 0; i < 7; ++i) {
        press(rt::key_tab);
        visited += ' ' + focused();
    }
    EXPECT_EQ(visited, "cb sle ddlb em lb tv first second") << "the page's fields come last, having no order in the window";
    press(rt::key_tab, rt::with_shift);
    EXPECT_EQ(focused(), "first");
}

TEST_F(controls, accelerators_press_buttons_that_can_be_pressed)
{
    // Focusing sle by code notes "sle got", which the next line drops. Alt+D then has to leave no
    // trace, while Alt+S first moves the focus and then clicks, hence "sle lost" before "cb
    // clicked".
    window.sle.set_focus();
    taken();
    press("Alt+D");
    press("Alt+S");
    EXPECT_EQ(taken(), "sle lost, cb clicked");
    EXPECT_EQ(focused(), "cb");
    EXPECT_EQ(window.cb.text(), "保存[&S]");
}

TEST_F(controls, what_code_sets_raises_no_event)
{
    // Each setter here has a counterpart done by the operator that does raise an event, such as
    // picking from the list or clicking the box. The tabs behave differently:
    // tabs_tell_each_change shows that select() on them is told even from code.
    window.ddlb.add_item("丁", "4");
    window.ddlb.select(1);
    window.ddlb.set_text("自己写的");
    window.lb.add_item("一");
    window.lb.select(1);
    window.cbx.set_checked(true);
    window.rb_a2.set_checked(true);
    window.sle.set_text("文本");
    window.em.set_mask(rt::mask_kind::digits, "####");
    window.em.set_text("12");
    window.tv.select(window.tv.insert_last(0, "客户编码"));
    settle();
    EXPECT_EQ(taken(), "");
}

TEST_F(controls, hiding_and_disabling_the_focused_control_raises_no_focus_event)
{
    // Focus moves on by tab number, from sle at 20 to ddlb at 30 and then to em at 40. Both sle
    // and ddlb note focus changes, so an empty list proves that these moves stay silent.
    click(window.sle);
    taken();
    window.sle.disable();
    EXPECT_EQ(focused(), "ddlb");
    window.ddlb.hide();
    EXPECT_EQ(focused(), "em");
    EXPECT_EQ(taken(), "");
}

TEST_F(controls, a_click_is_told_after_the_mark_has_changed)
{
    click(window.cbx);
    click(window.cbx);
    EXPECT_EQ(taken(), "cbx on, cbx off");
}

TEST_F(controls, group_boxes_part_radio_buttons)
{
    EXPECT_TRUE(window.rb_a1.checked() && window.rb_b1.checked());
    click(window.rb_a2);
    EXPECT_FALSE(window.rb_a1.checked());
    EXPECT_TRUE(window.rb_b1.checked());
    click(window.rb_a2);
    EXPECT_TRUE(window.rb_a2.checked()) << "a second click does not take the mark away";
    // Code can take the mark away although a click can't, which leaves the group with no button
    // marked.
    window.rb_a2.set_checked(false);
    EXPECT_FALSE(window.rb_a1.checked() || window.rb_a2.checked());
}

// Characters count alike whether Chinese or Latin: "甲b丙d戊f" is cut after four to "甲b丙d". The text
// is marked before this second round, so what is typed replaces the old text and has the full
// limit to itself.
TEST_F(controls, a_field_takes_no_more_than_its_limit)
{
    click(window.sle);
    type("一二三四五六");
    EXPECT_EQ(window.sle.text(), "一二三四");
    window.mle.set_limit(4);
    click(window.mle);
    type("一二三四五六");
    window.mle.select_text();
    type("甲b丙d戊f");
    EXPECT_EQ(window.mle.text(), "甲b丙d");
}

TEST_F(controls, fields_of_one_line_take_no_control_character)
{
    for (rt::control *field : std::initializer_list<rt::control *> {&window.sle, &window.ddlb, &window.em}) {
        click(*field);
        for (const auto &[pasted, held] :
             {std::pair("\n隐身", "隐身"), {"运费\r\n", "运费"}, {"a\r\nb\t", "a b"}, {"\ta\x01\u2028b", "a  b"}}) {
            // Marks the whole text so that the paste replaces the value left by the previous
            // round.
            press("Ctrl+A");
            paste(pasted);
            EXPECT_EQ(field->text(), held) << field->own_name().toStdString();
        }
    }
}

// The limit applies after the line ends are gone: "\r\n1234\r\n" has eight characters but keeps
// all four digits. The character 𠮷 takes two UTF-16 units, so after "123" it would need a fifth;
// it is left out whole, since half of it would be an invalid text.
TEST_F(controls, a_limit_counts_what_stays_and_cuts_no_character_in_two)
{
    click(window.sle);
    for (const auto &[pasted, held] : {std::pair("\r\n1234\r\n", "1234"), {"123456", "1234"}, {"123𠮷", "123"}}) {
        press("Ctrl+A");
        paste(pasted);
        EXPECT_EQ(window.sle.text(), held);
    }
    // One unit is free behind "123", too little for this character, so nothing is added. The paste
    // at the start then finds room for just the "a", and the new text is cut rather than the old.
    type("𠮷");
    press(rt::key_home);
    paste("abc");
    EXPECT_EQ(window.sle.text(), "a123") << "what stood there stays";

    window.mle.set_limit(4);
    click(window.mle);
    paste("123𠮷");
    type("𠮷");
    EXPECT_EQ(window.mle.text(), "123");
}

TEST_F(controls, sorted_items_keep_their_values_and_tell_what_the_operator_picks)
{
    // Numbers count from 1 and may shift: "乙" is first until "丙" is sorted in before it, and its
    // value "B" moves along to number 2. A number kept from an earlier add_item() can thus go
    // stale in a sorted list. A text that isn't found gives 0.
    window.ddlb.add_item("乙", "B");
    const int first = window.ddlb.add_item("丙", "C");
    EXPECT_EQ(first, 1) << "by pinyin, bing comes before yi";
    EXPECT_EQ(window.ddlb.value(2), "B");
    EXPECT_EQ(window.ddlb.find_item("乙"), 2);
    EXPECT_EQ(window.ddlb.find_item("甲"), 0);
    EXPECT_EQ(window.ddlb.text(), "") << "items alone select nothing";

    click(window.ddlb);
    taken();
    // Opens the list and accepts its first item. Picking raises selectionchanged alone; the note
    // for typed text stays out.
    press("Alt+Down");
    press(rt::key_enter);
    EXPECT_EQ(taken(), "ddlb 1 丙");
    EXPECT_TRUE(window.ddlb.is_selected(1));

    // The letter is added to the picked "丙", and "丙丁" matches no item, so item 1 no longer counts
    // as selected. The change is told before the loss of focus.
    type("丁");
    press(rt::key_tab);
    EXPECT_EQ(taken(), "ddlb typed 丙丁, ddlb lost");
    EXPECT_FALSE(window.ddlb.is_selected(1));
}

/// The toolkit's dialogs have lists and numbers of their own.
TEST_F(controls, the_wheel_passes_over_a_closed_list_or_a_number_to_what_lies_around)
{
    for (const char *item : {"一", "二"}) window.ddlb.add_item(item);
    window.ddlb.select(1);
    click(window.sle);
    // Typing goes on after the wheel has turned over the list, so "12" shows that the wheel did
    // not take the focus from sle.
    type("1");
    turn_wheel(*window.ddlb.widget());
    type("2");
    EXPECT_EQ(window.sle.text(), "12");
    EXPECT_TRUE(window.ddlb.is_selected(1));

    // The scroll area owns the widget set into it, and that widget owns the list and the number,
    // so all are freed when the area leaves scope. The inner height of 2000 gives the scroll bar
    // something to scroll.
    QScrollArea around;
    auto *inside = new QWidget;
    inside->resize(100, 2000);
    auto *list = new QComboBox(inside);
    auto *number = new QSpinBox(inside);
    list->addItems({"甲", "乙", "丙"});
    // Both start away from their ends, at the middle of three items and at 5, so a wheel turn that
    // reached them would change them in either direction.
    list->setCurrentIndex(1);
    number->setValue(5);
    number->move(0, 50);
    around.setWidget(inside);
    around.show();
    around.activateWindow();
    const std::vector<QWidget *> both {list, number};
    // Covers all four pairs of focused control and control under the pointer, including those
    // where they are the same, as a focused control is the likeliest to take the wheel. The bar
    // goes back to 0 each time, so a value above 0 comes from this very turn.
    for (QWidget *focused : both)
        for (const QWidget *under : both) {
            focused->setFocus();
            around.verticalScrollBar()->setValue(0);
            turn_wheel(*under);
            EXPECT_GT(around.verticalScrollBar()->value(), 0);
            EXPECT_TRUE(focused->hasFocus());
        }
    EXPECT_EQ(list->currentText(), "乙");
    EXPECT_EQ(number->value(), 5);
}

TEST_F(controls, several_list_items_can_be_selected)
{
    // One digit for each item, from number 1 on: "010111" means that items 2, 4, 5 and 6 are
    // selected.
    const auto selected = [&] {
        std::string all;
        for (int number = 1; number <= window.lb.count(); ++number) all += window.lb.is_selected(number) ? '1' : '0';
        return all;
    };
    for (const char *item : {"一", "二"}) window.lb.add_item(item);
    window.lb.select(1);
    window.lb.select(2);
    click(window.lb); // below the items
    EXPECT_EQ(selected(), "11");
    for (const char *item : {"三", "四", "五", "六"}) window.lb.add_item(item);
    // A plain click switches one item and leaves the others: "110000" becomes "010000". Clicking
    // "四" adds the fourth and makes it the anchor, so the click with shift adds four to six. Shift
    // and Up then draw the end back to the fifth and drop the sixth.
    pick(window.lb, "一");
    EXPECT_EQ(selected(), "010000");
    pick(window.lb, "四");
    pick(window.lb, "六", rt::with_shift);
    EXPECT_EQ(selected(), "010111");
    press(rt::key_up, rt::with_shift);
    EXPECT_EQ(selected(), "010110");
    window.lb.clear();
    EXPECT_EQ(window.lb.count(), 0);
    EXPECT_EQ(window.lb.selected(), 0);
}

TEST_F(controls, a_tree_keeps_the_order_given_and_forgets_what_is_removed)
{
    // Parent 0 stands for the top level. "Z" goes in before "A" and stays there, so the tree does
    // not sort. A result of 0 from next() means that no sibling follows.
    const long codes = window.tv.insert_last(0, "客户编码");
    const long later = window.tv.insert_last(0, "临时编码");
    const long z = window.tv.insert_last(codes, "Z");
    const long a = window.tv.insert_last(codes, "A");
    EXPECT_EQ(window.tv.first_child(0), codes);
    EXPECT_EQ(window.tv.next(codes), later);
    EXPECT_EQ(window.tv.first_child(codes), z);
    EXPECT_EQ(window.tv.next(z), a);
    EXPECT_EQ(window.tv.next(a), 0);

    // Selecting by code makes no note; the single note expected comes from the enter key.
    window.tv.select(codes);
    window.tv.set_focus();
    press(rt::key_enter);
    EXPECT_EQ(taken(), "tv 客户编码");

    // Removing an item takes its children along. The number of a removed child may still be asked
    // for and gives an empty label.
    window.tv.remove(codes);
    EXPECT_EQ(window.tv.label(a), "");
    EXPECT_EQ(window.tv.first_child(0), later);
}

TEST_F(controls, tabs_tell_each_change)
{
    window.tabs.select(2);
    EXPECT_EQ(taken(), "tabs 1 to 2");
    EXPECT_EQ(window.tabs.selected(), 2);
}

struct masked
{
    const char *mask, *typed, *text;
};

// Digits beyond the mask and foreign letters are dropped one at a time, so "12a345" becomes
// "1234". Full-width digits and stops count as plain ones. Separators appear by themselves once
// more digits follow: "2012" alone gets none, while "20120507" gets both. A typed separator fills
// up a short month, turning "2012-5-" into "2012-05-", but a last part without one stays "7", and
// the short year "206" isn't filled up.
TEST_F(controls, edit_masks_admit_only_what_fits)
{
    for (const masked &one : std::initializer_list<masked> {
             {"####", "12a345", "1234"},
             {"####", "", ""},
             {"#####0.00", "-12.345", "-12.34"},
             {"###,##0.00", "1500。50", "1500.50"},
             {"###,##0.00", "－１２．３", "-12.3"},
             {"####", "１２", "12"},
             {"yyyy-mm-dd", "２０１２。５。０７", "2012-05-07"},
             {"yyyy-mm-dd", "20120507", "2012-05-07"},
             {"yyyy-mm-dd", "2012-5-7", "2012-05-7"},
             {"yyyy-mm-dd", "201205079", "2012-05-07"},
             {"yyyy-mm-dd", "206-12-13", "206-12-13"},
             {"yyyy-mm", "2012", "2012"},
             {"yyyy年mm月dd日", "20120507", "2012年05月07日"},
             {"hh:mm:ss", "235959", "23:59:59"},
         }) {
        window.em.set_text("");
        window.em.set_up({}, "", {.tab = 40, .mask = one.mask});
        click(window.em);
        type(one.typed);
        EXPECT_EQ(window.em.text().toStdString(), one.text) << one.mask << " typed " << one.typed;
    }
}

// --- What a click, a key and a paste do in a field of one line

QLineEdit &line_of(const rt::control &field)
{
    // Some fields are a line edit themselves and others hold one inside. The result of the search
    // is dereferenced at once, so call this only for a field that has one.
    auto *line = qobject_cast<QLineEdit *>(field.widget());
    return line ? *line : *field.widget()->findChild<QLineEdit *>();
}

/// With a button, before that character; the hand may slip while it is down.
void click_before(const rt::control &field, int character, int slip = 0, Qt::MouseButton button = Qt::LeftButton)
{
    QLineEdit &line = line_of(field);
    // Walks right pixel by pixel until the line reports the wanted place, which works for any font
    // and separator. The place is capped at the text's length, since the reported position can't
    // exceed it and the walk would not end: asking for 11 in "12" stops at 2.
    QPoint at(0, line.height() / 2);
    while (line.cursorPositionAt(at) < std::min(character, int(line.text().size()))) at.rx()++;
    QTest::mousePress(&line, button, {}, at);
    // A slip is in pixels and happens between press and release, so a large one is a drag.
    at.rx() += slip;
    if (slip) QTest::mouseMove(&line, at);
    QTest::mouseRelease(&line, button, {}, at);
    settle();
}

void compose(const rt::control &field, const QString &text)
{
    // Commits finished text the way an input method does, without key events, so checks tied to
    // key presses alone would miss it.
    QInputMethodEvent finished;
    finished.setCommitString(text);
    QApplication::sendEvent(field.widget(), &finished);
}

void paste_from_menu(const rt::control &field, const QString &text)
{
    QApplication::clipboard()->setText(text);
    QLineEdit &line = line_of(field);
    // The event is handled before sendEvent() returns, so the field's menu is already the active
    // popup on the next line; the code relies on that.
    QContextMenuEvent wanted(QContextMenuEvent::Mouse, {5, 5}, line.mapToGlobal(QPoint(5, 5)));
    QCoreApplication::sendEvent(&line, &wanted);
    auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
    // Finds the entry by the shortcut at the end of its label, which does not depend on the
    // language of the menu.
    const QString keys = QKeySequence(QKeySequence::Paste).toString(QKeySequence::NativeText);
    for (QAction *one : menu->actions())
        if (one->text().endsWith(keys)) one->trigger();
    menu->close();
    settle();
}

TEST_F(controls, a_field_that_is_entered_is_typed_anew)
{
    // The second half of the test needs five digits, "47911", so the mask has eight places and sle
    // gets more than its original limit of 4.
    window.em.set_up({}, "", {.tab = 40, .mask = "########"});
    window.sle.set_limit(20);
    for (rt::control *field : std::initializer_list<rt::control *> {&window.sle, &window.ddlb, &window.em}) {
        // Entering marks the whole value even if the mouse moves a few pixels, so "12" replaces
        // "4711". If such a slip counted as a drag, part of the old value would survive.
        for (const int slip : {0, 1, 4, -3}) {
            field->set_text("4711");
            window.cb.set_focus();
            click_before(*field, 2, slip);
            type("12");
            EXPECT_EQ(field->text(), "12") << field->own_name().toStdString() << " clicked with a slip of " << slip;
        }
        field->set_text("4711");
        // The field still has the focus from the round before, so this click places the caret:
        // "47", then the typed 9, then "11".
        click_before(*field, 2);
        type("9");
        EXPECT_EQ(field->text(), "47911") << field->own_name().toStdString() << " clicked once more";
    }
    click_before(window.em, 0, 60);
    EXPECT_TRUE(line_of(window.em).hasSelectedText()) << "a drag marks what it goes over";
}

TEST_F(controls, a_password_can_only_be_typed_anew)
{
    window.sle.set_up({}, "old", {.tab = 20, .limit = 8, .password = true});
    // In a plain field the second click would place the caret. Here both leave the old password
    // marked, since its characters can't be seen and mending it in the middle would be blind work.
    for (int clicks = 0; clicks < 2; ++clicks) click_before(window.sle, 3);
    type("newpa");
    click_before(window.sle, 5); // back from another window, say
    // Five characters stand there and the limit is 8, so "ss1" still fits and the rest is dropped.
    type("ss1 too long");
    EXPECT_EQ(window.sle.text(), "newpass1") << "his own typing goes on";
    // Keys that move the caret must not lift the mark either, or "new" would be joined to "old".
    for (const int key : {int(rt::key_end), int(rt::key_left)}) {
        window.cb.set_focus();
        window.sle.set_text("old");
        window.sle.set_focus();
        press(key);
        type("new");
        EXPECT_EQ(window.sle.text(), "new") << key;
    }
}

TEST_F(controls, who_comes_back_goes_on_where_he_was)
{
    window.sle.set_limit(20);
    for (const Qt::FocusReason reason : {Qt::ActiveWindowFocusReason, Qt::PopupFocusReason, Qt::MenuBarFocusReason}) {
        // Sends the two focus events directly with the given reason. Coming back for such a reason
        // must not mark the text as a normal entry does, otherwise " box" would replace "seal,".
        const auto look_away = [&] {
            for (const QEvent::Type type : {QEvent::FocusOut, QEvent::FocusIn}) {
                QFocusEvent event(type, reason);
                QApplication::sendEvent(window.sle.widget(), &event);
            }
        };
        window.sle.set_text("");
        click(window.sle);
        type("seal,");
        look_away();
        type(" box");
        EXPECT_EQ(window.sle.text(), "seal, box") << reason;
        press("Ctrl+A");
        look_away();
        type("9");
        EXPECT_EQ(window.sle.text(), "9") << "what was marked still is, " << reason;
    }
}

TEST_F(controls, an_amount_is_corrected_like_any_text)
{
    const auto back = [] { press(rt::key_back); };
    // These helpers return functions that act later, so a row of the table can list its steps in
    // order and the loop runs them once the field is ready.
    const auto caret = [&](int at) { return [this, at] { click_before(window.em, at); }; };
    const auto typed = [](const char *text) { return [text] { type(text); }; };
    const auto pasted = [](const char *text) { return [text] { paste(text); }; };
    // The comma of the keypad counts as the decimal point and gives "100.50", while the ordinary
    // comma stays a comma, as in "100,50".
    const auto on_keypad = [&] { QTest::keyEvent(QTest::Click, window.em.widget(), Qt::Key_Comma, Qt::KeypadModifier); };
    // With the caret behind "1234.50" there is no room for a third decimal, so "200" replaces the
    // whole. At 5 the caret stands before the decimals, and "75" overwrites them. After a deletion
    // the operator is mending: Back at 6 leaves "1234.0", and 7 makes it "1234.70". Text that
    // forms no amount, like "100 200", stays visible as entered instead of being turned into
    // another number, but two amounts with currency signs are refused and the old value remains.
    const struct
    {
        std::vector<std::function<void()>> hands; ///< in a field that holds 1234.50, clicked into once
        const char *text;
    } cases[] = {
        {{caret(6), back, typed("7")}, "1234.70"},
        {{caret(7), back, typed("7")}, "1234.57"},
        {{caret(7), back, typed("75")}, "1234.57"},
        {{caret(7), typed("200")}, "200"},
        {{caret(5), typed("75")}, "1234.75"},
        {{caret(4), typed(".75")}, "1234.75"},
        {{caret(0), typed("99.90")}, "99.90"},
        {{caret(1), back, typed("4.7")}, "4.7234.50"},
        {{typed("1,234.50")}, "1,234.50"},
        {{typed("1234.567")}, "1234.56"},
        {{pasted("1234.567")}, "1234.56"},
        {{typed("100,50")}, "100,50"},
        {{typed("100"), on_keypad, typed("50")}, "100.50"},
        {{pasted("\u200B1,234.50\uFEFF")}, "1,234.50"},
        {{pasted("100 200")}, "100 200"},
        {{typed("100 200")}, "100 200"},
        {{pasted("1.234,50")}, "1.234,50"},
        {{typed("1.234,50")}, "1.23,50"}, // no amount either
        {{pasted("100.50-200")}, "100.50-200"},
        {{pasted("￥100 ￥50")}, "1234.50"},
    };
    window.em.set_up({}, "", {.tab = 40, .mask = "###,##0.00"});
    for (int number = 0; const auto &one : cases) {
        window.em.set_text("1234.50");
        // Leaving and clicking again enters the field afresh with its value marked. Rows without
        // caret() therefore replace the value, and in rows with it that click is the second one
        // and places the caret.
        window.cb.set_focus();
        click_before(window.em, 2);
        for (const auto &hand : one.hands) hand();
        EXPECT_EQ(window.em.text(), one.text) << "case " << number;
        ++number;
    }
}

TEST_F(controls, one_or_two_digits_take_the_place_of_those_behind_the_caret)
{
    // In a full field, digits overwrite in place: "47" at 6 turns "00520365" into "00520347". A
    // typed separator steps over the one that stands there, so "2025-03" at the start replaces
    // year and month and leaves the day. If digits were deleted first, the new ones fill the gap
    // and nothing more is overwritten.
    const struct
    {
        const char *mask, *held;
        int caret, deleted;
        const char *typed, *text;
    } cases[] = {
        {"########", "00520365", 6, 0, "47", "00520347"},
        {"yyyy-mm-dd", "2026-04-28", 5, 0, "10", "2026-10-28"},
        {"yyyy-mm-dd", "2026-04-28", 5, 2, "10", "2026-10-28"},
        {"yyyy-mm-dd", "2026-04-28", 0, 4, "2025", "2025-04-28"},
        {"yyyy-mm-dd", "2026-04-28", 0, 0, "2025-03", "2025-03-28"},
        {"hh:mm:ss", "10:20:30", 3, 0, "45", "10:45:30"},
    };
    for (const auto &one : cases) {
        window.em.set_up({}, one.held, {.tab = 40, .mask = one.mask});
        // The first click enters the field and marks it; the second puts the caret at the wanted
        // place.
        for (int clicks = 0; clicks < 2; ++clicks) click_before(window.em, one.caret);
        for (int i = 0; i < one.deleted; ++i) press(rt::key_delete);
        type(one.typed);
        EXPECT_EQ(window.em.text(), one.text) << one.mask;
    }
}

TEST_F(controls, a_whole_value_counts_wherever_the_caret_stands)
{
    // The seed is fixed, so a failing round turns up again when the same build is run again.
    std::mt19937 chance(11);
    const auto pick = [&](int below) { return int(chance() % unsigned(below)); };
    for (const auto &[mask, held, wanted] : {std::tuple("########", "00520365", "00520332"),
                                             {"yyyy-mm-dd", "2012-05-07", "2026-01-31"},
                                             {"yyyy-mm", "2012-05", "2026-11"},
                                             {"yyyy年mm月dd日", "2012年05月07日", "2026年10月02日"},
                                             {"hh:mm:ss", "10:20:30", "23:59:58"}}) {
        window.em.set_up({}, "", {.tab = 40, .mask = mask});
        for (int round = 0; round < 40; ++round) {
            // Two rounds in three keep the whole value, as 99 exceeds its length; the others cut
            // it to between 0 and 9 characters, so that half-filled fields are tried too.
            window.em.set_text(QString(held).left(pick(3) ? 99 : pick(10)));
            if (pick(2)) window.cb.set_focus();
            QString way = "from \"" + window.em.text() + "\": click";
            click_before(window.em, pick(12));
            for (int moves = pick(4); moves > 0; --moves) {
                // Key 0 stands for another click, with a slip of 0 to 3 pixels, in place of a key
                // press.
                const int key = std::array {0, int(rt::key_home), int(rt::key_end), int(rt::key_left), int(rt::key_right)}[pick(5)];
                if (key)
                    press(key);
                else
                    click_before(window.em, pick(12), pick(4));
                way += QString(" %1").arg(key);
            }
            // The bare digits, "20260131" for "2026-01-31", which the mask has to divide again by
            // itself.
            const QString digits = QString(wanted).remove(QRegularExpression("[^0-9]"));
            // Six ways of entry must give the same value: typing with or without separators,
            // pasting by key or menu, typing three digits and pasting the rest, and committing
            // from an input method.
            const int hand = pick(6);
            if (hand == 0) type(digits);
            if (hand == 1) type(wanted);
            if (hand == 2) paste(wanted);
            if (hand == 3) paste_from_menu(window.em, wanted);
            if (hand == 4) type(digits.left(3)), paste(digits.mid(3));
            if (hand == 5) compose(window.em, digits);
            // Stops the test at the first failure; way then tells the starting text and the moves
            // that led there.
            ASSERT_EQ(window.em.text(), wanted) << way.toStdString() << ", hand " << hand;
        }
    }
}

TEST_F(controls, who_is_led_back_to_a_field_types_anew)
{
    window.em.set_up({}, "", {.tab = 40, .mask = "########"});
    click(window.em);
    for (const char *number : {"100004", "00100000", "12", "00100365"}) {
        type(number);
        EXPECT_EQ(window.em.text(), number);
        // The field has the focus already, yet asking for it again marks the value. Without that
        // mark, "12" would overwrite two digits or be added instead of replacing all eight.
        window.em.set_focus();
    }
}

TEST_F(controls, two_dates_at_once_are_none)
{
    window.em.set_up({}, "2026-01-31", {.tab = 40, .mask = "yyyy-mm-dd"});
    click(window.em);
    // A second date makes the paste ambiguous, so the old value stays, while a time behind the
    // date is dropped. Blanks at the ends go too, including the zero-width and no-break spaces
    // that can't be seen in a copied text.
    for (const auto &[pasted, held] : {std::pair("2026-05-07 2026-06-08", "2026-01-31"),
                                       {"2026-05-07 10:20:30", "2026-05-07"},
                                       {"2026-05-08 ", "2026-05-08"},
                                       {"\u200B2026-05-09\u00A0", "2026-05-09"}}) {
        paste(pasted);
        EXPECT_EQ(window.em.text(), held) << pasted;
    }
}

TEST_F(controls, the_last_of_two_whole_values_counts)
{
    for (const auto &[mask, first, second] : {std::tuple("########", "00520366", "00520365"), {"yyyy-mm-dd", "2026-01-31", "2026-02-28"}}) {
        // After the first value the caret stands at the end of a full field. The second value must
        // replace the first whether it follows directly or after End or Escape.
        for (const int between : {0, int(rt::key_end), int(rt::key_escape)}) {
            window.em.set_up({}, "", {.tab = 40, .mask = mask});
            click(window.em);
            type(first);
            if (between) press(between);
            type(second);
            EXPECT_EQ(window.em.text(), second) << between;
        }
    }
}

TEST_F(controls, a_list_of_numbers_takes_a_whole_one)
{
    window.ddlb.set_up({}, "", {.tab = 30, .editable = true, .mask = "########"});
    window.ddlb.set_text("00520302");
    // The second click puts the caret behind the eighth digit, where nothing more fits, so the
    // typed number has to replace the old one.
    for (int clicks = 0; clicks < 2; ++clicks) click_before(window.ddlb, 8);
    type("00520332");
    EXPECT_EQ(window.ddlb.text(), "00520332");
}

TEST_F(controls, a_number_that_has_no_room_beside_another_replaces_it)
{
    // The mask holds five digits, and "8443" with "443" behind it would need seven. Joining what
    // fits would give a number nobody typed, so the new one stands alone.
    window.em.set_up({}, "8443", {.tab = 40, .mask = "#####"});
    for (int clicks = 0; clicks < 2; ++clicks) click_before(window.em, 4);
    type("443");
    EXPECT_EQ(window.em.text(), "443");
    paste("80 8080");
    // Joined, these would be "80443", which fits the five places, so just the space between them
    // can cause the refusal.
    paste("80 443");
    EXPECT_EQ(window.em.text(), "443") << "two numbers make none";
}

TEST_F(controls, what_is_typed_after_an_arrow_replaces_the_number)
{
    window.em.set_up({}, "12", {.tab = 40, .mask = "####"});
    window.em.set_spin(1, "1", "99999");
    // The arrow must mark the number both when it brings the focus along and when the field had it
    // before.
    for (const bool had_focus : {false, true}) {
        if (!had_focus) window.cb.set_focus();
        window.em.set_text("12");
        QTest::mouseClick(window.em.widget()->findChildren<QToolButton *>()[0], Qt::LeftButton);
        settle();
        type("34");
        EXPECT_EQ(window.em.text(), "34");
    }
    window.cb.set_focus();
    window.em.set_text("12");
    QTest::mouseClick(window.em.widget()->findChildren<QToolButton *>()[0], Qt::LeftButton);
    settle();
    // Stepping 12 by one gives 11 or 13, so deleting the last digit leaves "1" whichever arrow was
    // pressed. This click places the caret because the arrow has already entered the field.
    click_before(window.em, 2);
    press(rt::key_back);
    EXPECT_EQ(window.em.text(), "1") << "a click into it puts the caret there";

    window.em.set_mask(rt::mask_kind::date, "yyyy-mm");
    window.em.set_text("2026-10");
    QTest::mouseClick(window.em.widget()->findChildren<QToolButton *>()[0], Qt::LeftButton);
    settle();
    // In a date only the stepped month is marked, so "04" leaves the year alone.
    type("04");
    EXPECT_EQ(window.em.text(), "2026-04") << "or its part that was stepped";
}

TEST_F(controls, arrows_step_what_the_cursor_stands_in)
{
    // Clicks into the field, moves the caret with the given keys and presses the arrow that points
    // the wanted way. The caret has to be placed first, since it decides which part of a date or
    // time is stepped.
    const auto step = [&](const QString &keys, Qt::ArrowType wanted) {
        click(window.em);
        queue(keys);
        settle();
        for (QToolButton *arrow : window.em.widget()->findChildren<QToolButton *>())
            if (arrow->arrowType() == wanted) QTest::mouseClick(arrow, Qt::LeftButton);
        settle();
        return window.em.text();
    };
    // clang-format off
    const struct
    {
        rt::mask_kind kind;
        const char *mask, *lowest, *highest, *before, *keys, *up, *down;
    } cases[] = {
        {rt::mask_kind::digits, "####",       "1",       "12", "11",         "Home",       "12",         "9"},
        {rt::mask_kind::digits, "####",       "1",       "12", "2",          "Home",       "5",          "2"},
        {rt::mask_kind::digits, "####",       "1",       "12", "",           "Home",       "3",          "1"},
        {rt::mask_kind::digits, "####",       "1",    "99999", "9998",       "Home",       "9999",       "9996"},
        {rt::mask_kind::date,   "yyyy-mm-dd", "",        "",   "2012-02-29", "Home",       "2015-02-28", "2012-02-28"},
        {rt::mask_kind::date,   "yyyy-mm-dd", "",        "",   "2012-12-31", "End",        "2013-01-03", "2012-12-31"},
        {rt::mask_kind::date,   "yyyy-mm",    "2010-01", "",   "2010-02",    "End",        "2010-05",    "2010-02"},
        {rt::mask_kind::date,   "yyyy-mm",    "2010-01", "",   "2009-11",    "End",        "2010-02",    "2010-01"},
        {rt::mask_kind::date,   "yyyy-mm",    "2010-01", "",   "9999-11",    "End",        "9999-12",    "9999-09"},
        {rt::mask_kind::time,   "hh:mm:ss",   "",        "",   "23:59:58",   "Home Right", "02:59:58",   "23:59:58"},
    };
    // clang-format on
    for (const auto &one : cases) {
        window.em.set_mask(one.kind, one.mask);
        window.em.set_spin(3, one.lowest, one.highest);
        window.em.set_text(one.before);
        EXPECT_EQ(step(one.keys, Qt::UpArrow), one.up) << one.before;
        // Starts from the result of the step up, not from the text set before, so 12 gives 9 and
        // 2015-02-28 gives 2012-02-28 and not the 29th.
        EXPECT_EQ(step(one.keys, Qt::DownArrow), one.down) << one.before;
    }
}

TEST_F(controls, tips_show_as_plain_text_while_they_are_wanted)
{
    bool are_wanted = true;
    // The condition refers to a local variable and is kept beyond this call, so the last line of
    // the test must replace it before the variable is gone.
    rt::show_tips_while([&] { return are_wanted; });
    const auto tip_after_resting_on = [](const rt::control &what) {
        QHelpEvent rest(QEvent::ToolTip, {5, 5}, what.widget()->mapToGlobal(QPoint(5, 5)));
        QCoreApplication::sendEvent(what.widget(), &rest);
        return QToolTip::text();
    };
    EXPECT_EQ(tip_after_resting_on(window.cb_off), "删除！") << "a disabled button's too";
    // The tag contains markup characters; finding them escaped shows that the tip will display
    // them as written and not as bold text.
    EXPECT_TRUE(tip_after_resting_on(window.cb).contains("&lt;b&gt;"));
    are_wanted = false;
    EXPECT_NE(tip_after_resting_on(window.cb_off), "删除！");
    rt::show_tips_while([] { return true; });
}

TEST_F(controls, a_pasted_number_loses_what_adorns_it)
{
    // Currency signs, blanks and line ends around a number are dropped and full-width characters
    // become plain ones, while the commas stay. Text that still holds a letter, or nothing at all,
    // is refused whole: the marked 7 must survive and not be deleted first.
    window.em.set_mask(rt::mask_kind::number, "###,##0.00");
    click(window.em);
    for (const auto &[pasted, held] :
         {std::pair("1234.50\r\n", "1234.50"), {"￥1,234.56", "1,234.56"}, {"　¥ １，２３４\t", "1,234"}, {"12x", "7"}, {" ", "7"}}) {
        window.em.set_text("7");
        window.em.select_text();
        paste(pasted);
        EXPECT_EQ(window.em.text(), held) << pasted;
    }
}

TEST_F(controls, cells_that_were_copied_together_are_no_number)
{
    // Without a check, "100\n200" would lose its line break and become 100200, which fits the six
    // places of the first mask. Breaks or tabs with digits on both sides therefore refuse the
    // paste; those with digits on one side only are dropped.
    for (const char *mask : {"######", "###,##0.00"}) {
        window.em.set_up({}, "", {.tab = 40, .mask = mask});
        click(window.em);
        for (const auto &[pasted, held] : {std::pair("100\n200", "7"),
                                           {"100\t200", "7"},
                                           {"100 \r\n￥200\r\n", "7"},
                                           {"１００\u2028２００", "7"},
                                           {"\t100\r\n", "100"},
                                           {"￥\t100", "100"}}) {
            window.em.set_text("7");
            window.em.select_text();
            paste(pasted);
            EXPECT_EQ(window.em.text(), held) << mask << " " << pasted;
        }
        window.em.set_text("7");
        // Home lifts the mark, so the paste goes in before the 7 instead of replacing it.
        press(rt::key_home);
        paste("12\r\n");
        EXPECT_EQ(window.em.text(), "127") << "the end of a copied cell parts nothing";
    }
}

TEST_F(controls, a_letter_does_not_wipe_marked_digits)
{
    for (const auto &[mask, text] : {std::pair("####", "2012"), std::pair("yyyy-mm-dd", "2012-05-07")}) {
        window.em.set_up({}, text, {.tab = 40, .mask = mask});
        click(window.em);
        window.em.select_text();
        // A refused character must be turned away before the marked text is deleted, otherwise a
        // slip of the finger would empty the field.
        type("x");
        EXPECT_EQ(window.em.text(), text);
    }
}

TEST_F(controls, a_disabled_buttons_access_key_types_nothing)
{
    click(window.sle);
    // The button can't be pressed, and the key must not fall through to the focused field as a
    // letter "D" either.
    press("Alt+D");
    EXPECT_EQ(window.sle.text(), "");
}

TEST_F(controls, a_date_can_be_corrected_in_place)
{
    window.em.set_up({}, "2012-05-07", {.tab = 40, .mask = "yyyy-mm-dd"});
    click(window.em);
    press(rt::key_home);
    // Five steps from the start put the caret behind the first hyphen, where "12" overwrites "05".
    // Back then removes the 2, and the typed 1 fills that gap: "2012-1-07" becomes "2012-11-07".
    for (int i = 0; i < 5; ++i) press(rt::key_right);
    type("12");
    EXPECT_EQ(window.em.text(), "2012-12-07");
    press(rt::key_back);
    EXPECT_EQ(window.em.text(), "2012-1-07");
    type("1");
    EXPECT_EQ(window.em.text(), "2012-11-07");
    press(rt::key_home);
    // Deleting the year must not pull month and day forward into its place.
    for (int i = 0; i < 4; ++i) press(rt::key_delete);
    EXPECT_EQ(window.em.text().right(6), "-11-07") << "an incomplete date keeps what is left";
}

TEST_F(controls, a_long_text_in_one_line_stays_usable)
{
    // A million characters without a break, followed by an empty last line. Going to the end and
    // then up moves the caret from that empty line into the long one.
    const QString line = QString("0123456789").repeated(100'000);
    window.mle.set_text("第一行\n" + line + "\n");
    click(window.mle);
    type("x");
    press(rt::key_end, rt::with_control);
    press(rt::key_up);
    settle();
    // Where the "x" lands depends on the spot clicked, so it is taken out before comparing; it
    // occurs nowhere in the original text.
    EXPECT_EQ(QString(window.mle.text()).remove('x'), "第一行\n" + line + "\n");
}

TEST_F(controls, a_long_line_is_edited_like_any_other)
{
    const QString line = QString("0123456789").repeated(500);
    window.mle.set_text(line);
    window.mle.set_focus();
    press(rt::key_home, rt::with_control);
    type("a");
    press(rt::key_enter);
    type("b");
    press(rt::key_end, rt::with_control);
    press(rt::key_enter);
    type("c");
    // The five thousand digits must come back in one piece, with no breaks but the two made with
    // the enter key.
    EXPECT_EQ(window.mle.text(), "a\nb" + line + "\nc");
}

} // namespace
