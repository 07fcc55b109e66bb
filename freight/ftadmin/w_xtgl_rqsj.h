#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "ftparts/uo_calendar.h"

/// The disk's clock beside the computer's, which can be set by hand or to the disk's.
class w_xtgl_rqsj : public w_ancestor
{
public:
    w_xtgl_rqsj();

    // clang-format off
    uo_statictext    st_show         {this, "st_show",         { 256, 1520, 1417,   80}, "无法读取税控盘中当前日期和时间信息！", {.size = 11, .bold = true}};
    uo_picturebutton pb_ddlb         {this, "pb_ddlb",         { 777, 1300,   87,   92}, "",         {.tag = "点击后可以选择日期！", .picture = ".\\image\\ddlb.bmp"}};
    uo_calendar      uo_modification {this, "uo_modification", { 110,  560,  791,  888},             {.visible = false}};
    uo_commandbutton cb_exit         {this, "cb_exit",         {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出日期和时间！",                   .tab = 10}};
    uo_commandbutton cb_app_auto     {this, "cb_app_auto",     {2560, 1304,  302,  100}, "应用",     {.tag = "应用税控盘修改计算机的日期和时间！", .tab = 50}};
    uo_commandbutton cb_app_manual   {this, "cb_app_manual",   {1614, 1304,  302,  100}, "应用",     {.tag = "应用手工修改计算机的日期和时间！",   .tab = 40}};
    uo_editmask      em_time         {this, "em_time",         { 987, 1300,  411,   92}, "",         {.tag = "请输入修改后的时间！",               .tab = 30, .size = 10, .bold = true, .mask = "hh:mm:ss", .spin = true, .auto_skip = true}};
    uo_editmask      em_date         {this, "em_date",         { 251, 1300,  517,   92}, "",         {.tag = "请输入修改后的日期！",               .tab = 20, .size = 10, .bold = true, .mask = "yyyy年mm月dd日"}};
    uo_calendar      uo_computer     {this, "uo_computer",     {1755,  160, 1484,  888}};
    uo_calendar      uo_skp          {this, "uo_skp",          { 110,  160, 1484,  888}};

    uo_groupbox gb_skq                 {this, "gb_skq",                 {  59,   52, 1568, 1088}, "税控盘的日期和时间",           {.tooltiptype = 0}};
    uo_groupbox gb_computer            {this, "gb_computer",            {1701,   52, 1568, 1088}, "计算机的日期和时间",           {.tooltiptype = 0}};
    uo_groupbox gb_modification_manual {this, "gb_modification_manual", {  59, 1184, 2039,  304}, "手工修改计算机的日期和时间",   {.tooltiptype = 0}};
    uo_groupbox gb_modification_auto   {this, "gb_modification_auto",   {2171, 1184, 1097,  304}, "税控盘修改计算机的日期和时间", {.tooltiptype = 0}};
    // clang-format on

private:
    void start();
    void tick();
    void show_clocks();
    void fill_date();
    void fill_time();
    void follow_clock();
    void changed_by_hand(bool &follows);
    void open_picker();
    void take_picked_date();
    void set_by_hand();

    bool wf_skp_read_time();
    QDateTime wf_calculate_time() const;                 ///< the disk's clock as it has run on since it was read
    static QDate wf_get_date(const QString &as_date);    ///< today's, unless the text is a whole date
    bool wf_settime_computer(const QDateTime &adt_time); ///< the operator is told of a failure

    bool ib_date = true, ib_time = true; ///< the field follows the computer's clock
    QString filled_date, filled_time;    ///< what the clock last wrote into its field
    bool ib_skp = false;                 ///< the disk's clock was read
    QDateTime idt_skptime;
    qint64 read_at_ms = 0; ///< on the monotonic clock
};
