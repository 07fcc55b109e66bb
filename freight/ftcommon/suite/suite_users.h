#pragma once

#include "ftcommon/suite/launch_argument.h"
#include "runtime/rows/store.h"

/// The table of the suite's users, `tskyhxx`, with all columns and rows.
rt::definition suite_users();
bool no_users_yet(); ///< false too when the table cannot be read
/// Whether the operator's password is that one, by the table as it stands now. `rt::sqlca` tells when it cannot be read.
bool is_own_password(const QString &typed);

/// The user in that row is the program's operator from now on; `password` is the plain one.
void begin_session(const rt::store &users, long row, const QString &password);
/// What another program is told of the operator; the disk is the caller's to add.
launch_argument operator_session();
