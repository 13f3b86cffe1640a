#include "arrays/prototypes.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

using enum element_type;

namespace {

// The same shape, all zeros or blanks.
void blank_out(temp_entry& array) {
    const bool text = array->is_character();
    if (array->rank() == 0) return array.set(text ? ws_constant(constant::blank) : pock_bool_zero());
    const element_type type = text ? wchar8 : boolean;
    temp_entry made;
    pocket* const p = pock_new_like(made, type, array);
    item_place at(p);
    items_fill(at, type, p->item_count());
    array.take(made);
}

enum class instances { left_open, made };

// In a prototype a cell stands for a namespace, and knows the class of an instance. It never becomes an item of an
// array: a new instance does. False when the slot is left with such a cell.
bool oo_make_prototype_cell(slot& value, instances wanted) {
    temp_entry of_class;
    if (exec_is_cell(value.value) && value->subtype() == indirect::no_namespace)
        of_class.share(value.value.as<prototype_cell>()->of_class);
    else if (ns_is_space(value.value) && ns_deref_space(value.value)->flags & space_flag::is_instance)
        of_class.share(oo_info(ns_deref_space(value.value))->of_class);
    if (of_class && wanted == instances::made) {
        value.set(prim_instance_prototype(of_class.value));
        return true;
    }
    value.set(exec_new_cell<prototype_cell>(indirect::no_namespace));
    value.value.as<prototype_cell>()->of_class = of_class.give();
    return false;
}

// An item of a numbered property that has not been fetched yet: its prototype will be, if anybody needs it.
void ask_for_prototype(slot& element) {
    const auto asking = exec_new_cell<element_cell>(element_cell::cell_subtype);
    asking->property = pock_share(element.value.as<element_cell>()->property);
    asking->index = pock_share(element.value.as<element_cell>()->index);
    asking->stands_for = element_cell::role::prototype;
    element.set(asking);
}

bool is_its_own_prototype(held value) { // ⎕NULL, and what ⎕OR gives of a function
    return value->whole_type() == null_type_word || is_tfn(value) || is_dfn(value) ||
           value->kind() == pocket_class::code_cell || value->kind() == pocket_class::external;
}

// Replaces every simple array in the value, however deep. The arrays being gone through are kept one above the other in
// `levels`; the item that is being worked on is out of its array meanwhile. False when there is a namespace among them.
bool blank_out_deeply(temp_entry& value, instances wanted) {
    temp_entry levels;
    std::vector<word> next;
    bool complete = true;
    for (;;) {
        if (value->is_nested()) {
            pock_unshare(value);
            if (levels.empty())
                levels.set(pock_new(nested, 1, 8));
            else if (levels->shape()[0] == next.size())
                pock_grow_vector(levels, next.size());
            levels->items()[next.size()] = value.give();
            next.push_back(0);
        } else if (value->is_array()) {
            blank_out(value);
        } else if (oo_cell<element_cell>(value.value)) {
            ask_for_prototype(value);
        } else if (!is_its_own_prototype(value.value)) {
            complete &= oo_make_prototype_cell(value, wanted);
        }
        for (;;) {
            if (next.empty()) return complete;
            held& top = levels->items()[next.size() - 1];
            if (!value.empty()) top->items()[next.back()++] = value.give();
            if (next.back() < std::max<word>(top->item_count(), 1)) {
                value.set(std::exchange(top->items()[next.back()], held{}));
                break;
            }
            value.set(std::exchange(top, held{}));
            next.pop_back();
            if (next.empty()) return complete;
        }
    }
}

// False when something in the prototype stands for a namespace.
bool make_prototype(temp_entry& made, const slot& array, instances wanted) {
    if (!array->is_plain()) {
        made.set(pock_share(array->items()[0]));
        return blank_out_deeply(made, wanted);
    }
    made.set(array->is_character() ? ws_constant(constant::blank) : pock_bool_zero());
    return true;
}

} // namespace

held prim_type(const slot& array) {
    temp_entry made{pock_share(array.value)};
    if (!blank_out_deeply(made, instances::made)) err_signal(err::nonce);
    return made.give();
}

held prim_prototype(const slot& array) {
    temp_entry made;
    make_prototype(made, array, instances::left_open);
    return made.give();
}

held prim_prototype_value(slot& cell) {
    const held of_class = cell.value.as<prototype_cell>()->of_class;
    constexpr auto any_text = why::text_alone;
    if (of_class.empty()) err_signal(err::nonce, any_text, u"An empty array of namespaces has no prototype");
    return prim_instance_prototype(of_class);
}

held prim_fill_item(const slot& array) {
    temp_entry made;
    if (!make_prototype(made, array, instances::made)) err_signal(err::nonce);
    prim_enclose_in_slot(made);
    pock_require_nested(made);
    return made.give();
}

} // namespace zalvor
