#include "hubcommon/suite_tables.h"

std::vector<table_definition> suite_tables()
{
    // clang-format off
    return {
        {
            .name = "tsksjbxx",
            .columns = {
                {"fplx",  "varchar(4) not null"},
                {"sjbm",  "varchar(200) not null"},
                {"sjbxx", "varchar(200)"},
                {"bbxx",  "double"},
                {"sybz",  "char(1)"},
            },
            .key = "fplx, sjbm",
            .description = "－－数据表信息",
            .sybz = "0",
        },
        {
            .name = "tskcssz",
            .columns = {
                {"fplx", "varchar(4) not null"},
                {"xmlx", "varchar(2) not null"},
                {"xmxx", "varchar(200)"},
            },
            .key = "xmlx, fplx",
            .description = "－－参数设置信息",
        },
        {
            .name = "tskfplx",
            .columns = {
                {"fplx", "varchar(4) not null"},
                {"fpmc", "varchar(200)"},
                {"swyy", "char(1)"},
                {"bbxx", "double"},
                {"sybz", "char(1)"},
            },
            .key = "fplx",
            .description = "－－发票类型信息",
            .sybz = "0",
        },
        {
            .name = "tskrzgl",
            .columns = {
                {"rzsj", "datetime not null"},
                {"yhid", "varchar(20)"},
                {"yhlx", "char(1)"},
                {"fplx", "varchar(4)"},
                {"czlx", "char(2)"},
                {"czym", "varchar(100)"},
                {"czjg", "varchar(100)"},
                {"xzbz", "char(1)"},
            },
            .key = "rzsj",
            .description = "－－日志管理信息",
            .sybz = "0",
        },
        {
            .name = "tskyhxx",
            .columns = {
                {"yhid",    "varchar(20) not null"},
                {"yhmc",    "varchar(120)"},
                {"yhkl",    "varchar(120)"},
                {"yhlx",    "char(1)"},
                {"isenter", "char(1)"},
                {"fpsyzs",  "integer"},
                {"bssyts",  "integer"},
                {"isidkl",  "char(2)"},
                {"xzbz",    "char(1)"},
            },
            .key = "yhid",
            .description = "－－用户信息",
            .sybz = "0",
        },
        {
            .name = "tskymsz",
            .columns = {
                {"fplx", "varchar(4) not null"},
                {"xmlx", "varchar(2) not null"},
                {"xmxx", "double"},
            },
            .key = "xmlx, fplx",
            .description = "－－页面设置信息",
        },
        {
            .name = "tsktzlb",
            .columns = {
                {"fplx",   "varchar(4) not null"},
                {"id",     "varchar(20) not null"},
                {"bt",     "varchar(255)"},
                {"fbrq",   "timestamp"},
                {"sfbd",   "char(1)"},
                {"nsrsbh", "varchar(40)"},
                {"swjgdm", "varchar(40)"},
                {"skpbh",  "varchar(30)"},
                {"sfyd",   "char(1)"},
                {"xzbz",   "char(1)"},
            },
            .key = "id, fplx",
            .description = "－－通知列表信息",
        },
        {
            .name = "tsktzmx",
            .columns = {
                {"fplx",    "varchar(4) not null"},
                {"id",      "varchar(20) not null"},
                {"bt",      "varchar(255)"},
                {"tzmx",    "longbinary"},
                {"fbrq",    "timestamp"},
                {"fbjg_mc", "varchar(255)"},
                {"fbjg_dm", "varchar(255)"},
                {"sfbd",    "char(1)"},
                {"nsrsbh",  "varchar(40)"},
                {"swjgdm",  "varchar(40)"},
                {"skpbh",   "varchar(30)"},
                {"sjlx",    "char(1)"},
                {"xzbz",    "char(1)"},
            },
            .key = "id, fplx",
            .description = "－－通知明细信息",
            .sybz = "0",
        },
    };
    // clang-format on
}
