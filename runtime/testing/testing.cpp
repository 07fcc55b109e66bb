/*
 * Works the program as an operator would, in one process and by a clock that the test sets
 * forward. A test first says what will come up, which fills the queue `coming`; when the event
 * loop is about to wait for a box or window, `look_after` passes it to `attend`, which compares it
 * with the front of the queue and answers it or runs the test's work there. Keys and clicks go to
 * the widgets or windows through Qt, and `settle` lets their consequences run out. All this needs
 * a living `session`, which owns the state behind `current`. What does not fit becomes a gtest
 * failure.
 */
#include "runtime/testing/testing.h"

#include "runtime/core/files.h"
#include "runtime/core/mistakes.h"
#include "runtime/database/transaction.h"
#include "runtime/grid/rows_area_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/menu_body_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QAbstractButton>
#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMessageBox>
#include <QScreen>
#include <QTabBar>
#include <QTabWidget>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QTreeView>

#include <gtest/gtest.h>
#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformsessionmanager.h>
#include <qpa/qwindowsysteminterface.h>

#include <csignal>
#include <cstring>
#include <deque>
#include <unistd.h>

/// For gtest's messages.
static std::ostream &operator<<(std::ostream &out, const QString &text) { return out << text.toStdString(); }

/// What the font library keeps until the end of the process is no leak of ours, nor what OpenSSL keeps for a thread that
/// is still ending then.
extern "C" const char *__lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libcrypto"
#if QT_VERSION >= QT_VERSION_CHECK(6, 8, 0)
           "\nleak:libQt6Gui\nleak:libharfbuzz" // fonts again
#endif
        ;
}
extern "C" const char *__lsan_default_options() { return "print_suppressions=0"; }

namespace rt::testing {

namespace {

/// The printers of the machine that runs the tests are out of reach, for the programs that a test starts too.
const bool without_printers = qputenv("CUPS_SERVER", "/nowhere");

constexpr unsigned longest_test_seconds = 600; ///< a busy machine needs many
char last_attended[200] = "nothing";           ///< for the message of a test that hangs

// Runs as a signal handler, where allocating or using streams could lock up; hence the plain
// `write` and `_exit`, and a plain array for the text.
void end_hanging_test(int)
{
    for (const char *part : std::initializer_list<const char *> {"\nThe test hangs. What came up last: ", last_attended, "\n"})
        if (::write(STDERR_FILENO, part, std::strlen(part)) < 0) break;
    ::_exit(EXIT_FAILURE);
}

class mistake_watcher : public ::testing::EmptyTestEventListener
{
    void OnTestEnd(const ::testing::TestInfo &) override
    {
        for (const QString &mistake : take_mistakes()) ADD_FAILURE() << mistake;
    }
};
// Registers before `main` runs, and gtest then owns the watcher. gtest calls listeners in reverse
// order at a test's end, so these failures are added before the result printer, which was there
// earlier, reports the test.
const bool watching = (::testing::UnitTest::GetInstance()->listeners().Append(new mistake_watcher), true);

class driven_clock : public clock
{
public:
    QDateTime now() const override { return start_.addMSecs(passed_); }
    qint64 monotonic_ms() const override { return passed_; }
    bool set(const QDateTime &moment) override
    {
        // Moves only the time of day; timers that count by `monotonic_ms` notice nothing. With
        // 5000 ms passed, setting 12:00:00 makes the start 11:59:55, so that `now` gives 12:00:00.
        start_ = moment.addMSecs(-passed_);
        return true;
    }
    void sleep_ms(qint64 duration) override { passed_ += duration; }

private:
    static inline qint64 sessions_ = 0;
    qint64 passed_ = ++sessions_ * 1'000'000'000; // what one session has left behind is long ago in the next
    // Takes off what has passed, so each session begins at 10:00 of that day. It reads `passed_`,
    // which must therefore stay declared before it.
    QDateTime start_ = QDateTime(QDate(2014, 5, 15), QTime(10, 0)).addMSecs(-passed_);
};

/// What the test says will come up.
struct expected
{
    enum class what { message, question, file, window, error } kind;
    QString text {}, title {};
    answer given = answer::yes;
    std::function<void(window &)> work {};
    std::vector<std::pair<QString, QString>> entries {};
    bool typed = false;
    std::function<void()> work_at_box {};

