/*
 * Defines five tables as data that update_tables turns into SQL. Each table's function builds its
 * definition once, on the first call, and returns a reference that stays valid while the program
 * runs. A column added to a list reaches existing databases too, but there without its "not null";
 * a changed type, key or index condition does not, as update_tables compares columns by name and
 * creates an index only where its name is free.
 */
#include "ftcommon/tables/client_tables.h"

// The indexes become t09fpmx_issued and t09fpmx_voided. The second holds only rows whose fpbz is
// '1', so SQLite can use it only for queries whose own condition implies that. The key leads with
// jdhm, so a search by jdhm alone can use it as well.
const table_definition &t09fpmx()
{
    // clang-format off
    static const table_definition table {
        .name = "t09fpmx",
        .columns = {
            {"jddm",      "varchar(20) not null"},
            {"jdhm",      "varchar(20) not null"},
            {"jqbh",      "varchar(20)"},
            {"kprq",      "timestamp"},
            {"kpsj",      "timestamp"},
            {"skm",       "varchar(250)"},
            {"shrmc",     "varchar(200)"},
            {"shrsbh",    "varchar(40)"},
            {"fhrmc",     "varchar(200)"},
            {"fhrsbh",    "varchar(40)"},
            {"spfmc",     "varchar(200)"},
            {"spfsbh",    "varchar(40)"},
            {"cyrmc",     "varchar(200)"},
            {"cyrsbh",    "varchar(40)"},
            {"dkdw_mc",   "varchar(200)"},
            {"dkdw_dm",   "varchar(40)"},
            {"zgswjg_mc", "varchar(200)"},
            {"zgswjg_dm", "varchar(40)"},
            {"qyd",       "varchar(80)"},
            {"jyd",       "varchar(80)"},
            {"ddd",       "varchar(80)"},
            {"dz",        "varchar(250)"},
            {"qtxm1",     "varchar(250)"},
            {"qtxm2",     "varchar(250)"},
            {"xmje1",     "currency"},
            {"xmje2",     "currency"},
            {"hjje",      "currency"},
            {"slv",       "currency"},
            {"se",        "currency"},
            {"jshj",      "currency"},
            {"czch",      "varchar(80)"},
            {"ccdw",      "varchar(80)"},
            {"bz",        "varchar(250)"},
            {"skr",       "varchar(40)"},
            {"fhr",       "varchar(40)"},
            {"kpr",       "varchar(40)"},
            {"wspzhm",    "varchar(120)"},
            {"tzdh",      "varchar(80)"},
            {"dkbz",      "char(1)"},
            {"fpbz",      "char(1)"},
            {"fplx",      "char(1)"},
            {"kplx",      "char(1)"},
            {"zfrq",      "timestamp"},
            {"zfsj",      "timestamp"},
            {"zfr",       "varchar(40)"},
            {"tpdm",      "varchar(20)"},
            {"tphm",      "varchar(20)"},
            {"xzbz",      "char(1)"},
        },
        .key = "jdhm, jddm",
        .description = "－－发票明细信息",
        .indexes = {
            {"issued", "(kprq, jddm, jdhm)"},
            {"voided", "(zfrq) WHERE fpbz = '1'"},
        },
    };
    // clang-format on
    return table;
}

// xh joins the key columns of t09fpmx, so one pair of jddm and jdhm can have many rows, each with
// its own xh. No foreign key is declared: deleting a row of t09fpmx leaves its rows here in place.
const table_definition &t09fpmxqtxm1()
{
    // clang-format off
    static const table_definition table {
        .name = "t09fpmxqtxm1",
        .columns = {
            {"jddm",  "varchar(20) not null"},
            {"jdhm",  "varchar(20) not null"},
            {"xh",    "integer not null"},
            {"xmmc",  "varchar(200)"},
            {"sjje",  "currency"},
            {"sfhs",  "char(1)"},
            {"bhsje", "currency"},
        },
        .key = "jdhm, jddm, xh",
        .description = "－－费用项目信息",
    };
    // clang-format on
    return table;
}

// Keyed like t09fpmxqtxm1 but separate from it, so the same xh may occur in both for one invoice.
const table_definition &t09fpmxqtxm2()
{
    // clang-format off
    static const table_definition table {
        .name = "t09fpmxqtxm2",
        .columns = {
            {"jddm",  "varchar(20) not null"},
            {"jdhm",  "varchar(20) not null"},
            {"xh",    "integer not null"},
            {"xmmc",  "varchar(200)"},
            {"sl_zl", "currency"},
            {"dwyj",  "currency"},
            {"jflc",  "currency"},
            {"sjje",  "currency"},
            {"sfhs",  "char(1)"},
            {"bhsje", "currency"},
        },
        .key = "jdhm, jddm, xh",
        .description = "－－其他项目信息",
    };
    // clang-format on
    return table;
}

// Key columns of a char type compare without regard to case, through the NOCASE that column_text
// adds: bm "a1" and "A1" clash for the same nsrlx and kpfsbh.
const table_definition &t09qtnsrsbh()
{
    // clang-format off
    static const table_definition table {
        .name = "t09qtnsrsbh",
        .columns = {
            {"kpfsbh", "varchar(40) not null"},
            {"bm",     "varchar(20) not null"},
            {"nsrlx",  "char(1) not null"},
            {"pyjm",   "varchar(60)"},
            {"nsrmc",  "varchar(200)"},
            {"nsrsbh", "varchar(40)"},
            {"syrq",   "datetime"},
            {"sycs",   "currency"},
            {"xzbz",   "char(1)"},
        },
        .key = "bm, nsrlx, kpfsbh",
        .description = "－－纳税人识别号信息",
    };
    // clang-format on
    return table;
}

// The name itself is part of the key, so a changed xmmc means a new key, and names that differ
// only in the case of Latin letters count as one for the same kpfsbh and xmlx.
const table_definition &t09qtxmlb()
{
    // clang-format off
    static const table_definition table {
        .name = "t09qtxmlb",
        .columns = {
            {"kpfsbh", "varchar(40) not null"},
            {"xmlx",   "char(1) not null"},
            {"xmmc",   "varchar(200) not null"},
            {"pyjm",   "varchar(60)"},
            {"syrq",   "datetime"},
            {"sycs",   "currency"},
            {"xzbz",   "char(1)"},
        },
        .key = "kpfsbh, xmlx, xmmc",
        .description = "－－项目列表信息",
    };
    // clang-format on
    return table;
}

// Copies of the definitions, in the order in which update_tables handles them. A new table has to
// be listed here to be created with them.
std::vector<table_definition> client_tables() { return {t09fpmx(), t09fpmxqtxm1(), t09fpmxqtxm2(), t09qtnsrsbh(), t09qtxmlb()}; }
