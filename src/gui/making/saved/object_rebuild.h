// Objects that come with their namespaces: from a file, across a clear, in a copy. Such a namespace has an object
// pocket that the table of objects doesn't know yet; its parent object is that of the nearest namespace around it.
#pragma once

#include "codes/event.h"
#include "gui/objects/saved_record.h"
#include "memory/values/heldlist.h"

#include <functional>

namespace zalvor {

gui_settings gui_saved_settings(const saved_object& saved, object_number parent); // defaults for what it lacks

// Brings an object's pocket up to date, before it is saved or copied. `position`: among the children of its parent,
// from 0.
void gui_refresh_stored_record(object_number object, unsigned position);

void gui_gather_unnamed(held space, held_list& into); // the namespaces of the unnamed children of an object or a copy

// What can't be made again is reported, and stays a plain namespace. `adjust` may change each object's record before
// its class makes the object.
void pock_rebuild_objects(const held_list& spaces, const std::function<void(object_number)>& adjust = {});
void gui_settle_arrived_objects(const std::function<void(object_number)>& adjust = {}); // all that wait in the heap

// The session's window shows what could not be made again, a line for each object. Null: the lines are status output.
inline void (*gui_rebuild_failures_shown)(const std::vector<std::u16string>& lines) = nullptr;
void gui_tell_of_rebuild_failures(const std::vector<std::u16string>& lines);

void gui_rename_in_properties(std::u16string former, std::u16string now); // of all objects: a namespace has moved

void gui_ws_event(ws_event event); // the workspace is cleared, saved or loaded, and its objects with it

} // namespace zalvor
