#pragma once

#include <QString>

inline constexpr int tax_control_disk = 0, transfer_disk = 1; ///< what `ai_type` is

/// "税控盘", "传输盘", or either for any other type.
inline QString disk_name(int ai_type)
{
    return ai_type == tax_control_disk ? "税控盘" : ai_type == transfer_disk ? "传输盘" : "税控盘或传输盘";
}
