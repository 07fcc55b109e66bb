#include "runtime/windows/dialogs.h"

#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QAction>
#include <QApplication>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QMimeDatabase>
#include <QPainter>
#include <QPushButton>
#include <QShortcut>
#include <QStyledItemDelegate>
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

protected:
    /// A letter alone presses its button, too: at once, as `answer_button` does for the letter with Alt.
    void keyPressEvent(QKeyEvent *event) override
    {
        const bool is_alone = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
        for (QAbstractButton *button : buttons())
            if (is_alone && button->shortcut() == QKeySequence(Qt::ALT | Qt::Key(event->key()))) return button->click();
        QMessageBox::keyPressEvent(event);
    }
};

/// Its letter presses it at once. The toolkit would do so a moment later, and Enter meanwhile presses another one.
class answer_button : public QPushButton
{
public:
    using QPushButton::QPushButton;

    bool event(QEvent *what) override
    {
        if (what->type() != QEvent::Shortcut) return QPushButton::event(what);
        click();
        return true;
    }
};

/// By their names alone. The toolkit would look into each file, and closing the database's would end the program's locks on it.
class file_kinds : public QFileIconProvider
{
public:
    using QFileIconProvider::icon;
    QIcon icon(const QFileInfo &file) const override
    {
        const QFileInfo unreadable("/dev/null/" + file.fileName()); // where no file can be
        const QIcon found = QFileIconProvider::icon(file.isFile() ? unreadable : file);
        return found.isNull() && file.isSymLink() ? QApplication::style()->standardIcon(QStyle::SP_FileLinkIcon) : found;
    }
    QString type(const QFileInfo &file) const override
    {
        if (!file.isFile()) return QFileIconProvider::type(file);
        return QMimeDatabase().mimeTypeForFile(file.fileName(), QMimeDatabase::MatchExtension).comment();
    }
};

/// The columns in our language, whatever the machine's is.
class file_texts : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    /// Tab leaves a new folder's name as it leaves any field. The toolkit would go on to rename the next file.
    bool eventFilter(QObject *name, QEvent *event) override
    {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
        return key != Qt::Key_Tab && key != Qt::Key_Backtab && QStyledItemDelegate::eventFilter(name, event);
    }

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        const auto &files = static_cast<const QFileSystemModel &>(*index.model());
        constexpr int size = 1, type = 2, date = 3;
        if (index.column() == size && !files.isDir(index)) option->text = QLocale().formattedDataSize(files.size(index));
        if (index.column() == type && files.isDir(index)) option->text = "文件夹";
        if (index.column() == date) option->text = files.lastModified(index).toString("yyyy-MM-dd HH:mm");
    }
};

/// The toolkit's own, in which the typed name counts as it stands, and what stands in a folder is only looked at.
class file_dialog : public QFileDialog
{
public:
    file_dialog(const QString &title, const QString &start, const QString &filter = {}, const QString &extension = {})
        : QFileDialog(nullptr, title, start, filter), extension_(extension)
    {
        setOption(DontUseNativeDialog);
        files_ = findChild<QTreeView *>();
        name_ = findChild<QLineEdit *>("fileNameEdit");
        files_->sortByColumn(0, Qt::AscendingOrder);
        files_->header()->setStretchLastSection(false); // the names get what the other columns leave
        files_->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        files_->header()->setSectionResizeMode(0, QHeaderView::Stretch);
        // Closed while its list of completions is open, the dialog leaves the program without a keyboard.
        for (QLineEdit *field : findChildren<QLineEdit *>()) field->setCompleter(nullptr);
        connect(name_, &QLineEdit::textChanged, this, [this] {
            if (name_->isModified()) files_->clearSelection(); // what the toolkit marks on the way would count instead
        });
        only_show_files();
    }

    QString run() { return run_dialog(*this) == Accepted ? selectedFiles().value(0) : QString(); }

    void accept() override
    {
        QString typed = name_->text();
        if (typed.startsWith("~/")) typed.replace(0, 1, QDir::homePath());
        // The toolkit would take what stands between quotation marks for the name, and look for it in another folder.
        const bool is_picked = files_->selectionModel()->hasSelection();
        if (!is_picked && typed.contains('"')) return message_box("提示信息", "文件名不能包含双引号！");
        if (const QString meant = completed(typed); meant != name_->text()) name_->setText(meant);
        QFileDialog::accept();
    }

protected:
    /// A hand that slips from what it has pressed still means that, between two clicks too. The mark would follow it, or go to where
    /// it lets go.
    bool eventFilter(QObject *area, QEvent *event) override
    {
        const auto *mouse = dynamic_cast<QMouseEvent *>(event);
        if (!mouse) return false;
        if (mouse->type() == QEvent::MouseMove) return mouse->buttons();
        const bool is_second = is_second_press(*mouse);
        QEvent::Type meant = mouse->type();
        if (meant == QEvent::MouseButtonDblClick && one_click_opens()) {
            if (is_second) return true; // it would open what stands there now
            meant = QEvent::MouseButtonPress;
        }
        if (meant != QEvent::MouseButtonRelease && !is_second) {
            pressed_at_ = mouse->position();
            pressed_ms_ = mouse->timestamp();
        }
        if (meant == mouse->type() && mouse->position() == pressed_at_) return false;
        QMouseEvent there(meant, pressed_at_, static_cast<QWidget *>(area)->mapToGlobal(pressed_at_), mouse->button(), mouse->buttons(),
                          mouse->modifiers());
        there.setTimestamp(mouse->timestamp());
        return QCoreApplication::sendEvent(area, &there);
    }

private:
    /// As on KDE.
    bool one_click_opens() const { return files_->style()->styleHint(QStyle::SH_ItemView_ActivateItemOnSingleClick, nullptr, files_); }

