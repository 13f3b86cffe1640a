// Where GUI objects are on the screen: a frame shows one, and the user points at one to choose it.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/window.h"

#include <functional>
#include <optional>
#include <vector>

namespace zalvor {

std::optional<rect> spy_object_rect(object_number object);         // of its window, or of the nearest one around it
void spy_flash_objects(const std::vector<object_number>& objects); // for a second

// A cross that the user drags over the screen. The object under it is framed and told; the last one is the choice.
window_id spy_create_finder(window_id parent, int id, std::function<void(object_number)> hovered);

} // namespace zalvor
