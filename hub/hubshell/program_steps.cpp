#include "ftshell/program_steps.h"

#include "hubcommon/nvo_database.h"

QString program_steps::menu() { return "m_menu"; }

bool program_steps::create_database() { return nvo_database().of_database_create(); }

void program_steps::close_database(bool ab_halt) { nvo_database().of_database_close(ab_halt); }

void program_steps::begin_work() {}
