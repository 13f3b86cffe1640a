// The properties of a GUI object that are no arrays.
#pragma once

namespace zalvor {

struct gui_settings {
    bool keep_on_close = false;
};

} // namespace zalvor
