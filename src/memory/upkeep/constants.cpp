/*
 * Fills a new heap with the values the rest of the program shares: constants found by position, a
 * pocket for each small integer, and the symbols of the system variables. ws_init_heap_constants
 * runs the steps in order, since the pool has to exist before constants and integers are interned
 * in it. The constants hang in reg.constants as pool nodes, ws_constant hands out a counted share
 * of a node's value, and four of them also get registers of their own.
 */
#include "memory/constants.h"

#include "codes/sysname.h"
#include "memory/heap/memory1.h"
#include "memory/layouts.h"
#include "memory/tables/pool.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

namespace zalvor {

namespace {

// How many items the blocks of spaces/records/variable_slots.h have, in saved workspaces too.
constexpr word variables_of_session = 3, variables_of_workspace = 9, variables_of_space = 12;

constexpr word fixed_name = symtab_entry::has_owner | symtab_entry::wide_name | word(pocket_class::name);

held small_number(std::int8_t value, unsigned rank) {
    pocket* p = pock_new(element_type::int8, rank, 1);
    *p->data<std::int8_t>() = value;
    return p;
}

// Takes the int8 form if the value survives the round trip: 127 does, while 128 would come back as
// -128 and so gets an int32 pocket.
held shared_integer(std::int32_t value) {
    if (value == std::int8_t(value)) return small_number(std::int8_t(value), 0);
    pocket* p = pock_new(element_type::int32, 0, 1);
    *p->data<std::int32_t>() = value;
    return p;
}

held text_vector(std::string_view text) {
    pocket* p = pock_new(element_type::wchar8, 1, text.size());
    std::memcpy(p->data(), text.data(), text.size());
    return p;
}

held enclosed(held value) {
    // The value waits in a temporary while the outer pocket is allocated, because the heap's
    // upkeep knows temporaries but not a bare local. give then passes that reference on to the
    // item, so no count changes.
    temp_entry inner(value);
    pocket* p = pock_new(element_type::nested, 0, 1);
    *p->items() = inner.give();
    return p;
}

// A position without a case of its own gets the digits, so a further constant needs its case above
// the default.
held new_constant(unsigned position) {
    switch (position) {
    case constant::zero: return small_number(0, 0);
    case constant::one: return small_number(1, 0);
    case constant::empty_numeric: return pock_new(element_type::int8, 1, 0);
    case constant::empty_text: return text_vector("");
    case constant::vector_0: return small_number(0, 1);
    case constant::vector_1: return small_number(1, 1);
    case constant::vector_2: return small_number(2, 1);
    case constant::blank: {
        pocket* p = pock_new(element_type::wchar8, 0, 1);
        *p->data() = ' ';
        return p;
    }
    case constant::empty_reference: return ws_new_record(words_in<record_head>, null_type_word);
    case constant::enclosed_empty_text: return enclosed(pock_empty_text());
    case constant::enclosed_empty_numeric: return enclosed(pock_empty_numeric());
    case constant::minus_one: return small_number(-1, 0);
    case constant::product: return text_vector("Zalvor");
    case constant::alphabet: return text_vector("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    default: return text_vector("0123456789");
    }
}

pocket_list* constants() { return reg.constants.as<pocket_list>(); }
// The list holds pool nodes, not values, hence the extra step through the node. The result is not
// counted; whoever keeps it must share it.
held& constant_value(unsigned position) { return (*constants())[position].as<pool_node>()->value; }

void set_shared_constants() {
    const std::pair<held*, unsigned> roots[] = {{&reg.scalar_zero, constant::zero},
                                                {&reg.scalar_one, constant::one},
                                                {&reg.empty_numeric, constant::empty_numeric},
                                                {&reg.empty_text, constant::empty_text}};
    for (const auto& [root, position] : roots)
        if (constants()->size() > position) {
            // The new value is in the register before the old one is released, so the register
            // never names a freed pocket.
            held old = std::exchange(*root, pock_share(constant_value(position)));
            pock_release(old);
        }
}

// Positions must come in ascending order without gaps, because the size becomes position + 1. It
// is raised only after the node exists, and the list is fetched anew from its register, since the
// calls before may have moved it.
void append_constant(unsigned position) {
    temp_entry value(new_constant(position));
    pock_resize(reg.constants, 1);
    const held node = pool_intern(pool_mode::insert, value);
    constants()->set_size(position + 1);
    (*constants())[position] = pock_share(node);
}

void init_constants() {
    pool_init();
    reg.constants = ws_new_record(words_in<pocket_list>, word(pocket_class::list));
    for (unsigned i = 0; i < constant::count; ++i) {
        append_constant(i);
        if (i == constant::empty_text) set_shared_constants(); // the later ones are made with these
    }
}

void init_sysvar_names() {
    reg.system_names =
        ws_new_record(words_in<pocket_list> + sysvar::count, word(sysvar::count) << 4 | word(pocket_class::list));
    for (unsigned code = 0; code < sysvar::count; ++code) {
        // Making a name allocates, so it is done before the list's address is taken from the
        // register.
        const held name = ws_make_sysvar_name(code);
        (*reg.system_names.as<pocket_list>())[code] = name;
    }
}

} // namespace

held ws_constant(unsigned position) { return pock_share(constant_value(position)); }

// Item i - low holds i: for -128 to 127, -128 is at 0 and 127 at 255. Items share the pool's value
// and not the temporary, so a number that is interned already need not exist twice.
void ws_build_small_ints(std::int32_t low, std::int32_t high) {
    temp_entry cache(pock_new(element_type::nested, 1, high - low + 1));
    for (std::int32_t i = low; i <= high; ++i) {
        temp_entry value(shared_integer(i));
        const pool_node* node = pool_intern(pool_mode::insert, value);
        cache->items()[i - low] = pock_share(node->value);
    }
    held old = std::exchange(reg.small_integers, cache.give());
    pock_release(old);
    ws_heap.small_int_low = low;
    ws_heap.small_int_high = high;
}

held ws_make_sysvar_name(unsigned code) {
    constexpr word type = fixed_name | word(name_class::system) << symtab_entry::class_shift;
    std::u16string name = code == sysvar::quote_quad ? u"⍞" : sysfn_name_by_code(code, sysname_kind::variable);
    // A code without a name still gets a symbol, so the list has an entry at each code.
    if (name.empty()) name = u"⎕UNUSED";
    // Bytes for the name and one more unit, rounded up to whole words: 3 characters need 8 bytes
    // and 1 word, 4 need 10 bytes and 2 words.
    const std::int64_t text_words = ((name.size() + 1) * sizeof(char16_t) + sizeof(word) - 1) / sizeof(word);
    pocket* p = ws_new_record(words_in<symtab_entry> + text_words, type | word(code & 63) << 4);
    std::copy(name.begin(), name.end(), static_cast<symtab_entry*>(p)->name);
    return p;
}

void ws_init_heap_constants() {
    ws_heap_init();
    reg.root_name = ws_new_record(words_in<symtab_entry> + 1, fixed_name);
    // The greatest UTF-16 unit: a name compared unit by unit comes before it.
    constexpr char16_t after_all_names = 0xFFFF;
    reg.root_name.as<symtab_entry>()->name[0] = after_all_names;
    init_sysvar_names();
    reg.session_variables = pock_new(element_type::nested, 1, variables_of_session);
    reg.workspace_variables = pock_new(element_type::nested, 1, variables_of_workspace);
    reg.default_variables = pock_new(element_type::nested, 1, variables_of_space);
    init_constants();
    ws_build_small_ints(INT8_MIN, INT8_MAX);
}

} // namespace zalvor
