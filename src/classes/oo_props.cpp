/*
 * Runs the accessors of properties as APL calls, one step at a time. Where work remains after a
 * call, a property_frame is left on the stack and act_call_function returned; oo_property_resume
 * later finds that frame on top and goes on by its entry type. A numbered property first calls
 * Shape, gets an array of element cells of that shape and then has Get or Set called item by item.
 * Simple and keyed ones need a single call. A selective assignment stages the value first, with
 * cells for the items of a numbered property, so that items the selection passed over can be told
 * by still being their own cell.
 */
#include "classes/oo_props.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/select/index.h"
#include "arrays/select/store.h"
#include "classes/oo_instance.h"
#include "codes/handlers.h"
#include "core/cells/resolve.h"
#include "core/doors/detour.h"
#include "core/exec.h"
#include "memory/constants.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using role = element_cell::role;

enum class elements_are : word { fetched, assigned, left_as_cells };

// Survives between accessor calls. `next` is the item to be handled by the next step, and
// `purpose` is read once the shape is known.
struct property_frame : slots_frame {
    held cell;     // a property, or an element of one
    held elements; // of a numbered property
    held values;   // their new ones
    word next;
    elements_are purpose;

    // Counts cell, elements and values, which stand before the plain fields.
    static constexpr unsigned held_words = 3;
};
property_frame* frame() { return si_top<property_frame>(); }

void push_frame(unsigned entry_type, const slot& cell) {
    pock_push_frame<property_frame>(entry_type);
    frame()->cell = pock_share(cell.value);
}

property_cell* property_in(const slot& s) { return s.value.as<property_cell>(); }
element_cell* element_in(const slot& s) { return s.value.as<element_cell>(); }

struct property_arguments {
    temp_entry new_value, indexers, specified;
};

void define(std::u16string_view name, const slot& value) {
    // The name then stays undefined in the argument space, so that an accessor can tell a missing
    // value from an empty one.
    if (!value) return;
    symtab_entry* const entry = sym_lookup(name, insert::yes);
    entry->value = pock_share(value.value);
    entry->classify(ns_is_space(value.value) ? name_class::space : name_class::variable);
}

held oo_prop_args_create(const slot& property, const property_arguments& arguments) {
    // This leaves the caller's space: the names below are defined in the new one. Whoever calls
    // this must enter the right place afterwards.
    ns_enter_place(reg.root_space);
    temp_entry space{ns_create_space(nullptr)};
    ns_switch_to_space(space.value);
    const held own_name = pock_share(sym_lookup(u"[PropertyArguments]", insert::yes));
    ns_current_space()->own_name = own_name;
    define(u"Name", temp_entry{pock_share(property_in(property)->name)});
    define(u"NewValue", arguments.new_value);
    define(u"Indexers", arguments.indexers);
    define(u"IndexersSpecified", arguments.specified);
    return space.give();
}

// Within a detour, which brings the current space back.
action call_accessor(const slot& property, held property_cell::* which, const property_arguments& arguments = {}) {
    // A property that belongs to instances cannot be used through the class (VALUE ERROR); one
    // without the accessor gives SYNTAX ERROR.
    if (property_in(property)->flags & member_flag::of_class) err_signal(err::value);
    if (!(property_in(property)->*which)) err_signal(err::syntax);
    // An overriding accessor runs in its own level, not in the place that the property records.
    const code_cell* const binding = oo_override_binding(property_in(property)->*which);
    temp_entry function{pock_share(binding ? binding->left : property_in(property)->*which)};
    const temp_entry place{pock_share(binding ? binding->right : property_in(property)->place)};
    reg.left.release();
    reg.right.release();
    // The argument space is built just for a function whose header takes a right argument.
    if (function.value.as<function_object>()->header_flags() & header::right)
        reg.right.set(oo_prop_args_create(property, arguments));
    // Must follow the creation of the arguments, which switched to another space.
    ns_enter_place(place.value);
    reg.function = function.give();
    exec.modes.result_expected = which != &property_cell::set;
    return action::act_call_function;
}

