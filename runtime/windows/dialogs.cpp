#include "runtime/windows/dialogs.h"

#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QFileDialog>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>
#include <QSystemTrayIcon>
#include <QTreeView>

namespace rt {

namespace {

rt::icon icon_for(const QString &title, rt::icon wanted)
{
    if (wanted != icon::by_title) return wanted;
    return title == "错误信息" || title == "出错信息" ? icon::stop : icon::notice;
}

/// A white sign on a coloured disc.
QPixmap draw_icon(rt::icon which)
{
    constexpr int size = 36;
    QPixmap picture = clear_picture(size, size);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(which == icon::stop ? "#c93c37" : "#2f6fad"));
    painter.drawEllipse(QRectF(1, 1, size - 2, size - 2));
    painter.setPen(QPen(Qt::white, 3.4, Qt::SolidLine, Qt::RoundCap));
    if (which == icon::stop) {
        painter.drawLine(QPointF(12.5, 12.5), QPointF(23.5, 23.5));
        painter.drawLine(QPointF(23.5, 12.5), QPointF(12.5, 23.5));
    } else {
        painter.drawPoint(QPointF(18, 10.5));
        painter.drawLine(QPointF(18, 17), QPointF(18, 26));
    }
    return picture;
}

/// A box of plain text, without buttons yet.
class plain_box : public QMessageBox
{
public:
    plain_box(const QString &title, const QString &text, rt::icon with)
    {
        setWindowTitle(title);
        setTextFormat(Qt::PlainText);
        setText(text);
        setIconPixmap(draw_icon(icon_for(title, with)));
        constexpr int title_bar_buttons = 90; // what they need beyond the width of the sign
        const int for_title = fontMetrics().horizontalAdvance(title) + title_bar_buttons;
        QLabel *label = findChild<QLabel *>("qt_msgbox_label");
        if (label->sizeHint().width() < for_title) label->setMinimumWidth(for_title); // a longer text would be cut to it
    }
};

QString run_file_dialog(QFileDialog &dialog)
{
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    if (auto *files = dialog.findChild<QTreeView *>()) { // the names get what the other columns leave
        files->header()->setStretchLastSection(false);
        files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    }
    // Closed while its list of completions is open, the dialog leaves the program without a keyboard.
    for (QLineEdit *name : dialog.findChildren<QLineEdit *>()) name->setCompleter(nullptr);
    return run_dialog(dialog) == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

} // namespace

void message_box(const QString &title, const QString &text, icon with)
{
    plain_box box(title, text, with);
    box.addButton("确定", QMessageBox::AcceptRole);
    run_dialog(box);
}

bool ask(const QString &title, const QString &text, answer preselected)
{
    plain_box box(title, text, icon::by_title);
    QPushButton *yes = box.addButton("是(&Y)", QMessageBox::YesRole);
    QPushButton *no = box.addButton("否(&N)", QMessageBox::NoRole);
    box.setDefaultButton(preselected == answer::yes ? yes : no);
    box.setEscapeButton(no);
    run_dialog(box);
    return box.clickedButton() == yes;
}

QString choose_file(const QString &title, const QString &default_extension, const QString &filter)
{
    QFileDialog dialog(nullptr, title, installation_directory(), filter);
    dialog.setFileMode(QFileDialog::ExistingFile);
    dialog.setDefaultSuffix(default_extension);
    return run_file_dialog(dialog);
}

QString save_file(const QString &title, const QString &proposed, const QString &default_extension, const QString &filter)
{
    QFileDialog dialog(nullptr, title, installation_directory(), filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    dialog.selectFile(proposed);
    dialog.setDefaultSuffix(default_extension);
    return run_file_dialog(dialog);
}

QString choose_folder(const QString &title, const QString &start)
{
    QFileDialog dialog(nullptr, title, start.isEmpty() ? installation_directory() : start);
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    return run_file_dialog(dialog);
}

wait_pointer::wait_pointer() { QApplication::setOverrideCursor(Qt::WaitCursor); }

wait_pointer::~wait_pointer() { QApplication::restoreOverrideCursor(); }

void pause(double seconds)
{
    constexpr qint64 step_ms = 10;
    const qint64 end = current_clock().monotonic_ms() + qint64(seconds * 1000);
    for (qint64 left; (left = end - current_clock().monotonic_ms()) > 0;) {
        handle_events();
        run_due_timers();
        current_clock().sleep_ms(std::min(left, step_ms));
    }
    handle_events();
}

struct tray_icon::body
{
    QIcon picture;
    QSystemTrayIcon shown;
};

tray_icon::tray_icon(const QString &file, const QString &tip) : body_(std::make_unique<body>())
{
    body_->picture = QIcon(load_picture(file, 0, 0));
    if (!was_read()) return;
    body_->shown.setIcon(body_->picture);
    body_->shown.setToolTip(tip);
    body_->shown.show();
}

tray_icon::~tray_icon() = default;

bool tray_icon::was_read() const { return !body_->picture.isNull(); }

} // namespace rt