    /// Of a double click that began here. Where its first press has only closed a menu, the list hears of this one alone.
    bool is_second_press(const QMouseEvent &press) const
    {
        return press.type() == QEvent::MouseButtonDblClick && press.timestamp() - pressed_ms_ < quint64(QApplication::doubleClickInterval())
            && (press.position() - pressed_at_).manhattanLength() < QApplication::startDragDistance();
    }

    /// Nothing there can be dragged, renamed or deleted. A new folder gets its name all the same.
    void only_show_files()
    {
        static file_kinds kinds;
        setIconProvider(&kinds);
        for (const char *name : {"treeView", "listView", "sidebar"}) {
            auto *list = findChild<QAbstractItemView *>(name);
            list->setDragDropMode(QAbstractItemView::NoDragDrop);
            list->setEditTriggers(QAbstractItemView::NoEditTriggers);
            list->viewport()->installEventFilter(this);
            if (list->model() == files_->model()) list->setItemDelegate(new file_texts(list));
        }
        for (const char *name : {"qt_rename_action", "qt_delete_action"}) findChild<QAction *>(name)->setVisible(false);
        qDeleteAll(findChildren<QShortcut *>()); // the key that deletes
    }

    /// With its extension. The toolkit's own default would go by any dot, and by folders of the process's own folder.
    QString completed(const QString &typed) const
    {
        const QString name = typed.section('/', -1), ending = "." + extension_;
        if (extension_.isEmpty() || QStringList({"", ".", "..", "~"}).contains(name)) return typed;
        const QFileInfo meant(directory(), typed);
        if (acceptMode() == AcceptSave) {
            const bool opens_folder = meant.isDir() && QDir::isAbsolutePath(typed);
            return opens_folder || name.endsWith(ending, Qt::CaseInsensitive) ? typed : typed + ending;
        }
        if (meant.isFile()) return typed;
        for (const QString &file : meant.dir().entryList(QDir::Files | QDir::Hidden, QDir::Name))
            if (file.startsWith(name) && file.mid(name.size()).compare(ending, Qt::CaseInsensitive) == 0)
                return typed.chopped(name.size()) + file;
        return typed;
    }

    const QString extension_;
    QTreeView *files_;
    QLineEdit *name_;
    QPointF pressed_at_; ///< by the mouse, in the list
    quint64 pressed_ms_ = 0;
};

} // namespace

void message_box(const QString &title, const QString &text, icon with)
{
    plain_box box(title, text, with);
    box.addButton("确定", QMessageBox::AcceptRole);
    run_dialog(box);
}

static bool ask(const QString &title, const QString &text, answer preselected, bool can_be_closed)
{
    plain_box box(title, text, icon::by_title);
    auto *yes = new answer_button("是(&Y)"), *no = new answer_button("否(&N)");
    box.addButton(yes, QMessageBox::YesRole);
    // Escape and the close box press a button of the first of these roles.
    box.addButton(no, can_be_closed ? QMessageBox::NoRole : QMessageBox::DestructiveRole);
    box.setDefaultButton(preselected == answer::yes ? yes : no);
    if (!can_be_closed) box.setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
    run_dialog(box);
    return box.clickedButton() == yes;
}

bool ask(const QString &title, const QString &text, answer preselected) { return ask(title, text, preselected, /*can_be_closed=*/true); }

bool ask_about_saving(const QString &text, answer preselected) { return ask("提示信息", text, preselected, /*can_be_closed=*/false); }

QString choose_file(const QString &title, const QString &default_extension, const QString &filter)
{
    file_dialog dialog(title, installation_directory(), filter, default_extension);
    dialog.setFileMode(QFileDialog::ExistingFile);
    return dialog.run();
}

QString save_file(const QString &title, const QString &proposed, const QString &default_extension, const QString &filter)
{
    file_dialog dialog(title, installation_directory(), filter, default_extension);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    dialog.selectFile(proposed);
    return dialog.run();
}

QString choose_folder(const QString &title, const QString &start)
{
    file_dialog dialog(title, start.isEmpty() ? installation_directory() : start);
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    return dialog.run();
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
