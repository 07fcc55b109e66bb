#pragma once

#include <QString>

#include <functional>
#include <optional>

namespace rt {

/// The file of a program of the suite, from its name ("derozaapp", "vorn09app"); starting it and asking
/// whether it runs both go by this.
QString program_file(const QString &program);

/// How a program gets its argument. Every user of the machine can read a command line.
enum class handed_on { command_line, standard_input };

/// Starts a program with one argument, without a shell; false at once when it cannot be started.
bool start_program(const QString &program, const QString &argument = {}, handed_on way = handed_on::command_line);

/// Starts a program file without arguments and calls `meanwhile` until it has ended; false when it cannot be started.
bool run_program(const QString &file, const std::function<void()> &meanwhile);

/// Whether this user runs a program of this installation; nothing when the process list cannot be read.
std::optional<bool> is_program_running(const QString &program);

/// Takes argv[1] whole and overwrites it in this process's argument memory, since it carries secrets.
QString take_launch_argument(int argc, char **argv);
/// The argument that was handed on standard input; empty when that is a terminal or stays silent.
QString read_launch_argument();

} // namespace rt
