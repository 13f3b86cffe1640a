/*
 * Turns numbers of events and methods into names and back, from one table that events.inc fills at
 * compile time. Numbers are found by binary search in that table, names through an index built
 * from it on first use. A name that comes with a class must also match in case and belong to that
 * class; text that fails as a name is tried as digits.
 */
#include "gui/classes/event_names.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/name_index.h"

namespace zalvor {
namespace {

constexpr event_info events[] = {
#define EVENT(value, identifier, name, shown) {gui_event::number(value), u##name, event_info::shown},
#include "gui/classes/events.inc"
#undef EVENT
};
// info_of_event searches by halves and would miss rows if the order broke, so a misplaced row
// stops the build.
static_assert(std::ranges::is_sorted(events, {}, &event_info::number), "events.inc is in the order of the numbers");

const event_info* info_of_event(std::int32_t number) {
    const event_info* const found = std::ranges::lower_bound(events, number, {}, &event_info::number);
    // The search stops at the first number not below the wanted one, which for a gap is the next
    // event, so equality is checked too, after the end.
    return found != std::end(events) && found->number == number ? found : nullptr;
}

std::optional<gui_event::number> event_named(std::u16string_view name) {
    using index_type = name_index<gui_event::number>;
    // Built once, on the first call; its names view literals that last as long as the program.
    static const index_type index([] {
        std::vector<index_type::row> rows;
        for (const event_info& event : events) rows.push_back({event.name, event.number});
        return rows;
    }());
    const auto found = index.named(name);
    return found.empty() ? std::nullopt : std::optional(found.front().code);
}

std::optional<found_event> event_in_digits(std::u16string_view text) {
    std::int64_t number = 0;
    for (const char16_t c : text) {
        number = number * 10 + (c - u'0');
        // Checked at each digit, so the 64-bit sum cannot overflow however long the text:
        // "2147483647" passes, "2147483648" does not.
        if (c < u'0' || c > u'9' || number > INT32_MAX) return {};
    }
    if (text.empty()) return {};
    return found_event{gui_event::number(number), false};
}

// What these classes also do, though no list of their methods shows it.
bool does_unlisted(gui_class of, gui_event::number method) {
    using namespace gui_event;
    constexpr gui_event::number of_servers[] = {get_method_info, delete_property_info, delete_event_info,
                                                delete_method_info};
    if (of == gui_class::root) return method == browse;
    return (of == gui_class::ole_server || of == gui_class::active_x_control) &&
           std::ranges::count(of_servers, method) != 0;
}

} // namespace

std::span<const event_info> gui_events_table() { return events; }

std::u16string_view gui_event_name(std::int32_t number) {
    const event_info* const event = info_of_event(number);
    return event ? event->name : u"";
}

bool evt_is_listed(std::int32_t number) {
    const event_info* const event = info_of_event(number);
    return event && event->shown == event_info::listed;
}

std::optional<gui_event::number> evt_member_number(std::u16string_view name, gui_class of, or_events events) {
    const auto number = event_named(name);
    // The index ignores case, so the table's own spelling is compared to make the match exact.
    if (!number || gui_event_name(*number) != name) return {};
    if (gui_class_methods(of).has(*number) || does_unlisted(of, *number)) return number;
    return events == or_events::yes && gui_class_events(of).has(*number) ? number : std::nullopt;
}

std::optional<found_event> evt_find_class_event(std::u16string_view name, std::optional<gui_class> of) {
    // With a class, a name known only to other classes is not found here, and its letters then
    // fail as digits.
    if (const auto number = of ? evt_member_number(name, *of, or_events::yes) : event_named(name))
        return found_event{*number, true};
    // The number need not be in the table, so gui_event_name may give an empty name for it.
    return event_in_digits(name);
}

} // namespace zalvor
