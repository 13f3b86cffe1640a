/*
 * Answers questions about names that come as text: what class they have, how large their values
 * are, and whether they can be erased. The entry points for ⎕NC, ⎕EX and ⎕SIZE split reg.right
 * into names, look each one up with ns_lookup_dotted and leave a numeric array in reg.result. A
 * name without an entry may still be a special name such as ⍵, answered from the running direct
 * function. Classes travel as whole numbers, the class times ten plus a kind; a simple argument
 * drops the last digit and a nested one turns it into a fraction.
 */
#include "core/quadsym.h"

#include "classes/oo_include.h"
#include "classes/siblings.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/object_table.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/doors/sibling_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_life.h"

#include <algorithm>

namespace zalvor {

namespace {

// The order is that of the values in dfn_special_value, which takes the position found here as its
// index, so both lists must change together.
constexpr std::u16string_view special_names[] = {u"⍺", u"⍵", u"∇", u"⍺⍺", u"⍵⍵", u"∇∇"};

int value_subclass(held value, int basic);

// ∇∇ has no class in a frame that is a plain function, and 42 in one that is an operator. The
// other names take the class of their value: a plain array in ⍵ gives 21, an operand that is no
// pocket 33, and a name without a value 0.
int dfn_special_name_class(std::u16string_view name) {
    const dfn_frame* frame = exec_running_dfn();
    if (!frame) return not_a_name;
    if (name == u"∇") return 32;
    if (name == u"∇∇") return frame->kind_of() == dfn_frame::function ? 0 : 42;
    const held value = dfn_special_value(name);
    if (value.empty()) return 0;
    if (value.is_immediate()) return 33;
    return value_subclass(value, 10 * int(ns_value_class(value)));
}

bool is_dotted_name(std::u16string_view text) {
    const std::vector<std::u16string> path = ns_split_path(text);
    return !path.empty() && ns_is_name(path.back()) &&
           std::none_of(path.begin(), path.end(), [](const std::u16string& segment) {
               return ns_segment_kind(segment) == path_segment::invalid;
           });
}

// The last digit of a function's class: 30 and a direct function make 32, 40 and a defined
// operator 41. An immediate value has no pocket whose kind could be asked, so it must be dealt
// with first.
int function_kind(held value) {
    value = sysfn_function_of_name(value);
    if (value.is_immediate()) return 3;
    if (is_dfn(value)) return 2;
    switch (value->kind()) {
    case pocket_class::function: return 1;
    case pocket_class::code_cell: return 3;
    default: return 6;
    }
}

// The order of the tests decides when several marks are set: class before interface, interface
// before instance. A space without the instance flag still counts as an instance when it has
// interface_info.
int sysfn_space_subclass(held value) {
    using namespace space_flag;
    enum : int { plain_space = 91, instance = 92, a_class = 94, an_interface = 95 };
    const space_record* space = ns_deref_space(value);
    if (!space) return plain_space;
    if (space->flags & space_record::is_class) return a_class;
    if (space->flags & is_interface) return an_interface;
    return space->flags & is_instance || space->interface_info ? instance : plain_space;
}

constexpr int a_field = 22, a_property = 23, an_event = 86;

// A cell that is no field counts as a property. A field that holds a class name is judged by the
// space in it, so it can give 94 instead of 22.
int member_subclass(held cell) {
    const field_cell* const field = oo_cell<field_cell>(cell);
    if (!field) return a_property;
    return field->flags & member_flag::class_name ? sysfn_space_subclass(field->value) : a_field;
}

int outside_type(held space) { // what .NET has there
    enum : int { plain_space = 91, a_type = 96, an_interface = 97 };
    if (!net_handle_of_value(space)) return plain_space;
    return net_is_interface(space) ? an_interface : a_type;
}

// Expects the class times ten with a last digit of 0, because functions and operators add their
// kind to it. Classes without a finer division come back as they are.
int value_subclass(held value, int basic) {
    switch (name_class(basic / 10)) {
    case name_class::property: return member_subclass(value);
    case name_class::variable: return value.is(pocket_class::cell) ? 26 : 21;
    case name_class::function:
    case name_class::op: return basic + function_kind(value);
    case name_class::space: return sysfn_space_subclass(value);
    case name_class::type_path_space: return outside_type(value);
    case name_class::system: return not_a_name;
    default: return basic;
    }
}

int basic_class(std::u16string_view name) { return sysfn_name_class(name) / 10; }

// What it is as a member of an object of the system or of another world; 0: there is no such member.
int external_class(std::u16string_view name) {
    // Both conditions must be tested before the loop over path.end() - 1, which needs at least one
    // segment. The walk changes the current space, and the guard is there to bring it back
    // whichever return is taken.
    const std::vector<std::u16string> path = ns_split_path(rt_trim_blanks(name));
    if (path.empty() || !ns_is_name(path.back())) return 0;
    const space_guard back;
    if (!std::all_of(path.begin(), path.end() - 1, ns_enter_segment)) return 0;
    for (const auto& [refined, kind] : external_member_classes)
        if (std::ranges::count(gui_member_names(kind), path.back()) != 0) return refined;
    return 0;
}

// One refined class for each item, as a fraction: 2.1 is a plain variable, ¯2.6 a member that holds data.
double refined_class(std::u16string_view name) {
    // Members are asked for when the name has no entry, an undefined one or that of a GUI member;
    // another entry of ours wins. A property found there gives 26 and so ¯2.6, while text that is
    // no name gives ¯1.
    const symtab_entry* const entry = ns_lookup_dotted(name);
    const bool may_be_member = !entry || entry->classified() == name_class::undefined || gui_is_member(entry);
    const int member = may_be_member ? external_class(name) : 0;
    return (member != 0 ? -member : sysfn_name_class(name)) / 10.0;
}

void nested_classes() {
    const word count = reg.right->item_count();
    std::vector<double> classes;
    for (word i = 0; i < count; ++i) {
        const pocket* item = reg.right->items()[i].get();
        if (!item->is_character()) err_signal(err::domain);
        if (item->rank() > 1) err_signal(err::rank);
        classes.push_back(refined_class(pock_to_u16(item)));
    }
    // The shape is copied before the result is made, because a new pocket can move the others and
    // leave a pointer into reg.right stale.
    std::vector<word> shape(reg.right->shape(), reg.right->shape() + reg.right->rank());
    pocket* result = pock_new_shaped(reg.result, element_type::float64, unsigned(shape.size()), shape.data());
    std::copy(classes.begin(), classes.end(), result->data<double>());
}

// Gives 1 when the name is free afterwards and 0 when it is not, so an unused but well-formed name
// counts as 1.
int erase(const std::u16string& name) {
    symtab_entry* const entry = ns_lookup_dotted(name);
    if (!entry) {
        const std::u16string_view text = rt_trim_blanks(std::u16string_view(name));
        // ⎕EX'.' closes all GUI objects of the thread, but not in ⎕SE.
        if (text == u"." && !(ns_current_space()->flags & space_record::top_level)) gui_destroy_thread_objects();
        return is_dotted_name(text); // a well-formed name is free afterwards
    }
    if (entry->classified() == name_class::label || entry->classified() == name_class::system) return 0;
    // A member of an instance can only be erased by code of the class that it comes from.
    if (entry->type & entry_mark::member && entry->owner != reg.current_table.as<symtab_entry>()->owner) return 0;
    sysfn_erase_name(entry);
    return 1;
}

double size_of(const std::u16string& name) {
    const symtab_entry* const entry = ns_lookup_dotted(name);
    if (entry && entry->classified() == name_class::system) return 0;
    return sysfn_value_size(entry ? entry->value : dfn_special_value(rt_trim_blanks(std::u16string_view(name))));
}

} // namespace

held dfn_special_value(std::u16string_view name) {
    const dfn_frame* frame = exec_running_dfn();
    if (!frame) return {};
    // A name that is not in the list gives position 6, one past the last value, and so an empty
    // result. ∇ and ∇∇ both give the frame itself.
    const auto which = std::find(std::begin(special_names), std::end(special_names), name) - std::begin(special_names);
    const held values[] = {frame->alpha,       frame->omega,       held(frame),
                           frame->alpha_alpha, frame->omega_omega, held(frame)};
    return which < std::ssize(values) ? values[which] : held{};
}

std::u16string sysfn_text_argument() {
    if (!reg.right->is_character()) err_signal(err::domain, why::character_value_required);
    if (reg.right->rank() > 1) err_signal(err::rank);
    return pock_to_u16(reg.right.get());
}

std::vector<std::u16string> sysfn_names_argument() {
    const pocket* const argument = reg.right.get();
    std::vector<std::u16string> names;
    // Text of rank 0 or 1 is one row, even when it is empty. A matrix of 2 rows and 3 columns is
    // cut at 0 and 3; the blanks that pad a row stay in the name.
    const auto add_rows = [&](const pocket* text) {
        const std::u16string all = pock_to_u16(text);
        const word columns = text->rank() < 2 ? all.size() : text->shape()[1];
        for (word row = 0, rows = text->rank() < 2 ? 1 : text->shape()[0]; row < rows; ++row)
            names.push_back(all.substr(row * columns, columns));
    };
    if (!argument->is_nested()) {
        if (!argument->is_character()) err_signal(err::domain, why::character_value_required);
        if (argument->rank() > 2) err_signal(err::rank);
        add_rows(argument);
        return names;
    }
    const held* const items = argument->items();
    const word count = argument->item_count();
    if (!std::all_of(items, items + count, [](held item) { return item->is_character(); })) err_signal(err::domain);
    for (word i = 0; i < count; ++i) {
        // The two ranks together may be 2 at most: a vector of vectors or a vector of scalars
        // passes, a vector of matrices makes 3 and is a rank error.
        if (argument->rank() + items[i]->rank() > 2) err_signal(err::rank);
        add_rows(items[i].get());
    }
    return names;
}

void sysfn_erase_name(symtab_entry* entry) {
    // The class must be read now, since expunging sets it to undefined and the last line still
    // needs it.
    const name_class was = entry->classified();
    const temp_entry keep{pock_share(entry)}, space{pock_share(ns_owner_space(entry))};
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    // A namespace makes a sibling's name at its first use, so this one would come back. Once it has all, it makes none.
    if (field && field->flags & member_flag::class_name && oo_may_make_sibling_cell(entry->owner)) {
        const space_guard back;
        ns_enter_place(entry->owner);
        oo_make_all_sibling_cells();
        // Making the cells can move pockets, so the entry is taken again from the holder.
        entry = keep.value.as<symtab_entry>();
    }
    sysfn_expunge_symbol(entry);
    if (was == name_class::function || was == name_class::op) oo_note_functions_changed(space);
}

void sysfn_expunge_symbol(symtab_entry* entry) {
    temp_entry keep{pock_share(entry)}; // its last other reference may be the value's
    const erased_value led_to{entry->value};
    entry->classify(name_class::undefined);
    // The value is taken out of the entry before it is released, so whatever the release sets off
    // finds the name already empty.
    held value = std::exchange(entry->value, held{});
    pock_release(value);
}

// A cell without operands gives way to its code, so that the name of a defined operator is classed
// 41 by its definition; with an operand it stays a cell and counts as derived.
held sysfn_function_of_name(held value) {
    value = exec_unwrapped(value);
    if (!value.is_pocket() || value->kind() != pocket_class::code_cell) return value;
    const auto cell = value.as<code_cell>(); // an operator still without operands
    return cell->left.empty() && cell->right.empty() ? cell->code : value;
}

int sysfn_entry_class(const symtab_entry* entry) {
    if (gui_is_member(entry))
        return exec_is_cell(entry->value) && entry->value->subtype() == indirect::gui_event ? an_event : 0;
    // Both marks are masked but only the field mark may be set, so a localised name is judged by
    // its own value below.
    const bool is_field = (entry->type & (entry_mark::field | symtab_entry::localised)) == entry_mark::field;
    if (is_field && entry->value) return a_field;
    // Within a class, ⎕NC is 0 for constructors, destructors and accessors: nobody calls them by name.
    if (reg.previous_space && oo_function_flags(entry->value) & member_flag::never_called_by_name) return 0;
    return value_subclass(entry->value, 10 * int(entry->classified()));
}

// An entry comes first, then the special names, then the spelling: a well-formed name without an
// entry gives 0, other text ¯10. A special name outside a direct function gives ¯10 as well.
int sysfn_name_class(std::u16string_view name) {
    if (symtab_entry* entry = ns_lookup_dotted(name)) return sysfn_entry_class(ns_resolve_alias(entry));
    const std::u16string_view text = rt_trim_blanks(name);
    if (std::find(std::begin(special_names), std::end(special_names), text) != std::end(special_names))
        return dfn_special_name_class(text);
    return is_dotted_name(text) ? 0 : not_a_name;
}

held sysfn_name_value(std::u16string_view name) {
    symtab_entry* const entry = ns_lookup_dotted(name);
    return entry ? ns_resolve_alias(entry)->value : dfn_special_value(rt_trim_blanks(name));
}

action sysfn_nc() {
    if (reg.right->is_nested()) {
        nested_classes();
        return action::act_none;
    }
    std::vector<std::int32_t> classes;
    for (const std::u16string& name : sysfn_names_argument()) classes.push_back(basic_class(name));
    reg.result.set(pock_from_vector(element_type::int32, classes.data(), classes.size()));
    return action::act_none;
}

action sysfn_ex() {
    std::vector<std::int32_t> erased;
    // The names were copied out of reg.right beforehand, so erasing one cannot disturb those that
    // follow. The deferred calls wait until the last name is gone.
    for (const std::u16string& name : sysfn_names_argument()) erased.push_back(erase(name));
    pock_run_deferred_calls();
    if (exec.modes.result_expected) reg.result.set(pock_from_vector(element_type::int32, erased.data(), erased.size()));
    return action::act_none;
}

action sysfn_size() {
    std::vector<double> sizes;
    for (const std::u16string& name : sysfn_names_argument()) sizes.push_back(size_of(name));
    reg.result.set(pock_from_vector(element_type::float64, sizes.data(), sizes.size()));
    return action::act_none;
}

} // namespace zalvor
