#include "ftshell/program_steps.h"

#include "ftcommon/print/nvo_printsetup.h"
#include "ftcommon/session/nvo_database.h"
#include "ftcommon/session/nvo_menu.h"
#include "globals.h"

QString program_steps::menu() { return "m_main"; }

bool program_steps::create_database() { return nvo_database().of_database_create(gstr_datastore); }

void program_steps::close_database(bool ab_halt) { nvo_database().of_database_close(gstr_datastore, ab_halt); }

void program_steps::begin_work()
{
    nvo_menu::of_update_menu(gs_skp_fplx);
    nvo_printsetup::of_setup_initial(gs_prnset);
    nvo_skpcmd().of_public_opendisk_lg(tax_control_disk, false);
}