    QString said() const
    {
        // Indexed by the enum, so both must keep the same order.
        static const QStringList kinds {"message", "question", "file dialog", "window", "error"};
        return kinds[int(kind)] + " \"" + text + "\"";
    }
};

struct state
{
    driven_clock time;
    QTemporaryDir folder;
    std::deque<expected> coming;
    QStringList said;
    std::function<void(window &)> work_in_any {};
};
state *current = nullptr;

/// Takes the next expectation if it is of that kind and fits; else fails the test.
std::optional<expected> take_expected(expected::what kind, const QString &text, const QString &title = {})
{
    const QString came = expected {kind, text}.said();
    std::snprintf(last_attended, sizeof last_attended, "%s", came.toUtf8().constData());
    if (current->coming.empty() && current->work_in_any) return expected {.kind = kind, .work = current->work_in_any};
    if (current->coming.empty()) {
        ADD_FAILURE() << "nobody expected the " << came;
        return {};
    }
    const expected next = current->coming.front();
    // Texts need only contain what was expected, while a title, if given, must be equal. For a
    // file dialog the text is the file to choose, so it is not compared. An expectation with work
    // at a box fits each kind, since `expect_box` does not say which will come.
    const bool fits = (next.kind == kind || next.work_at_box) && (kind == expected::what::file || text.contains(next.text))
                   && (next.title.isEmpty() || next.title == title);
    // An expectation that does not fit stays in front and is compared with the next arrival too.
    if (!fits) {
        ADD_FAILURE() << "there came the " << came << " (title \"" << title << "\") where the test expects the " << next.said();
        return {};
    }
    current->coming.pop_front();
    return next;
}

/// Whether the test has something to do there, which must end by closing.
bool was_worked_at(QDialog &dialog, const std::optional<expected> &found)
{
    if (!found || !found->work_at_box) return false;
    // The work may close and delete the dialog; the guarded pointer is then null and can still be
    // asked.
    const QPointer<QDialog> open = &dialog;
    found->work_at_box();
    settle();
    if (!open || !open->isVisible()) return true;
    ADD_FAILURE() << "the work at \"" << found->text << "\" has ended but it is still open";
    return false;
}

void answer_box(QMessageBox &box)
{
    current->said << box.text();
    const QList<QAbstractButton *> buttons = box.buttons();
    const bool question = buttons.size() > 1;
    const auto found = take_expected(question ? expected::what::question : expected::what::message, box.text(), box.windowTitle());
    // Without a fitting expectation the answer is as for no, so the box closes and the program
    // goes on after the failure. With Yes and No, the button pressed is the first whose being Yes
    // agrees with the answer.
    const bool yes = found && found->given == answer::yes;
    if (was_worked_at(box, found)) return;
    for (QAbstractButton *button : buttons)
        if (!question || (box.buttonRole(button) == QMessageBox::YesRole) == yes) return QTest::mouseClick(button, Qt::LeftButton);
}

void answer_files(QFileDialog &dialog);

/// As an operator does who sees the folder's files before he types.
void type_file(QFileDialog &dialog, const QString &name)
{
    const auto *files = dialog.findChild<QTreeView *>();
    constexpr int patience_ms = 30'000;
    // Qt fills the list from another thread, so this waits in real time, not by the driven clock.
    // An empty folder has nothing to wait for.
    const bool listed =
        QTest::qWaitFor([&] { return dialog.directory().isEmpty() || files->model()->rowCount(files->rootIndex()) > 0; }, patience_ms);
    EXPECT_TRUE(listed) << "the file dialog shows no files";
    type(name);
    press(key_enter);
    if (!dialog.isVisible()) return;
    // A name that the dialog refuses leaves it open; the next expectation, if it is a file, is
    // then used on the same dialog.
    if (!current->coming.empty() && current->coming.front().kind == expected::what::file) return answer_files(dialog); // he tries again
    ADD_FAILURE() << "the file dialog is still open after " << name << " and Enter";
    dialog.reject();
}

void answer_files(QFileDialog &dialog)
{
    const auto found = take_expected(expected::what::file, dialog.windowTitle());
    if (was_worked_at(dialog, found)) return;
    // An empty name stands for an operator who cancels. The dialog is also closed when nothing
    // fitting was expected or the work has left it open.
    if (!found || found->work_at_box || found->text.isEmpty()) return dialog.reject();
    if (found->typed) return type_file(dialog, found->text);
    // Only for opening: a name to save under need not exist yet.
    if (dialog.acceptMode() == QFileDialog::AcceptOpen && !file_exists(found->text) && !folder_exists(found->text)) {
        ADD_FAILURE() << "there is no file " << found->text << " to choose";
        return dialog.reject();
    }
    dialog.findChild<QLineEdit *>("fileNameEdit")->setText(path(found->text)); // `selectFile` respects a field that has the focus
    // `accept` is protected in QFileDialog but public in QDialog, and being virtual it still runs
    // the file dialog's own.
    static_cast<QDialog &>(dialog).accept();
}

/// The fields with their captions.
QList<std::pair<QString, QWidget *>> fields_of(const QDialog &dialog)
{
    QList<std::pair<QString, QWidget *>> fields;
    for (const QLabel *caption : dialog.findChildren<QLabel *>())
        if (QWidget *field = caption->buddy(); field && field->isVisible()) fields.emplaceBack(caption->text(), field);
    return fields;
}

void enter(const QDialog &dialog, const QString &caption, const QString &entry)
{
    // A disabled field, or a list without that entry, leaves the loop and ends in the failure
    // below. In a text field Ctrl+A selects the old content first, so that typing replaces it.
    for (const auto &[found, field] : fields_of(dialog)) {
        if (found != caption) continue;
        if (!field->isEnabled()) break;
        auto *list = qobject_cast<QComboBox *>(field);
        if (list && list->findText(entry) < 0) break;
        if (list) return list->setCurrentText(entry);
        field->setFocus();
        QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
        return QTest::keyClicks(field, entry);
    }
    ADD_FAILURE() << "\"" << dialog.windowTitle() << "\" does not take \"" << entry << "\" as " << caption;
}

void answer_dialog(QDialog &dialog)
{
    QStringList shown;
    // Notes what the dialog offers before anything is entered: the captions "From:" and "To:" with
    // 1 and 5 give "From:1 To:5". The property serves fields of different classes without a cast;
    // one that lacks it adds only its caption.
    for (const auto &[caption, field] : fields_of(dialog)) {
        const auto *list = qobject_cast<QComboBox *>(field);
        shown << caption + (list ? list->currentText() : field->property("text").toString());
    }
    if (!shown.isEmpty()) current->said << shown.join(' ');
    const auto found = take_expected(expected::what::question, dialog.windowTitle());
    if (!found || found->given != answer::yes) return dialog.reject();
    for (const auto &[caption, entry] : found->entries) enter(dialog, caption, entry);
    dialog.accept();
}

void work_in(window &opened)
{
    const QString name = opened.class_name();
    if (const auto found = take_expected(expected::what::window, name)) {
        found->work(opened);
        settle();
        // The work may have destroyed the window, so `opened` is only compared by address here.
        // One that is still open gets abandoned below, or the program would go on waiting for it.
        if (find_window(name) != &opened) return;
        ADD_FAILURE() << "the work in " << name << " has ended but the window is still open";
    }
    if (find_window(name) == &opened) abandon(opened);
}

window *window_of(const QWidget *widget)
{
    for (window *one : open_windows())
        if (one->host_widget() == widget || one->host_widget()->window() == widget) return one;
    return nullptr;
}

void attend(waiting &wait)
{
    // Set before answering, because that runs events again and `look_after` would otherwise see to
    // the same wait twice.
    wait.attended = true;
    // Message boxes and file dialogs are QDialogs too, so the general case must come after them.
    if (auto *box = qobject_cast<QMessageBox *>(wait.for_what)) return answer_box(*box);
    if (auto *files = qobject_cast<QFileDialog *>(wait.for_what)) return answer_files(*files);
    if (auto *dialog = qobject_cast<QDialog *>(wait.for_what)) return answer_dialog(*dialog);
    if (window *opened = window_of(wait.for_what)) work_in(*opened);
}

/// Sees to the box or window that is waited for, as soon as nothing else goes on.
void look_after()
{
    waiting *const wait = waiting::innermost();
    if (!current || !wait || wait->attended) return;
    const window *opened = window_of(wait->for_what);
    // Attending too early would answer a box while the program still has events to run or the
    // window is still opening. So it looks again after 1 ms, until no event runs deeper than the
    // wait itself and nothing is queued.
    if (running_events() > wait->depth || calls_pending() || stillness::holds() || QWindowSystemInterface::windowSystemEventsQueued()
        || (opened && is_opening(*opened)))
        QTimer::singleShot(1, look_after);
    else
        deliver([&] { attend(*wait); });
}

void start_once()
{
    // Qt allows one application object in a process, so the sessions share it. The environment
    // below must be set before the toolkit starts and reads it.
    if (QApplication::instance()) return;
    static QTemporaryDir folder;
    for (const char *place : {"XDG_RUNTIME_DIR", "XDG_CONFIG_HOME"}) qputenv(place, folder.path().toUtf8());
    if (qEnvironmentVariable("QT_QPA_PLATFORM", "offscreen") == "offscreen") {
        const QString screens = folder.filePath("screens.json");
        write_file(screens, R"({"screens": [{"name": "left", "x": 0, "y": 0, "width": 1280, "height": 1024},
                                             {"name": "main", "x": 1280, "y": 0, "width": 1280, "height": 1024}]})");
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screens.toUtf8());
    }
    // Static, so that the lambda needs no capture and can be passed as a plain function pointer.
    static const QtMessageHandler tell = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &where, const QString &text) {
        if (!text.startsWith("This plugin does not support")) tell(type, where, text);
    });
    // QApplication keeps references to these, so they must live as long as it does.
    static int argc = 1;
    static char name[] = "test";
    static char *argv[] = {name, nullptr};
    start_toolkit(argc, argv);
    QWindowSystemInterface::handlePrimaryScreenChanged(QGuiApplication::screens().last()->handle());
    // The loop is about to block when it has nothing left to do, which is the moment to see
    // whether a box or window waits for an answer. The timer lets `look_after` run from the loop
    // itself, not within this signal.
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, qApp, [] {
        const waiting *wait = waiting::innermost();
        if (wait && !wait->attended) QTimer::singleShot(0, look_after);
    });
}