action call_for_element(const slot& element, held property_cell::* which, held new_value = {}) {
    property_arguments arguments;
    // The shares are taken before call_accessor releases reg.left and reg.right, since the new
    // value may be held by reg.right alone.
    arguments.new_value.share(new_value);
    arguments.indexers.share(element_in(element)->index);
    arguments.specified.share(element_in(element)->specified);
    const temp_entry property{pock_share(element_in(element)->property)};
    if (element_in(element)->stands_for == role::keyed) pock_simplify(arguments.indexers);
    return call_accessor(property, which, arguments);
}

held oo_new_element_cell(const slot& property, role stands_for) {
    const auto element = exec_new_cell<element_cell>(element_cell::cell_subtype);
    element->property = pock_share(property.value);
    element->stands_for = stands_for;
    return element;
}

// Keyed properties.

void oo_prop_check_keyed_shape(const element_cell* element, held value) {
    // The value's shape must be the shapes of the keys, joined. An elided key adds one axis of any
    // length, a scalar key adds none. With a key of 3 items, an elided one and a scalar,
    // `expected` is 3 and any: a value of shape 3 7 passes, 4 7 is a LENGTH ERROR and a vector a
    // RANK ERROR.
    constexpr word any_length = ~word(0);
    std::vector<word> expected;
    for (word axis = 0; axis < element->index->item_count(); ++axis) {
        const held key = element->index->items()[axis];
        if (!element->specified->data()[axis])
            expected.push_back(any_length);
        else if (key->is_array())
            expected.insert(expected.end(), key->shape(), key->shape() + key->rank());
    }
    if ((value->is_array() ? value->rank() : 0) != expected.size()) err_signal(err::rank);
    for (std::size_t axis = 0; axis < expected.size(); ++axis)
        if (expected[axis] != any_length && expected[axis] != value->shape()[axis]) err_signal(err::length);
}

// Numbered properties.

held property_of(held cell) { return oo_cell<element_cell>(cell) ? cell.as<element_cell>()->property : cell; }

// For all items of a property, or for those that an element cell selects.
action start_shape(const slot& cell, elements_are purpose, held values = {}) {
    // The values may come straight from reg.right, which call_accessor releases, so they are
    // shared first and then handed to the frame.
    temp_entry keep{pock_share(values)};
    push_frame(entry::property_shape, cell);
    frame()->purpose = purpose;
    frame()->values = keep.give();
    // The rest happens in oo_property_shape_step, when Shape has returned.
    return call_accessor(temp_entry{pock_share(property_of(cell.value))}, &property_cell::shape);
}

// What the accessors know an item by, in the index origin of their class.
held oo_element_index_value(const std::vector<word>& shape, word position) {
    // A scalar property has index 0 and a vector the position plus the origin. Higher ranks give
    // an enclosed vector of coordinates, last axis first: for shape 2 3, position 4 and origin 1,
    // the last is 4 mod 3 plus 1, so 2, and the first 4 div 3 plus 1, so 2 again.
    if (shape.size() < 2) return pock_from_u64(shape.empty() ? 0 : position + word(quad_io()));
    std::vector<double> coordinates(shape.size());
    for (std::size_t axis = shape.size(); axis-- > 0; position /= shape[axis])
        coordinates[axis] = double(position % shape[axis] + word(quad_io()));
    temp_entry index{pock_from_vector(element_type::float64, coordinates.data(), coordinates.size())};
    pock_squeeze_slot(index);
    prim_enclose_in_slot(index);
    return index.give();
}

