/*
 * Keeps a table of 256 characters together with an index that leads from a character back to its
 * place. avu_new_value checks a value, and pair_of turns it into the two-item array that the
 * variable holds. An avu_tables object copies both items out of the current slot, so that place_of
 * can search them by halves. avu_force3_all builds such pairs with one character exchanged, for
 * the spaces that lack it.
 */
#include "spaces/sysvars/quadavu.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/acc.h"
#include "memory/values/heldlist.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <numeric>

namespace zalvor {

namespace {

constexpr unsigned places = 256;
constexpr std::int32_t highest_character = 0xFFFF;

// These go to pair_of without the checks that a given value gets, so an edit must itself keep 256
// different codes: place_of can answer only one place for a character.
constexpr char16_t built_in[places] = {
    0x0000, 0x0008, 0x000A, 0x000D, 0x0020, 0x000C, 0x0006, 0x0007, 0x001B, 0x0009, 0x2336, 0x026B, 0x0025, 0x0027,
    0x237A, 0x2375, 0x005F, 0x0061, 0x0062, 0x0063, 0x0064, 0x0065, 0x0066, 0x0067, 0x0068, 0x0069, 0x006A, 0x006B,
    0x006C, 0x006D, 0x006E, 0x006F, 0x0070, 0x0071, 0x0072, 0x0073, 0x0074, 0x0075, 0x0076, 0x0077, 0x0078, 0x0079,
    0x007A, 0x0001, 0x0002, 0x00AF, 0x002E, 0x236C, 0x0030, 0x0031, 0x0032, 0x0033, 0x0034, 0x0035, 0x0036, 0x0037,
    0x0038, 0x0039, 0x0003, 0x22A2, 0x00A5, 0x0024, 0x00A3, 0x00A2, 0x2206, 0x0041, 0x0042, 0x0043, 0x0044, 0x0045,
    0x0046, 0x0047, 0x0048, 0x0049, 0x004A, 0x004B, 0x004C, 0x004D, 0x004E, 0x004F, 0x0050, 0x0051, 0x0052, 0x0053,
    0x0054, 0x0055, 0x0056, 0x0057, 0x0058, 0x0059, 0x005A, 0x0004, 0x0005, 0x00FD, 0x00B7, 0x007F, 0x2359, 0x00C1,
    0x00C2, 0x00C3, 0x00C7, 0x00C8, 0x00CA, 0x00CB, 0x00CC, 0x00CD, 0x00CE, 0x00CF, 0x00D0, 0x00D2, 0x00D3, 0x00D4,
    0x00D5, 0x00D9, 0x00DA, 0x00DB, 0x00DD, 0x00FE, 0x00E3, 0x00EC, 0x00F0, 0x00F2, 0x00F5, 0x007B, 0x20AC, 0x007D,
    0x22A3, 0x2337, 0x00A8, 0x00C0, 0x00C4, 0x00C5, 0x00C6, 0x2368, 0x00C9, 0x00D1, 0x00D6, 0x00D8, 0x00DC, 0x00DF,
    0x00E0, 0x00E1, 0x00E2, 0x00E4, 0x00E5, 0x00E6, 0x00E7, 0x00E8, 0x00E9, 0x00EA, 0x00EB, 0x00ED, 0x00EE, 0x00EF,
    0x00F1, 0x005B, 0x002F, 0x233F, 0x005C, 0x2340, 0x003C, 0x2264, 0x003D, 0x2265, 0x003E, 0x2260, 0x2228, 0x2227,
    0x002D, 0x002B, 0x00F7, 0x00D7, 0x003F, 0x220A, 0x2374, 0x007E, 0x2191, 0x2193, 0x2373, 0x25CB, 0x002A, 0x2308,
    0x230A, 0x2207, 0x2218, 0x0028, 0x2282, 0x2283, 0x2229, 0x222A, 0x22A5, 0x22A4, 0x007C, 0x003B, 0x002C, 0x2371,
    0x2372, 0x2352, 0x234B, 0x2349, 0x233D, 0x2296, 0x235F, 0x2339, 0x0021, 0x2355, 0x234E, 0x236B, 0x236A, 0x2261,
    0x2262, 0x00F3, 0x00F4, 0x00F6, 0x00F8, 0x0022, 0x0023, 0x001E, 0x0026, 0x00B4, 0x2518, 0x2510, 0x250C, 0x2514,
    0x253C, 0x2500, 0x251C, 0x2524, 0x2534, 0x252C, 0x2502, 0x0040, 0x00F9, 0x00FA, 0x00FB, 0x005E, 0x00FC, 0x0060,
    0x2223, 0x00B6, 0x003A, 0x2377, 0x00BF, 0x00A1, 0x22C4, 0x2190, 0x2192, 0x235D, 0x0029, 0x005D, 0x001F, 0x00A0,
    0x00A7, 0x2395, 0x235E, 0x2363,
};

// The variable keeps the characters, and their places by ascending character.
held pair_of(const std::vector<std::int64_t>& characters) {
    // The temp_entry holds the pair through the two allocations below. The plain pointer `table`
    // is good only until the second.
    temp_entry pair{pock_new(element_type::nested, 1, 2)};
    pocket* const table = pock_new(element_type::int32, 1, places);
    std::copy(characters.begin(), characters.end(), table->data<std::int32_t>());
    table->type |= type_flag::keep_type;
    pair->items()[0] = table;
    std::uint8_t order[places];
    std::iota(order, order + places, 0);
    // Sorts places, not characters: 30, 10, 20 at the places 0, 1, 2 would give the order 1, 2, 0.
    std::sort(order, order + places, [&](unsigned a, unsigned b) { return characters[a] < characters[b]; });
    pocket* const index = pock_new(element_type::int8, 1, places); // may move the pair
    std::copy(order, order + places, index->data());
    index->type |= type_flag::keep_type;
    pair->items()[1] = index;
    return pair.give();
}

} // namespace

avu_tables::avu_tables() {
    const held* const pair = (*sysfn_sysvar_slot(sysvar::avu))->items();
    std::copy_n(pair[0]->data<std::int32_t>(), places, characters_.begin());
    std::copy_n(pair[1]->data(), places, in_order_.begin());
}

// The other constructor runs first, so a value of another form still leaves a full table. Only the
// characters are replaced: in_order_ stays that of the current namespace.
avu_tables::avu_tables(held kept) : avu_tables() {
    if (kept.is_pocket() && kept->is_nested()) kept = kept->items()[0];
    if (kept.is_pocket() && kept->is_plain() && kept->element() == element_type::int32 && kept->item_count() == places)
        std::copy_n(kept->data<std::int32_t>(), places, characters_.begin());
}

void avu_force3_all() {
    constexpr unsigned place = 3;
    const std::int32_t wanted = cfg_get_int("FORCE_AVU3", -1);
    if (wanted < 0 || wanted > highest_character) return;
    // The spaces are listed before the work starts: the last loop allocates, which may move
    // pockets and would upset a walk through the heap. Counting first lets reserve make the room,
    // so the second walk doesn't grow the list.
    held_list spaces;
    word count = 0;
    const auto each_space = [](auto f) {
        for (pocket* b = ws_heap.start; b != ws_heap.top; b = ws_after(b, b->block_words()))
            if (b->length < 0 && b->whole_type() == space_record::type_word && static_cast<space_record*>(b)->table)
                f(b);
    };
    each_space([&count](pocket*) { ++count; });
    spaces.reserve(count);
    each_space([&spaces](pocket* space) { spaces.push_shared(space); });
    const space_guard guard;
    for (word i = 0; i < spaces.size(); ++i) {
        ns_switch_to_space(spaces[i]);
        const auto table = pock_span<std::int32_t>((*sysfn_sysvar_slot(sysvar::avu))->items()[0].get());
        // A character found at any place is enough, and putting it at place 3 as well would make
        // it occur twice. The built-in table has 0x0041 at place 65, so that setting changes
        // nothing there.
        if (std::ranges::count(table, wanted) != 0) continue;
        // A copy, since pair_of allocates and the span points into a pocket.
        std::vector<std::int64_t> characters(table.begin(), table.end());
        characters[place] = wanted;
        temp_entry pair{pair_of(characters)};
        ns_private_sysvars();
        std::swap(*sysfn_sysvar_slot(sysvar::avu), pair.value);
    }
}

std::uint8_t avu_tables::place_of(char32_t c) const {
    const auto at =
        std::lower_bound(in_order_.begin(), in_order_.end(), c,
                         [this](std::uint8_t place, char32_t wanted) { return characters_[place] < wanted; });
    // The search stops at the first character not below c. Among 10, 20, 30 a search for 25 stops
    // at 30, which differs; one for 35 reaches the end, which must be tested first because nothing
    // can be read there.
    if (at == in_order_.end() || characters_[*at] != c)
        err_signal(err::translation, why::character_not_in_avu, utf16_digits(unsigned(c)));
    return *at;
}

held avu_new_value() {
    if (reg.right.empty()) return pair_of({std::begin(built_in), std::end(built_in)});
    const std::vector<std::int64_t> characters = pock_ints(reg.right);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (characters.size() != places) err_signal(err::length);
    std::vector<std::int64_t> sorted = characters;
    std::sort(sorted.begin(), sorted.end());
    // In sorted order equal characters are neighbours and the extremes stand at the ends. The
    // length test has made sure that there is a front and a back.
    const bool repeated = std::adjacent_find(sorted.begin(), sorted.end()) != sorted.end();
    if (repeated || sorted.front() < 0 || sorted.back() > highest_character) err_signal(err::domain);
    return pair_of(characters);
}

} // namespace zalvor
