#pragma once

/// Where the suite's maker can be reached; all programs show it.
namespace maker {
inline constexpr const char *phone = "400-000-0000";
inline constexpr const char *sites[] {"http://www.quellon.example", "http://support.quellon.example", "http://update.quellon.example"};
inline constexpr const char *chinese_sites[] {"http://开票服务.example", "http://软件升级.example"};
} // namespace maker