// In the result register, counted from 1: of the items that the cell stands for, if they were those of the array.
void find_positions(const slot& cell, const slot& array) {
    index_lists lists;
    const bool selects = oo_cell<element_cell>(cell.value);
    // A whole scalar has no axis to list, so its one position is written directly.
    if (!selects && array->rank() == 0)
        return void(*pock_new_like(reg.result, element_type::int64, array)->data<word>() = 1);
    const word axes = selects ? element_in(cell)->index->item_count() : array->rank();
    for (word axis = 0; axis < axes; ++axis) {
        temp_entry& list = lists.add();
        // The list of an elided axis stays empty, and so do all lists when the cell is the
        // property itself.
        if (selects && element_in(cell)->specified->data()[axis]) list.share(element_in(cell)->index->items()[axis]);
    }
    reg.left.share(array.value);
    // The origin is the one recorded when the brackets were evaluated, not that of the space which
    // is current now.
    idx_positions(lists, selects && element_in(cell)->value == reg.scalar_one);
    reg.left.release();
}

// The shape in the result register becomes an array of cells. Only those in use are made: there may be millions.
void make_elements() {
    const temp_entry cell{pock_share(frame()->cell)}, property{pock_share(property_of(cell.value))};
    // Reshaping a single zero lets the rho handler check what Shape returned and gives a light
    // array of that shape, on which positions can be worked out before cells exist.
    reg.left.take(reg.result);
    pock_require_array(reg.left);
    reg.right.set(pock_bool_zero());
    static_cast<void>(handler_table[token::rho].dyadic()); // runs no APL code
    reg.right.release();
    const temp_entry stand_in{reg.result.give()};
    const std::vector<word> shape(stand_in->shape(), stand_in->shape() + stand_in->rank());
    find_positions(cell, stand_in);
    // The result is then the positions array, without cells, which the next step recognises by its
    // not being nested.
    if (stand_in->item_count() == 0) return; // there is no item to ask for a prototype

    const temp_entry positions{reg.result.give()};
    const word count = positions->item_count();
    reg.result.set(op_nested_like(positions));
    // A selection of nothing from a property that has items still gets one cell, as the prototype
    // of the empty array. It has the index of the first item, as if position 1 had been found.
    for (word i = 0; i < std::max<word>(count, 1); ++i) {
        ws_meet_interrupt();
        temp_entry index{oo_element_index_value(shape, count ? positions->data<word>()[i] - 1 : 0)};
        const held element = oo_new_element_cell(property, count ? role::numbered : role::prototype);
        element.as<element_cell>()->index = index.give();
        reg.result->items()[i] = element;
    }
}

// Items whose new value is still their own cell were not selected.
action assign_next_element() {
    // What Set may have returned is dropped. Each call of this method starts at most one Set and
    // is entered again when that ends; `next` has moved on by then.
    reg.result.release();
    while (frame()->next < frame()->elements->item_count()) {
        const word i = frame()->next++;
        temp_entry value{pock_share(frame()->values)};
        // A scalar or a one-item array serves every item, otherwise item i goes to element i.
        // Values 10 20 30 give 20 for i = 1, while a one-item vector 5 gives 5 for each.
        if (value->is_array()) value.set(pock_item_at(value, value->item_count() == 1 ? 0 : i));
        const temp_entry element{pock_share(frame()->elements->items()[i])};
        if (value.value == element.value) continue;
        prim_enclose_in_slot(value);
        return call_for_element(element, &property_cell::set, value.value);
    }
    si_drop_top();
    exec.modes.result_expected = 0; // if no item was selected, the latest call was that of Shape, which needs a result
    return action::act_none;
}

// What the accessor gave, in the result register, becomes the item.
void take_element_value(held element) {
    // An accessor must return a scalar, anything else is a RANK ERROR. A normal item is taken out
    // of its enclosure; for an empty selection only the prototype of the result is kept.
    const bool only_prototype = element.as<element_cell>()->stands_for == role::prototype;
    if (reg.result->is_array() && reg.result->rank() != 0) err_signal(err::rank);
    if (only_prototype) {
        if (!reg.result->is_array()) pock_require_nested(reg.result);
        reg.result.set(prim_prototype(reg.result));
    } else if (reg.result->is_array()) {
        reg.result.set(pock_item_at(reg.result, 0));
    }
}

