/*
 * Gives tests a second, independent connection to database/vorn.db; a failed connect or write
 * fails the test and prints the database's error text.
 */
#pragma once

#include "runtime/database/transaction.h"

#include <gtest/gtest.h>

/// Another program that writes to the same database.
class colleague
{
public:
    colleague() { EXPECT_TRUE(own_.connect({.file = "database/vorn.db"})) << own_.text.toStdString(); }

    template <class... Values>
    void writes(const QString &sql, const Values &...values)
    {
        EXPECT_TRUE(own_.finish(own_.execute(sql, values...))) << own_.text.toStdString();
    }

private:
    rt::transaction own_;
};
