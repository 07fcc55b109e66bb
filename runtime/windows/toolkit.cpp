#include "runtime/windows/toolkit_p.h"

#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/windows/application.h"
#include "runtime/windows/control.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/units.h"
#include "runtime/windows/window.h"
#include "runtime/windows/window_body_p.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QLibraryInfo>
#include <QMessageBox>
#include <QPixmap>
#include <QPointer>
#include <QScreen>
#include <QSessionManager>
#include <QStyleFactory>
#include <QTextDocument>
#include <QToolTip>
#include <QTranslator>
#include <QWindow>

#include <malloc.h>

#include <clocale>
#include <cmath>
#include <csignal>

namespace rt {

namespace {

constexpr long first_system_colour = 134217728;

/// The look of all programs: light and quiet.
QPalette light_palette()
{
    QPalette palette;
    const auto set = [&](QPalette::ColorRole role, const char *colour, const char *disabled = nullptr) {
        palette.setColor(role, colour);
        if (disabled) palette.setColor(QPalette::Disabled, role, disabled);
    };
    set(QPalette::Window, "#f2f4f6");
    set(QPalette::WindowText, "#1f2429", "#8b939b");
    set(QPalette::Base, "#ffffff", "#f2f4f6");
    set(QPalette::AlternateBase, "#f7f9fa");
    set(QPalette::Text, "#1f2429", "#8b939b");
    set(QPalette::PlaceholderText, "#8b939b");
    set(QPalette::Button, "#f7f8fa", "#f2f4f6");
    set(QPalette::ButtonText, "#1f2429", "#8b939b");
    set(QPalette::BrightText, "#ffffff");
    set(QPalette::Light, "#ffffff");
    set(QPalette::Midlight, "#e6e9ec");
    set(QPalette::Mid, "#c3c9cf");
    set(QPalette::Dark, "#a3abb3");
    set(QPalette::Shadow, "#6b747d");
    set(QPalette::Highlight, "#2f6fad", "#b8c0c8");
    set(QPalette::HighlightedText, "#ffffff");
    set(QPalette::Link, "#1c5fa8");
    set(QPalette::ToolTipBase, "#fffdf0");
    set(QPalette::ToolTipText, "#1f2429");
    return palette;
}

QColor system_colour(int number)
{
    const QPalette palette = QApplication::palette();
    switch (number) {
    case 1:
    case 12: return palette.color(QPalette::Mid); // desktop, application workspace
    case 2:
    case 13: return palette.color(QPalette::Highlight);
    case 9:
    case 14: return palette.color(QPalette::HighlightedText);
    case 5: return palette.color(QPalette::Base);
    case 6:
    case 7:
    case 8:
    case 18:
    case 19: return palette.color(QPalette::WindowText);
    case 16: return palette.color(QPalette::Dark);
    case 17: return palette.color(QPalette::Disabled, QPalette::WindowText);
    case 20: return palette.color(QPalette::Light);
    case 21: return palette.color(QPalette::Shadow);
    case 23: return palette.color(QPalette::ToolTipText);
    case 24: return palette.color(QPalette::ToolTipBase);
    default: return palette.color(QPalette::Window);
    }
}

/// Alt with a letter that no enabled caption has; a field would take it for typed.
bool is_missed_access_key(const QKeyEvent &key)
{
    return key.modifiers() == Qt::AltModifier && !key.text().isEmpty() && key.text()[0].isPrint();
}

/// Knows whether the operator is typing a text, wherever it goes.
class typing
{
public:
    /// Each key that the display sends, also one that is held back.
    void note(QObject &into, const QKeyEvent &key)
    {
        if (key.key() == Qt::Key_Shift || key.key() == Qt::Key_CapsLock || key.key() == Qt::Key_AltGr) return;
        pressed_ms_ = key.timestamp();
        if (std::exchange(has_composed_, false)) typed_ms_ = pressed_ms_;
        if (key.key() == Qt::Key_Space) return;
        const bool commands = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
        const bool types = !commands && !key.text().isEmpty() && key.text()[0].isPrint();
        into_ = types || key.key() == Qt::Key_Backspace ? &into : nullptr;
        typed_ms_ = pressed_ms_;
    }

    /// An input method keeps the keys to itself, and their times too.
    void note(const QWidget &into, const QInputMethodEvent &text)
    {
        if (text.preeditString().isEmpty() && text.commitString().isEmpty()) return;
        into_ = into.window();
        has_composed_ = true;
    }

    void end() { into_ = nullptr; }