action fetch_next_element() {
    // The first entry has no result to collect. Later ones store the result for item i - 1 before
    // asking for item i, so two items take three entries.
    const word i = frame()->next++;
    if (i > 0) {
        take_element_value(frame()->elements->items()[i - 1]);
        // The swap moves the value into the array and the used cell into the register, which then
        // frees it.
        std::swap(frame()->elements->items()[i - 1], reg.result.value);
        reg.result.release();
    }
    // An empty array has one round too, for its prototype.
    if (i < std::max<word>(frame()->elements->item_count(), 1))
        return call_for_element(temp_entry{pock_share(frame()->elements->items()[i])}, &property_cell::get);
    reg.result.take(frame()->elements);
    si_drop_top();
    pock_simplify(reg.result);
    return action::act_none;
}

action oo_property_shape_step() {
    make_elements();
    if (frame()->purpose == elements_are::assigned) {
        const temp_entry values{pock_share(frame()->values)};
        // Checked before the first Set, so that values of a wrong shape change no item.
        if (values->is_array()) iass_check_conform(reg.result->rank(), reg.result->shape(), values);
        frame()->elements = reg.result.give();
        frame()->set_entry_type(entry::element_set);
        return assign_next_element();
    }
    // A result that is not nested came from a shape without items and is already final. If cells
    // were asked for, they stay in the result and deep_resolution is set for them.
    if (frame()->purpose == elements_are::fetched && reg.result->is_nested()) {
        frame()->elements = reg.result.give();
        frame()->set_entry_type(entry::elements_get);
        return fetch_next_element();
    }
    exec.modes.deep_resolution |= reg.result->is_nested();
    si_drop_top();
    return action::act_none;
}

action get_with_cells() {
    if (!oo_is_numbered_property(reg.right.value)) return oo_property_get_value();
    return start_shape(temp_entry{reg.right.give()}, elements_are::left_as_cells);
}

// Selections that are assigned.

action start_staging() {
    // Shared, not taken, because get_with_cells still needs reg.right. The staging frame lies
    // under the one that it may push, and is resumed after that one is done.
    const temp_entry property{pock_share(reg.right.value)};
    push_frame(entry::property_staging, property);
    return get_with_cells();
}

void finish_staging() {
    const temp_entry property{pock_share(frame()->cell)};
    temp_entry staged{oo_new_element_cell(property, role::staged)};
    element_in(staged)->value = reg.result.give();
    reg.result.set(oo_under_a_name(staged));
}

// reg.right holds the whole array as the selection left it. A simple property gets it in one Set.
// For a numbered one the cells were made in staging, so Shape is not called again and the frame
// starts directly with the Set calls.
action assign_staged(const slot& staged) {
    const temp_entry property{pock_share(element_in(staged)->property)};
    if (!(property_in(property)->flags & member_flag::numbered)) {
        reg.left.share(property.value);
        return oo_property_assign();
    }
    push_frame(entry::element_set, property);
    frame()->elements = pock_share(element_in(staged)->value);
    frame()->values = reg.right.give();
    return assign_next_element();
}

property_cell* default_in(const class_level* level) { // brackets may use it even if its name is private
    property_cell* found = nullptr;
    sym_each_defined(level->table, [&](const symtab_entry* member) {
        property_cell* const property = oo_cell<property_cell>(member->value);
        if (property && property->flags & member_flag::is_default) found = property;
    });
    return found;
}

} // namespace

action oo_property_get_value() {
    const temp_entry property{reg.right.give()};
    // A keyed property has no value without keys, hence NONCE ERROR. A numbered one has to learn
    // its shape before an item can be fetched.
    if (property_in(property)->flags & member_flag::keyed) err_signal(err::nonce);
    if (property_in(property)->flags & member_flag::numbered) return start_shape(property, elements_are::fetched);
    return call_accessor(property, &property_cell::get);
}

