/*
 * Tries the hub, if asked, and then the type codes 0 to 255, and stops at the first program that
 * may run; one whose file is not installed is passed over without a look at the processes.
 */
#include "ftcommon/suite/nvo_processes.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"

static bool may_run(const QString &program)
{
    return rt::file_exists(rt::program_file(program)) && rt::is_program_running(program).value_or(true);
}

bool nvo_processes::of_checkprocesses(bool ab_hub)
{
    if (ab_hub && may_run("derozaapp")) return false;
    for (int fplx = 0; fplx <= 255; ++fplx)
        if (may_run("vorn" + nvo_common::type_code(fplx) + "app")) return false;
    return true;
}
