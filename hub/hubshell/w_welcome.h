#pragma once

#include "ftshell/login_window.h"

/// The hub's login window. An administrator stays in the hub ("1"); for any other operator the chosen issuing program
/// is started ("2").
class w_welcome : public login_window
{
public:
    w_welcome();

    uo_dropdownlistbox ddlb_name {this,
                                  "ddlb_name",
                                  {1033, 206, 1193, 464},
                                  "",
                                  {.tag = "请选择发票种类！", .face = "楷体_GB2312", .size = 10, .bold = true, .sorted = true}};

private:
    void list_programs();
    int wf_run_system() override;
    QString start_chosen_program() const; ///< what was in the way, if anything
};
