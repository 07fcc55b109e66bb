#pragma once

#include "ftcatalog/w_saved_entries.h"
#include "ftcontrols/ticked_list.h"
#include "ftcontrols/uo_controls.h"

/// The base of the windows that show a saved list. In mode "1" the operator looks after them; in mode "2"
/// he also picks the entry that is handed back: by a double click, or by a tick or a highlight and 确定.
class w_saved_list : public w_saved_entries
{
    const int width; ///< the buttons keep to the right edge

public:
    // clang-format off
    uo_commandbutton cb_select {this, "cb_select", {width - 1888, 1356,  302,  100}, "全选[&A]", {.tag = "选择数据！", .tab = 20}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {width -  370, 1356,  302,  100}, "退出[&X]", {.tag = "退出！",     .tab = 10}};
    uo_commandbutton cb_modify {this, "cb_modify", {width -  749, 1356,  302,  100}, "修改[&M]", {.tag = "修改数据！", .tab = 50}};
    uo_commandbutton cb_del    {this, "cb_del",    {width - 1129, 1356,  302,  100}, "删除[&D]", {.tag = "删除数据！", .tab = 40}};
    uo_commandbutton cb_add    {this, "cb_add",    {width - 1508, 1356,  302,  100}, "增加[&I]", {.tag = "增加数据！", .tab = 30}};
    // clang-format on

protected:
    w_saved_list(const QString &class_name, const QString &title, int width, const saved_table &table, const QString &form_class);

    void list_in(rt::grid &grid);           ///< for the constructor of the window that has the grid
    bool edit(const QString &mode_and_key); ///< whether the form reports a change
    void show_entry(const QString &key);    ///< scrolls there and highlights it

    virtual void add() { edit("1"); }
    virtual void follow_rows() {} ///< after they were loaded or changed
    virtual void hand_back(const str_xmlb &picked) = 0;
    virtual QString log_page() const { return title(); }

private:
    void read_parameter();
    void ue_open();
    void follow_change();
    void follow_ticks(long ticked);
    void modify();
    void delete_ticked();
    void highlight(long row); ///< that one alone; 0: none
    long highlighted() const; ///< 0: none
    void follow_arrows();
    void leave();
    void pick(long row);
    void wf_modify_state();

    const QString form_class;
    rt::grid *shown = nullptr;
    std::optional<ticked_list> ticks;
};