void check_error(const error_record &what)
{
    // Errors are looked for in the whole queue, not just in front. But `take_expected` looks only
    // in front, so an error expected before a box must have come by the time the box does.
    const auto found = std::ranges::find_if(
        current->coming, [&](const expected &one) { return one.kind == expected::what::error && what.text.contains(one.text); });
    if (found != current->coming.end())
        current->coming.erase(found);
    else
        ADD_FAILURE() << "run-time error in " << what.window << "." << what.object << "." << what.event << ": " << what.text;
}

/// Gives the focus back to the window in front when the one that had it has gone, as a desktop does.
void activate_front()
{
    // Without an open window `top_window` would throw, hence the second test. A box or window that
    // is waited for goes before any other.
    if (QApplication::activeWindow() || open_windows().empty()) return;
    QWidget *front = waiting::innermost() ? waiting::innermost()->for_what : top_window().host_widget()->window();
    if (front->isVisible() && !(front->windowFlags() & Qt::WindowDoesNotAcceptFocus)) front->activateWindow();
}

Qt::KeyboardModifiers to_toolkit(int modifiers)
{
    Qt::KeyboardModifiers held;
    if (modifiers & with_shift) held |= Qt::ShiftModifier;
    if (modifiers & with_control) held |= Qt::ControlModifier;
    if (modifiers & with_alt) held |= Qt::AltModifier;
    return held;
}

