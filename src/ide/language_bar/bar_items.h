// The items of the language bar: one for each symbol, with what it does. They are kept in the settings, and built in
// for whoever has changed none.
#pragma once

#include "codes/action.h"

#include <string>
#include <vector>

namespace zalvor {

struct langbar_item {
    std::u32string name; // "<blank>": a separator
    char32_t symbol = 0;
    std::u32string display; // on the button, and typed when it is pressed
    std::u32string description;
    std::u32string topic = {}; // of the help
    std::u32string help = {};  // lines

    bool is_blank() const { return display.empty(); }
};
using langbar_items = std::vector<langbar_item>;

langbar_item sess_langbar_separator();
langbar_items sess_langbar_read();
void sess_langbar_write(const langbar_items& items);
void lb_reset_from_machine(); // the built-in items from now on

std::u32string sess_langbar_tip_text(const langbar_item& item); // with the key that types it

std::string sess_langbar_json();  // for a remote client, UTF-8
action sess_langbar_json_ibeam(); // 2410⌶: the bytes of that

} // namespace zalvor
