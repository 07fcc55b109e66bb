#pragma once

/// Who uses the sample installation. The README names them with their passwords.
struct sample_user
{
    const char *id, *name, *password;
    const char *type; ///< "1": administrator, "2": invoice clerk
};

// clang-format off
inline constexpr sample_user sample_users[] = {
    {"ADMIN", "周敏",   "admin123", "1"},
    {"LIN",   "林晓芸", "lin12345", "2"},
    {"FANG",  "方志远", "fang1234", "2"},
};
// clang-format on

inline constexpr const char *sample_pin = "66668888"; ///< of both disks
inline constexpr int warned_invoices = 10, warned_days = 5;
