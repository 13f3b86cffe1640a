/*
 * Judges whether pockets that refer to each other have the kinds their holders expect, and fills
 * gaps in nested arrays. look_at takes one pocket at a time: what can be decided at once goes into
 * a flag that stays false once it is false, and the rest is collected. Collecting is needed
 * because an array with missing items is acceptable only as an internal table, and the record that
 * shows it to be one may come later in the heap. Filling therefore follows the last pocket, and
 * the verdict comes after that.
 */
#include "files/workspace/image/image_contents.h"

#include "classes/oo_core.h"
#include "data/serial/vetting.h"
#include "memory/heap/resources.h"
#include "memory/tables/pool.h"
#include "memory/values/acc.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/sysvars/random.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_name(held value) { return value.is(pocket_class::name); }
bool is_none_or(bool (*kind)(held), held value) { return value.empty() || kind(value); }
bool is_space_ref(held value) { return value.is_pocket() && value->whole_type() == space_ref::type_word; }
bool is_nested(held value) { return value.is(pocket_class::nested); }

bool is_item(held value) { return vet_is_value(value) || exec_is_cell(value); }

// The count must match exactly. Left at 1, it asks for a single item.
bool holds(held value, element_type type, word count = 1) {
    return value.is_pocket() && value->is_plain() && value->element() == type && value->item_count() == count;
}

// The generator of random numbers, its state, and whether that is shown; or a single number.
bool is_random_link(held link) {
    constexpr word generators = 3, numbers_of_twister = 1 + 2 * mersenne_twister::size;
    // A link that is not nested passes if it is numeric; an empty one fails.
    if (!link.is_pocket() || !link->is_nested()) return link.is_pocket() && link->is_numeric();
    if (link->item_count() != 3) return false;
    const held generator = link->items()[0], state = link->items()[1], seedless = link->items()[2];
    if (!holds(generator, element_type::int32) || !holds(seedless, element_type::wchar8)) return false;
    const word chosen = word(*generator->data<std::int32_t>());
    // Any other generator must have a number below 3, and its state need only be plain.
    if (chosen != word(random_generator::twister)) return chosen < generators && state.is_pocket() && state->is_plain();
    // The state's length is tested before its first number is read. That number is compared as
    // unsigned, so -1 counts as 4294967295 and not as something small.
    return holds(state, element_type::int32, numbers_of_twister) &&
           std::uint32_t(*state->data<std::int32_t>()) <= mersenne_twister::unseeded;
}

// The executor reads these where they lie.
bool are_system_variables(held block) {
    constexpr std::pair<unsigned, element_type> types[] = {
        {sysvar::ct, element_type::float64}, {sysvar::dct, element_type::decf_bid}, {sysvar::pp, element_type::int32},
        {sysvar::rtl, element_type::int32},  {sysvar::ml, element_type::int32},     {sysvar::wx, element_type::int32},
        {sysvar::fr, element_type::int32}};
    const auto value_of = [=](unsigned code) {
        const held* const place = sysfn_slot_in({.space = block}, code);
        // A variable that has no place in the block yields an empty value, which then fails the
        // test of its type.
        return place ? *place : held{};
    };
    return std::ranges::all_of(types, [&](auto row) { return holds(value_of(row.first), row.second); }) &&
           is_random_link(value_of(sysvar::rl));
}

} // namespace

void contents_check::look_at_roots(register_block& roots) {
    each_root(roots, [this](held root) { note_table(root); });
    // Copied here because the roots are relocated by now; fill_missing_items follows this pointer
    // later.
    workspace_variables_ = roots.workspace_variables;
}

// Takes whatever a field holds: null and pockets of other kinds are passed over, so callers need
// not test first.
void contents_check::note_table(held pointer) {
    if (is_nested(pointer)) tables_.insert(pointer.get());
}

void contents_check::look_at(pocket* p) {
    switch (p->kind()) {
    case pocket_class::nested: {
        const held* const items = p->items();
        // An array of no items still has one stored, and max(0, 1) = 1 has it tested too. What is
        // noted here may yet turn out to be a table, so `sound_` is left alone.
        if (!std::all_of(items, items + std::max<word>(p->item_count(), 1), is_item)) incomplete_.push_back(p);
        return;
    }
    case pocket_class::name:
        if (!pool_is_node(p)) look_at_name(static_cast<const symtab_entry*>(p));
        return;
    case pocket_class::list: {
        const auto list = static_cast<pocket_list*>(const_cast<pocket*>(p));
        sound_ = sound_ && std::all_of(list->begin(), list->end(), [](held name) { return is_none_or(is_name, name); });
        return;
    }
    case pocket_class::function: functions_.push_back(p); return;
    case pocket_class::native_call: sound_ = sound_ && p->block_words() == words_in<resource_record>; return;
    case pocket_class::record: return look_at_record(p);
    default: return;
    }
}

