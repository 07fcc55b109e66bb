#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <optional>

class QSaveFile;
class QTemporaryFile;

namespace rt {

/// The installation directory: VORN_HOME, else found from the program's own place.
QString installation_directory();

/// A relative name with either slash (".\\ini\\config.ini") to a file under the installation directory,
/// found whatever the case of its letters; absolute names stay. All functions below go through it.
QString path(const QString &name);

std::optional<QByteArray> read_file(const QString &name);
/// Both write a new file beside the target and then replace it: it is wholly the old or wholly the new one.
bool write_file(const QString &name, const QByteArray &content);
bool write_text(const QString &name, const QString &text); ///< in GBK

bool file_exists(const QString &name);
bool folder_exists(const QString &name);
/// Whether this program has that file open, by whatever name. To open and close it once more would end all locks that the program
/// holds on it, and other programs would take the database for unused.
bool is_open_here(const QString &name);
bool make_folder(const QString &name); ///< with all folders above it, and shared as they are
bool remove_file(const QString &name);
bool copy_file(const QString &from, const QString &to); ///< replaces the target
qint64 file_size(const QString &name);                  ///< -1 when there is none
/// Has the drive take what was written to a file, or the names in a folder. A full one may refuse only now.
bool sync_to_drive(const QString &file_or_folder);
/// Both put a file that was written beside its target in the target's place, as the last step of every such write.
/// When the drive did not take all of it, the former file stays; so does what another user's link leads to.
bool put_in_place(QSaveFile &written);
bool put_in_place(const QString &written, const QString &target);
/// Both are for folders that others may write into: the file is new, and a link under the target's name is replaced, not
/// followed. It is its owner's alone, but for the group that the copied one is shared with.
bool put_in_place(QTemporaryFile &written, const QString &target);
bool copy_private_file(const QString &from, const QString &to);

/// What these make is for its owner, and for the group that works in the folder above. What exists keeps its rights.
bool make_private_folder(const QString &name);
bool make_private_file(const QString &name); ///< an empty one
bool write_private_file(const QString &name, const QByteArray &content);

/// Where a folder hands its group on to what is made in it (setgid), that group may use a folder in it as it may the one above.
void share_as_folder_above(const QString &name);
/// Gives the group of a model the rights to an opened file or folder that it has to the model, and no other group any.
void share_like(int opened, const QString &model);

/// Whether a file's owner is neither this user nor root, so that he may have put it there to mislead.
bool is_another_user(unsigned int owner);

/// Names of the files in a folder that fit a pattern ("vorn*.xml"), sorted.
QStringList files_in(const QString &folder, const QString &pattern);

/// Hands a file or a web address to the desktop's program for it; false when nothing takes it.
bool open_document(const QString &file_or_address);

} // namespace rt
