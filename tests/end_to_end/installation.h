#pragma once

#include "tests/end_to_end/virtual_screen.h"

#include <gtest/gtest.h>

/// Runs a program to its end, which must be a good one; gives what it wrote.
QString output_of(const QString &program, const QStringList &words = {});

/// The sample installation with its exchange server, on a screen of its own. Its programs are links to those that were built.
/// November 2013 is played and reported; from there on the disks' clocks tell the day, whatever the computer's says.
class installation : public testing::Test
{
protected:
    installation();
    ~installation() override;

    void set_disks_to(const QString &day);

    void start(const QString &program);
    void wait_for_end_of(const QString &program, int exit_code = EXIT_SUCCESS);

    void expect_in_no_file(const QByteArray &secret) const;
    /// The "cmdline" or "environ" of all that run.
    QByteArray given_to_programs(const QString &what) const;
    void expect_in_no_command_line(const QByteArray &secret) const;

    QTemporaryDir folder;
    virtual_screen screen;

private:
    void write_numbers_with_a_comma() const;
    void install();
    void start_exchange_server();

    const QString log = folder.filePath("programs.log");
    QProcess server, started;
};
