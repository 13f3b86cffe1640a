// The table of the pictures that the system carries: strips for tool bars and lists, icons, and cursors.
#pragma once

#include "parts/resources/sketch.h"

namespace zalvor {

// The pictures of "TB_NORMAL", in their order. APL code knows them by number, so they are only ever appended.
// clang-format off
enum class session_picture {
    clear, open, save, export_workspace, print, copy_objects, cut, copy, paste, undo, editor, redo, remove, find,
    execute, stop, explorer, event_viewer, numbers, settings, help, debugger, stack, status, threads, tokens,
};
// clang-format on

std::vector<sketch> img_own_sketches(std::u16string_view name); // in any case; empty: there is none of that name

} // namespace zalvor
