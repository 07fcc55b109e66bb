#include "ftcommon/session/nvo_database.h"

#include "ftcommon/suite/launch_argument.h"
#include "ftcommon/suite/suite_users.h"
#include "ftcommon/tables/client_tables.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/application.h"
#include "runtime/windows/dialogs.h"

#include <array>

using rt::sqlca;

namespace {

struct cached_store
{
    rt::store str_message::*rows;
    long str_message::*state;
    const char *definition; ///< in `ftcatalog`
};

// clang-format off
const std::array cached_stores {
    cached_store {&str_message::ds_shr,   &str_message::l_shr_rowcount,   "d_datastore_nsrsbh"},
    cached_store {&str_message::ds_fhr,   &str_message::l_fhr_rowcount,   "d_datastore_nsrsbh"},
    cached_store {&str_message::ds_spf,   &str_message::l_spf_rowcount,   "d_datastore_nsrsbh"},
    cached_store {&str_message::ds_cyr,   &str_message::l_cyr_rowcount,   "d_datastore_nsrsbh"},
    cached_store {&str_message::ds_slv,   &str_message::l_slv_rowcount,   "d_datastore_slv"},
    cached_store {&str_message::ds_dzmc,  &str_message::l_dzmc_rowcount,  "d_datastore_xmlb"},
    cached_store {&str_message::ds_czch,  &str_message::l_czch_rowcount,  "d_datastore_xmlb"},
    cached_store {&str_message::ds_ccdw,  &str_message::l_ccdw_rowcount,  "d_datastore_xmlb"},
    cached_store {&str_message::ds_tpr,   &str_message::l_tpr_rowcount,   "d_datastore_xmlb"},
    cached_store {&str_message::ds_qtxm1, &str_message::l_qtxm1_rowcount, "d_datastore_xmlb"},
    cached_store {&str_message::ds_qtxm2, &str_message::l_qtxm2_rowcount, "d_datastore_xmlb"},
};
// clang-format on

bool tell_no_connection()
{
    rt::message_box("出错信息", "不能连接数据库：" + sqlca.text);
    sqlca.disconnect();
    return false;
}

} // namespace

bool nvo_database::of_database_open(bool ab_test, const QString &as_param)
{
    const rt::wait_pointer waiting;
    gs_skpbh = gs_cspbh = gs_skp_fplx = "";
    if (!ab_test && !of_check_parameter(as_param)) return false;
    gs_sysdir = rt::installation_directory();
    if (!sqlca.connect({.file = ".\\database\\vorn.db"})) return tell_no_connection();
    if (ab_test) return true;

    sqlca.select("SELECT yhmc FROM tskyhxx WHERE yhid = ?", rt::as_key(gs_yhid)).into(gs_yhmc);
    const bool is_operator = is_own_password(gs_yhkl);
    if (sqlca.code == -1) return tell_no_connection();
    if (is_operator) return true;
    rt::message_box("提示信息", "参数错误！");
    sqlca.disconnect();
    return false;
}

bool nvo_database::of_check_parameter(const QString &as_param)
{
    const auto session = launch_argument::read(as_param);
    if (!session) {
        rt::message_box("提示信息", "请先运行Quellon主程序！");
        return false;
    }
    if (session->yhid.isEmpty() || session->yhmc.isEmpty()) {
        rt::message_box("提示信息", "参数错误！");
        return false;
    }
    gs_yhid = session->yhid;
    gs_yhmc = session->yhmc;
    gs_yhkl = session->yhkl;
    gs_yhlx = "2";
    gs_isenter = session->isenter == "1" ? "1" : "0";
    gl_fpsyzs = long(rt::to_integer(session->fpsyzs));
    gl_bssyts = long(rt::to_integer(session->bssyts));
    gs_skpbh = session->skpbh;
    gs_skpkl = session->skpkl;
    return true;
}

bool nvo_database::of_database_create(str_message &astr_datastore)
{
    const rt::wait_pointer waiting;
    program_registration registration;
    if (!registration.read()) return tell_database_failure();
    if (registration.swyy == "1" || registration.swyy == "2") gi_taxapp = registration.swyy.toInt();
    registration.swyy = QString::number(gi_taxapp);
    const std::vector<table_definition> tables = client_tables();
    if (registration.is_due(tables) && !registration.update(tables)) return tell_database_failure();

    if (of_datastore_open(astr_datastore)) return true;
    rt::message_box("错误信息", "操作数据库失败！");
    return false;
}

void nvo_database::of_database_close(str_message &astr_datastore, bool ab_halt)
{
    of_datastore_close(astr_datastore);
    iuo_cmd.of_public_closedisk(tax_control_disk);
    iuo_cmd.of_public_closedisk(transfer_disk);
    sqlca.disconnect();
    if (ab_halt) rt::halt();
}

bool nvo_database::of_datastore_open(str_message &astr_datastore)
{
    for (const cached_store &one : cached_stores) astr_datastore.*one.state = -1;
    astr_datastore.l_data_version = 0;
    return std::ranges::all_of(cached_stores,
                               [&](const cached_store &one) { return (astr_datastore.*one.rows).set_definition(one.definition); });
}

bool nvo_database::of_datastore_close(str_message &astr_datastore)
{
    for (const cached_store &one : cached_stores) of_datastore_destroy(astr_datastore.*one.rows);
    return true;
}

bool nvo_database::of_datastore_destroy(rt::store &ads_data)
{
    ads_data.set_definition(rt::definition());
    return true;
}
