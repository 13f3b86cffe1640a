/*
 * Works out which level of a class or instance a name belongs to, builds the chain of levels, and
 * looks names up along it. Levels hang from a space's class_info, which must exist before the
 * first one is appended, and searches run from the most derived to the base. The public lookups
 * start from the shared registers reg.current_space and reg.previous_space, so the caller has to
 * switch to the right place first. A cast to an interface bypasses that chain and goes through the
 * implements_records.
 */
#include "spaces/levels.h"

#include "memory/values/pockutil.h"
#include "spaces/doors/sibling_doors.h"
#include "spaces/space_parts.h"

namespace zalvor {

namespace {

// (B ⎕CLASS x).f looks for f in a space of its own, which only shows x as its class or interface B.
const cast_record* cast_of(const space_record* space) {
    return space->flags & space_flag::cast_view ? oo_info(space)->cast.as<cast_record>() : nullptr;
}

// The levels that a search goes through are those of an instance, or the own levels of a class and its bases.
class_level* level_after(const class_level* level) {
    // The owner of a level's table leads to the space that has the level, while level->space is
    // the class it stands for. An instance of B, derived from A, has both levels in its own list;
    // B itself has one, and A's is reached through the base.
    const space_record* const owner = ns_deref_space(level->place());
    if (owner->flags & space_flag::is_instance) return level->next();
    const space_record* const base = oo_base_class(owner);
    return base ? oo_first_level(base) : nullptr;
}

class_level* first_level_searched() {
    const space_record* const space = ns_current_space();
    // The space of a cast isn't the instance, so the level is looked up in the instance behind it.
    if (const cast_record* const cast = cast_of(space))
        return oo_find_class_level(ns_deref_space(cast->instance), cast->viewed_as);
    return reg.previous_space ? oo_find_class_level(space, reg.previous_space) : oo_first_level(space);
}

bool is_seen_outside(const symtab_entry* entry) {
    // While a function localises the name, the entry is not the member that outsiders should find.
    return entry->type & entry_mark::is_public && !(entry->type & symtab_entry::localised);
}

bool oo_hide_nonpublic_member(const symtab_entry* entry) {
    if (oo_function_flags(entry->value) & member_flag::never_called_by_name) return true;
    if (entry->text().find(u'.') != std::u16string_view::npos) return true; // only a cast to its interface has it
    // Seen through the class itself, only shared members count, since the others need an instance.
    return !(entry->type & entry_mark::shared) && ns_current_space()->flags & space_flag::is_class;
}

// The member that implements the interface's one, whatever its own name is.
class_member implementation(const cast_record* cast, std::u16string_view name) {
    const space_record* const interface = ns_deref_space(cast->viewed_as);
    // The first matching record ends the search, even if the name it gives has no value in that
    // level; the result then tests false.
    for (class_level* level = oo_first_level(ns_deref_space(cast->instance)); level; level = level->next())
        for (auto tie = oo_info(ns_deref_space(level->space))->implements.as<implements_record>(); tie;
             tie = tie->link.as<implements_record>())
            if (ns_deref_space(tie->interface) == interface && pock_to_u16(tie->member.get()) == name)
                return {sym_defined_in(level->table, pock_to_u16(tie->implementation.get())), level};
    return {};
}

const cast_record* cast_to_interface() {
    const cast_record* const cast = cast_of(ns_current_space());
    return cast && ns_has_flag(cast->viewed_as, space_flag::is_interface) ? cast : nullptr;
}

} // namespace

class_level* oo_find_class_level(const space_record* space, held of_class) {
    // Levels hold the class's reference object, so whatever reference comes in is first brought to
    // that one.
    const held wanted = ns_deref_space(of_class)->reference;
    class_level* level = oo_first_level(space);
    while (level && level->space != wanted) level = level->next();
    return level;
}

symtab_entry* oo_class_member_table(const space_record* definition) {
    const class_level* const own = oo_first_level(definition);
    return (own ? own->table : definition->table).as<symtab_entry>();
}

class_info* oo_new_class_info(ws_batch& batch) {
    const auto info = batch.take<class_info>(array_type_word(element_type::nested, 1));
    info->items = class_info::slots;
    return info;
}

void oo_give_class_info(const slot& space) {
    ws_batch batch(words_in<class_info>);
    space.value.as<space_record>()->class_info = oo_new_class_info(batch);
}

// The space needs its class_info already. The new level goes to the end, so callers must add the
// most derived class first. The pointer returned is not counted for the caller.
class_level* oo_new_level(ws_batch& batch, space_record* space, const space_record* of_class, held variables) {
    const auto place = batch.take<level_ref>(space_ref::type_word);
    place->record = pock_share(space);
    // Anything but 0 marks a level's reference for ns_is_level, and of_class is the one slot
    // meant.
    place->slots = 1;
    place->of_class = pock_share(of_class->reference);

    const auto level = batch.take<class_level>(class_level::type_word);
    level->slots = class_level::held_words;
    level->space = pock_share(of_class->reference);
    level->table = sym_new_table(batch, place);
    level->variables = pock_share(variables);
    held* last = &oo_info(space)->levels;
    while (*last) last = &last->as<class_level>()->link;
    *last = level;
    return level;
}

held oo_add_class_level(const slot& space, const slot& of_class, held variables) {
    // Holds the variables while the batch gets its room; the two spaces are read from their slots
    // only after that.
    const temp_entry block{pock_share(variables)};
    ws_batch batch(oo_level_words);
    return pock_share(oo_new_level(batch, space.value.as<space_record>(), ns_deref_space(of_class.value), block.value));
}

held ns_place(held space, held previous) {
    const class_level* const level = previous ? oo_find_class_level(ns_deref_space(space), previous) : nullptr;
    return level ? level->place() : space;
}

void ns_enter_place(held place) {
    // The class goes in as the previous space, which puts its level in force; a plain space gets
    // none, and so its plain table.
    ns_switch_with_previous(place, ns_is_level(place) ? place.as<level_ref>()->of_class : held{});
}

void oo_switch_to_ref_space(held definition) {
    // A class or interface is its own previous space, since its members lie in its own level and
    // not in the plain table.
    ns_switch_with_previous(definition, ns_has_flag(definition, space_flag::class_or_interface) ? definition : held{});
}

void sym_list_defined(held table, held_list& entries) {
    const temp_entry keep{pock_share(table)};
    // The walk over a table tolerates no allocation, so the first pass only counts and the second
    // fills room already reserved. With 3 entries in the list and 4 names defined, 7 are reserved.
    word count = entries.size();
    sym_each_defined(table, [&](const symtab_entry*) { ++count; });
    entries.reserve(count);
    sym_each_defined(keep.value, [&](const symtab_entry* entry) { entries.push_shared(entry); });
}

symtab_entry* sym_defined_in(held table, std::u16string_view name) {
    symtab_entry* const entry = sym_lookup_in_table(table.as<symtab_entry>(), name, true);
    // A name can have an entry without a value, which counts here as not defined.
    return entry && entry->value ? entry : nullptr;
}

space_record* oo_base_class(const space_record* of) {
    const held base = of->class_info ? oo_info(of)->base : held{};
    return ns_is_space(base) ? ns_deref_space(base) : nullptr;
}

space_record* oo_class_of_entry(const symtab_entry* entry) {
    if (!entry) return nullptr;
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    const held value = field ? field->value : entry->value;
    return ns_is_space(value) ? ns_deref_space(value) : nullptr;
}

class_member oo_find_public_member(std::u16string_view name, member_search where) {
    // The argument `where` has no effect on a cast to an interface.
    if (const cast_record* const cast = cast_to_interface()) return implementation(cast, name);
    class_level* level = first_level_searched();
    if (level && where == member_search::in_bases) level = level_after(level);
    // A nonpublic or localised name doesn't stop the search: if the derived class has a private f
    // and its base a public one, the base's is found.
    for (; level; level = level_after(level))
        if (symtab_entry* const entry = sym_defined_in(level->table, name); entry && is_seen_outside(entry))
            return {entry, level};
    return {};
}

symtab_entry* oo_lookup_dotted_member(std::u16string_view name) {
    symtab_entry* own = sym_lookup(name, insert::no);
    // A name that is localised stays as it is, even without a value. Otherwise a sibling comes
    // before the public members, as its cell gives the name a value.
    if (!own || !(own->value || own->type & symtab_entry::localised))
        if (symtab_entry* const sibling = oo_make_sibling_cell(name)) own = sibling;
    if (!(ns_current_space()->flags & space_flag::has_members)) return own;
    if (own && (own->value || own->type & symtab_entry::localised)) return own;
    const class_member found = oo_find_public_member(name);
    // If the member found is hidden, no further level is tried, and the answer is the entry
    // without a value, or null.
    return found && !oo_hide_nonpublic_member(found.entry) ? found.entry : own;
}

void oo_list_public_members(held_list& entries) {
    held_list all;
    if (const cast_record* const cast = cast_to_interface())
        sym_list_defined(oo_class_member_table(ns_deref_space(cast->viewed_as)), all);
    // Listing a table may allocate, so the level is held by a reference until the next one is
    // known.
    for (temp_entry level{pock_share(first_level_searched())}; level;
         level.share(level_after(level.value.as<class_level>())))
        sym_list_defined(level.value.as<class_level>()->table, all);
    // Filtering waits until all tables are walked, because adding to the result may allocate. A
    // name that two levels define publicly comes twice, the derived one first.
    for (word i = 0; i < all.size(); ++i)
        if (const auto entry = all[i].as<symtab_entry>(); is_seen_outside(entry) && !oo_hide_nonpublic_member(entry))
            entries.push_shared(entry);
}

} // namespace zalvor
