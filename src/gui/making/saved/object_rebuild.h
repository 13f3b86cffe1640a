// Objects that come with their namespaces: from a file, across a clear, in a copy. Such a namespace has an object
// pocket that the table doesn't know; its parent object is that of the nearest namespace around it.
#pragma once

#include "gui/objects/saved_record.h"
#include "memory/values/heldlist.h"

#include <functional>

namespace zalvor {

gui_settings gui_saved_settings(const saved_object& saved, object_number parent); // defaults for what it lacks

// Into its pocket, with its position among its siblings. The second asks its class for the latest first.
void gui_store_record(object_number object, unsigned position = 0);
void gui_refresh_stored_record(object_number object, unsigned position);
void gui_store_all_records(); // before the workspace or ⎕SE is packed

void gui_gather_unnamed(held space, held_list& into); // the namespaces of the unnamed children of an object or a copy

void gui_make_root(); // with a new table; a Root that came with the workspace keeps its properties

// What can't be made again is reported, and stays a plain namespace. `adjust` sees each before its class does.
void pock_rebuild_objects(const held_list& spaces, const std::function<void(object_number)>& adjust = {});
void gui_settle_arrived_objects(const std::function<void(object_number)>& adjust = {}); // all that wait in the heap

// The session's, with a line for each object. Null: they are status output.
inline void (*gui_rebuild_failures_shown)(const std::vector<std::u16string>& lines) = nullptr;

// The display goes. What has a window becomes a plain namespace with all that it holds, and is made again when the
// workspace is loaded where there is a display.
void gui_outlive_display();

void gui_rename_in_properties(std::u16string former, std::u16string now); // of all objects: a namespace has moved

} // namespace zalvor
