#pragma once

namespace rt {

/// Keys as `keydown` events name them; letters and digits are their character codes.
enum key : int {
    key_back = 0x08,
    key_tab = 0x09,
    key_enter = 0x0D,
    key_escape = 0x1B,
    key_page_up = 0x21,
    key_page_down = 0x22,
    key_end = 0x23,
    key_home = 0x24,
    key_left = 0x25,
    key_up = 0x26,
    key_right = 0x27,
    key_down = 0x28,
    key_insert = 0x2D,
    key_delete = 0x2E,
    key_numpad0 = 0x60, ///< to 0x69, digits of the keypad
    key_f1 = 0x70,      ///< to 0x7B, F12
};

enum modifier : int { with_shift = 1, with_control = 2, with_alt = 4 };

/// Arrows, page keys, Home and End.
constexpr bool moves_about(int key) { return key >= key_page_up && key <= key_down; }

} // namespace rt