/// Whether the operator could click into that control now; fails the test if not.
bool within_reach(const control &what)
{
    const waiting *wait = waiting::innermost();
    const QWidget *widget = what.widget();
    const char *obstacle = nullptr;
    if (!widget || !widget->isVisible())
        obstacle = " is not to be seen";
    else if (!widget->isEnabled())
        obstacle = " is disabled";
    else if (wait && wait->for_what != widget->window())
        obstacle = " is behind another window that waits";
    if (obstacle) ADD_FAILURE() << what.own_name() << " of " << what.class_name() << obstacle;
    return !obstacle;
}

void click_at(const control &what, QPoint in_window, bool twice)
{
    QWidget *const shown = what.host_window().host_widget()->window();
    const QPoint at = what.host_window().host_widget()->mapTo(shown, in_window);
    QWidget *hit = shown->childAt(at);
    // The topmost child at that point must be the control's widget or lie within it, like the
    // viewport of a list. Anything else would get the click in its place.
    if (!hit || (hit != what.widget() && !what.widget()->isAncestorOf(hit))) {
        ADD_FAILURE() << what.own_name() << " of " << what.class_name() << " is covered";
        return;
    }
    const QPoint there = hit->mapFrom(shown, at);
    QTest::mouseClick(hit, Qt::LeftButton, {}, there);
    if (twice) QTest::mouseDClick(hit, Qt::LeftButton, {}, there);
    settle();
}

QWidget *focus()
{
    // An open popup gets the keys before the widget that has the focus.
    if (QWidget *popup = QApplication::activePopupWidget()) return popup->focusWidget() ? popup->focusWidget() : popup;
    if (QWidget *widget = QApplication::focusWidget()) return widget;
    return top_window().host_widget();
}

control *find_in(const host &where, const QString &own_name)
{
    for (control *one : where.controls()) {
        if (one->own_name() == own_name) return one;
        const auto *inner = dynamic_cast<const host *>(one);
        if (control *found = inner ? find_in(*inner, own_name) : nullptr) return found;
    }
    return nullptr;
}

} // namespace

session::session()
{
    start_once();
    // Must stand before the clock and the error handler are set, since both lead into this state.
    current = new state;
    qputenv("VORN_HOME", current->folder.path().toUtf8());
    qunsetenv("PRINT_TO");
    use_clock(&current->time);
    on_error = check_error;
    std::signal(SIGALRM, end_hanging_test);
    ::alarm(longest_test_seconds);
    for (const char *part : {"ini", "database", "image", "help", "vorn09", "temp", "report"}) make_folder(part);
}

