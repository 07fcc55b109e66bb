#pragma once

#include <QProcess>
#include <QTemporaryDir>

/// A display of its own with a window manager, and a pair of hands on its keyboard.
/// What does not come in time is thrown as an error that names a picture of the screen.
class virtual_screen
{
public:
    virtual_screen();
    ~virtual_screen();

    QProcessEnvironment environment() const; ///< for programs that show their windows here

    /// Waits until a window other than the one before has the focus, with that title, and has drawn itself.
    void wait_for(const QString &title);
    /// Until nothing is being drawn any more.
    void wait_until_still();

    void type(const QString &text);
    void press(const QString &keys); ///< one after the other: "Tab Tab alt+m"

    [[noreturn]] void fail(const QString &reason);

private:
    void start(QProcess &program, const QString &name, const QStringList &words);
    QString run(const QString &program, const QStringList &words) const;
    QByteArray drawn() const;

    QTemporaryDir folder;
    QString number;
    QString window_before;
    QProcess display, window_manager;
};

/// Asks again and again; false when it does not come true in time.
bool comes_true(const std::function<bool()> &condition, int seconds = 20);