    /// A letter that has answered a box was no text: the box has gone.
    bool goes_on() const
    {
        constexpr quint64 pause_ms = 1000;
        return into_ && pressed_ms_ - typed_ms_ < pause_ms;
    }

private:
    QPointer<QObject> into_; ///< the window that got the last letter
    quint64 typed_ms_ = 0, pressed_ms_ = 0;
    bool has_composed_ = false; ///< since the last key
};

/// What a click counts for: a control with all that it has opened inside itself, or a single widget of a box or menu.
QWidget *target_at(QPoint on_screen)
{
    QWidget *hit = QApplication::widgetAt(on_screen);
    const control *of = control::of(hit);
    return of && of->widget()->window() == hit->window() ? of->widget() : hit;
}

/// Sees all events first: holds back input that is not meant for where it would go, and shows tips.
class gatekeeper : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *to, QEvent *what) override
    {
        switch (what->type()) {
        case QEvent::ShortcutOverride: // the first event of a key
            if (to->isWindowType()) typing_.note(*to, static_cast<QKeyEvent &>(*what));
            key_is_let_in_ = !is_held_back(to) && !answers_nothing(static_cast<QKeyEvent &>(*what));
            return !key_is_let_in_;
        case QEvent::Shortcut: return !std::exchange(key_is_let_in_, false);
        case QEvent::KeyPress:
            if (!is_let_in(to, static_cast<QKeyEvent &>(*what))) return true;
            return waits_unseen() || is_missed_access_key(static_cast<QKeyEvent &>(*what));
        case QEvent::KeyRelease:
            released_ = {static_cast<QKeyEvent *>(what)->key(), static_cast<QKeyEvent *>(what)->timestamp()};
            return is_held_back(to);
        case QEvent::MouseButtonRelease: wake_loop(); [[fallthrough]]; // for what waits until the click is over
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            return to->isWindowType() ? holds_back_click(to, static_cast<QMouseEvent &>(*what)) : waits_unseen();
        case QEvent::MouseMove: return waits_unseen();
        case QEvent::Wheel:
        case QEvent::ContextMenu: return is_held_back(to);
        case QEvent::InputMethod:
            if (auto *field = qobject_cast<QWidget *>(to)) typing_.note(*field, static_cast<QInputMethodEvent &>(*what));
            if (waits_unseen() || is_beneath(*to)) static_cast<QInputMethodEvent &>(*what).setCommitString({});
            return false;
        case QEvent::Close:
            if (to->isWindowType()) note_close_box(static_cast<QWindow &>(*to));
            if (!what->spontaneous() || !is_held_back(to)) return false;
            what->ignore();
            return true;
        case QEvent::Quit: halt(); // the desktop ends the session
        case QEvent::ToolTip: return show_tip(to, static_cast<QHelpEvent &>(*what));
        default: return false;
        }
    }

    /// What came before a key or click is done before it is delivered; and it was not meant for what stands beneath a window
    /// that this has brought up.
    static bool is_held_back(QObject *to) { return waits_unseen() || (to->isWindowType() && !catch_up()); }

    /// A screen reader hears of a key first and sends it on later, when the first event of the next one may have come already.
    bool is_let_in(QObject *to, const QKeyEvent &key)
    {
        const QWindow *modal = QGuiApplication::modalWindow();
        const bool beneath = to->isWindowType() && modal && to != modal && static_cast<QWindow *>(to)->type() != Qt::Popup;
        if (!key.spontaneous()) return !beneath && !is_held_back(to) && !answers_nothing(key);
        return std::exchange(key_is_let_in_, false) || !to->isWindowType();
    }

    bool answers_nothing(const QKeyEvent &key) { return is_within_text(key) || repeats_in_vain(key); }

    /// Who types a text does not see the box that has come up meanwhile; his next blank is not for it.
    bool is_within_text(const QKeyEvent &key) const
    {
        return key.key() == Qt::Key_Space && typing_.goes_on() && qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
    }

    /// The second click of a double click counts only for what got the first one, not for what that has brought up or to light.
    bool holds_back_click(QObject *to, const QMouseEvent &click)
    {
        if (click.type() != QEvent::MouseButtonPress) return is_held_back(to) || is_stray_;
        const QPoint at = click.globalPosition().toPoint();
        const quint64 at_once = QApplication::doubleClickInterval();
        const bool follows = (click.timestamp() - last_click_.ms < at_once || now_ms() - closed_ms_ < at_once)
                          && (at - last_click_.at).manhattanLength() < QApplication::startDragDistance();
        typing_.end();
        if (!follows) last_click_ = {nullptr, at, click.timestamp()};
        if (is_held_back(to)) return true;
        QWidget *const hit = target_at(at);
        is_stray_ = follows && hit != last_click_.target;
        if (!is_stray_) last_click_ = {hit, last_click_.at, click.timestamp()};
        return is_stray_;
    }