session::~session()
{
    // Lets a last box still come up and use its expectation, before `messages` reports those left
    // over as failures.
    settle();
    messages();
    for (window *left : open_windows())
        if (!has_closed(*left)) abandon(*left);
    settle();
    // Comes after the windows are gone, whose closing may still use the database, and while the
    // driven clock is still in place.
    sqlca.disconnect();
    ::alarm(0);
    on_error = {};
    use_clock(nullptr);
    delete std::exchange(current, nullptr);
}

QString session::folder() const { return current->folder.path(); }

void expect_message(const QString &text, const QString &title) { current->coming.push_back({expected::what::message, text, title}); }

void expect_question(const QString &text, answer given) { current->coming.push_back({expected::what::question, text, {}, given}); }

void expect_box(const QString &text, std::function<void()> work)
{
    // Filed as a question, but `take_expected` lets it fit a message or a file dialog as well
    // because of the work.
    current->coming.push_back({.kind = expected::what::question, .text = text, .work_at_box = std::move(work)});
}

void expect_dialog(const QString &title, const std::vector<std::pair<QString, QString>> &entries)
{
    current->coming.push_back({.kind = expected::what::question, .text = title, .entries = entries});
}

void accept_anything(std::function<void(window &)> work) { current->work_in_any = std::move(work); }

void expect_file(const QString &chosen) { current->coming.push_back({expected::what::file, chosen}); }

void expect_typed_file(const QString &typed) { current->coming.push_back({.kind = expected::what::file, .text = typed, .typed = true}); }

void expect_window(const QString &class_name, std::function<void(window &)> work)
{
    current->coming.push_back({expected::what::window, class_name, {}, answer::yes, std::move(work)});
}

void expect_error(const QString &text) { current->coming.push_back({expected::what::error, text}); }

// Call it when what was expected should have come: what is still in the queue fails the test and
// is dropped. The texts are handed over, so a second call returns only later ones.
QStringList messages()
{
    for (const expected &missing : std::exchange(current->coming, {})) ADD_FAILURE() << "there came no " << missing.said();
    return std::exchange(current->said, {});
}

void press(int key, int modifiers)
{
    // clang-format off
    static const QHash<int, Qt::Key> names {
        {key_back, Qt::Key_Backspace}, {key_tab, Qt::Key_Tab},        {key_enter, Qt::Key_Return},     {key_escape, Qt::Key_Escape},
        {key_page_up, Qt::Key_PageUp}, {key_page_down, Qt::Key_PageDown}, {key_end, Qt::Key_End},      {key_home, Qt::Key_Home},
        {key_left, Qt::Key_Left},      {key_up, Qt::Key_Up},          {key_right, Qt::Key_Right},      {key_down, Qt::Key_Down},
        {key_insert, Qt::Key_Insert},  {key_delete, Qt::Key_Delete},
    };
    // clang-format on
    Qt::KeyboardModifiers held = to_toolkit(modifiers);
    // A key outside the table passes with its own number, which suits letters and digits: 65 is A
    // in Qt too.
    Qt::Key pressed = names.value(key, Qt::Key(key));
    // The function keys must be tested first, as their numbers also pass the test for the number
    // pad. `key_f1` + 4 becomes F5; `key_numpad0` + 7 becomes 7 with the keypad modifier.
    if (key >= key_f1) {
        pressed = Qt::Key(Qt::Key_F1 + key - key_f1);
    } else if (key >= key_numpad0) {
        pressed = Qt::Key(Qt::Key_0 + key - key_numpad0);
        held |= Qt::KeypadModifier;
    } else if (key == key_tab && modifiers & with_shift) {
        // Qt reports Shift+Tab as a key of its own.
        pressed = Qt::Key_Backtab;
    }
    settle();
    QTest::keyClick(focus(), pressed, held);
    settle();
}

void press(const QString &shortcut)
{
    const QKeyCombination keys = QKeySequence(shortcut)[0];
    settle();
    QTest::keyClick(focus(), keys.key(), keys.keyboardModifiers());
    settle();
}

void press_close_key()
{
    settle();
    top_window().host_widget()->window()->close();
    settle();
}

void type(const QString &text)
{
    settle();
    // Goes by whole characters, so one that takes two UTF-16 units is not split. The focus is
    // asked for each time, since a character may move it to the next field.
    for (const char32_t character : text.toUcs4()) {
        QWidget *const target = focus();
        // ASCII characters go as keys, others, such as Chinese ones, as finished text from an
        // input method.
        if (character < 128) {
            QTest::keyClick(target, char(character));
            continue;
        }
        QInputMethodEvent composed;
        composed.setCommitString(QString::fromUcs4(&character, 1));
        QApplication::sendEvent(target, &composed);
    }
    settle();
}

