// What docking remembers: where a window floated, and how a site was divided. An object keeps this for itself and for
// the windows in it that are no objects, and it is saved with the object.
#pragma once

#include "gui/objects/object.h"
#include "gui/splitters/split_saving.h"

namespace zalvor {

using dock_id = std::uint32_t;                 // of an object its number
constexpr dock_id session_docks = 0x8000'0000; // this bit is in those of all other windows

struct dock_entry {
    std::optional<rect> floating = {};
    window_state state = window_state::normal; // while it floated
    std::optional<std::uint32_t> flags = {};
    std::string layout = {};
};

// The key is the id of a window or a site, or the owner's own number.
const dock_entry* win_dock_entry(object_number owner, dock_id key); // null: there is none
dock_entry& win_dock_entry_make(object_number owner, dock_id key);
void win_dock_clear(object_number owner);

void win_dock_begin(object_number owner, window_id window, dock_id key); // notes where it floats, if it does

void win_dock_save_object_layout(object_number object);    // before it is saved or copied
void win_dock_restore_object_layout(object_number object); // parents first, when all objects have come back

} // namespace zalvor
