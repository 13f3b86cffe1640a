/*
 * Records which events a class raises, with a name and type for each parameter, and reports them.
 * oo_set_event_info finds or makes an event cell under the event's name and gives it a new
 * signature record. The queries read those cells back, oo_get_all_events from one class's table
 * and oo_declares_event from the bases as well. Inside the module the pairs travel as a flat list
 * of texts, name and type in turn.
 */
#include "classes/oo_event.h"

#include "classes/statements/fix_statements.h"
#include "core/exec.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// Positions count from 0, where the object and the method come first.
enum message_item : word { event_name = 2, parameter_pairs = 3 };

// A least rank of 0 lets a single character through, which is allowed for the event's own name.
// The texts of a parameter pair are asked for with 1 and must be vectors.
std::u16string text_of(held value, unsigned least_rank) {
    if (!value->is_array() || !value->is_character()) err_signal(err::domain);
    if (value->rank() < least_rank || value->rank() > 1) err_signal(err::rank);
    return pock_to_u16(value.get());
}

// Appends two texts for a pair, so that two parameters yield four entries and the list always has
// an even length.
void oo_event_parameter_pair(held pair, std::vector<std::u16string>& names_and_types) {
    if (!pair->is_nested()) err_signal(err::domain);
    if (pair->rank() != 1) err_signal(err::rank);
    if (pair->item_count() != 2) err_signal(err::length);
    names_and_types.insert(names_and_types.end(), {text_of(pair->items()[0], 1), text_of(pair->items()[1], 1)});
}

// In the current table. One reference for the caller.
held oo_fix_event_cell(std::u16string_view name) {
    if (!ns_is_name(name)) err_signal(err::domain);
    const temp_entry keep{pock_share(sym_lookup(name, insert::yes))};
    const auto entry = [&] { return keep.value.as<symtab_entry>(); };
    // An event cell that is there already is kept, with its value; the caller replaces just its
    // signature.
    if (!oo_cell<event_cell>(entry()->value)) {
        const held cell = exec_new_cell<event_cell>(event_cell::cell_subtype);
        // The old value is released only at the end of the block, when the entry already has its
        // new value and class.
        const temp_entry old{std::exchange(entry()->value, cell)};
        entry()->classify(name_class::property);
    }
    return pock_share(entry()->value);
}

// Of no event, the prototype.
held oo_event_description(const symtab_entry* event) {
    const std::u16string name(event ? event->text() : u"");
    const held signature = event ? event->value.as<event_cell>()->signature : held{};
    const held parameters = signature ? signature.as<signature_record>()->parameters : held{};
    // Two empty texts form the leading pair, for the result. An event with one parameter, a of
    // type Int32, therefore gives four texts and two pairs, and a null event gives one empty pair.
    std::vector<std::u16string> texts(2); // it has no result
    for (word i = 0; parameters && i < parameters->item_count(); ++i)
        texts.push_back(pock_to_u16(parameters->items()[i].get()));
    held_list pairs, description;
    for (std::size_t i = 0; i < texts.size(); i += 2) pairs.push(pock_from_texts(std::span(texts).subspan(i, 2)));
    description.push(pock_from_wstr(name));
    description.push(pairs.finish());
    return description.finish();
}

} // namespace

action oo_set_event_info() {
    if (!reg.right->is_nested() || reg.right->item_count() <= event_name) err_signal(err::length);
    const std::u16string name = text_of(reg.right->items()[event_name], 0);
    // Set up before the switch below, so that the current space comes back however the method
    // ends.
    const space_guard guard;
    if (!reg.previous_space) oo_switch_to_ref_space(reg.current_space); // a class's own code is in its level already
    const temp_entry cell{oo_fix_event_cell(name)};
    std::vector<std::u16string> names_and_types;
    if (reg.right->item_count() > parameter_pairs) {
        const held pairs = reg.right->items()[parameter_pairs];
        // An empty array of any type is accepted as no parameters, so '' will do; with items it
        // must be nested.
        if (!pairs->is_array() || (pairs->item_count() != 0 && !pairs->is_nested())) err_signal(err::domain);
        for (word i = 0; i < pairs->item_count(); ++i) oo_event_parameter_pair(pairs->items()[i], names_and_types);
    }
    temp_entry parameters{oo_parameter_matrix(names_and_types)};
    const temp_entry signature{oo_new_record<signature_record>()};
    signature.value.as<signature_record>()->parameters = parameters.give();
    // The pairs have all been checked by now. A malformed one has signalled earlier and left the
    // previous signature in place.
    pock_install(cell.value.as<event_cell>()->signature, signature.value);
    return give(pock_bool_one());
}

action oo_get_all_events() {
    held_list members, events;
    // While a class's own code runs, its level is the current table. Otherwise the members are
    // those of the space's class.
    sym_list_defined(reg.previous_space ? reg.current_table : held(oo_class_member_table(ns_current_space())), members);
    for (word i = 0; i < members.size(); ++i)
        if (oo_cell<event_cell>(members[i].as<symtab_entry>()->value))
            events.push(oo_event_description(members[i].as<symtab_entry>()));
    if (!events.empty()) return give(events.finish());
    temp_entry prototype{oo_event_description(nullptr)};
    reg.result.set(events.finish());
    // Even an empty result has a first item, its prototype. The swap puts an event description
    // there, so that the result keeps the right structure, and leaves the former item to be
    // released by the temporary.
    std::swap(reg.result->items()[0], prototype.value);
    return action::act_none;
}

bool oo_declares_event(held instance, std::u16string_view name) {
    // The first level is the class itself and the later ones its bases, so an inherited event
    // counts too.
    for (const class_level* level = oo_first_level(ns_deref_space(instance)); level; level = level->next()) {
        const symtab_entry* const member = sym_defined_in(oo_class_member_table(ns_deref_space(level->space)), name);
        if (member && oo_cell<event_cell>(member->value)) return true;
    }
    return false;
}

held oo_event_value(slot& cell) {
    const held value = cell.value.as<event_cell>()->value;
    // An event that has been declared but holds nothing yet reads like a name without a value.
    if (!value) err_signal(err::value);
    return pock_share(value);
}

} // namespace zalvor