action oo_property_assign() {
    const temp_entry property{reg.left.give()};
    if (property_in(property)->flags & member_flag::keyed) err_signal(err::nonce);
    property_arguments arguments;
    arguments.new_value.take(reg.right);
    if (!(property_in(property)->flags & member_flag::numbered))
        return call_accessor(property, &property_cell::set, arguments);
    return start_shape(property, elements_are::assigned, arguments.new_value.value);
}

held oo_staged_value(slot& cell) {
    if (element_in(cell)->stands_for != role::staged) err_signal(err::nonce);
    return pock_share(element_in(cell)->value);
}

action oo_property_get_start() {
    temp_entry element{reg.right.give()};
    // A staged value was fetched earlier and needs no accessor. A selection depends on Shape; a
    // keyed or single element goes straight to Get.
    if (element_in(element)->stands_for == role::staged) return give(oo_staged_value(element));
    if (element_in(element)->stands_for == role::selected) return start_shape(element, elements_are::fetched);
    // The frame is there to check or unwrap the result when Get returns. Set has no result to
    // treat, so the matching assignment pushes none.
    push_frame(element_in(element)->stands_for == role::keyed ? entry::keyed_get : entry::element_get, element);
    return call_for_element(element, &property_cell::get);
}

action oo_property_element_set_start() {
    const temp_entry element{reg.left.give()};
    if (element_in(element)->stands_for == role::staged) return assign_staged(element);
    if (element_in(element)->stands_for == role::selected)
        return start_shape(element, elements_are::assigned, reg.right.value);
    // One item may go to all keys, so its shape need not match theirs; the accessor gets it as it
    // is.
    const bool one_for_all = !reg.right->is_array() || reg.right->item_count() == 1;
    if (element_in(element)->stands_for == role::keyed && !one_for_all)
        oo_prop_check_keyed_shape(element_in(element), reg.right.value);
    return call_for_element(element, &property_cell::set, reg.right.value);
}

action oo_property_resume() {
    // The first three cases manage their frame themselves, as they may start another call or
    // change its type. The others end here, and their frame is dropped below.
    switch (frame()->entry_type()) {
    case entry::property_shape: return oo_property_shape_step();
    case entry::elements_get: return fetch_next_element();
    case entry::element_set: return assign_next_element();
    case entry::keyed_get: oo_prop_check_keyed_shape(frame()->cell.as<element_cell>(), reg.result.value); break;
    case entry::element_get: take_element_value(frame()->cell); break;
    case entry::property_staging: finish_staging(); break;
    }
    si_drop_top();
    return action::act_none;
}

property_cell* oo_find_default_property(held value) {
    if (!ns_has_flag(value, space_flag::has_members)) return nullptr;
    const space_record* space = ns_deref_space(value);
    const class_level* level = oo_first_level(space);
    if (space->flags & space_flag::cast_view) {
        const auto cast = oo_info(space)->cast.as<cast_record>();
        space = ns_deref_space(cast->instance);
        // Through a cast the search starts at the level of the class viewed, so that defaults of
        // levels before it are not found.
        level = oo_find_class_level(space, cast->viewed_as);
        if (!level) level = oo_first_level(space); // seen as an interface
    }
    // The first level with a default property wins.
    for (; level; level = level->next())
        if (property_cell* const found = default_in(level)) return found;
    return nullptr;
}

property_cell* oo_indexed_property(held subject, bool is_target) {
    // A target arrives as a name, perhaps inside a code cell, so the property is sought under that
    // name. A name that stands for a class means the default property of the class, and one
    // without a property gives null.
    if (is_target) {
        if (subject->kind() == pocket_class::code_cell) subject = subject.as<code_cell>()->left;
        if (!subject.is_pocket() || subject->kind() != pocket_class::name) return oo_find_default_property(subject);
        const auto entry = subject.as<symtab_entry>();
        if (const space_record* const space = oo_class_of_entry(entry)) return oo_find_default_property(space);
        return oo_cell<property_cell>(entry->value);
    }
    return oo_takes_brackets(subject) ? subject.as<property_cell>() : oo_find_default_property(subject);
}

