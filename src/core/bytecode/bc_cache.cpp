/*
 * Keeps the programs made of code in a table of 1024 entries, split into sets of four, and decides
 * when code has run often enough to be translated. bc_keep_program takes an entry for the code,
 * and bc_set_program then gives it its program. That second step also compares the names the
 * program seeks with those other programs hide in cells, and marks the others as outdated where
 * they meet. The list of places in use leads the slot walk, that comparison and the final clearing
 * to the filled entries.
 */
#include "core/bytecode/bc_cache.h"

#include "core/bytecode/bc_machine.h"
#include "core/doors/bytecode.h"
#include "memory/tables/hashed.h"

#include <cstdlib>
#include <set>

namespace zalvor {

bc_cache_entry bc_cache[bc_cache_size];

namespace {

constexpr unsigned ways = 4;

// A debug setting: after so many statements code is translated.
const unsigned hot = [] {
    constexpr unsigned usual = 24;
    const char* const given = std::getenv("ZALVOR_HOT");
    return given ? unsigned(std::atoi(given)) : usual;
}();

std::uint8_t heat[bc_cache_size];
// The places in bc_cache that hold code, each listed once.
std::vector<unsigned> in_use;

// Pockets move, so the place depends on what the code holds.
unsigned home_of(held code, word body) {
    constexpr word mixer = 0x9E3779B97F4A7C15;
    const std::int64_t words = code->block_words();
    // Of a block of 10 words this reads words 8 and 6. Different code can share a home, so a
    // search must compare the code as well.
    const word sample = code->words()[words - 2] ^ std::rotl(code->words()[(words + 3) / 2], 7);
    return unsigned((sample + word(words) + (body << 32)) * mixer >> 40) % bc_cache_size;
}

// Names that programs may look for among the local ones of their callers, and names that callers have kept in cells,
// where no other program finds them.
std::set<std::u16string, std::less<>> sought_names, hidden_names;
bool any_name_is_sought = false;

std::u16string_view spelling(unsigned name) {
    return (*reg.name_table.as<pocket_list>())[name].as<symtab_entry>()->text();
}

bool hides_sought_name(const bc_program& program) {
    return std::ranges::any_of(program.hidden_names, [](const std::u16string& name) {
        return any_name_is_sought || sought_names.contains(name);
    });
}

void release_functions(bc_cache_entry& entry) {
    if (entry.program) std::ranges::for_each(entry.program->functions, pock_release);
}

void clear(bc_cache_entry& entry) {
    // The program's functions are counted by hand, so they must be given back before the
    // assignment below destroys it.
    release_functions(entry);
    pock_release(entry.code);
    entry = {};
}

// Set at the start and not by the first translation: a composition runs in the bytecode executor without any.
[[maybe_unused]] const bool roots_are_walked = (ws_walk_outside = bc_walk_roots, true);

} // namespace

bc_cache_entry* bc_find_program(held code, word body) {
    // Rounds down to the start of the set: home 6 becomes 4, and entries 4 to 7 are searched.
    bc_cache_entry* const set = bc_cache + home_of(code, body) / ways * ways;
    for (bc_cache_entry* entry = set; entry != set + ways; ++entry)
        if (entry->code == code && entry->body == body) return entry;
    return nullptr;
}

bc_cache_entry& bc_keep_program(held code, word body) {
    static unsigned turn = 0;
    bc_cache_entry* const set = bc_cache + home_of(code, body) / ways * ways;
    // Takes the first entry that is empty or whose code is held by nothing but the cache.
    bc_cache_entry* entry =
        std::find_if(set, set + ways, [](const bc_cache_entry& e) { return e.code.empty() || e.code->count == 1; });
    if (entry == set + ways) entry = set + turn++ % ways;
    // An entry that held code is listed already; a second mention would have it walked twice.
    if (entry->code.empty()) in_use.push_back(unsigned(entry - bc_cache));
    clear(*entry);
    entry->code = pock_share(code);
    entry->body = body;
    return *entry;
}

bool bc_is_sought(unsigned name) { return any_name_is_sought || sought_names.contains(spelling(name)); }

void bc_set_program(bc_cache_entry& entry, std::unique_ptr<bc_program> program) {
    release_functions(entry);
    entry.program = std::move(program);
    if (!entry.program) return;
    if (entry.program->hides_names) // first: braces within the code may look for them, too
        for (const unsigned name : entry.program->own_names)
            entry.program->hidden_names.push_back(*hidden_names.emplace(spelling(name)).first);
    // Only a change can bring new clashes: the flag set for the first time, or a name not sought
    // before. The loop does not stop at the first clash, since each name has to be recorded.
    bool finds_all = !entry.program->seeks_any_name || std::exchange(any_name_is_sought, true);
    for (const unsigned name : entry.program->sought_names)
        if (sought_names.emplace(spelling(name)).second) finds_all &= !hidden_names.contains(spelling(name));
    if (finds_all) return;
    // With needs_frame set, routine_of no longer offers the old program for calls without a frame.
    for (const unsigned place : in_use)
        if (bc_program* const other = bc_cache[place].program.get(); other && hides_sought_name(*other))
            other->is_outdated = other->routines[0].needs_frame = true; // it is made again, and shows them
}

bool bc_has_become_hot(held code, word body) {
    std::uint8_t& count = heat[home_of(code, body)];
    // With the usual 24, the first 24 calls return false; the 25th returns true and the count
    // begins again. Code with the same home shares the count.
    if (count++ < hot) return false;
    count = 0;
    return true;
}

void bc_walk_cache(slot_visitor visit) {
    for (const unsigned place : in_use) {
        const bc_cache_entry& entry = bc_cache[place];
        if (entry.code) visit(bc_cache[place].code);
        if (!entry.program) continue;
        for (held& function : entry.program->functions)
            if (function) visit(function);
    }
    for (held& spare : std::span(bc_spares.scalars, bc_spares.count))
        if (spare) visit(spare);
}

void bc_forget_translations() {
    for (const unsigned place : in_use) clear(bc_cache[place]);
    in_use.clear();
    // These names came from the programs just cleared, so they must go together.
    sought_names.clear();
    hidden_names.clear();
    any_name_is_sought = false;
    while (bc_spares.count != 0) pock_release(bc_spares.scalars[--bc_spares.count]);
    hash_array_forget_unused();
}

void bc_on_ws_event(ws_event event) {
    if (event != ws_event::idle) bc_forget_translations();
}

} // namespace zalvor