void contents_check::look_at_name(const symtab_entry* entry) {
    // A missing neighbour is fine, but a pocket of another kind in its place is not.
    sound_ = sound_ && is_none_or(is_name, entry->left) && is_none_or(is_name, entry->right);
    if (entry->value.empty()) return;
    switch (entry->classified()) {
    case name_class::label:
    case name_class::variable: sound_ = sound_ && is_item(entry->value); return;
    case name_class::function:
    // Being a value is not enough here: data under the name of a function or operator makes the
    // image unsound.
    case name_class::op: sound_ = sound_ && vet_is_value(entry->value) && !vet_is_data(entry->value); return;
    case name_class::space: sound_ = sound_ && ns_is_reference(entry->value); return;
    default: return;
    }
}

void contents_check::look_at_record(const pocket* record) {
    // Neither this test nor the next one returns, so such a record can still reach the general
    // case below, where the nested arrays it points to are noted as tables.
    if (record->whole_type() == space_ref::type_word) {
        const held space = static_cast<const space_ref*>(record)->record;
        sound_ = sound_ && (space.empty() || space->whole_type() == space_record::type_word);
    }
    if (record->whole_type() == class_level::type_word) {
        const auto level = static_cast<const class_level*>(record);
        // The length is compared first, so that none of these fields is read from a block too
        // short to have them.
        sound_ = sound_ && record->block_words() >= words_in<class_level> && is_space_ref(level->space) &&
                 is_name(level->table) && is_nested(level->variables);
    }
    if (record_class(record) == frame_kind::locals) {
        const auto frame = static_cast<local_frame*>(const_cast<pocket*>(record));
        // Only what is held under a system name is noted as a table. A nested array under one of
        // the user's names stays open to filling.
        for (const local_entry& entry : *frame)
            if (is_name(entry.name) && entry.name.as<symtab_entry>()->classified() == name_class::system)
                note_table(entry.value);
        return;
    }
    if (record->whole_type() != space_record::type_word) // an operator that is halfway has only some of its results
        return each_pointer(record, [this](held pointer) { note_table(pointer); });
    const auto space = static_cast<const space_record*>(record);
    sound_ = sound_ && record->block_words() >= words_in<space_record> && is_name(space->table) &&
             is_none_or(is_name, space->own_name) && is_none_or(is_space_ref, space->parent) &&
             is_none_or(is_space_ref, space->reference) && is_none_or(is_nested, space->variables);
    note_table(space->class_info);
    // Spaces may share one block of variables, and the set has it inspected once.
    if (space->variables) variables_.insert(space->variables.get());
}

word contents_check::fill_missing_items(held with) {
    // These values must be noted before the loop below, or gaps in them would be filled like those
    // in the user's arrays.
    if (is_nested(workspace_variables_)) // among them ⎕TRAP, as it is kept
        for (const held value : pock_span<held>(workspace_variables_.get())) note_table(value);
    word filled = 0;
    for (pocket* const array : incomplete_)
        for (held* item = array->items(); item != array->items() + std::max<word>(array->item_count(), 1); ++item) {
            // Only empty items are replaced; one of a wrong kind stays and makes are_sound fail.
            // In an array of three whose second item is empty, that one is set and the answer
            // grows by 1.
            if (!item->empty() || tables_.contains(array)) continue;
            *item = pock_share(with);
            ++filled;
        }
    return filled;
}

bool contents_check::are_sound() const {
    const auto is_table = [this](pocket* array) {
        const held* const items = array->items();
        return tables_.contains(array) || std::all_of(items, items + std::max<word>(array->item_count(), 1), is_item);
    };
    const auto is_function = [](const pocket* f) { return vet_function(static_cast<const function_object*>(f)); };
    // `sound_` is asked first: it vouches that the collected variables are nested blocks before
    // are_system_variables looks for places in them.
    return sound_ && std::ranges::all_of(incomplete_, is_table) && std::ranges::all_of(functions_, is_function) &&
           std::ranges::all_of(variables_, are_system_variables);
}

} // namespace zalvor
