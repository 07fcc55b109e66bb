#pragma once

#include "ftcommon/settings/exchange_settings.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/transport/transfer_calls.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

#include <array>

/// The settings file: where the database is backed up, and how the exchange server is reached.
/// It does not close before there is a backup folder, unless the file cannot be written. Opened with "02" and the
/// two-digit number of an `exchange_setting`, it asks for that one.
class w_cssz : public w_ancestor
{
public:
    w_cssz();

    // clang-format off
    uo_commandbutton  cb_exit               {this, "cb_exit",                           {1879,   12,  402,  100}, "退出[&X]", {.tag = "退出参数设置！", .tab = 20}};
    rt::tab           tab_cssz              {this, "tab_cssz",                          {  18,   12, 2272, 1348}, {.tab = 10, .size = 11}};

    rt::panel         tabpage_backup        {&tab_cssz, "tabpage_backup",               {   0,    0, 2235, 1224}, "数据备份路径设置"};
    uo_commandbutton  cb_backup_save        {&tabpage_backup, "cb_backup_save",         {1271,  888,  402,  112}, "保存[&S]", {.tag = "保存备份路径！", .tab = 30, .size = 10}};
    uo_commandbutton  cb_backup_browse      {&tabpage_backup, "cb_backup_browse",       { 613,  888,  402,  112}, "浏览[&L]", {.tag = "浏览备份路径！", .tab = 20, .size = 10}};
    uo_singlelineedit sle_backup            {&tabpage_backup, "sle_backup",             { 233,  504, 1769,   84}, "",                 {.tab = 10, .size = 11, .display_only = true}};
    uo_statictext     st_backup             {&tabpage_backup, "st_backup",              { 233,  276,  352,   72}, "备份路径：",       {.size = 11}};
    uo_groupbox       gb_backup             {&tabpage_backup, "gb_backup",              {  59,   36, 2117, 1136}, ""};

    rt::panel         tabpage_internet      {&tab_cssz, "tabpage_internet",             {   0,    0, 2235, 1224}, "INTERNET设置"};
    uo_commandbutton  cb_internet_save      {&tabpage_internet, "cb_internet_save",     {1271, 1016,  402,  112}, "保存[&S]", {.tag = "保存网络设置！", .tab = 100, .size = 10}};
    uo_commandbutton  cb_internet_test      {&tabpage_internet, "cb_internet_test",     { 613, 1016,  402,  112}, "测试[&T]", {.tag = "测试是否连接服务器！", .tab = 90, .size = 10}};
    uo_singlelineedit sle_user_passwd       {&tabpage_internet, "sle_user_passwd",      { 850,  876, 1134,   84}, "",                 {.tab = 80, .size = 11, .limit = 100, .password = true}};
    uo_statictext     st_user_passwd        {&tabpage_internet, "st_user_passwd",       { 233,  888,  567,   72}, "用户密码：",       {.align = rt::alignment::right, .size = 11}};
    uo_singlelineedit sle_user_name         {&tabpage_internet, "sle_user_name",        { 850,  772, 1134,   84}, "",                 {.tab = 70, .size = 11, .limit = 100}};
    uo_statictext     st_user_name          {&tabpage_internet, "st_user_name",         { 233,  784,  567,   72}, "用户名称：",       {.align = rt::alignment::right, .size = 11}};
    uo_editmask       em_proxy_port         {&tabpage_internet, "em_proxy_port",        { 850,  668, 1134,   84}, "",                 {.tab = 60, .size = 11, .mask = "#####"}};
    uo_statictext     st_proxy_port         {&tabpage_internet, "st_proxy_port",        { 233,  680,  567,   72}, "服务器端口号：",   {.align = rt::alignment::right, .size = 11}};
    uo_singlelineedit sle_proxy_host        {&tabpage_internet, "sle_proxy_host",       { 850,  564, 1134,   84}, "",                 {.tab = 50, .size = 11, .limit = 100}};
    uo_statictext     st_proxy_host         {&tabpage_internet, "st_proxy_host",        { 233,  576,  567,   72}, "代理服务器地址：", {.align = rt::alignment::right, .size = 11}};
    uo_dropdownlistbox ddlb_proxy_type      {&tabpage_internet, "ddlb_proxy_type",      { 850,  456, 1134,  368}, "",                 {.tab = 40, .size = 11, .vertical_scroll = true}};
    uo_statictext     st_proxy_type         {&tabpage_internet, "st_proxy_type",        { 233,  472,  567,   72}, "代理服务器类型：", {.align = rt::alignment::right, .size = 11}};
    uo_editmask       em_internet_sslport   {&tabpage_internet, "em_internet_sslport",  { 850,  312, 1134,   84}, "",                 {.tab = 30, .size = 11, .mask = "#####"}};
    uo_statictext     st_internet_sslport   {&tabpage_internet, "st_internet_sslport",  { 233,  324,  567,   72}, "加密端口号：",     {.align = rt::alignment::right, .size = 11}};
    uo_editmask       em_internet_httpport  {&tabpage_internet, "em_internet_httpport", { 850,  208, 1134,   84}, "",                 {.tab = 20, .size = 11, .mask = "#####"}};
    uo_statictext     st_internet_httpport  {&tabpage_internet, "st_internet_httpport", { 233,  220,  567,   72}, "普通端口号：",     {.align = rt::alignment::right, .size = 11}};
    uo_singlelineedit sle_internet_host     {&tabpage_internet, "sle_internet_host",    { 850,  104, 1134,   84}, "",                 {.tab = 10, .size = 11, .limit = 100}};
    uo_statictext     st_internet_host      {&tabpage_internet, "st_internet_host",     { 233,  116,  567,   72}, "网站地址：",       {.align = rt::alignment::right, .size = 11}};
    uo_groupbox       gb_internet           {&tabpage_internet, "gb_internet",          {  59,   36, 2117, 1136}, ""};

    transfer_calls    ole_internet          {this, "ole_internet"};
    // clang-format on

    void wf_select_backup();   ///< fills the first page from the file
    void wf_select_internet(); ///< and the second

private:
    void ue_open();
    int refuse_without_folder();

    void browse();
    void save_backup_folder();

    exchange_settings entered() const;
    void show_proxy(const exchange_settings &settings);
    void enable_proxy_fields();
    bool is_complete(const exchange_settings &settings); ///< asks for what is missing
    bool is_storable(const exchange_settings &settings); ///< names what is not
    bool refuse(exchange_setting which, const QString &message);
    void save_exchange_settings();
    void test_connection();
    bool server_answers(const QString &host, const QString &port);

    struct field
    {
        rt::control *control;
        rt::static_text *caption;
        const char *request; ///< when nothing stands in it
    };
    /// By `exchange_setting`, the first at 1.
    // clang-format off
    const std::array<field, 9> fields {{
        {},
        {&sle_internet_host,    &st_internet_host,     "请录入网站地址！"},
        {&em_internet_httpport, &st_internet_httpport, "请录入普通端口号！"},
        {&em_internet_sslport,  &st_internet_sslport,  "请录入加密端口号！"},
        {&ddlb_proxy_type,      &st_proxy_type,        "请选择代理服务器类型！"},
        {&sle_proxy_host,       &st_proxy_host,        "请录入代理服务器地址！"},
        {&em_proxy_port,        &st_proxy_port,        "请录入服务器端口号！"},
        {&sle_user_name,        &st_user_name,         "请录入用户名称！"},
        {&sle_user_passwd,      &st_user_passwd,       "请录入加用户密码！"},
    }};
    // clang-format on
    nvo_profile iuo_profile;
};
