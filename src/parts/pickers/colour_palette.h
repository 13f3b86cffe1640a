// The palette that drops down from a colour button: cells of colour, and a button for any other.
#pragma once

#include "platform/windows/desktop/dialog.h"

namespace zalvor {

struct colour_palette {
    static constexpr int usual_columns = 4;
    static std::vector<colour> usual_colours();
    static shared_colours unset_custom_colours();

    std::vector<colour> cells = usual_colours();
    int columns = usual_columns;
    bool offers_other = true;
    shared_colours custom = unset_custom_colours(); // for the dialog behind that button
};

// Returns at once. When a colour has been chosen the palette closes, and then says so.
void pal_popup(window_id control, const colour_palette& palette, colour current, std::function<void(colour)> chosen);

} // namespace zalvor
