#pragma once

/// The codes with which the disks refuse.
namespace device::error {

inline constexpr char storage_failed[] = "040001";
inline constexpr char no_such_command[] = "092000";
inline constexpr char foreign_text[] = "092400"; ///< a sealed text is damaged, of the wrong kind or not for this disk
inline constexpr char above_single_limit[] = "09D101";
inline constexpr char above_period_limit[] = "09D102";
inline constexpr char no_blank_invoice[] = "09D103";
inline constexpr char already_voided[] = "09D104";
inline constexpr char no_such_invoice[] = "09D105";
inline constexpr char nothing_found[] = "09D106";
inline constexpr char wrong_date[] = "09D107";
inline constexpr char wrong_number[] = "09D108";
inline constexpr char deadline_reached[] = "09D109";
inline constexpr char wrong_taxpayer[] = "09D10A";
inline constexpr char pin_locked[] = "09D10B";
inline constexpr char sections_full[] = "09D10D";
inline constexpr char amounts_differ[] = "09D10E";
inline constexpr char wrong_invoice_kind[] = "09D110";
inline constexpr char disk_full[] = "09D111";
inline constexpr char no_original[] = "09D112";
inline constexpr char no_such_subuser[] = "09D113";
inline constexpr char no_such_application[] = "09D114";
inline constexpr char no_kind_selected[] = "09D117";
inline constexpr char clock_not_given[] = "09D118"; ///< clock state "C447" without the opening clock call
inline constexpr char sections_known[] = "09D119";
inline constexpr char wrong_tax_office[] = "09D11A";
inline constexpr char already_reported[] = "09D11C";
inline constexpr char wrong_pin[] = "09D1C"; ///< the tries left follow as one digit
inline constexpr char receipt_known[] = "09FFA2";

} // namespace device::error
