/*
 * Brings up Qt for the process and translates between the runtime's terms and Qt's: colours, keys,
 * pictures, dialogs and layout units. start_toolkit has to run first, because pixmaps, the palette
 * and the scale factor need the application object. It prepares the environment, makes the
 * application, then sets locale, texts and look. The conversions keep no state of their own: they
 * read the application's palette and scale, or the frame's screen, at the moment of the call.
 */
#include "runtime/windows/toolkit_p.h"

#include "runtime/core/files.h"
#include "runtime/windows/application.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/units.h"
#include "runtime/windows/window.h"
#include "runtime/windows/window_body_p.h"

#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QLibraryInfo>
#include <QPixmap>
#include <QScreen>
#include <QSessionManager>
#include <QStyleFactory>
#include <QTextDocument>
#include <QTranslator>

#include <malloc.h>

#include <clocale>
#include <cmath>
#include <csignal>

namespace rt {

namespace {

// Numbers from here on name a system colour by their distance from this one: 134217741 is 13
// further, which system_colour answers with the highlight.
constexpr long first_system_colour = 134217728;

/// The look of all programs: light and quiet.
QPalette light_palette()
{
    QPalette palette;
    // Sets the colour for all states first and the disabled one after it; in the other order the
    // first would overwrite the second.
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

// Answers from the palette in force at the call. A number without a case, 15 for one, gives the
// window's background.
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

} // namespace

/// Spares the C library two costs that it would pay again and again.
static void tune_process()
{
    // A TZ that is already set stays. The limits below are in bytes: 32 << 20 is 33554432, so
    // blocks under 32 MiB come from the heap, and free memory at its top is kept up to 128 MiB.
    if (!qEnvironmentVariableIsSet("TZ")) qputenv("TZ", ":/etc/localtime"); // else each date-time looks at that file anew
    ::mallopt(M_MMAP_THRESHOLD, 32 << 20);                                  // what one query has freed serves the next
    ::mallopt(M_TRIM_THRESHOLD, 128 << 20);
}

static void save_before_logout(QSessionManager &desktop)
{
    desktop.setRestartHint(QSessionManager::RestartNever); // the next session begins with a login
    // deliver keeps an exception from a logout handler from crossing Qt. Without a frame nothing
    // is raised.
    deliver([] {
        if (frame()) frame()->logout.raise();
    });
}

namespace {

/// What the toolkit finds in the environment while it starts, where the user has set nothing. The programs that this one starts
/// later get his own.
class preset
{
public:
    // Looks before it writes: is_open_ remembers that the variable was missing, and the destructor
    // removes just what was put in here. A variable set to an empty text counts as set.
    preset(const char *variable, const QByteArray &value) : variable_(variable), is_open_(!qEnvironmentVariableIsSet(variable))
    {
        if (is_open_) qputenv(variable_, value);
    }
    ~preset()
    {
        if (is_open_) qunsetenv(variable_);
    }
    // A copy would remove the variable when it goes, while the first object still needs it.
    preset(const preset &) = delete;

private:
    // The text itself is not copied, so the name must outlive the object; literals do.
    const char *variable_;
    const bool is_open_;
};

/// Wayland has one input method for all programs, and those that run natively need not name it.
QByteArray input_method_on_x11()
{
    // Skipping four characters turns "@im=ibus" into "ibus"; a variable that is unset or has
    // another form gives "fcitx".
    const QByteArray named = qgetenv("XMODIFIERS"); // "@im=ibus"
    return named.startsWith("@im=") ? named.mid(4) : "fcitx";
}

} // namespace

/// X11 comes first: on Wayland no program knows where its windows are, and the second click of a double click would answer the next
/// question.
static void make_application(int &argc, char **argv)
{
    const bool is_wayland = qEnvironmentVariableIsSet("WAYLAND_DISPLAY") || qgetenv("XDG_SESSION_TYPE") == "wayland";
    // The presets are for a Wayland session that also offers an X server. Without DISPLAY there is
    // none to prefer, and a platform chosen by the user stands.
    if (!is_wayland || !qEnvironmentVariableIsSet("DISPLAY") || qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) {
        // Reached through qApp from now on. Qt keeps referring to argc and argv, so both must live
        // as long as the application.
        new QApplication(argc, argv);
        return;
    }
    // Qt reads both while the application is constructed and tries the platforms from left to
    // right, so Wayland still serves when X11 fails. The presets end with this function, after
    // that reading.
    const preset platform("QT_QPA_PLATFORM", "xcb;wayland"), input_method("QT_IM_MODULE", input_method_on_x11());
    new QApplication(argc, argv);
}

void start_toolkit(int &argc, char **argv)
{
    // A second call changes nothing.
    if (QApplication::instance()) return;
    tune_process();
    std::signal(SIGPIPE, SIG_IGN); // painting for a display that has just gone would kill the program before it can end in order
    make_application(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // the toolkit has taken the desktop's, and libraries would write amounts with its comma
    // Otherwise Qt would end its event loop once the last window has closed, even if another is
    // about to open.
    QApplication::setQuitOnLastWindowClosed(false);
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    // Belongs to the application. If the file cannot be loaded, Qt's own dialogs keep their
    // built-in texts.
    auto *texts = new QTranslator(qApp);
    if (texts->load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) qApp->installTranslator(texts);
    QApplication::setStyle(QStyleFactory::create("Fusion"));
    QApplication::setPalette(light_palette());
    QApplication::setFont(font_for("宋体", 9));
    QIcon own;
    for (const int size : {16, 24, 32, 48, 64}) own.addPixmap(stock_picture("appicon!", size, size));
    QApplication::setWindowIcon(own);
    install_gatekeeper();
    install_mediator();
    // Direct, so that the handler runs inside the signal, while the desktop still waits.
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, save_before_logout, Qt::DirectConnection);
}

QColor to_qcolor(long colour)
{
    // These cases come before the range test: application_workspace is 268435456, above
    // first_system_colour, and would otherwise become number 134217728, which has no case and
    // gives the window's background.
    switch (colour) {
    case colour::window_text: return system_colour(8);
    case colour::button_face: return system_colour(15);
    case application_workspace: return system_colour(12);
    case colour::transparent: return Qt::transparent;
    case colour::window_background: return system_colour(5);
    default: break;
    }
    if (colour >= first_system_colour) return system_colour(int(colour - first_system_colour));
    // Red is the lowest byte, then green, then blue: 16711680 is 255 << 16 and gives pure blue.
    return QColor(int(colour & 255), int(colour >> 8 & 255), int(colour >> 16 & 255));
}

int to_key(const QKeyEvent &event)
{
    const int key = event.key();
    // Qt gives the keypad's digits the same codes as the main row's and tells them apart by the
    // modifier. Without this test a keypad 7 would end in the default below as a plain '7'; here
    // it becomes key_numpad0 + 7.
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

bool only_changes_others(const QKeyEvent &key)
{
    // Qt numbers the keys from Shift to ScrollLock in one run, with Control, Meta, Alt, CapsLock
    // and NumLock between; AltGr lies elsewhere.
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

int to_modifiers(const QKeyEvent &event)
{
    // Meta is left out, so 0 does not prove that no modifier was held.
    const Qt::KeyboardModifiers held = event.modifiers();
    return (held & Qt::ShiftModifier ? with_shift : 0) | (held & Qt::ControlModifier ? with_control : 0)
         | (held & Qt::AltModifier ? with_alt : 0);
}

QString plain_tip(const QString &text) { return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text) : text; }

QPixmap clear_picture(int width, int height)
{
    // Width and height are logical pixels: 16 by 16 at a scale of 1.5 takes 24 by 24 real ones,
    // and the ratio set below lets painters still count to 16.
    const double sharpness = qApp->devicePixelRatio();
    QPixmap picture(QSize(width, height) * sharpness);
    picture.setDevicePixelRatio(sharpness);
    // A new pixmap holds undefined pixels until it is filled.
    picture.fill(Qt::transparent);
    return picture;
}

QPixmap load_picture(const QString &name, int width, int height)
{
    if (name.endsWith('!')) return stock_picture(name.toLower(), width, height);
    QPixmap picture(path(name));
    // A file that cannot be read gives a null picture; without a positive width and height the
    // picture keeps its own size.
    if (picture.isNull() || width <= 0 || height <= 0) return picture;
    const double sharpness = qApp->devicePixelRatio();
    picture = picture.scaled(QSize(width, height) * sharpness, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(sharpness);
    return picture;
}

QRect to_pixels(const place &where)
{
    // Rounds the edges, not the size, so that neighbours meet without gap or overlap. Widths of 10
    // units at 10 and at 20 run from pixel 2 to 4 and from 4 to 7: one is 2 pixels wide, the other
    // 3.
    const QPoint from(units::x_to_pixels(where.x), units::y_to_pixels(where.y));
    const QPoint to(units::x_to_pixels(where.x + where.width), units::y_to_pixels(where.y + where.height));
    // A QRect made of two points would include the second and be one pixel larger each way.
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

// Rounds to the nearest pixel, halves away from zero. A unit is smaller than a pixel, so units do
// not survive the way there and back: 100 across are 21.875, thus 22 pixels, which read back as
// 101. Pixels turned into units and back do stay the same.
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
    // The whole monitor, panels included: 1920 by 1080 logical pixels give 8777 by 4320 units.
    return {units::x_from_pixels(screen->geometry().width()), units::y_from_pixels(screen->geometry().height())};
}

} // namespace rt
