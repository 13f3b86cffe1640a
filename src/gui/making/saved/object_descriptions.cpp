/*
 * Turns the object of a namespace into a plain nested array, and makes an object from such an
 * array again. Writing walks the property codes, shows the values as ⎕WC would take them and
 * stores the result in the object's own arrays. Reading has two stages: gui_take_from_outside
 * checks the shape and puts the array into a fresh pocket; gui_follow_description, once the object
 * has a number, feeds the pairs through the property setters and then writes the record. So the
 * values themselves are checked in the second stage, where a bad one is an error and not an answer
 * of false.
 */
#include "gui/making/saved/object_descriptions.h"

#include "arrays/search/match.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/making/object_create.h"
#include "gui/making/saved/object_rebuild.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/saved_record.h"
#include "gui/properties/bindings.h"
#include "gui/properties/prop_list.h"
#include "gui/properties/setter.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/doors/object_doors.h"
#include "spaces/space.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

// No property has this code. Those beside it are taken, too: by docking/dock_store.cpp and windows/placement.cpp.
constexpr prop::code stored_description = prop::code(prop::code_limit - 2);

// Files hold this. Behind these items come the pairs (code value).
namespace item {
// The order is part of the format. first_pair is no item but the number of fixed ones, 5: a list
// of five items describes an object without properties, one of four is refused by
// class_described_by.
enum : word { type, origin, position, is_unnamed, bindings, first_pair };
}

bool is_chosen_tab(prop::code code, gui_class of) { // these keep its position where others have their Index
    return code == prop::index &&
           (of == gui_class::tab_bar || of == gui_class::tab_control || of == gui_class::property_sheet);
}

bool tells_of_docking(prop::code code, gui_class of) { // ⎕WC ignores it
    return code == prop::docked && (of == gui_class::sub_form || of == gui_class::cool_band);
}

// Writing and reading share this test. A code that gui_modern_property turns into another one
// doesn't count, which keeps a property from being listed under two codes.
bool is_givable(prop::code code, gui_class of) {
    if (code >= prop::code_limit || gui_modern_property(code) != code) return false;
    return gui_class_props(code, of) & access_bit::givable || is_chosen_tab(code, of) || tells_of_docking(code, of);
}

bool is_simple_vector(held value) { return value->is_array() && !value->is_nested() && value->rank() <= 1; }

// What a class keeps for itself goes along if that is numbers or bytes, which it must not believe either.
bool is_plain_extra(prop::code code, held value, gui_class of) {
    if (of == gui_class::grid) // its undo list is trusted, and stays behind
        return code == kept::grid_extras || (code == prop::row_hidden_depth && is_simple_vector(value));
    // The unnamed children are namespaces, not plain values, and gui_parts_for_outside hands them
    // over beside the description. A former description mustn't end up inside the new one.
    if (!prop::is_private(code) || code == kept::unnamed_children || code == stored_description) return false;
    if (!value->is_array() || !value->is_nested()) return is_simple_vector(value);
    return of == gui_class::image_list && std::ranges::all_of(pock_span<held>(value.get()), is_simple_vector);
}

// Writing.

void name_instead_of_space(slot& value) {
    if (!ns_is_space(value.value)) return;
    const std::u16string name = ns_full_name(ns_deref_space(value.value));
    // If the full name is no object name, the reference itself stays in the value.
    if (pock_is_object_name(name)) value.set(pock_from_wstr(name));
}

void names_instead_of_spaces(slot& value) { // so that they can lead into the copy
    if (ns_is_space(value.value) || !value->is_nested()) return name_instead_of_space(value);
    // The value is still shared with the object's stored array. Without a copy of its own, the
    // loop would put the names into the live object.
    pock_unshare(value);
    for (word i = 0; i < value->item_count(); ++i) {
        temp_entry one{pock_share(value->items()[i])};
        name_instead_of_space(one);
        std::swap(value->items()[i], one.value);
    }
}

bool is_meaningless(prop::code code, const gui_settings& of) { // for its Style, so that ⎕WC would refuse it
    return (code == prop::rows && of.style_code == gui_style::simple) ||
           (code == prop::valid_if_empty && of.style_code == gui_style::multi);
}

// The home of a property decides where its value comes from: the settings, or the arrays, whose
// values are first turned into the form that ⎕WC takes. Other homes are left out. What isn't
// givable is settled before that, and goes out unconverted or not at all.
held value_as_given(const slot& space, const gui_settings& settings, prop::code code) { // empty: it isn't listed
    const gui_class of = settings.class_code;
    temp_entry value{pock_share(pock_stored(space.value, code))};
    if (!is_givable(code, of)) return value && is_plain_extra(code, value.value, of) ? value.give() : held{};
    if (is_meaningless(code, settings)) return {};
    if (gui_home_of(code, of) == property_home::settings) return gui_setting_value(code, settings);
    if (gui_home_of(code, of) != property_home::array || value.empty()) return {};
    if (std::ranges::count(naming_objects, code))
        names_instead_of_spaces(value);
    else
        gui_show_kept(code, of, value);
    return value.give();
}

