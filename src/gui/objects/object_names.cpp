/*
 * Translates between names, namespace references and object numbers. Values on their way into a
 * property go through pock_make_object_ref or pock_object_name_arg, are resolved at use by
 * pock_object_of_value, and are shown through pock_unwrap_object_names. The central question is
 * whether names lead to the current space: if so an absolute name is kept, otherwise a reference
 * may have to be. Everything is relative to the interpreter's current space, so the same text can
 * mean different objects at different times.
 */
#include "gui/objects/object_names.h"

#include "classes/oo_core.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_paths.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr word longest_name = 32768;

bool is_text(held value) { return value.is_pocket() && value->is_character(); }

held space_named(std::u16string_view name) { // not counted; empty: there is none
    if (name == u".") return reg.root_space;
    const std::vector<std::u16string> path = ns_split_path(name);
    // Entering a segment moves the current space, and the guard puts it back on every way out. The
    // result is taken before the guard does so. A path that fails halfway gives an empty result.
    const space_guard back;
    return !path.empty() && std::ranges::all_of(path, ns_enter_segment) ? reg.current_space : held{};
}

bool starts_at_top(std::u16string_view name) {
    const path_segment first = ns_segment_kind(name.substr(0, name.find(u'.')));
    return first == path_segment::root || first == path_segment::session;
}

// True when the current space can be reached by a name from the top: it and all spaces above it
// need a name of their own, and none may be a class.
bool path_leads_here() {
    for (const space_record* at = ns_current_space(); at; at = ns_deref_space(at->parent))
        if (!at->own_name || at->flags & space_record::is_class) return false;
    return true;
}

// A value that is not nested goes to `change` whatever its type, so `change` must cope with what
// is no text; items of a nested one are filtered here.
template <class Change> void for_each_name(slot& value, Change change) {
    if (!value->is_nested()) return change(value);
    // The items are written in place, so other holders of the array must not share it any more.
    pock_unshare(value);
    for (word i = 0; i < value->item_count(); ++i) {
        temp_entry item{pock_share(value->items()[i])};
        if (is_text(item.value)) change(item);
        std::swap(value->items()[i], item.value);
    }
}

} // namespace

std::u16string gui_check_object_name(held name) {
    if (!is_text(name)) err_signal(err::domain, why::character_value_required);
    if (name->rank() > 1) err_signal(err::rank);
    // A text of exactly 32768 characters still passes.
    if (name->item_count() > longest_name) err_signal(err::domain, why::object_name_is_too_long);
    return pock_to_u16(name.get());
}

void gui_refuse_name(std::u16string_view name) {
    const symtab_entry* const entry = ns_lookup_dotted(name);
    // Call it only once `entry` is known to exist, as the test below ensures. A variable X gives
    // the two parts "X" and " is a variable".
    const auto what_is_there = [entry] {
        switch (entry->classified()) {
        case name_class::label: return u" is a label";
        case name_class::function:
        case name_class::method: return u" is a function";
        case name_class::op: return u" is an operator";
        case name_class::space: return u" is a class";
        default: return u" is a variable";
        }
    };
    if (!entry || entry->classified() == name_class::undefined)
        err_signal(err::value, why::undefined_name, std::u16string(name));
    err_signal(err::domain, why::gui_text_in_two_parts, err_arguments({name, what_is_there()}));
}

held gui_resolve_space(held value) {
    if (ns_is_space(value)) return ns_deref_space(value);
    // An empty array of any type counts as absent, so both '' and an empty numeric vector mean the
    // current space.
    if (value.empty() || (value->is_array() && value->item_count() == 0)) return reg.current_space;
    const std::u16string name = gui_check_object_name(value);
    if (const held space = space_named(name)) return space;
    // Does not return, so no value is needed after it.
    gui_refuse_name(name);
}

object_number pock_lookup_object_name(std::u16string_view name) {
    object_number found = 0;
    // An error in the lookup ends here and leaves `found` at 0. The call after it stands outside
    // the guard, so what that raises is not swallowed.
    err_guard([&] { found = pock_object_handle_of(space_named(name)); });
    ws_meet_interrupt();
    return found;
}

