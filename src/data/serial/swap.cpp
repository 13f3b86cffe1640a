/*
 * Converts pockets from a machine with the other byte order in place. The architecture code tells
 * which differences there are. For each pocket the length and type word come first, because the
 * rest depends on them; then follow the numbers of its class and at last its pointers. Type words
 * and line entries are also rebuilt field by field, since their bits are arranged differently
 * there. Lengths are checked before words are touched, and a pocket that is too short ends in a
 * DOMAIN ERROR.
 */
#include "data/serial/swap.h"

#include "codes/err.h"
#include "codes/messages/exchange_messages.h"
#include "data/serial/partner_records.h"
#include "memory/cell_words.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "memory/tables/pool.h"
#include "spaces/stack.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <span>

namespace zalvor {

namespace {

// A field of the type word: its lowest bit in ours and in theirs, and how many bits it has.
struct moved_field {
    std::uint8_t native, foreign, width;
};
using field_map = std::span<const moved_field>;

constexpr moved_field root_fields[] = {{4, 24, 4}, {8, 16, 8}, {16, 0, 16}};
constexpr moved_field name_fields[] = {{4, 22, 6}, {10, 21, 1}, {11, 20, 1}, {12, 16, 4}, {16, 8, 8},
                                       {24, 7, 1}, {25, 5, 1},  {26, 6, 1},  {27, 4, 1},  {28, 3, 1},
                                       {29, 2, 1}, {30, 1, 1},  {31, 0, 1}};
constexpr moved_field list_fields[] = {{4, 16, 12}, {16, 4, 12}, {28, 0, 4}};
constexpr moved_field function_fields[] = {{4, 12, 16}, {20, 11, 1}, {21, 10, 1}, {22, 8, 1}, {23, 9, 1},
                                           {24, 6, 2},  {26, 5, 1},  {27, 4, 1},  {28, 0, 4}};
constexpr moved_field record_fields[] = {{4, 20, 8}, {12, 16, 4}, {16, 15, 1}, {17, 14, 1}, {28, 0, 4}};
constexpr moved_field external_fields[] = {{4, 12, 16}, {20, 8, 4}, {24, 4, 4}, {28, 0, 4}};
// Bits that no entry names are dropped: the lower 16 of a foreign array type don't come across.
constexpr moved_field array_fields[] = {{4, 24, 4}, {8, 20, 4}, {12, 19, 1}, {13, 18, 1}, {14, 17, 1}, {15, 16, 1}};
constexpr moved_field native_call_fields[] = {{4, 24, 4}};
constexpr moved_field code_cell_fields[] = {{5, 26, 1}, {6, 25, 1}, {7, 24, 1}, {8, 16, 8}, {24, 4, 4}, {28, 0, 4}};
constexpr moved_field cell_fields[] = {{4, 16, 12}, {16, 8, 8}};
constexpr moved_field typed_table_fields[] = {{4, 24, 4}, {8, 23, 1}, {9, 22, 1}, {12, 16, 4}, {16, 0, 16}};
constexpr moved_field code_fields[] = {{4, 16, 12}, {16, 15, 1}, {17, 8, 7}};
constexpr moved_field line_fields[] = {{0, 31, 1}, {1, 30, 1}, {2, 29, 1}, {3, 28, 1},
                                       {4, 24, 4}, {8, 16, 8}, {16, 0, 16}};

// The index is the class number, so the order of the entries must follow that of pocket_class.
constexpr field_map type_fields[16] = { // by pocket class; without fields: such a pocket is refused
    root_fields,
    name_fields,
    list_fields,
    function_fields,
    {},
    record_fields,
    external_fields,
    array_fields,
    native_call_fields,
    code_cell_fields,
    cell_fields,
    {},
    {},
    typed_table_fields,
    code_fields,
    array_fields};

constexpr unsigned foreign_class_position = 28, version_position = 28;
constexpr unsigned newest_function = function_object::newest_layout, newest_external = 1;

// Expects the foreign word in our byte order already. For an array, 0xF1200000 gives 1 << 4 from
// bits 24 to 27 and 2 << 8 from bits 20 to 23, so 0x210. The class 15 from the top bits is added
// by the caller, which makes 0x21F.
std::uint32_t rebuilt(std::uint32_t foreign, field_map fields) {
    std::uint32_t native = 0;
    for (const moved_field& f : fields) native |= (foreign >> f.foreign & ((1u << f.width) - 1)) << f.native;
    return native;
}

template <std::size_t Bytes> void reverse_fields(void* fields, word count) {
    const auto first = static_cast<std::uint8_t*>(fields);
    for (word i = 0; i < count; ++i) std::reverse(first + i * Bytes, first + (i + 1) * Bytes);
}

void require_words(const pocket* p, word count) {
    if (count > word(p->block_words())) err_signal(err::domain);
}

void swap_word(pocket* p, word number) {
    require_words(p, number + 1);
    wsfile_swap_word64(p->words()[number]);
}

// The check also keeps the subtraction below from wrapping around.
void swap_from(pocket* p, word first) {
    require_words(p, first);
    wsfile_swap_words(p->words() + first, p->block_words() - first);
}

// The callback of the walk captures nothing, so it finds the pocket here. That rules out two walks
// at the same time. The place of a pointer is its distance from the first word, which swap_word
// checks against the length.
pocket* walked;
void swap_pointers(pocket* p) {
    walked = p;
    ws_walk_pocket([](held& pointer) { swap_word(walked, &pointer.bits - walked->words()); }, p, true);
}

void swap_array(pocket* p) {
    require_words(p, header_words + p->rank());
    // The axes must be in our order before the item count is worked out from them. Nested items
    // are pointers and are left to swap_pointers.
    wsfile_swap_words(p->shape(), p->rank());
    if (p->is_nested()) return;
    if (unsigned(p->element()) >= element_type_count) err_signal(err::domain);
    const word count = pock_shape_count(p->rank(), p->shape());
    require_words(p, pock_words_needed(p->element(), p->rank(), count));
    wsfile_swap_items(p->element(), p->data(), count);
}

void swap_name(pocket* p) {
    constexpr word text_word = words_in<symtab_entry>;
    // Names with one byte per character read the same in either order. In wide ones each 16-bit
    // unit is reversed by itself: 3 words of text are 12 units.
    if (!(p->type & symtab_entry::wide_name) || pool_is_node(p)) return;
    require_words(p, text_word);
    reverse_fields<sizeof(char16_t)>(p->words() + text_word, (p->block_words() - text_word) * sizeof(word) / 2);
}

// Bytes that stand for flags, one each, are not a number: they keep their places.
void keep_flag_bytes(pocket* p, std::size_t modes) { // where they lie in the frame
    constexpr word mode_words = sizeof(exec_modes) / sizeof(word);
    const word first = modes / sizeof(word);
    require_words(p, first + mode_words);
    // swap_record has already reversed these words, so reversing them a second time puts the bytes
    // back.
    wsfile_swap_words(p->words() + first, mode_words);
}

void swap_record(pocket* p) {
    swap_from(p, header_words);
    if (record_class(p) == frame_kind::arguments) keep_flag_bytes(p, offsetof(argument_frame, modes));
    if (record_class(p) == frame_kind::context) keep_flag_bytes(p, offsetof(context_frame, modes));
    if (is_dfn(p)) keep_flag_bytes(p, offsetof(dfn_frame, caller_modes));
}

// The words of a cell that are numbers; its pointers follow with those of all pockets. What only the writer's process
// could use is cleared.
void swap_cell_numbers(pocket* p) {
    const auto clear_from = [p](word first) {
        // Makes sure that the start lies within the block, as std::fill would otherwise run from
        // behind its end.
        require_words(p, first);
        std::fill(p->words() + first, p->words() + p->block_words(), 0);
    };
    using namespace cell_word;
    using namespace indirect;
    // clang-format off
    switch (p->subtype()) {
    case shared_variable: return clear_from(number);
    case conversation: return clear_from(second);
    case com_property: case com_constant: case com_enum: case com_keyed:
    case gui_property: case gui_event: case event: case kept_outside: return swap_word(p, member);
    case property: case field: case unknown_11: case unknown_15: return swap_word(p, number);
    case diagnostic: return swap_word(p, second);
    case bound_variable:
        for (const word at : {+second, +third, +fourth, +number, +bound_word::number}) swap_word(p, at);
        return;
    case net_member: case net_keyed: case external_item: case element: case no_namespace: return;
    default: err_signal(err::domain);
    }
    // clang-format on
}

} // namespace

arch_difference rt_arch_byte_options(std::uint8_t code) {
    using namespace architecture;
    constexpr std::uint8_t older_codes[old_encoding] = {0x02, 0x12, 0x02, 0x12, 0x80, 0x90, 0x82, 0x92};
    // Codes in the older encoding are first replaced by their present equivalents, with the lower
    // bits as the index.
    if (code & old_encoding) code = older_codes[code % old_encoding];
    // A bit is set wherever the two codes differ, so our own code gives 0 and asks for no
    // conversion.
    const unsigned differs = code ^ ours;
    return {.swap = bool(differs & little_endian),
            .narrow = bool(differs & long_words),
            .edition = bool(differs & unicode),
            .platform = bool(differs & (little_endian | long_words | other_system))};
}

void wsfile_swap_words(void* words, word count) { reverse_fields<sizeof(word)>(words, count); }

void wsfile_swap_items(element_type type, void* items, word count) {
    // Two floats of eight bytes each. Reversing all 16 bytes at once would also exchange the real
    // and the imaginary part.
    if (type == element_type::cmpx) return wsfile_swap_words(items, 2 * count);
    if (type == element_type::rats) return; // whoever reads such an array refuses it
    // Other sizes, such as single bytes, have no byte order and stay as they are.
    switch (info_of(type).bytes) {
    case 2: return reverse_fields<2>(items, count);
    case 4: return reverse_fields<4>(items, count);
    case 8: return reverse_fields<8>(items, count);
    case 16: return reverse_fields<16>(items, count);
    }
}

word wsfile_native_type_word(std::uint32_t foreign) {
    const unsigned kind = foreign >> foreign_class_position;
    if (type_fields[kind].empty()) err_signal(err::domain);
    const word type = kind | rebuilt(foreign, type_fields[kind]);
    if (pocket_class(kind) != pocket_class::function && pocket_class(kind) != pocket_class::external) return type;
    // The version is in the top four bits of the rebuilt word: 0 is too old, and one above the
    // newest known gives a NONCE ERROR.
    const word version = type >> version_position;
    if (version == 0) err_signal(err::domain, why::function_too_old_to_convert);
    if (version > (pocket_class(kind) == pocket_class::function ? newest_function : newest_external))
        err_signal(err::nonce);
    return type;
}

void wsfile_swap_code_lines(pocket* p) {
    const auto code = static_cast<code_pocket*>(p);
    // Two entries of 32 bits share a word, so three lines need (3 + 1) / 2 = 2 words.
    require_words(p, header_words + (code->line_count() + 1) / 2);
    for (code_pocket::line& line : std::span(code->lines(), code->line_count()))
        line.bits = rebuilt(__builtin_bswap32(line.bits), line_fields);
}

void wsfile_swap_pocket(pocket* p) {
    require_words(p, header_words);
    wsfile_swap_word64(p->count);
    wsfile_swap_type_word(p->type);
    switch (p->kind()) {
    case pocket_class::name: swap_name(p); break;
    case pocket_class::function: swap_word(p, offsetof(function_object, header_number) / sizeof(word)); break;
    // Returns without swap_pointers, because swap_record has reversed the pointers along with the
    // other words. A second pass would turn them back.
    case pocket_class::record: return swap_record(p);
    case pocket_class::nested:
    case pocket_class::plain: swap_array(p); break;
    case pocket_class::cell: swap_cell_numbers(p); break;
    case pocket_class::code: wsfile_swap_code_lines(p); break;
    case pocket_class::list:
    case pocket_class::external:
    case pocket_class::native_call:
    case pocket_class::code_cell: break;
    default: err_signal(err::domain); // the root block is no pocket, and tables of windows belong to their machine
    }
    swap_pointers(p);
}

} // namespace zalvor