held description_of(const slot& space, const slot& top) {
    // Looked up anew at each use, as making the items allocates and may move the pocket.
    const auto saved = [&] { return saved_in(space.value); };
    const gui_settings settings = gui_saved_settings(*saved(), 0);
    held_list items;
    items.push(pock_from_wstr(gui_class_name(settings.class_code)));
    // An origin that is already there is passed on, so a copy of a copy still tells of the first
    // place.
    items.push(saved()->origin ? pock_share(saved()->origin) : pock_from_wstr(ns_full_name(ns_deref_space(top.value))));
    items.push(pock_from_int(std::int32_t(saved()->position)));
    items.push(pock_bool(naming(saved()->name) == naming::none));
    // A simple zero stands for no bindings; the reading side tells them apart by whether the item
    // is nested.
    items.push(saved()->bindings ? pock_share(saved()->bindings) : pock_bool_zero());
    for (unsigned code = 0; code < prop::code_limit; ++code)
        if (temp_entry value{value_as_given(space, settings, prop::code(code))}; value)
            items.push(pock_strand([&] { return pock_from_int(code); }, [&] { return value.give(); }));
    return items.finish();
}

// Reading.

bool is_text(held value) { return is_simple_vector(value) && value->is_character(); }
bool is_pair(held value) { return value->is_array() && value->rank() == 1 && value->item_count() == 2; }

// Takes a scalar or a vector of one number. A text, a nested item, an empty vector or one of two
// numbers gives -1.
int number_at(const slot& array, word index) { // negative: that is none
    const temp_entry number{pock_item_at(array, index)};
    return is_simple_vector(number.value) && number->is_numeric() && number->item_count() == 1
               ? pock_item_int(number.get(), 0, -1)
               : -1;
}

// Looks at the shape alone. The length is tested first, since the indexes and the subspan below
// need at least first_pair items. What the pairs hold is left to each_pair and parse_pairs.
std::optional<gui_class> class_described_by(held description) { // nothing: it is no description
    if (!description->is_array() || !description->is_nested() || description->rank() != 1 ||
        description->item_count() < item::first_pair)
        return {};
    const auto items = pock_span<held>(description.get());
    const bool has_bindings = !is_simple_vector(items[item::bindings]);
    if (!is_text(items[item::type]) || !is_text(items[item::origin]) ||
        (has_bindings && !gui_is_binding_list(items[item::bindings])) ||
        !std::ranges::all_of(items.subspan(item::first_pair), is_pair))
        return {};
    return gui_find_class(pock_to_u16(items[item::type].get()));
}

// Each namespace in the list must have `parent` around it, have no name of its own and occur once:
// in (A B A) the second A is not inserted into `met`, so the list is refused. Items that are no
// namespaces are let through.
bool are_unnamed_children(held list, const space_record* parent) {
    if (!list->is_array() || list->rank() != 1) return false;
    std::set<const space_record*> met;
    return !list->is_nested() || std::ranges::all_of(pock_span<held>(list.get()), [&](held one) {
        const space_record* const child = ns_is_space(one) ? ns_deref_space(one) : nullptr;
        return !child || (ns_deref_space(child->parent) == parent && !child->own_name && met.insert(child).second);
    });
}

// A default is not always a value that can be given.
void set_described_property(gui_desc& desc, prop::code code, slot& value) {
    const temp_entry usual{gui_home_of(code, desc.class_code) == property_home::settings ? gui_setting_value(code, desc)
                                                                                         : held{}};
    // `desc` has this value already, so it is enough to mark it as given; the setter, which might
    // refuse it, isn't asked.
    if (usual && prim_match_values(usual.value, value.value)) return desc.mark_given(code);
    gui_set_property(desc, code, value);
}

template <class Step> void each_pair(const slot& description, Step step) {
    for (word i = item::first_pair; i < description->item_count(); ++i) {
        const temp_entry pair{pock_item_at(description, i)};
        const int code = number_at(pair, 0);
        // The class is fixed by item::type, so no pair may bring prop::type. The -1 that number_at
        // gives for a bad code fails here, too.
        gui_require(code > prop::type && code < int(prop::code_limit));
        temp_entry value{pock_item_at(pair, 1)};
        step(prop::code(code), value);
    }
}

// The names are adjusted first, since a check may look for what they name. Nobody else sees them in the object.
void parse_pairs(object_number object, const slot& description, gui_desc& desc,
                 const std::function<void(object_number)>& adjust) {
    const gui_class of = desc.class_code;
    gui_desc names(of, desc.parent);
    // `adjust` is given an object and not a description, so the names have to be in the object's
    // arrays while it runs.
    each_pair(description, [&](prop::code code, slot& value) {
        if (std::ranges::count(naming_objects, code)) gui_store(object, code, value);
    });
    if (adjust) adjust(object);
    for (const prop::code code : naming_objects) {
        temp_entry adjusted{pock_share(gui_stored(object, code))}, none;
        gui_store(object, code, none);
        if (adjusted) names.keep(code, adjusted);
    }
    each_pair(description, [&](prop::code code, slot& value) {
        // The pairs still hold the former names; an adjusted one takes precedence.
        if (names.value(code)) value.share(names.value(code));
        if (is_givable(code, of) && gui_home_of(code, of) != property_home::none)
            return set_described_property(desc, code, value);
        // What no setter takes must be something that the class may keep for itself. It goes
        // straight into the object's arrays.
        gui_require(is_plain_extra(code, value.value, of));
        gui_store(object, code, value);
    });
}

