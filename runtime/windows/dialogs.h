#pragma once

#include "runtime/windows/units.h"

#include <QString>

#include <memory>

namespace rt {

enum class icon { by_title, notice, stop };
enum class answer { no, yes };

/// A box with an OK button. The icon follows the title: "错误信息" and "出错信息" get the stop icon.
void message_box(const QString &title, const QString &text, icon with = icon::by_title);
/// A box with Yes and No; anything but Yes is No.
bool ask(const QString &title, const QString &text, answer preselected = answer::no);
/// Whether to save. Only a button answers that: Escape and the close box, meant as "back", would throw the changes away.
bool ask_about_saving(const QString &text, answer preselected = answer::no);

/// A typed name may lack the default extension, in whatever case. The filter reads "XML文件(*.xml)". "" when cancelled.
QString choose_file(const QString &title, const QString &default_extension, const QString &filter);
/// Gives a name the default extension unless it ends in it. Does not ask about overwriting; the caller does.
QString save_file(const QString &title, const QString &proposed, const QString &default_extension, const QString &filter);
QString choose_folder(const QString &title, const QString &start = {});

/// Shows the wait pointer while it lives.
class wait_pointer
{
public:
    wait_pointer();
    ~wait_pointer();
    wait_pointer(const wait_pointer &) = delete;
};

/// Handles events meanwhile; follows the clock in force.
void pause(double seconds);

/// Shows an icon in the desktop's tray while it lives; nothing happens on a click.
class tray_icon
{
public:
    tray_icon(const QString &file, const QString &tip);
    ~tray_icon();
    bool was_read() const;

private:
    struct body;
    std::unique_ptr<body> body_;
};

} // namespace rt
