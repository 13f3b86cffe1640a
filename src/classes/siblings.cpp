/*
 * Lets code in one definition reach the others of its script through cells made on demand.
 * oo_introduce_siblings gives all the definitions one sorted list of names and references; a
 * lookup goes from the current place to its definition and searches that list by halves. make_cell
 * then adds a shared, private, read-only member to the current place, with the found space as its
 * value.
 */
#include "classes/siblings.h"

#include "classes/oo_lookup.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/sibling_doors.h"

#include <numeric>

namespace zalvor {

namespace {

// The list has a name and a reference for each definition, in the order of the names.
struct listed {
    enum : word { name, reference, items };
};
word count_in(held list) { return list->item_count() / listed::items; }
std::u16string name_in(held list, word i) { return pock_to_u16(list->items()[i * listed::items + listed::name].get()); }
held space_in(held list, word i) { return list->items()[i * listed::items + listed::reference]; } // not counted

// The definition whose siblings can be named in this place. Code of a class or an instance can name those of the class;
// N.A.B, which looks into the class N.A from outside, can't.
const space_record* definition_at(held place) {
    if (!ns_is_space(place)) return nullptr;
    if (ns_is_level(place)) return ns_deref_space(place.as<level_ref>()->of_class);
    const space_record* const space = ns_deref_space(place);
    return space && space->flags & space_flag::object_oriented ? nullptr : space;
}

held& list_of(const space_record* definition) { return oo_info(definition)->siblings; }
// The class information is tested first, as list_of goes through it without a test of its own.
bool has_list(const space_record* definition) {
    return definition && definition->class_info && !list_of(definition).empty();
}

held sibling_named(std::u16string_view name) { // of the current place; not counted
    const space_record* const definition = definition_at(ns_current_place());
    if (!has_list(definition)) return {};
    const held list = list_of(definition);
    // The search ends at the first name that isn't smaller, so it needs the order that
    // oo_introduce_siblings made. A name beyond the last leaves `from` at the count, which is
    // tested before the item is read.
    word from = 0, to = count_in(list);
    while (from < to) {
        const word middle = std::midpoint(from, to);
        name_in(list, middle) < name ? from = middle + 1 : to = middle;
    }
    if (from == count_in(list) || name_in(list, from) != name) return {};
    const held found = space_in(list, from);
    // A definition stands on its own list too, but isn't its own sibling.
    return ns_deref_space(found) == definition ? held{} : found;
}

void make_cell(std::u16string_view name, held space) {
    using namespace member_flag;
    // The reference is held here while the cell is made, and the cell then gets a share of its
    // own.
    const temp_entry keep{pock_share(ns_deref_space(space)->reference)};
    const symtab_entry* const entry = oo_fix_member_cell(name, class_name | shared | is_private | read_only);
    entry->value.as<field_cell>()->value = pock_share(keep.value);
}

} // namespace

void oo_introduce_siblings(const held_list& definitions, const std::vector<std::u16string>& names) {
    std::vector<word> order(names.size());
    std::iota(order.begin(), order.end(), 0);
    // Only indices are sorted: the names B, A give the order 1, 0 and the list A, its reference,
    // B, its reference. Of equal names the earlier in the source stays first, and the search finds
    // that one.
    std::ranges::stable_sort(order, {}, [&](word i) { return std::u16string_view(names[i]); });
    const temp_entry list{pock_vector_of(names.size() * listed::items, [&](word i) {
        const word definition = order[i / listed::items];
        if (i % listed::items == listed::name) return pock_from_wstr(names[definition]);
        return pock_share(ns_deref_space(definitions[definition])->reference);
    })};
    for (word i = 0; i < definitions.size(); ++i) pock_install(list_of(ns_deref_space(definitions[i])), list.value);
}

bool oo_may_make_sibling_cell(held place) { return has_list(definition_at(place)); }

symtab_entry* oo_make_sibling_cell(std::u16string_view name) {
    const held sibling = sibling_named(name);
    if (!sibling) return nullptr;
    const std::u16string kept(name);
    make_cell(kept, sibling);
    return sym_defined_in(reg.current_table, kept);
}

void oo_make_mentioned_sibling_cells() {
    if (!oo_may_make_sibling_cell(ns_current_place())) return;
    // Names are gathered before any cell is made, since a new cell changes the table that is being
    // walked.
    std::vector<std::u16string> mentioned;
    sym_each_entry(reg.current_table, [&](const symtab_entry* entry) {
        if (!entry->value) mentioned.emplace_back(entry->text());
    });
    for (const std::u16string& name : mentioned) oo_make_sibling_cell(name);
}

void oo_make_all_sibling_cells() {
    const space_record* const here = definition_at(ns_current_place());
    if (!has_list(here)) return;
    // Both are held through the loop, which makes cells while it still reads the list.
    const temp_entry definition{pock_share(here)}, list{pock_share(list_of(here))};
    for (word i = 0; i < count_in(list.value); ++i) {
        const std::u16string name = name_in(list.value, i);
        const held sibling = space_in(list.value, i);
        if (ns_deref_space(sibling) != definition.get() && !sym_defined_in(reg.current_table, name))
            make_cell(name, sibling);
    }
    // All cells are there now, so the list can go. A class keeps it for the instances still to come.
    const auto complete = definition.value.as<space_record>();
    if (!(complete->flags & space_flag::object_oriented)) pock_release(list_of(complete));
}

// sibling_named finds nothing for the current definition's own name, so a definition can get a
// cell for itself here.
void oo_make_definition_cell(std::u16string_view name, held space) {
    if (!name.empty() && !sym_defined_in(reg.current_table, name) && !sibling_named(name)) make_cell(name, space);
}

} // namespace zalvor
