#include "classes/siblings.h"

#include "classes/oo_lookup.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/sibling_doors.h"

#include <numeric>

namespace zalvor {

namespace {

// The list has names and references by turns, in the order of the names.
struct known_sibling {
    enum : word { name, reference, length };
};

// Whose names those of a place are: an instance has the ones of its class. Classes keep them from those outside.
const space_record* definition_at(held place) {
    if (!ns_is_space(place)) return nullptr;
    if (ns_is_level(place)) return ns_deref_space(place.as<level_ref>()->of_class);
    const space_record* const space = ns_deref_space(place);
    return space && space->flags & space_flag::object_oriented ? nullptr : space;
}

held& list_of(const space_record* definition) { return oo_info(definition)->siblings; }
bool has_list(const space_record* definition) {
    return definition && definition->class_info && !list_of(definition).empty();
}

held find_sibling(const space_record* definition, std::u16string_view name) { // not counted
    if (!has_list(definition)) return {};
    const held list = list_of(definition);
    word from = 0, to = list->item_count() / known_sibling::length;
    const auto name_at = [&](word i) {
        return pock_to_u16(list->items()[i * known_sibling::length + known_sibling::name].get());
    };
    while (from < to) {
        const word middle = std::midpoint(from, to);
        name_at(middle) < name ? from = middle + 1 : to = middle;
    }
    if (from == list->item_count() / known_sibling::length || name_at(from) != name) return {};
    const held found = list->items()[from * known_sibling::length + known_sibling::reference];
    return ns_deref_space(found) == definition ? held{} : found;
}

void make_cell(std::u16string_view name, held space) {
    using namespace member_flag;
    const temp_entry keep{pock_share(ns_deref_space(space)->reference)};
    const symtab_entry* const entry = oo_fix_member_cell(name, class_name | shared | is_private | read_only);
    entry->value.as<field_cell>()->value = pock_share(keep.value);
}

} // namespace

void oo_introduce_siblings(const held_list& definitions, const std::vector<std::u16string>& names) {
    std::vector<word> order(names.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](word i) { return std::u16string_view(names[i]); });
    const temp_entry list{pock_vector_of(names.size() * known_sibling::length, [&](word i) {
        const word definition = order[i / known_sibling::length];
        if (i % known_sibling::length == known_sibling::name) return pock_from_wstr(names[definition]);
        return pock_share(ns_deref_space(definitions[definition])->reference);
    })};
    for (word i = 0; i < definitions.size(); ++i) pock_install(list_of(ns_deref_space(definitions[i])), list.value);
}

bool oo_has_sibling(std::u16string_view name) { return !find_sibling(definition_at(ns_current_place()), name).empty(); }

void oo_make_known(std::u16string_view name, held space) {
    if (!name.empty() && !sym_defined_in(reg.current_table, name) && !oo_has_sibling(name)) make_cell(name, space);
}

bool oo_may_know_sibling(held place) { return has_list(definition_at(place)); }

symtab_entry* oo_know_sibling(std::u16string_view name) {
    const held sibling = find_sibling(definition_at(ns_current_place()), name);
    if (!sibling) return nullptr;
    const std::u16string kept(name);
    make_cell(kept, sibling);
    return sym_defined_in(reg.current_table, kept);
}

void oo_know_mentioned_siblings() {
    if (!has_list(definition_at(ns_current_place()))) return;
    std::vector<std::u16string> mentioned;
    sym_each_entry(reg.current_table, [&](const symtab_entry* entry) {
        if (!entry->value) mentioned.emplace_back(entry->text());
    });
    for (const std::u16string& name : mentioned) oo_know_sibling(name);
}

void oo_know_siblings() {
    const space_record* const definition = definition_at(ns_current_place());
    if (!has_list(definition)) return;
    const temp_entry list{pock_share(list_of(definition))}, self{pock_share(definition)};
    for (word i = 0; i < list->item_count(); i += known_sibling::length) {
        const std::u16string name = pock_to_u16(list->items()[i + known_sibling::name].get());
        const held sibling = list->items()[i + known_sibling::reference];
        if (ns_deref_space(sibling) != self.get() && !sym_defined_in(reg.current_table, name)) make_cell(name, sibling);
    }
    if (!(self.value.as<space_record>()->flags & space_flag::object_oriented)) // else instances ask later
        pock_release(list_of(self.value.as<space_record>()));
}

} // namespace zalvor
