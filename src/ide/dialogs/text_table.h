// A list with columns of texts that only tells.
#pragma once

#include "platform/windows/message.h"

#include <string>
#include <vector>

namespace zalvor {

struct titled_column {
    std::u32string title;
    int width; // for 96 dots to the inch
};

// The cells row by row; the last row may be short. The list must be a list_view.
void show_text_table(window_id list, const std::vector<titled_column>& columns,
                     const std::vector<std::u32string>& cells);

} // namespace zalvor
