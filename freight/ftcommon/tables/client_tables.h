#pragma once

#include "ftcommon/suite/database_tables.h"

/// The freight client's own tables.
const table_definition &t09fpmx();      ///< one row per invoice
const table_definition &t09fpmxqtxm1(); ///< fee items
const table_definition &t09fpmxqtxm2(); ///< second item list
const table_definition &t09qtnsrsbh();  ///< saved parties
const table_definition &t09qtxmlb();    ///< saved names

std::vector<table_definition> client_tables();