void finish_as_if_new(object_number object, gui_desc& desc) { // it mustn't find itself in its parent
    const unsigned position = gui_position_of(object);
    gui_unlink_child(object);
    // The error is held back until the object is among its siblings again; otherwise a failure
    // would leave it unlinked. It is linked as the last child and then moved: with A B C and
    // position 1, B goes behind C and from there back to 1.
    const bool failed = err_guard([&] { gui_finish_description(desc); });
    gui_link_last_child(desc.parent, object);
    gui_insert_child_at(object, position);
    if (failed) gui_creation_failed();
}

} // namespace

void gui_describe_for_outside(const slot& space, const slot& top) {
    // A live object first brings its pocket up to date, which also drops a former description. So
    // `saved` is looked up after this.
    if (const object_number object = pock_object_handle_of(space.value))
        gui_refresh_stored_record(object, gui_position_of(object));
    const saved_object* const saved = saved_in(space.value);
    if (!saved || saved->settings_bytes == 0) return; // not made yet: it keeps the description that it came with
    const space_guard back;
    ns_switch_to_space(space.value); // whose ⎕IO goes along
    temp_entry description{description_of(space, top)};
    pock_store(space, stored_description, description);
}

object_parts gui_parts_for_outside(const space_record* space) {
    return {pock_stored(space, stored_description), pock_stored(space, kept::unnamed_children)};
}

// The checks come ahead of pock_new_object, so that after an answer of false the namespace is as
// it was.
bool gui_take_from_outside(slot& space, const slot& description, const slot& unnamed_children) {
    const std::optional<gui_class> of = class_described_by(description.value);
    if (!of || (unnamed_children && !are_unnamed_children(unnamed_children.value, ns_deref_space(space.value))))
        return false;
    const int position = number_at(description, item::position), is_unnamed = number_at(description, item::is_unnamed);
    if (position < 0 || is_unnamed < 0) return false;
    pock_new_object(space);
    saved_object* const saved = saved_in(space.value);
    saved->class_code = word(*of);
    saved->position = position;
    saved->name = word(is_unnamed ? naming::none : naming::own);
    // The origin marks a copy: gui_settle_arrived_objects passes over pockets that have one.
    saved->origin = pock_share(description->items()[item::origin]);
    temp_entry part{pock_share(description.value)};
    pock_store(space, stored_description, part);
    if (unnamed_children && unnamed_children->is_nested()) part.share(unnamed_children.value);
    if (part) pock_unshare(part); // its places are changed where they are
    pock_store(space, kept::unnamed_children, part);
    return true;
}

// enter_again asks this before the description is followed. Pairs with odd codes are passed over,
// where each_pair would fail. The first pair for prop::docked decides, and its value must be the
// number 1.
bool gui_is_described_as_docked(object_number object) {
    const temp_entry description{pock_share(gui_stored(object, stored_description))};
    if (!description || !tells_of_docking(prop::docked, settings_of(object).class_code)) return false;
    for (word i = item::first_pair; i < description->item_count(); ++i)
        if (const temp_entry pair{pock_item_at(description, i)}; number_at(pair, 0) == prop::docked)
            return number_at(pair, 1) == 1;
    return false;
}

void gui_follow_description(object_number object, const std::function<void(object_number)>& adjust) {
    // Held here, because it is taken out of the object before it is read.
    const temp_entry description{pock_share(gui_stored(object, stored_description))};
    if (!description) return;
    const temp_entry space{pock_share(pock_object_space(object))};
    gui_drop_description(space);
    const space_guard back;
    ns_switch_to_space(space.value);
    gui_record& record = pock_object_record(object);
    gui_desc desc(record.class_code, record.parent);
    // enter_again has put this into the record, and the new `desc` would not know it.
    desc.docked = record.settings.docked;
    // Bindings go in ahead of the pairs, so that `adjust`, which parse_pairs calls, finds them in
    // the object.
    if (const held bindings = description->items()[item::bindings]; bindings->is_nested())
        gui_set_bindings(object, bindings);
    parse_pairs(object, description, desc, adjust);
    finish_as_if_new(object, desc);
    // Written only after the checks. If one fails, the record keeps the settings that it was
    // entered with, and pock_rebuild_objects destroys the object.
    record.settings = desc;
    gui_store_arrays(object, desc);
    gui_store_record(object);
}

void gui_drop_description(const slot& space) {
    temp_entry none;
    pock_store(space, stored_description, none);
}

} // namespace zalvor
