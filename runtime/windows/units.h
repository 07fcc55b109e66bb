#pragma once

namespace rt {

/// Sizes and places are in layout units: 32 units are 7 pixels across, 4 units are 1 pixel down, at 96 dpi.
namespace units {
int x_to_pixels(int units);
int y_to_pixels(int units);
int x_from_pixels(int pixels);
int y_from_pixels(int pixels);
} // namespace units

struct extent
{
    int width = 0, height = 0;
};

struct place
{
    int x = 0, y = 0, width = 0, height = 0;
};

/// The size of the screen that windows open on, in layout units; both 0 when it cannot be read.
extent screen_size();

} // namespace rt
