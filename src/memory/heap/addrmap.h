// Remembers, while a value graph is walked, which pockets were met and what stands for them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct addr_map_record : pocket { // the header and every entry; the header uses the links, the roots and `sequence`
    held older;                   // 3   the entries, newest first
    held by_key[2];               // 4, 5
    held key;                     // 6   the pocket that was met
    word key_balance;             // 7
    held by_value[2];             // 8, 9
    held value;                   // 10  what stands for it
    word value_balance;           // 11
    held by_sequence[2];          // 12, 13
    word sequence;                // 14  from 0; header: of the next entry
    word sequence_balance;        // 15
    word free_16;

    static constexpr std::int64_t words_long = 17;
    static constexpr word type_word = 0x8005;
};
static_assert(sizeof(addr_map_record) == addr_map_record::words_long * 8);

using addr_transform = void (*)(slot& s); // may replace the value that stands for the pocket
// Age of the pocket's entry, 0 for the newest, and its value in the slot; -1 when it is met for the first time.
std::int64_t pock_addr_map_lookup(addr_transform transform, slot& s);
void pock_addr_map_clear();

// Null where there is no such entry.
addr_map_record* pock_addr_map_find(const pocket* key);
addr_map_record* pock_addr_map_by_age(word age);
bool pock_addr_map_has_value(const pocket* value);
addr_map_record* pock_addr_map_rekey_value(const pocket* old_value, held new_value);

} // namespace zalvor