namespace {

// Plays the platform's input method with one composition at a time. A text being composed is shown
// but not yet entered. Depending on `gives_on_reset`, it is entered by `reset` and `commit` does
// nothing, or it is entered by `commit` and dropped by `reset`.
class input_method : public QPlatformInputContext
{
public:
    void compose(const QString &text, bool gives_on_reset)
    {
        composed_ = text;
        gives_on_reset_ = gives_on_reset;
        QInputMethodEvent shown(text, {});
        QApplication::sendEvent(focus(), &shown);
    }
    bool isValid() const override { return true; }
    void reset() override { gives_on_reset_ ? give() : composed_.clear(); }
    void commit() override
    {
        if (!gives_on_reset_) give();
    }

private:
    void give()
    {
        QInputMethodEvent finished;
        // Emptied before the event is sent: should handling it lead to another reset or commit,
        // nothing is left to enter twice.
        finished.setCommitString(std::exchange(composed_, {}));
        if (!finished.commitString().isEmpty()) QApplication::sendEvent(focus(), &finished);
    }

    QString composed_;
    bool gives_on_reset_ = false;
};

} // namespace

bool compose(const QString &text, bool gives_on_reset)
{
    // Static, because Qt keeps the pointer to it after this function has returned.
    static input_method only;
    settle();
    QInputMethodQueryEvent wanted(Qt::ImEnabled);
    QApplication::sendEvent(focus(), &wanted);
    if (!wanted.value(Qt::ImEnabled).toBool()) return false;
    QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = &only;
    only.compose(text, gives_on_reset);
    return true;
}

void paste(const QString &text)
{
    QApplication::clipboard()->setText(text);
    press("Ctrl+V");
}

void look_away()
{
    using toolkit = QWindowSystemInterface;
    settle();
    QWindow *const here = QGuiApplication::focusWindow();
#if QT_VERSION < QT_VERSION_CHECK(6, 7, 0)
    const auto activate = toolkit::handleWindowActivated<toolkit::SynchronousDelivery>;
#else
    const auto activate = toolkit::handleFocusWindowChanged<toolkit::SynchronousDelivery>;
#endif
    // Takes the focus from all windows and gives it back to the same one, delivered at once so
    // that both changes are really seen.
    for (QWindow *active : {static_cast<QWindow *>(nullptr), here}) activate(active, Qt::ActiveWindowFocusReason);
    settle();
}

static void click_middle(control &what, bool twice)
{
    settle();
    if (!within_reach(what)) return;
    click_at(what, what.widget()->mapTo(what.host_window().host_widget(), what.widget()->rect().center()), twice);
}

// Only asks: unlike `within_reach` it does not fail the test, nor does it look at windows that
// wait. The control must have a widget.
bool can_be_clicked(const control &what) { return what.widget()->isVisible() && what.widget()->isEnabled(); }

void click(control &what) { click_middle(what, false); }

void doubleclick(control &what) { click_middle(what, true); }

void click(grid &what, long row, const QString &object)
{
    settle();
    if (within_reach(what)) click_at(what, to_pixels(what.cell_place(row, object)).center(), false);
}

void doubleclick(grid &what, long row, const QString &object)
{
    settle();
    if (within_reach(what)) click_at(what, to_pixels(what.cell_place(row, object)).center(), true);
}

void pick(grid &what, long entry)
{
    const auto open_list = [&]() -> rows_area * {
        for (QWidget *one : QApplication::topLevelWidgets())
            if (auto *list = dynamic_cast<rows_area *>(one); list && list->isVisible()) return list;
        return nullptr;
    };
    settle();
    // A list that is already open is used as it is; opening goes through `deliver`, like an event
    // of the program.
    if (!open_list()) deliver([&] { what.open_list(); });
    rows_area *list = open_list();
    if (!list) {
        ADD_FAILURE() << what.own_name() << " has no list at " << what.current_column();
        return;
    }
    // Scrolls first, as the box of a row out of view is no place to click.
    list->reveal(entry);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->row_box(entry).center());
    settle();
}

