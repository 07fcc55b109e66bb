#pragma once

#include "runtime/database/transaction.h"

#include <gtest/gtest.h>

/// What no issue can do without: one commit as the database makes it, and one as the disk does.
class two_durable_commits
{
public:
    two_durable_commits()
    {
        using how = rt::connection;
        EXPECT_TRUE(files_[0].connect({.file = "as_database.db", .create = true}));
        EXPECT_TRUE(files_[1].connect(
            {.file = "as_disk.db", .create = true, .journal = how::journal_mode::rollback, .synchronous = how::sync_mode::extra}));
        for (rt::transaction &file : files_) EXPECT_TRUE(file.finish(file.execute("CREATE TABLE one (text)")));
    }

    void make()
    {
        for (rt::transaction &file : files_) EXPECT_TRUE(file.finish(file.execute("INSERT INTO one VALUES ('row')")));
    }

private:
    rt::transaction files_[2];
};
