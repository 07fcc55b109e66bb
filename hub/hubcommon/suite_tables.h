#pragma once

#include "ftcommon/suite/database_tables.h"

/// The tables that all programs of the suite share, the register of tables first.
std::vector<table_definition> suite_tables();