void pick(control &what, const QString &entry, int modifiers)
{
    settle();
    if (!within_reach(what)) return;
    if (auto *tabs = qobject_cast<QTabWidget *>(what.widget())) {
        for (int page = 0; page < tabs->count(); ++page)
            if (tabs->tabText(page) == entry) QTest::mouseClick(tabs->tabBar(), Qt::LeftButton, {}, tabs->tabBar()->tabRect(page).center());
        return settle();
    }
    auto *field = qobject_cast<QComboBox *>(what.widget());
    if (field) field->showPopup();
    auto *list = field ? field->view() : qobject_cast<QAbstractItemView *>(what.widget());
    const QAbstractItemModel &entries = *list->model();
    // Searches below the top level too, so entries deep in a tree are found; the text must be
    // equal, and the first hit counts.
    const QModelIndexList found = entries.match(entries.index(0, 0), Qt::DisplayRole, entry, 1, Qt::MatchExactly | Qt::MatchRecursive);
    if (found.empty()) {
        ADD_FAILURE() << what.own_name() << " has no entry " << entry;
        return;
    }
    list->scrollTo(found[0]);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, to_toolkit(modifiers), list->visualRect(found[0]).center());
    if (field) field->activateWindow(); // without a display nothing does that once the list has closed
    settle();
}

void click_menu(const QString &item_name)
{
    settle();
    menu_item *item = frame() && frame()->menu() ? frame()->menu()->find(item_name) : nullptr;
    if (!item) {
        ADD_FAILURE() << "the frame's menu has no item " << item_name;
        return;
    }
    const menu_item *const bar = &frame()->menu()->bar();
    // Walks from the item up to the bar, since a disabled or hidden menu above makes the item
    // unreachable as well. An item whose chain ends before the bar fails too, by the null test.
    for (menu_item *above = item; above != bar; above = above->internals().above) {
        if (above && above->is_enabled() && above->is_visible()) continue;
        ADD_FAILURE() << "the menu item " << item_name << " cannot be chosen";
        return;
    }
    item->internals().action.trigger();
    settle();
}

/// When the next event happens, by the clock that `pass` sets forward.
static ulong next_moment(int ms_later = 1)
{
    // Is never set back, so events get later times even while the clock stands still: with the
    // clock at 1000000000, the third event of 1 ms gets 1000000003. Qt tells double clicks by
    // these times.
    static ulong events = 0;
    events += ms_later;
    return ulong(current->time.monotonic_ms()) + events;
}

static void queue_event(QEvent::Type type, const QString &key, bool repeats = false, bool tells_time = true)
{
    using toolkit = QWindowSystemInterface;
    const QKeyCombination pressed = QKeySequence(key)[0];
    const QString text(QLatin1Char(QTest::keyToAscii(pressed.key())));
    // Only queues: the key goes to the window that has the focus now, but is handled when events
    // next run. Without `tells_time` its time is 0.
    toolkit::handleKeyEvent<toolkit::AsynchronousDelivery>(QGuiApplication::focusWindow(), tells_time ? next_moment() : 0, type,
                                                           pressed.key(), pressed.keyboardModifiers(), text, repeats);
}

void queue(const QString &keys)
{
    for (const QString &one : keys.split(' '))
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) queue_event(type, one);
}

void queue_repeats(const QString &key, int count)
{
    // A repeat is a release followed by a press, as X11 sends it. The key is thus down at the end,
    // and `queue_up` must let it go.
    for (int i = 0; i < count; ++i)
        for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) queue_event(type, key, true);
}

void queue_down(const QString &key, bool tells_time) { queue_event(QEvent::KeyPress, key, false, tells_time); }

void queue_up(const QString &key, bool tells_time) { queue_event(QEvent::KeyRelease, key, false, tells_time); }

template <class Delivery>
static void send_mouse(QWindow *to, QEvent::Type type, QPoint on_screen, Qt::MouseButton button, Qt::MouseButtons held, int ms_later = 1)
{
    QWindowSystemInterface::handleMouseEvent<Delivery>(to, next_moment(ms_later), to->mapFromGlobal(on_screen), on_screen, held, button,
                                                       type);
}

/// The window that stands there now gets it, whatever comes up or goes before it is delivered.
static void queue_click_at(QPoint on_screen)
{
    using later = QWindowSystemInterface::AsynchronousDelivery;
    QWindow *const hit = QGuiApplication::topLevelAt(on_screen);
    send_mouse<later>(hit, QEvent::MouseButtonPress, on_screen, Qt::LeftButton, Qt::LeftButton);
    send_mouse<later>(hit, QEvent::MouseButtonRelease, on_screen, Qt::LeftButton, {});
}

using at_once = QWindowSystemInterface::SynchronousDelivery;
static constexpr int hand_ms = 40, pause_ms = 2000;

void click(QPoint on_screen, int times, Qt::MouseButton with)
{
    settle();
    for (int i = 0; i < times; ++i) {
        QWindow *const hit = QGuiApplication::topLevelAt(on_screen);
        // The first press comes 2000 ms after the last event, so it makes no double click with an
        // earlier one. Later presses follow the one before by 80 ms, 40 down and 40 up, and count
        // together. The window is looked up anew each time, as a click may bring up another.
        send_mouse<at_once>(hit, QEvent::MouseButtonPress, on_screen, with, with, i ? hand_ms : pause_ms);
        send_mouse<at_once>(hit, QEvent::MouseButtonRelease, on_screen, with, {}, hand_ms);
    }
    settle();
}

