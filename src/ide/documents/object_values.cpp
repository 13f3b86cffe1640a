/*
 * Looks up the value that an open text stands for, sorts arrays by the kind of text they make, and
 * tells whether the text still has a space to be fixed in. Values are read afresh at each call, by
 * way of the document's home. Whether that home can still be reached follows from its reference
 * count, its name and its chain of parents. A lost home may be replaced in the document's record,
 * so that check can change what later lookups find.
 */
#include "ide/documents/object_values.h"

#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_named(const space_record* space) { // and still has the name
    const auto own = space->own_name.as<symtab_entry>();
    return own && ns_is_space(own->value) && ns_deref_space(own->value) == space;
}

// With one reference of its own, its name and one window at home in it, known is 1 + 1 + 1 = 3; a
// count of 4 means that something else still holds the space.
bool is_held_by_documents_alone(space_record* space) {
    word known = ns_own_references(space) + is_named(space);
    for (const auto& one : ed_windows()) known += one->record()->home == held(space);
    return space->count <= known;
}

bool leads_nowhere(space_record* space) {
    constexpr word always_there = space_record::root | space_record::top_level;
    for (; space && !(space->flags & always_there); space = ns_deref_space(space->parent)) {
        if (!is_held_by_documents_alone(space)) return false;
        // A name helps only if the space that it stands in can be reached too, so the walk goes on
        // to the parent.
        if (!is_named(space)) return true;
    }
    return !space;
}

} // namespace

std::optional<unsigned> ed_system_variable(std::u16string_view name) {
    if (!name.starts_with(u'⎕')) return {};
    constexpr int no_texts[] = {-1, sysvar::quad, sysvar::quote_quad, sysvar::se, sysvar::dmx};
    const int code = tok_sysvar_index(name.substr(1));
    return std::ranges::find(no_texts, code) == std::end(no_texts) ? std::optional(unsigned(code)) : std::nullopt;
}

held ed_value_of(const document& shown) { return ed_value_of(shown, shown.name); }

held ed_value_of(const document& shown, std::u16string_view name) {
    const document_home home(shown);
    if (const auto code = ed_system_variable(name)) return sysfn_sysvar_value(*code);
    // Looking must not create the name; an undefined one gives an empty result.
    const symtab_entry* const entry = sym_lookup(name, insert::no);
    return pock_share(entry ? entry->value : held{});
}

source_kind ed_kind_of_array(held value) {
    if (!value->is_nested()) {
        if (!value->is_character()) return source_kind::numeric_array;
        return value->rank() == 1 ? source_kind::markup : source_kind::character_array; // markup: any character vector
    }
    const std::span<const held> items(value->items(), value->item_count());
    const bool are_scalars = std::ranges::all_of(
        items, [](held item) { return !item.is_pocket() || (item->is_plain() && item->rank() == 0); });
    // The number 1 beside a single character is mixed; beside a character vector it counts as
    // text. An empty nested array would pass all_of, hence the extra test.
    const bool is_mixed = are_scalars && !items.empty() && !ed_is_text_array(value);
    return is_mixed ? source_kind::mixed_array : source_kind::text;
}

bool ed_is_text_array(held value) {
    if (!value->is_nested()) return value->is_character() && (value->rank() == 1 || value->rank() == 2);
    const std::span<const held> items(value->items(), value->item_count());
    return value->rank() == 1 && !items.empty() && std::ranges::all_of(items, [](held item) {
               return item.is_pocket() && item->is_character() && item->rank() <= 1;
           });
}

bool ed_has_home(document& shown) {
    space_record* const home = ns_deref_space(shown.record()->home);
    if (home && !leads_nowhere(home)) return true;
    const std::u16string name = home ? ns_full_name(home) : std::u16string();
    // Only a full name from the root can be looked up again.
    const symtab_entry* const namesake = name.starts_with(u'#') ? ns_lookup_dotted(name) : nullptr;
    if (!namesake || !ns_is_space(namesake->value)) return false;
    pock_install(shown.record()->home, ns_deref_space(namesake->value)->reference);
    return true;
}

} // namespace zalvor