    /// A click there is known only by what it does: the close box is the desktop's, in the frame around the window.
    void note_close_box(const QWindow &closing)
    {
        const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        if (box && box->clickedButton()) return; // its answer closes it
        const QPoint at = QCursor::pos();
        if (!closing.frameGeometry().contains(at) || closing.geometry().contains(at)) return;
        last_click_ = {nullptr, at, last_click_.ms};
        closed_ms_ = now_ms();
    }

    static quint64 now_ms() { return current_clock().monotonic_ms(); }

    /// A key that is held answers nothing that has come up since it was pressed, and presses a button once.
    bool repeats_in_vain(const QKeyEvent &key)
    {
        // The toolkit marks a repeat only if it has come already when the release is read; the display gives both one time.
        const bool repeats = key.isAutoRepeat() || (key.timestamp() > 0 && released_ == std::pair(key.key(), key.timestamp()));
        if (!repeats) waits_when_pressed_ = waiting::count();
        if (!repeats) return false;
        const bool on_button = qobject_cast<QAbstractButton *>(QApplication::focusWidget());
        const bool presses = key.modifiers() & Qt::AltModifier || (on_button && !moves_about(to_key(key)) && to_key(key) != key_tab);
        return presses || waiting::count() != waits_when_pressed_;
    }

    /// An input method sends the finished text to where the focus still is, which the toolkit lets pass.
    static bool is_beneath(const QObject &to)
    {
        const auto *widget = qobject_cast<const QWidget *>(&to);
        const QWidget *modal = QApplication::activeModalWidget();
        return widget && modal && widget->window() != modal && widget->window()->windowType() != Qt::Popup;
    }

    static bool waits_unseen()
    {
        const waiting *wait = waiting::innermost();
        return wait && !wait->for_what->isVisible();
    }

    static bool show_tip(QObject *to, const QHelpEvent &where)
    {
        auto *widget = qobject_cast<QWidget *>(to);
        if (!widget || widget->toolTip().isEmpty()) return false;
        if (tips_wanted(*widget)) QToolTip::showText(where.globalPos(), plain_tip(widget->toolTip()), widget);
        return true;
    }

    typing typing_;

    struct
    {
        QPointer<QWidget> target;
        QPoint at;
        quint64 ms = 0;
    } last_click_;
    quint64 closed_ms_ = 0; ///< when a window went by its close box, which is a click too
    bool is_stray_ = false; ///< the click that is held down

    long waits_when_pressed_ = 0;
    std::pair<int, quint64> released_; ///< the last key, and when
    bool key_is_let_in_ = false;       ///< a blocked window gets no first event, yet the toolkit tries its shortcuts
};

} // namespace

/// Spares the C library two costs that it would pay again and again.
static void tune_process()
{
    if (!qEnvironmentVariableIsSet("TZ")) qputenv("TZ", ":/etc/localtime"); // else each date-time looks at that file anew
    ::mallopt(M_MMAP_THRESHOLD, 32 << 20);                                  // what one query has freed serves the next
    ::mallopt(M_TRIM_THRESHOLD, 128 << 20);
}

static void save_before_logout(QSessionManager &desktop)
{
    desktop.setRestartHint(QSessionManager::RestartNever); // the next session begins with a login
    deliver([] {
        if (frame()) frame()->logout.raise();
    });
}

void start_toolkit(int &argc, char **argv)
{
    if (QApplication::instance()) return;
    tune_process();
    std::signal(SIGPIPE, SIG_IGN); // painting for a display that has just gone would kill the program before it can end in order
    new QApplication(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // the toolkit has taken the desktop's, and libraries would write amounts with its comma
    QApplication::setQuitOnLastWindowClosed(false);
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    auto *texts = new QTranslator(qApp);
    if (texts->load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) qApp->installTranslator(texts);
    QApplication::setStyle(QStyleFactory::create("Fusion"));
    QApplication::setPalette(light_palette());
    QApplication::setFont(font_for("宋体", 9));
    QIcon own;
    for (const int size : {16, 24, 32, 48, 64}) own.addPixmap(stock_picture("appicon!", size, size));
    QApplication::setWindowIcon(own);
    qApp->installEventFilter(new gatekeeper(qApp));
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, save_before_logout, Qt::DirectConnection);
}