void oo_property_for_check(held targets) {
    // A list of pending items replaces recursion, so that the depth of nested targets does not use
    // up the C++ stack. The loop ends when the list is empty, or with NONCE ERROR at the first
    // name of a property.
    std::vector<held> waiting;
    for (held target = targets;; target = waiting.back(), waiting.pop_back()) {
        if (target.is(pocket_class::code_cell)) target = target.as<code_cell>()->left;
        if (target.is_pocket() && target->is_nested())
            waiting.insert(waiting.end(), target->items(), target->items() + target->item_count());
        else if (target.is(pocket_class::name) && oo_cell<property_cell>(target.as<symtab_entry>()->value))
            err_signal(err::nonce);
        if (waiting.empty()) return;
    }
}

action oo_fetch_with_cells(slot& property, action resume) { return exec_fetch(property, get_with_cells, resume); }

action oo_stage_property(action resume) { return exec_fetch(reg.result, start_staging, resume); }

held oo_under_a_name(slot& cell) {
    symtab_entry* const name = sym_new_table();
    name->classify(name_class::property);
    name->value = cell.give();
    return pock_share(name);
}

// Builds a copy of an instance's property with the accessors that its class defined, in place of
// the overriding ones. Place, name and flags stay those of the instance, so the accessors run on
// its own level. Empty when nothing is overridden or the class has no such property.
held oo_without_overrides(const symtab_entry* property) {
    const auto shown = oo_cell<property_cell>(property->value);
    if (!shown ||
        !(oo_override_binding(shown->get) || oo_override_binding(shown->set) || oo_override_binding(shown->shape)))
        return {};
    const space_record* const of_class = ns_deref_space(shown->place.as<level_ref>()->of_class);
    const symtab_entry* const model = sym_defined_in(oo_class_member_table(of_class), property->text());
    if (!model || !oo_cell<property_cell>(model->value)) return {};
    // Both cells are held by shares while the new one is created.
    const temp_entry instance_has{pock_share(shown)}, class_has{pock_share(model->value)};
    temp_entry own{exec_new_cell<property_cell>(property_cell::cell_subtype)};
    for (const auto member : {&property_cell::place, &property_cell::name})
        property_in(own)->*member = pock_share(property_in(instance_has)->*member);
    for (const auto accessor : {&property_cell::get, &property_cell::set, &property_cell::shape})
        property_in(own)->*accessor = pock_share(property_in(class_has)->*accessor);
    property_in(own)->flags = property_in(instance_has)->flags;
    return oo_under_a_name(own);
}

held oo_bracket_access(const slot& property, held_list& keys, bool is_target) {
    temp_entry specified{pock_new(element_type::int8, 1, keys.size())};
    // These bytes are read one by one through data(), so their type has to stay. For keys 2,
    // elided and 3 they are 1 0 1.
    specified->type |= type_flag::keep_type;
    for (word axis = 0; axis < keys.size(); ++axis) {
        specified->data()[axis] = !keys[axis].empty();
        // Fills the gap so that the index has an item for each axis; `specified` is what tells it
        // from a real key, and so it is set first.
        if (keys[axis].empty()) keys[axis] = ws_constant(constant::empty_reference);
    }
    temp_entry index{keys.finish()};
    index->type |= type_flag::keep_type;
    const bool by_keys = oo_is_keyed_property(property.value);
    temp_entry element{oo_new_element_cell(property, by_keys ? role::keyed : role::selected)};
    // find_positions reads this after Shape has run, when another space with another origin may be
    // current.
    if (!by_keys) element_in(element)->value = quad_io() ? pock_bool_one() : pock_bool_zero(); // ⎕IO for its index
    element_in(element)->index = index.give();
    element_in(element)->specified = specified.give();
    return is_target ? oo_under_a_name(element) : element.give();
}

} // namespace zalvor
