#include "parts/scaling.h"

#include "platform/windows/screen.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr int per_cent = 100, usual_dpi = 96;
int chosen_percentage = 0; // 0: the screen has not been asked yet

int in_proportion(int number, int times, int over) { return gui_round_to_pixel(double(number) * times / over); }

} // namespace

int gui_round_to_pixel(double pixels) {
    constexpr double far_enough = 1 << 28; // sums of a few don't overflow
    return std::isnan(pixels) ? 0 : int(std::round(std::clamp(pixels, -far_enough, far_enough)));
}

int win_dpi_percentage() {
    if (chosen_percentage == 0) chosen_percentage = std::max(1, in_proportion(os_screen_dpi(), per_cent, usual_dpi));
    return chosen_percentage;
}

void win_choose_dpi_percentage(int percentage) { chosen_percentage = percentage; }
int win_dpi_scale_always(int pixels) { return in_proportion(pixels, win_dpi_percentage(), per_cent); }
int win_dpi_unscale_always(int pixels) { return in_proportion(pixels, per_cent, win_dpi_percentage()); }

rect gui_normalised(rect r) {
    return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right), std::max(r.top, r.bottom)};
}

} // namespace zalvor