object_number pock_object_of_value(held value) {
    if (is_text(value) && value->rank() <= 1) return pock_lookup_object_name(pock_to_u16(value.get()));
    return pock_object_handle_of(value);
}

// The target must be a real number: 0 would match anything that designates no object.
bool pock_value_refers_to(held value, object_number target) {
    if (!value.is_pocket() || !value->is_nested()) return pock_object_of_value(value) == target;
    // Holds the list while its names are looked up, since `value` itself is not counted.
    const temp_entry list{pock_share(value)};
    for (word i = 0; i < list->item_count(); ++i)
        if (pock_object_of_value(list->items()[i]) == target) return true;
    return false;
}

std::u16string pock_object_space_name(object_number object) {
    const space_record* const space = pock_object_space(object);
    return space ? ns_full_name(space) : u"";
}

std::u16string gui_relative_name(object_number object) {
    std::u16string name = pock_object_space_name(object);
    ns_make_name_relative(name);
    return name;
}

// Looks at the form of each segment only; the object need not exist. "." is accepted separately.
bool pock_is_object_name(std::u16string_view text) {
    const std::vector<std::u16string> path = ns_split_path(text);
    const auto is_valid = [](const std::u16string& part) { return ns_segment_kind(part) != path_segment::invalid; };
    return text == u"." || (!path.empty() && std::ranges::all_of(path, is_valid));
}

std::u16string pock_absolute_object_name(std::u16string_view name) {
    if (name == u".") return u"#";
    // In #.n, 'Go' becomes '#.n.Go'. A name that starts at the top is prefixed too, as '#.n.#.f',
    // and relies on the normalising to drop what precedes its own start.
    return ns_normalise_path((ns_full_name(ns_current_space()) + u'.').append(name));
}

bool pock_make_object_ref(slot& value, other_arrays others) {
    if (ns_is_space(value.value)) return true;
    if (!is_text(value.value)) {
        if (others == other_arrays::refused || !value->is_array()) err_signal(err::domain);
        return false;
    }
    if (value->rank() > 1) err_signal(err::rank);
    const std::u16string name = pock_to_u16(value.get());
    if (name.empty()) return false;
    if (!pock_is_object_name(name)) err_signal(err::domain);
    // Where no name leads to the current space, an absolute name could not be followed later, so
    // the object is looked up now and its reference kept. If there is none yet, the name is kept
    // after all.
    const object_number only_by_reference =
        path_leads_here() || starts_at_top(name) ? 0 : pock_lookup_object_name(name);
    if (only_by_reference)
        value.share(gui_object_space(only_by_reference));
    else
        value.set(pock_from_wstr(pock_absolute_object_name(name)));
    return true;
}

void pock_make_object_refs(slot& value, other_arrays others) {
    for_each_name(value, [others](slot& name) { pock_make_object_ref(name, others); });
}

void pock_unwrap_object_names(slot& value) {
    if (value.empty()) return value.set(pock_empty_text());
    for_each_name(value, [](slot& kept) {
        // Needed for a value that is not nested, which arrives here unfiltered. A reference is
        // shown as it is.
        if (!is_text(kept.value)) return;
        std::u16string name = pock_to_u16(kept.get());
        if (ns_make_name_relative(name)) kept.set(pock_from_wstr(name));
    });
}

void pock_object_name_arg(slot& name) {
    const std::u16string text = gui_check_object_name(name.value);
    if (!pock_is_object_name(text)) err_signal(err::domain);
    if (path_leads_here() || starts_at_top(text)) return name.set(pock_from_wstr(pock_absolute_object_name(text)));
    // Allocated before `name` gives up its text, so a failure here leaves `name` as it was.
    pocket* const placed = pock_new(element_type::nested, 1, 3);
    placed->items()[0] = name.give();
    placed->items()[1] = pock_share(ns_current_space()->reference);
    // Without a previous space, the third item repeats the second.
    placed->items()[2] =
        pock_share(ns_deref_space(reg.previous_space ? reg.previous_space : reg.current_space)->reference);
    name.set(placed);
}

} // namespace zalvor
