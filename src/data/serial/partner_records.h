// What the writer and the reader of the serialised form agree on.
#pragma once

#include "spaces/stack.h"

#include <algorithm>

namespace zalvor::record {

constexpr word header_words = 3; // of a pocket; a record has only the length and the type word
constexpr word short_name = 3;   // length word of a constant in a table of names
constexpr word type_bits = 0xFFFFFFFF, array_bits = 0xFFF;
constexpr word any_pointer = 512; // stands for an address
constexpr word first_slot = 5;
constexpr word none = ~word(0); // the newest shared object; no namespace

constexpr word reference_length = 7, reference_type = 0x50D5;
constexpr word space_length = 8, space_type = 0x5505;
constexpr word space_ref_length = 6;
constexpr word linked_space_type = 0x58B5;
constexpr word space_slots = 8, block_length = sizeof(space_record) / sizeof(word);
constexpr word null_length = 5;

constexpr word description_length = 8, description_words = 4, format_version = 0x12211202;
constexpr std::uint32_t raw_data_follow = 1u << 31, plain_namespace = 0x4000000;
constexpr std::uint32_t class_bit(pocket_class c) { return 1u << unsigned(c); }
constexpr std::uint32_t array_classes = class_bit(pocket_class::nested) | class_bit(pocket_class::plain);

constexpr word fixed_spaces = space_record::root | space_record::top_level;
constexpr word with_object = 0x2000000;   // a flag of the stream alone: see object_parts
constexpr word object_oriented = 0x30008; // classes, interfaces and instances

// Of a direct function, what doesn't belong to a call or to this process.
enum class compiled { dropped, kept };
inline void make_bare(dfn_frame& f, compiled bytecode = compiled::dropped) {
    constexpr word lasting = dfn_frame::kind_mask | dfn_frame::path_mode | dfn_frame::has_stops;
    constexpr word of_bytecode = dfn_frame::left_is_function | dfn_frame::right_is_function;
    const dfn_frame was = f;
    std::fill(&f.body, f.words() + dfn_frame::words_long, 0);
    f.body = was.body;
    f.depth = was.depth;
    f.flags = was.flags & (bytecode == compiled::kept ? lasting | of_bytecode : lasting);
    if (bytecode == compiled::kept) f.bytecode_entry = was.bytecode_entry;
}
inline bool dfn_carries(const dfn_frame* f, const held* part) {
    return part == &f->code || part == &f->names || part == &f->name || part == &f->stamp;
}

// A function that is bound to a namespace has its parts from right to left, so that the namespace is known first.
inline bool parts_reversed(const code_cell* cell) {
    return cell->code == held::immediate(cell_code::in_space) ||
           (cell->code == held::immediate(cell_code::right_before_left) && !(cell->type & code_cell::train));
}

void refuse_complex_if_set(); // APL_COMPLEX_AS_V12

} // namespace zalvor::record