void drag(QPoint from, QPoint to, int ms, int after_ms, Qt::MouseButton with)
{
    settle();
    QWindow *const hit = QGuiApplication::topLevelAt(from);
    send_mouse<at_once>(hit, QEvent::MouseButtonPress, from, with, with, after_ms);
    // The way takes five equal parts: with 500 ms, moves at 100, 200, 300 and 400 ms reach a
    // quarter, half, three quarters and the end, and the button goes up at 500. They all go to the
    // window that got the press, even outside it.
    for (int step = 1; step <= 4; ++step)
        send_mouse<at_once>(hit, QEvent::MouseMove, from + (to - from) * step / 4, Qt::NoButton, with, ms / 5);
    send_mouse<at_once>(hit, QEvent::MouseButtonRelease, to, with, {}, ms / 5);
    settle();
}

void turn_wheel(const QWidget &over)
{
    settle();
    const QPoint at = over.mapToGlobal(over.rect().center());
    QWindow *const hit = QGuiApplication::topLevelAt(at);
    // One notch towards the user, which scrolls down.
    QWindowSystemInterface::handleWheelEvent(hit, next_moment(), hit->mapFromGlobal(at), at, {}, {0, -120});
    settle();
}

void queue_click(const control &what) { queue_click_at(what.widget()->mapToGlobal(what.widget()->rect().center())); }

void queue_click(const QString &button)
{
    const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
    for (const QAbstractButton *one : box ? box->buttons() : QList<QAbstractButton *>())
        if (one->text() == button) return queue_click_at(one->mapToGlobal(one->rect().center()));
    ADD_FAILURE() << "no box with " << button << " is up";
}

void queue_click(const grid &what, long row, const QString &object)
{
    queue_click_at(what.host_window().host_widget()->mapToGlobal(to_pixels(what.cell_place(row, object)).center()));
}

// What the program waits for goes first, then the active window. The frame is passed over there,
// since its front sheet is what the operator works in. With neither, the last of the open windows
// is taken; without any it throws.
window &top_window()
{
    if (const waiting *wait = waiting::innermost())
        if (window *waited_for = window_of(wait->for_what)) return *waited_for;
    if (window *active = window_of(QApplication::activeWindow()); active && active != frame()) return *active;
    if (frame() && !frame()->sheets().empty()) return *frame()->sheets().front();
    if (open_windows().empty()) throw std::runtime_error("no window is open");
    return *open_windows().back();
}

control &find(const QString &own_name)
{
    window &top = top_window();
    if (control *found = find_in(top, own_name)) return *found;
    throw std::runtime_error((top.class_name() + " has no control " + own_name).toStdString());
}

void log_out()
{
    QPlatformSessionManager({}, {}).appCommitData();
    settle();
}

void settle()
{
    // The limit keeps a program that goes on calling itself from holding the test here for ever.
    for (int round = 0; round < 1000; ++round) {
        handle_events();
        run_due_timers();
        // Qt puts off `deleteLater` until control is back in the loop where it was called, which
        // may not happen during a test, so these events are sent by hand.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (calls_pending()) continue;
        activate_front();
        if (std::ranges::none_of(open_windows(), [](const window *one) { return is_opening(*one); })) return;
        QThread::msleep(1);
    }
}

void pass(double seconds)
{
    const qint64 end = current->time.monotonic_ms() + qint64(seconds * 1000);
    // Goes from tick to tick, so that each timer runs at its own time and may set the next: a
    // one-second timer during `pass(3)` runs at 1000, 2000 and 3000 ms, not once at the end. A
    // negative `next_tick` ends the loop.
    for (qint64 due; (due = next_tick()) >= 0 && due <= end;) {
        current->time.sleep_ms(std::max<qint64>(due - current->time.monotonic_ms(), 0));
        settle();
    }
    current->time.sleep_ms(std::max<qint64>(end - current->time.monotonic_ms(), 0));
    settle();
}

void set_clock(const QDateTime &moment) { current->time.set(moment); }

void save_picture(window &what, const QString &file)
{
    settle();
    QWidget *shown = what.host_widget()->window();
    // A sheet within the frame is pictured alone, not with the whole frame around it.
    if (auto *sheet = qobject_cast<QMdiSubWindow *>(what.host_widget()->parentWidget())) shown = sheet;
    if (!shown->grab().save(file)) ADD_FAILURE() << "no picture could be written to " << file;
}

} // namespace rt::testing
