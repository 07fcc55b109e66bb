#pragma once

#include <QString>

/// What the windows that the freight client and the hub share leave to each program.
namespace program_steps {

QString menu(); ///< the class of the frame's menu
/// Brings the tables up to date; false when that failed, of which the operator has been told.
bool create_database();
/// Closes the disks and the connection; with `ab_halt` ends the program.
void close_database(bool ab_halt);
/// What else has to be ready before the operator works; runs once the frame stands and a backup folder is chosen.
void begin_work();

} // namespace program_steps
