// Events and methods: from numbers to names and back.
#pragma once

#include "gui/classes/gui_codes.h"

#include <optional>
#include <span>
#include <string_view>

namespace zalvor {

struct event_info {
    enum listing : bool { listed, internal }; // an internal method can be called, but no list shows it
    gui_event::number number;
    std::u16string_view name;
    listing shown;
};
std::span<const event_info> gui_events_table(); // by ascending number

std::u16string_view gui_event_name(std::int32_t number); // empty for a number without one
bool evt_is_listed(std::int32_t number);

// A method of the class, or else one of its events, by its exact name.
enum class or_events : bool { no, yes };
std::optional<gui_event::number> evt_member_number(std::u16string_view name, gui_class of, or_events events);

// A name that a program gave: exactly that of an event or method of the class; without a class that of any, whatever
// its case; or else the digits of a number.
struct found_event {
    gui_event::number number;
    bool by_name;
};
std::optional<found_event> evt_find_class_event(std::u16string_view name, std::optional<gui_class> of);

} // namespace zalvor
