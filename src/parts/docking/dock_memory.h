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

// Of a window or site, by its id. Objects keep these, for themselves and for the windows in them, and are saved with
// them; a table of the program's leads there. Null: there is none, or nobody could keep it.
enum class dock_entry_missing : bool { stays, is_made };
dock_entry* hook_dock_entry(window_id window, dock_id key, dock_entry_missing if_missing);

} // namespace zalvor
