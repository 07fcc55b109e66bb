#pragma once

#include "ftcontrols/w_ancestor.h"

/// The program's frame. Its closing is the orderly end of the program.
class w_main : public w_ancestor_frame
{
public:
    w_main();

private:
    void ue_open();
    void ask_for_backup_folder();
    int ask_to_leave();
    void end_session();
};
