// What the writer and the reader of the serialised form agree on.
//
// The form is a stream of words. Each pocket begins with its length in words and its type word, and goes on with its
// own words: those of an array as in the heap, those of a record without their addresses, and then whatever they point
// to. Objects that may be met again are numbered in the order in which they come, and a `reference` stands before each.
#pragma once

#include "spaces/stack.h"

#include <algorithm>

namespace zalvor::record {

constexpr word type_bits = 0xFFFFFFFF, array_bits = 0xFFF; // of the type word: what isn't about this process
constexpr word first_slot = 5;                             // of a record: the first word that may point to something
constexpr word any_pointer = 512;                          // stands there for an address: something follows
constexpr word short_name = 3;                             // length of a name record without a name: a constant follows

// Behind a reference comes the distance back to the object, counted in objects; 0: a new one follows.
constexpr word reference_length = 7, reference_type = 0x50D5;
constexpr word none = ~word(0); // as a distance: the latest object, since 0 is taken. As an object's number: no object

// A namespace: a reference to its parent, then a block like its record in the heap, then members and variables. The
// block may also have the linked type: it is read in the same way, and never written.
constexpr word space_length = 8, space_type = 0x5505, linked_space_type = 0x58B5;
constexpr word block_length = words_in<space_record>, space_slots = 8;
constexpr word space_ref_length = 6, null_length = 5;

// Flags of a namespace. Fixed ones are # and ⎕SE, which each process has: only their flags go.
constexpr word fixed_spaces = space_record::root | space_record::top_level;
constexpr word object_oriented = 0x30008; // classes, interfaces and instances
constexpr word with_object = 0x2000000;   // of the stream alone: see object_parts
constexpr word with_script = 0x8000000;   // of the stream alone: first line, line count and number of the text follow

// The record in front of all, which tells what kinds of pocket and namespace the reader will meet.
constexpr word description_length = 8, description_words = 4, format_version = 0x12211202;
constexpr std::uint32_t raw_data_follow = 1u << 31, plain_namespace = 0x4000000;
constexpr std::uint32_t class_bit(pocket_class c) { return 1u << unsigned(c); }
constexpr std::uint32_t array_classes = class_bit(pocket_class::nested) | class_bit(pocket_class::plain);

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

void refuse_complex_if_set(); // DOMAIN ERROR if the setting APL_COMPLEX_AS_V12 is on

} // namespace zalvor::record
