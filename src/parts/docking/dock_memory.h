// What docking remembers: where a window floated, and how a site was divided.
#pragma once

#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

using dock_id = std::uint32_t;                 // of an object its number
constexpr dock_id session_docks = 0x8000'0000; // this bit is in those of all other windows

struct dock_entry {
    std::optional<rect> floating = {};
    window_state state = window_state::normal; // while it floated
    std::optional<std::uint32_t> flags = {};   // of dock_flag
    std::string layout = {};                   // of a site, as split_save_layout gives it
};

// The entry of a window or site, whose id is the key. The GUI object of `window` keeps it, or the Session if it has
// none, and is saved with it. Null: there is no entry, or nobody to keep it.
enum class dock_entry_missing : bool { stays, is_made };
dock_entry* hook_dock_entry(window_id window, dock_id key, dock_entry_missing if_missing);

} // namespace zalvor
