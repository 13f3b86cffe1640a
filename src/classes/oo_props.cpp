#include "classes/oo_props.h"

#include "arrays/mixed.h"
#include "classes/oo_instance.h"
#include "codes/handlers.h"
#include "core/doors/detour.h"
#include "core/doors/resolve.h"
#include "core/exec.h"
#include "memory/values/acc.h"
#include "memory/values/constants.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"

namespace zalvor {

namespace {

using role = element_cell::role;

struct property_frame : slots_frame {
    held cell;     // a property, or an element of one
    held elements; // of a numbered property that is being assigned
    held values;   // their new ones
    word next;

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
    if (!value) return;
    symtab_entry* const entry = sym_lookup(name, insert::yes);
    entry->value = pock_share(value.value);
    entry->classify(ns_is_space(value.value) ? name_class::space : name_class::variable);
}

held oo_prop_args_create(const slot& property, const property_arguments& arguments) {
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
action call_accessor(const slot& property, held property_cell::*which, const property_arguments& arguments = {}) {
    if (property_in(property)->flags & member_flag::of_class) err_signal(err::value);
    if (!(property_in(property)->*which)) err_signal(err::syntax);
    const code_cell* const binding = oo_override_binding(property_in(property)->*which);
    temp_entry function{pock_share(binding ? binding->left : property_in(property)->*which)};
    const temp_entry place{pock_share(binding ? binding->right : property_in(property)->place)};
    reg.left.release();
    reg.right.release();
    if (function.value.as<function_object>()->header_flags() & header::right)
        reg.right.set(oo_prop_args_create(property, arguments));
    ns_enter_place(place.value);
    reg.function = function.give();
    exec.modes.result_expected = which != &property_cell::set;
    return action::act_call_function;
}

action call_for_element(const slot& element, held property_cell::*which, held new_value = {}) {
    property_arguments arguments;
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

held under_a_name(slot& cell) { // which belongs to no table
    symtab_entry* const name = sym_new_table();
    name->classify(name_class::property);
    name->value = cell.give();
    return pock_share(name);
}

// Keyed properties.

void oo_prop_check_keyed_shape(const element_cell* element, held value) {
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

action start_shape(const slot& property) {
    push_frame(entry::property_shape, property);
    return call_accessor(property, &property_cell::shape);
}

// The shape in the result register becomes an array of cells, in the index origin of the property's class.
void make_elements() {
    const temp_entry property{pock_share(frame()->cell)};
    reg.right.take(reg.result);
    pock_require_array(reg.right);
    static_cast<void>(handler_table[token::iota].monadic()); // runs no APL code
    reg.right.take(reg.result);
    if (reg.right->item_count() == 0) return reg.result.take(reg.right);
    reg.result.set(op_nested_like(reg.right));
    for (word i = 0; i < reg.right->item_count(); ++i) {
        temp_entry index{pock_item_at(reg.right, i)};
        prim_enclose_in_slot(index);
        const held element = oo_new_element_cell(property, role::numbered);
        element.as<element_cell>()->index = index.give();
        reg.result->items()[i] = element;
    }
    reg.right.release();
    exec.modes.deep_resolution = 1;
}

void check_conforming(const pocket* elements, const pocket* values) {
    if (!values->is_array() || values->item_count() == 1) return;
    if (values->rank() != elements->rank()) err_signal(err::rank);
    if (!std::equal(values->shape(), values->shape() + values->rank(), elements->shape())) err_signal(err::length);
}

// Items whose new value is still their own cell were not selected.
action assign_next_element() {
    reg.result.release();
    while (frame()->next < frame()->elements->item_count()) {
        const word i = frame()->next++;
        temp_entry value{pock_share(frame()->values)};
        if (value->is_array()) value.set(pock_item_at(value, value->item_count() == 1 ? 0 : i));
        const temp_entry element{pock_share(frame()->elements->items()[i])};
        if (value.value == element.value) continue;
        prim_enclose_in_slot(value);
        return call_for_element(element, &property_cell::set, value.value);
    }
    si_drop_top();
    exec.modes.result_expected = 0;
    return action::act_none;
}

action finish_shape() {
    make_elements();
    if (!frame()->values) {
        si_drop_top();
        return action::act_none;
    }
    check_conforming(reg.result.get(), frame()->values.get());
    frame()->elements = reg.result.give();
    frame()->set_entry_type(entry::element_set);
    return assign_next_element();
}

void take_element_value() {
    if (!reg.result->is_array()) return;
    if (reg.result->rank() != 0) err_signal(err::rank);
    reg.result.set(pock_item_at(reg.result, 0));
}

// Selections that are assigned.

action start_staging() {
    const temp_entry property{pock_share(reg.right.value)};
    push_frame(entry::property_staging, property);
    return oo_property_get_value();
}

void finish_staging() {
    const temp_entry property{pock_share(frame()->cell)};
    temp_entry staged{oo_new_element_cell(property, role::staged)};
    element_in(staged)->value = reg.result.give();
    reg.result.set(under_a_name(staged));
}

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

property_cell* default_in(const class_level* level, bool with_private) {
    property_cell* found = nullptr;
    sym_each_defined(level->table, [&](const symtab_entry* member) {
        property_cell* const property = oo_cell<property_cell>(member->value);
        if (property && property->flags & member_flag::is_default &&
            (with_private || member->type & entry_mark::is_public))
            found = property;
    });
    return found;
}

} // namespace

action oo_property_get_value() {
    const temp_entry property{reg.right.give()};
    if (property_in(property)->flags & member_flag::keyed) err_signal(err::nonce);
    if (property_in(property)->flags & member_flag::numbered) return start_shape(property);
    return call_accessor(property, &property_cell::get);
}

action oo_property_assign() {
    const temp_entry property{reg.left.give()};
    if (property_in(property)->flags & member_flag::keyed) err_signal(err::nonce);
    property_arguments arguments;
    arguments.new_value.take(reg.right);
    if (!(property_in(property)->flags & member_flag::numbered))
        return call_accessor(property, &property_cell::set, arguments);
    const action go = start_shape(property);
    frame()->values = arguments.new_value.give();
    return go;
}

held oo_staged_value(slot& cell) {
    if (element_in(cell)->stands_for != role::staged) err_signal(err::nonce);
    return pock_share(element_in(cell)->value);
}

action oo_property_get_start() {
    temp_entry element{reg.right.give()};
    if (element_in(element)->stands_for == role::staged) return give(oo_staged_value(element));
    push_frame(element_in(element)->stands_for == role::keyed ? entry::keyed_get : entry::element_get, element);
    return call_for_element(element, &property_cell::get);
}

action oo_property_element_set_start() {
    const temp_entry element{reg.left.give()};
    if (element_in(element)->stands_for == role::staged) return assign_staged(element);
    const bool one_for_all = !reg.right->is_array() || reg.right->item_count() == 1;
    if (element_in(element)->stands_for == role::keyed && !one_for_all)
        oo_prop_check_keyed_shape(element_in(element), reg.right.value);
    return call_for_element(element, &property_cell::set, reg.right.value);
}

action oo_property_resume() {
    switch (frame()->entry_type()) {
    case entry::property_shape: return finish_shape();
    case entry::element_set: return assign_next_element();
    case entry::keyed_get: oo_prop_check_keyed_shape(frame()->cell.as<element_cell>(), reg.result.value); break;
    case entry::element_get: take_element_value(); break;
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
        level = oo_find_class_level(space, cast->viewed_as);
        if (!level) level = oo_first_level(space); // seen as an interface
    }
    for (; level; level = level->next())
        if (property_cell* const found = default_in(level, level->place() == ns_current_place())) return found;
    return nullptr;
}

property_cell* oo_indexed_property(held subject, bool is_target) {
    if (is_target) {
        if (subject->kind() == pocket_class::code_cell) subject = subject.as<code_cell>()->left;
        if (!subject.is_pocket() || subject->kind() != pocket_class::name) return oo_find_default_property(subject);
        const auto entry = subject.as<symtab_entry>();
        if (const space_record* const space = oo_class_of_entry(entry)) return oo_find_default_property(space);
        return oo_cell<property_cell>(entry->value);
    }
    return oo_is_keyed_property(subject) ? subject.as<property_cell>() : oo_find_default_property(subject);
}

void oo_property_for_check(held targets) {
    std::vector<held> waiting;
    for (held target = targets;; target = waiting.back(), waiting.pop_back()) {
        if (target.is_pocket() && target->kind() == pocket_class::code_cell) target = target.as<code_cell>()->left;
        if (target.is_pocket() && target->is_nested())
            waiting.insert(waiting.end(), target->items(), target->items() + target->item_count());
        else if (target.is_pocket() && target->kind() == pocket_class::name &&
                 oo_cell<property_cell>(target.as<symtab_entry>()->value))
            err_signal(err::nonce);
        if (waiting.empty()) return;
    }
}

action oo_stage_property(action resume) { return exec_fetch(reg.result, start_staging, resume); }

held oo_keyed_access(const slot& property, held_list& keys, bool is_target) {
    temp_entry specified{pock_new(element_type::int8, 1, keys.size())};
    specified->type |= type_flag::keep_type;
    for (word axis = 0; axis < keys.size(); ++axis) {
        specified->data()[axis] = !keys[axis].empty();
        if (keys[axis].empty()) keys[axis] = ws_constant(constant::empty_reference);
    }
    temp_entry index{keys.finish()};
    index->type |= type_flag::keep_type;
    temp_entry element{oo_new_element_cell(property, role::keyed)};
    element_in(element)->index = index.give();
    element_in(element)->specified = specified.give();
    return is_target ? under_a_name(element) : element.give();
}

} // namespace zalvor
