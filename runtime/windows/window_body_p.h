#pragma once

#include "runtime/windows/menu.h"
#include "runtime/windows/window.h"

#include <QEventLoop>
#include <QMainWindow>
#include <QMdiArea>
#include <QPointer>

/// A window's other half, in the toolkit. For the runtime's own sources.
namespace rt {

enum class standing { alone, modal, popup, sheet, background };

/// A window's place in the toolkit.
struct window::body : QObject
{
    /// Makes a window and runs its opening; it may have closed itself by then. None when the name is not registered.
    static window *start(const QString &class_name, rt::parameter with, standing as);

    body(window &self, const QString &title, extent inside, window_kind kind, const window_look &look);
    ~body() override;

    void make_frame();
    void stand(standing as);
    void stand_in_frame();
    bool takes_no_focus() const;
    void present();
    void vanish(); ///< closes without a question
    void resize_inside();
    QPoint corner() const; ///< where places count from
    void keep_in_frame();
    void keep_focus_of(QMdiSubWindow &sheet);
    bool fits_frame() const;
    void cover_area();
    void leave_menu_bar();
    void slide(double from, double to, double seconds);
    void note_painted();
    void paint_at_once();
    bool eventFilter(QObject *watched, QEvent *what) override;

    window &self;
    const window_kind kind;
    const window_look look;
    standing as = standing::alone;
    extent inside_size;

    QPointer<QWidget> inside; ///< what the controls stand on
    QPointer<QWidget> top;    ///< what is shown, moved and closed: the inside itself or what surrounds it
    QPointer<QWidget> last_focused;
    QMainWindow *main = nullptr;
    QMdiArea *area = nullptr; ///< of a frame

    std::unique_ptr<rt::menu> menu;
    std::unique_ptr<rt::toolbar> toolbar;

    bool opened = false; ///< its `open` has run
    bool hidden = false;
    bool painted = false;
    bool comes_up_maximised = false;
    bool closing = false;
    bool closed = false;
    QEventLoop *loop = nullptr; ///< of the opener that waits for it
    nullable<QString> result;
};

/// Takes a window that has just closed from the open ones and ends the wait for it.
void retire(window &closed);

} // namespace rt
