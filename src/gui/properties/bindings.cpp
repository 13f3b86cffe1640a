/*
 * Turns the values that a user gives for events into lists of bindings, searches those lists and
 * shows them again. A value is split into items; gui_bind_events reads an item's events and its
 * one reaction, and gui_bind_one_event builds a new list with a node for that event. The list
 * stays sorted by event number, because position_for searches it by halves and pock_find_binding
 * expects the node of All in front. Showing goes through gui_binding_at, whose result borrows from
 * the list, so code that allocates must share the parts or fetch the binding again.
 */
#include "gui/properties/bindings.h"

#include "gui/classes/event_names.h"
#include "gui/objects/object_names.h"
#include "gui/properties/session_actions.h"
#include "gui/properties/values/array_forms.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/unshare.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/levels.h"
#include "spaces/space_paths.h"

#include <algorithm>

namespace zalvor {
namespace {

// A list is an ordinary array, which is saved and copied like any other: a vector of nodes, sorted by event. A node is
// (numbers callback [argument]), its callback 0 when it has none.
namespace node {
enum : word { numbers, callback, argument };
}
namespace number {
enum : word { event, action, by_name, by_reference };
}

constexpr char16_t execute_mark = u'⍎', operation_mark = u'[', spawn_mark = u'&';
constexpr std::u16string_view reference_prefix = u"on";
constexpr std::int32_t ignore_number = -1;

std::int32_t event_of(held node) { return pock_item_int(node->items()[node::numbers].get(), number::event, 0); }

// The search needs the nodes sorted by event. The result equals the count when every node comes
// before the event, so compare it with the count before using it as an index.
word position_for(held list, std::int32_t event) { // of the first node that is not before it
    if (!list) return 0;
    const auto nodes = pock_span<held>(list.get());
    return std::ranges::lower_bound(nodes, event, {}, event_of) - nodes.begin();
}

// An event given by number leaves both flags false, and gui_event_identity then shows it as a
// number again.
struct named_event {
    std::int32_t number;
    bool by_name = false, by_reference = false;
};

// What is done about an event. Only ever a local variable.
struct reaction {
    event_action action = event_action::by_default;
    temp_entry callback, argument;
};

// A node has two parts, or three when there is an argument. The values are shared and not moved
// out of the reaction, since gui_bind_events puts one reaction into the nodes of several events.
held new_node(named_event event, const reaction& to) {
    const std::int32_t numbers[] = {event.number, std::int32_t(to.action), event.by_name, event.by_reference};
    return pock_vector_of(node::argument + !to.argument.empty(), [&](word part) {
        if (part == node::numbers) return pock_from_vector(element_type::int32, numbers, std::size(numbers));
        const held value = (part == node::callback ? to.callback : to.argument).value;
        return value ? pock_share(value) : pock_bool_zero();
    });
}

// Binding All drops the whole list first, and with the default action nothing takes its place. For
// another event the default action is stored as a node, which keeps a binding of All from applying
// to that event.
void gui_bind_one_event(slot& list, named_event event, const reaction& to) {
    if (event.number == gui_event::all) {
        list.release();
        if (to.action == event_action::by_default) return;
    }
    const word count = gui_binding_count(list.value), at = position_for(list.value, event.number);
    // The comparison with the count comes first, so that no node is read past the end or from an
    // absent list.
    const word added = at == count || event_of(list->items()[at]) != event.number;
    list.set(pock_vector_of(count + added, [&](word i) {
        // With events 10 30 40, binding 30 gives at 1 and added 0, and the old node is replaced.
        // Binding 20 gives at 1 and added 1: the new list has four nodes, and index 2 takes the
        // old node 1.
        return i == at ? new_node(event, to) : pock_share(list->items()[i < at ? i : i - added]);
    }));
}

// "onSelect" is looked up as "Select" with by_reference set. The object's own events come before
// those of the classes, so an own event hides a class event of the same name.
std::optional<named_event> find_event(std::u16string_view name, std::int32_t object) {
    const bool by_reference = name.starts_with(reference_prefix);
    if (by_reference) name.remove_prefix(reference_prefix.size());
    if (const std::int32_t own = com_event_number(object, name)) return named_event{own, true, by_reference};
    const auto found = evt_find_class_event(name, std::nullopt);
    if (!found) return {};
    return named_event{found->number, found->by_name, by_reference};
}

named_event gui_event_code(const slot& value, std::int32_t object) {
    if (!value->is_character()) {
        gui_require(value->is_numeric() && !gui_is_empty(value.value));
        return {gui_read_int32(value, gui_event::all)};
    }
    gui_require_rank(value.value, 0, 1);
    const auto event = find_event(pock_to_u16(value.get()), object);
    gui_require(event.has_value());
    return *event;
}

std::vector<named_event> gui_event_codes(const slot& value,
                                         std::int32_t object) { // one name, or any number of names and numbers
    // Text has to be caught before the value is split, or its characters would be taken for
    // separate events.
    if (value->is_character()) return {gui_event_code(value, object)};
    gui_require_rank(value.value, 0, 1);
    std::vector<named_event> events;
    gui_each_item(value, [&](const slot& one) { events.push_back(gui_event_code(one, object)); });
    return events;
}

void gui_event_action(const slot& value, reaction& to) {
    gui_require_rank(value.value, 0, 1);
    if (!value->is_character()) {
        gui_require(value->is_numeric() && value->item_count() == 1);
        // Numbers run from -1 to 1: the default action and end_dq stand for themselves, while -1
        // has no place in the unsigned enumeration and becomes ignore.
        const std::int32_t number = gui_read_int32(value, ignore_number, std::int32_t(event_action::end_dq));
        to.action = number == ignore_number ? event_action::ignore : event_action(number);
        return;
    }
    std::u16string text = pock_to_u16(value.get());
    if (text.starts_with(execute_mark)) {
        to.action = event_action::execute;
        // The expression is kept together with the space that is current now, at the time of
        // binding; is_node expects just this pair.
        to.callback.set(pock_strand([&] { return pock_from_wstr(text.substr(1)); },
                                    [] { return pock_share(ns_current_space()->reference); }));
    } else if (text.starts_with(operation_mark)) {
        const auto operation = sess_action_by_name(text);
        if (!operation) gui_bad_value(u"Invalid System Operation: ", value.value);
        to.action = event_action::system_operation;
        to.callback.set(pock_from_wstr(*operation));
    } else {
        to.action = text.ends_with(spawn_mark) ? event_action::spawn : event_action::call;
        // The mark is not part of the function's name and has to go before the name is resolved:
        // "f&" is stored as a spawn of "f", and shown_action adds the mark again.
        if (to.action == event_action::spawn) text.pop_back();
        to.callback.set(pock_from_wstr(text));
        pock_object_name_arg(to.callback);
    }
}

// `first` is the place of the action: 1 in (events action argument), where two or three items are
// allowed, and 0 in (action argument), where it is one or two.
void read_reaction(const slot& items, word first, reaction& to) { // the action, and perhaps an argument
    gui_require_items(items.value, first + 1, first + 2);
    gui_event_action(temp_entry{pock_item_at(items, first)}, to);
    if (items->item_count() > first + 1) to.argument.set(pock_item_at(items, first + 1));
}

void gui_bind_events(slot& list, const slot& item, std::int32_t object) {
    gui_require_rank(item.value, 1, 1);
    gui_require(!item->is_character() && item->item_count() >= 2, err::length);
    // The events and the reaction are read completely before the first binding is made, so an item
    // with a bad part leaves the list as it was.
    const std::vector<named_event> events = gui_event_codes(temp_entry{pock_item_at(item, 0)}, object);
    reaction to;
    read_reaction(item, 1, to);
    for (const named_event event : events) gui_bind_one_event(list, event, to);
}

// (30 31) 'f' and ('Select' 'Close') 'f' are single items, but (30 'f') (33 'g') and (30 1) (33 1) are two: the second
// item of a single one is an action.
bool is_vector_of_items(held value) {
    if (!value->is_nested() || gui_is_empty(value)) return false;
    const auto could_be_item = [](held item) { return !item->is_character() && gui_count_of(item) > 1; };
    // Two elements are enough to decide, because the second one of a single item is an action,
    // that is text or one number, and fails the test. A vector that holds just one item is judged
    // by that element alone.
    return std::ranges::all_of(pock_span<held>(value.get()).first(std::min<word>(value->item_count(), 2)),
                               could_be_item);
}

held shown_action(const gui_binding& binding) {
    if (binding.action == event_action::ignore) return pock_from_int(ignore_number);
    if (!binding.callback) return pock_from_int(std::int32_t(binding.action));
    // A nested callback has the name or the expression in front and spaces behind it; only the
    // text is shown.
    const held callback = binding.callback->is_nested() ? binding.callback->items()[0] : binding.callback;
    std::u16string text = pock_to_u16(callback.get());
    if (binding.action == event_action::execute) return pock_from_wstr(execute_mark + text);
    ns_make_name_relative(text);
    return pock_from_wstr(binding.action == event_action::spawn ? text + spawn_mark : text);
}

// A number is shown when the event was bound by number, or when no name is known for it now.
held gui_event_identity(const gui_binding& binding) {
    const std::u16string_view name = gui_event_name(binding.event);
    if (!binding.by_name || name.empty()) return pock_from_int(binding.event);
    return pock_from_wstr(std::u16string(binding.by_reference ? reference_prefix : u"").append(name));
}

// The binding is asked for anew after each allocation.
held shown_row(auto binding, bool with_identity) {
    held_list parts;
    if (with_identity) parts.push(gui_event_identity(binding()));
    parts.push(shown_action(binding()));
    if (binding().argument) parts.push_shared(binding().argument);
    temp_entry row{parts.finish()};
    pock_simplify(row);
    return row.give();
}

bool is_nested_vector(held value, word least, word most) {
    return value->is_array() && value->is_nested() && value->rank() == 1 && value->item_count() >= least &&
           value->item_count() <= most;
}

bool is_text(held value) { return value->is_array() && value->is_character() && value->rank() == 1; }

bool is_text_with_spaces(held value, word space_count) {
    return is_nested_vector(value, 1 + space_count, 1 + space_count) && is_text(value->items()[0]) &&
           std::ranges::all_of(pock_span<held>(value.get()).subspan(1), ns_is_space);
}

// Accepts what new_node makes: four numbers, then a callback whose form depends on the action.
// Actions without a callback have a number there, a call has a name, alone or with two spaces, and
// an expression comes with one space. The tests go from the outside in, since the parts can be
// read only once the length is known.
bool is_node(held value) {
    if (!is_nested_vector(value, node::callback + 1, node::argument + 1)) return false;
    const held numbers = value->items()[node::numbers], callback = value->items()[node::callback];
    if (!numbers->is_array() || !numbers->is_numeric() || numbers->item_count() != number::by_reference + 1)
        return false;
    switch (pock_item_int(numbers.get(), number::action, -1)) {
    case int(event_action::by_default):
    case int(event_action::end_dq):
    case int(event_action::ignore): return callback->is_array() && callback->is_numeric();
    case int(event_action::call):
    case int(event_action::spawn): return is_text(callback) || is_text_with_spaces(callback, 2);
    case int(event_action::execute): return is_text_with_spaces(callback, 1);
    case int(event_action::system_operation): return is_text(callback);
    default: return false;
    }
}

} // namespace

bool gui_is_binding_list(held array) {
    // An empty array is refused, since the absence of a list stands for no bindings and
    // pock_find_binding reads the first node without counting.
    if (!is_nested_vector(array, 1, INT32_MAX)) return false;
    const auto nodes = pock_span<held>(array.get());
    // The nodes are checked before their order, because event_of reads the numbers inside them.
    return std::ranges::all_of(nodes, is_node) && std::ranges::is_sorted(nodes, {}, event_of);
}

word gui_binding_count(held list) { return list ? list->item_count() : 0; }

gui_binding gui_binding_at(held list, word index) {
    const auto parts = pock_span<held>(list->items()[index].get());
    const auto part = [&](word which) { return pock_item_int(parts[node::numbers].get(), which, 0); };
    return {part(number::event),
            event_action(part(number::action)),
            part(number::by_name) != 0,
            part(number::by_reference) != 0,
            parts[node::callback]->is_numeric() ? held{} : parts[node::callback],
            parts.size() > node::argument ? parts[node::argument] : held{}};
}

gui_binding pock_find_binding(held list, std::int32_t event) {
    if (!list) return {event};
    const word at = position_for(list, event);
    if (at < list->item_count() && event_of(list->items()[at]) == event) return gui_binding_at(list, at);
    // All has the lowest number that can be given, so its node can only be the first. The binding
    // returned then carries the number of All and not the one asked for.
    return event_of(list->items()[0]) == gui_event::all ? gui_binding_at(list, 0) : gui_binding{event};
}

namespace {

template <class Use> void each_event_item(slot& value, Use&& use) {
    if (!is_vector_of_items(value.value)) return use(value);
    gui_require_rank(value.value, 0, 1);
    gui_each_item(value, use);
}

// (events function), where the function may be 0.
void keep_named_handlers(const slot& item, held_list& kept) {
    gui_require_rank(item.value, 1, 1);
    gui_require_items(item.value, 2, 2);
    temp_entry events{pock_item_at(item, 0)}, callback{pock_item_at(item, 1)};
    if (callback->is_character()) {
        pock_object_name_arg(callback);
    } else {
        gui_require(callback->is_numeric() && callback->item_count() == 1 && gui_read_int32(callback, 0, 0) == 0);
        callback.set(pock_empty_text());
    }
    const auto keep = [&](const slot& event) {
        gui_require(event->is_character());
        kept.push_shared(event.value);
        kept.push_shared(callback.value);
    };
    events->is_character() ? keep(events) : gui_each_item(events, keep);
}

void check_named_handlers(gui_desc&, slot& value) {
    held_list kept;
    each_event_item(value, [&](const slot& item) { keep_named_handlers(item, kept); });
    // The value is replaced after the last item has been read, since the items are taken from it
    // until then.
    value.set(kept.finish());
}

} // namespace

constexpr array_form form::named_handlers{check_named_handlers, pock_empty_numeric};

// Items are bound from left to right, so a later one replaces an earlier one for the same event,
// and an item for All clears those before it.
void gui_set_event_prop(slot& list, slot& value, std::int32_t object) {
    each_event_item(value, [&](const slot& item) { gui_bind_events(list, item, object); });
}

void gui_set_event_binding(slot& list, std::int32_t event, slot& value) {
    reaction to;
    gui_require(value->is_array());
    value->is_character() ? gui_event_action(value, to) : read_reaction(value, 0, to);
    // Both flags are set because the member's name begins with "on"; the event is shown in that
    // way too.
    gui_bind_one_event(list, {event, true, true}, to);
}

void gui_change_callback_names(slot& list, const std::function<void(slot& name)>& change) {
    for (word i = 0, count = gui_binding_count(list.value); i < count; ++i) {
        const gui_binding old = gui_binding_at(list.value, i);
        const bool calls = old.action == event_action::call || old.action == event_action::spawn;
        if (!calls) continue;
        reaction to;
        to.action = old.action;
        // The old binding borrows its pockets from the list, so they are shared into the reaction
        // before `change` runs and the list is replaced.
        to.callback.share(old.callback);
        to.argument.share(old.argument);
        change(to.callback);
        // Node i keeps its event and the count stays the same, so the order holds and the loop can
        // go on with the next index in the new list.
        list.set(pock_vector_of(count, [&](word k) {
            return k == i ? new_node({old.event, old.by_name, old.by_reference}, to) : pock_share(list->items()[k]);
        }));
    }
}

held gui_event_property(const slot& list) {
    // Without bindings the property still shows one row, All with the default action.
    if (list.empty()) return gui_int_pair(gui_event::all, std::int32_t(event_action::by_default));
    return pock_vector_of(list->item_count(),
                          [&](word i) { return shown_row([&] { return gui_binding_at(list.value, i); }, true); });
}

// An event without a node of its own gets the row of All, or else the default action.
held gui_event_row(const slot& list, std::int32_t event) {
    return shown_row([&] { return pock_find_binding(list.value, event); }, false);
}

} // namespace zalvor
