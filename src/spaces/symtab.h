// Names: each space has a threaded tree of entries below a sentinel. An entry lives as long as it has a value or a
// reference besides those of its tree. Lookups don't count what they answer: whoever keeps an entry does.
//
// An alias is an entry that leads to one elsewhere: after 'x'⎕CS s a function still sees its own x from within s.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

enum class insert { no, yes };
symtab_entry* sym_lookup(std::u16string_view name, insert mode); // in the current table, aliases followed
// Without `force` it finds public names only.
symtab_entry* sym_lookup_in_table(symtab_entry* sentinel, std::u16string_view name, bool force);
symtab_entry* sym_find_plain(const symtab_entry* sentinel, const symtab_entry* same_name); // aliases are not followed
symtab_entry* sym_relookup_entry(symtab_entry* entry);    // same name in the current table
symtab_entry* sym_lookup_text(std::u16string_view name);  // ⎕ names too; never creates
symtab_entry* sym_next_entry(symtab_entry* entry);        // null: the current table's first. Null after the last
symtab_entry* sym_first_entry(const space_record* space); // null: it has none
symtab_entry* sym_new_table();                            // a sentinel, not yet counted

} // namespace zalvor