QColor to_qcolor(long colour)
{
    switch (colour) {
    case colour::window_text: return system_colour(8);
    case colour::button_face: return system_colour(15);
    case application_workspace: return system_colour(12);
    case colour::transparent: return Qt::transparent;
    case colour::window_background: return system_colour(5);
    default: break;
    }
    if (colour >= first_system_colour) return system_colour(int(colour - first_system_colour));
    return QColor(int(colour & 255), int(colour >> 8 & 255), int(colour >> 16 & 255));
}

int to_key(const QKeyEvent &event)
{
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier && key >= Qt::Key_0 && key <= Qt::Key_9) return key_numpad0 + key - Qt::Key_0;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return key_f1 + key - Qt::Key_F1;
    switch (key) {
    case Qt::Key_Backspace: return key_back;
    case Qt::Key_Tab:
    case Qt::Key_Backtab: return key_tab;
    case Qt::Key_Return:
    case Qt::Key_Enter: return key_enter;
    case Qt::Key_Escape: return key_escape;
    case Qt::Key_PageUp: return key_page_up;
    case Qt::Key_PageDown: return key_page_down;
    case Qt::Key_End: return key_end;
    case Qt::Key_Home: return key_home;
    case Qt::Key_Left: return key_left;
    case Qt::Key_Up: return key_up;
    case Qt::Key_Right: return key_right;
    case Qt::Key_Down: return key_down;
    case Qt::Key_Insert: return key_insert;
    case Qt::Key_Delete: return key_delete;
    default: return key == ' ' || (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') ? key : 0; // others share the codes above
    }
}

int to_modifiers(const QKeyEvent &event)
{
    const Qt::KeyboardModifiers held = event.modifiers();
    return (held & Qt::ShiftModifier ? with_shift : 0) | (held & Qt::ControlModifier ? with_control : 0)
         | (held & Qt::AltModifier ? with_alt : 0);
}

QString plain_tip(const QString &text) { return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text) : text; }

QPixmap clear_picture(int width, int height)
{
    const double sharpness = qApp->devicePixelRatio();
    QPixmap picture(QSize(width, height) * sharpness);
    picture.setDevicePixelRatio(sharpness);
    picture.fill(Qt::transparent);
    return picture;
}

QPixmap load_picture(const QString &name, int width, int height)
{
    if (name.endsWith('!')) return stock_picture(name.toLower(), width, height);
    QPixmap picture(path(name));
    if (picture.isNull() || width <= 0 || height <= 0) return picture;
    const double sharpness = qApp->devicePixelRatio();
    picture = picture.scaled(QSize(width, height) * sharpness, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(sharpness);
    return picture;
}

QRect to_pixels(const place &where)
{
    const QPoint from(units::x_to_pixels(where.x), units::y_to_pixels(where.y));
    const QPoint to(units::x_to_pixels(where.x + where.width), units::y_to_pixels(where.y + where.height));
    return {from, QSize(to.x() - from.x(), to.y() - from.y())};
}

/// The gatekeeper hears of no key that still waits when a dialog shuts its window off.
static void hear_what_was_typed()
{
    const stillness still;
    handle_events();
}

int run_dialog(QDialog &dialog)
{
    bring_before_all(dialog);
    const waiting wait(&dialog);
    hear_what_was_typed();
    const int result = dialog.exec();
    const stillness still;
    handle_events(QEventLoop::ExcludeUserInputEvents); // takes it off the screen, however long its caller works now
    return result;
}

int units::x_to_pixels(int units) { return int(std::lround(units * x_pixels_per_unit)); }

int units::y_to_pixels(int units) { return int(std::lround(units * y_pixels_per_unit)); }

int units::x_from_pixels(int pixels) { return int(std::lround(pixels / x_pixels_per_unit)); }

int units::y_from_pixels(int pixels) { return int(std::lround(pixels / y_pixels_per_unit)); }

QScreen *screen_for_windows()
{
    const frame_window *holder = frame();
    return holder && holder->internals().opened ? holder->internals().top->screen() : QGuiApplication::primaryScreen();
}

extent screen_size()
{
    const QScreen *screen = screen_for_windows();
    if (!screen) return {};
    return {units::x_from_pixels(screen->geometry().width()), units::y_from_pixels(screen->geometry().height())};
}

} // namespace rt
