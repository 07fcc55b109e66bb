#pragma once

#include "ftcatalog/entry_rules.h"
#include "ftcatalog/w_saved_entries.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"

/// The base of the forms for one saved entry. Mode "1" adds one; mode "2" changes the one whose key follows in the parameter.
/// The save button is enabled while something is unsaved.
class w_saved_form : public w_saved_entries
{
public:
    // clang-format off
    uo_commandbutton cb_back {this, "cb_back", {2071, 1144,  302,  100}, "返回[&B]", {.tag = "退出！",     .tab = 10}};
    uo_commandbutton cb_save {this, "cb_save", {1687, 1144,  302,  100}, "保存[&S]", {.tag = "保存数据！", .tab = 20}};
    uo_datawindow    dw_show {this, "dw_show", {  59,   56, 2309, 1044}, "",         {.tooltiptype = 0,    .tab = 30}};
    // clang-format on

protected:
    w_saved_form(const QString &class_name, const QString &title, const saved_table &table, const QString &layout, entry_rules &rules);

private:
    void read_parameter();
    void ue_open();
    long row_to_change(); ///< of the list; 0: none
    void follow_typing(const QString &column, const QString &text);
    int ask_to_save(); ///< 1 keeps the window open
    bool wf_check_data();
    int wf_save_data(bool ab_tip); ///< 1 saved, 0 declined, below 0 failed

    entry_rules &rules;
    str_xmlb istr_xmlb_old; ///< as it is saved now; empty for a new one
};
