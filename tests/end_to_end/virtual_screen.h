#pragma once

#include <QProcess>
#include <QTemporaryDir>

/// A display of its own with a window manager, and a pair of hands on its keyboard. Unless told so, the hands are never ahead
/// of the program: after each key they wait until it has nothing left to do, however slow the machine is.
/// What does not come at all is thrown as an error that names a picture of the screen.
class virtual_screen
{
public:
    virtual_screen();
    ~virtual_screen();

    /// Starts a program that shows its windows here. It ends with this process, however that ends.
    void start(QProcess &program, const QString &name, const QStringList &words = {});

    /// Until a window other than the one before has the focus, with that title, and its program is at rest.
    void wait_for(const QString &title);
    void wait_until(const std::function<bool()> &condition, const QString &failure);
    bool is_filled() const;          ///< by the window that was waited for
    void show_workspace(int number); ///< the first is 0

    void type(const QString &text);
    void press(const QString &keys);       ///< one after the other: "Tab Tab alt+m"
    void press_ahead(const QString &keys); ///< while the program stands still, which then finds all of them

    void end_display(); ///< as at the end of a session

private:
    struct shown_window
    {
        QString id, process;
        bool operator==(const shown_window &) const = default;
    };

    QString run(const QString &program, const QStringList &words) const;
    QProcessEnvironment environment() const;
    void wait_for_rest();
    [[noreturn]] void fail(const QString &reason);

    QString number;
    shown_window latest; ///< that was waited for
    QProcess display, window_manager;
};
