// Pockets: every APL value and nearly every interpreter object is a reference-counted block of the workspace
// heap. This header names their words, the type word and the element types.
//
// Pockets move: any call that may allocate may slide them. Hold a pocket in a slot that the heap knows (a register,
// a temp_entry, a frame) and read its address again after each such call.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor {

using word = std::uint64_t;

// Bits 0-3 of the type word.
enum class pocket_class : std::uint8_t {
    roots = 0,    // the register block
    name = 1,     // symbol-table entries, pool nodes
    list = 2,     // counted pointers; their number stands in type-word bits 4-15
    function = 3, // traditional defined functions and operators
    context = 4,  // a place that is being selected from, like x in (2↑x)←0
    record = 5,   // execution-stack frames and other internal records
    external = 6, // functions implemented outside APL
    nested = 7,   // arrays of pockets
    native_call = 8,
    code_cell = 9, // derived functions and other function values
    cell = 10,     // values that live elsewhere
    code = 14,     // tokenised lines of defined functions
    plain = 15,    // arrays whose data hold no pointers
};

enum class element_type : std::uint8_t {
    char8, // places in ⎕AV, as another edition writes characters; ours are wchar8 to wchar32
    boolean,
    int8,
    int16,
    int32,
    float64,
    nested,
    wchar8,
    wchar16,
    wchar32,
    cmpx,
    rats, // rationals, which nothing makes
    decf_dpd,
    int64, // for the interpreter's own use, such as positions
    decf_bid,
};
constexpr unsigned element_type_count = 15;

struct element_info {
    const char* name;
    // zero_filled: pock_new clears the items.
    bool character, numeric, zero_filled, floating;
    std::uint8_t bytes; // of one item; 0 for booleans, which are bits
    std::uint8_t log2_bits;
    std::uint8_t char_width; // 0 none, 2, 3 or 4: 8, 16 or 32 bits of Unicode
    std::uint8_t alignment;  // of the first item, in words
    std::uint8_t order;      // of two types the one with the higher order is the wider
};

// clang-format off
constexpr element_info element_infos[element_type_count] = {
    //           character numeric zero_filled floating bytes log2_bits char_width alignment order
    {"char8",    true,     false,  false,      false,   1,    3,        3,         1,        8},
    {"boolean",  false,    true,   false,      false,   0,    0,        0,         1,        0},
    {"int8",     false,    true,   false,      false,   1,    3,        0,         1,        1},
    {"int16",    false,    true,   false,      false,   2,    4,        0,         1,        2},
    {"int32",    false,    true,   false,      false,   4,    5,        0,         1,        3},
    {"float64",  false,    true,   false,      true,    8,    6,        0,         1,        6},
    {"nested",   false,    false,  true,       false,   8,    6,        0,         1,        12},
    {"wchar8",   true,     false,  false,      false,   1,    3,        2,         1,        9},
    {"wchar16",  true,     false,  false,      false,   2,    4,        3,         1,        10},
    {"wchar32",  true,     false,  false,      false,   4,    5,        4,         1,        11},
    {"cmpx",     false,    true,   false,      true,    16,   7,        0,         1,        7},
    {"rats",     false,    true,   true,       false,   16,   7,        0,         1,        5},
    {"decf_dpd", false,    true,   false,      true,    16,   7,        0,         2,        6},
    {"int64",    false,    true,   false,      false,   8,    6,        0,         1,        4},
    {"decf_bid", false,    true,   false,      true,    16,   7,        0,         2,        6},
};
// clang-format on

constexpr const element_info& info_of(element_type t) { return element_infos[static_cast<unsigned>(t)]; }
constexpr bool is_character(element_type t) { return info_of(t).character; }
constexpr bool is_numeric(element_type t) { return info_of(t).numeric; }

constexpr unsigned max_rank = 15;

namespace type_flag {
constexpr word keep_type = 0x1000; // never squeezed: somebody relies on the element type
constexpr word squeezed = 0x2000;  // already in its narrowest element type
constexpr word held = 0x4000;      // transient mark of the squeeze pass
constexpr word mapped = 0x10000;   // lives in a mapped file
} // namespace type_flag

// Bits 32-63 are notes about this one pocket. Whoever keeps them there has them for these kinds to himself:
//   names and constants        their position in the line name table      syntax/scan.cpp
//   frames, error records      32-59: the trail of a search               core/errors/err_location.cpp
//   frames                     62: inherited by the view of a thread      core/threads/view.cpp
//   those of structures        32-47: the link of their keyword           spaces/structure_frames.h
//   nested arrays, namespaces  the search that found them in use          spaces/space_life.cpp

// The whole type word of a new array; an array asked for as decf_dpd is made as decf_bid.
constexpr word array_type_word(element_type t, unsigned rank) {
    if (t == element_type::decf_dpd) t = element_type::decf_bid;
    const auto kind = t == element_type::nested ? pocket_class::nested : pocket_class::plain;
    return word(t) << 8 | word(rank) << 4 | word(kind);
}

struct pocket;
constexpr word header_words = 3;    // of every pocket: length, count, type
constexpr word first_address = 512; // no pocket lies below it

// A word of a pocket, a register or a frame that designates a value: the address of a pocket, an immediate code
// below all addresses (a primitive function, an action), or 0 for nothing. It does not count references by itself.
struct held {
    word bits = 0;

    constexpr held() = default;
    held(const pocket* p) : bits(reinterpret_cast<word>(p)) {}
    static constexpr held immediate(word code) {
        held h;
        h.bits = code;
        return h;
    }

    constexpr bool empty() const { return bits == 0; }
    constexpr bool is_pocket() const { return bits >= first_address; }
    constexpr bool is_immediate() const { return bits - 1 < first_address - 1; }
    bool is(pocket_class kind) const; // a pocket of that class
    pocket* get() const { return reinterpret_cast<pocket*>(bits); }
    pocket* operator->() const { return get(); }
    template <class T> T* as() const { return reinterpret_cast<T*>(bits); }
    explicit constexpr operator bool() const { return bits != 0; }
    friend constexpr bool operator==(held a, held b) { return a.bits == b.bits; }
};

struct pocket {
    std::int64_t length; // of the block in words, header included; negative while in use
    word count;          // references
    word type;

    pocket_class kind() const { return pocket_class(type & 15); }
    bool is_array() const { return (type & 7) == 7; } // plain or nested
    bool is_plain() const { return kind() == pocket_class::plain; }
    bool is_nested() const { return kind() == pocket_class::nested; }
    unsigned rank() const { return type >> 4 & 15; }
    element_type element() const { return element_type(type >> 8 & 15); }
    bool is_character() const { return is_plain() && zalvor::is_character(element()); }
    bool is_numeric() const { return is_plain() && zalvor::is_numeric(element()); }

    // Internal objects: the whole type word's low 16 bits tell the record, bits 4-15 are its subtype.
    word subtype() const { return type >> 4 & 0xFFF; }
    word whole_type() const { return type & 0xFFFF; }

    word* words() { return reinterpret_cast<word*>(this); }
    const word* words() const { return reinterpret_cast<const word*>(this); }
    std::int64_t block_words() const { return length < 0 ? -length : length; }

    word* shape() { return words() + header_words; }
    const word* shape() const { return words() + header_words; }
    template <class T = std::uint8_t> T* data() { return reinterpret_cast<T*>(shape() + rank()); }
    template <class T = std::uint8_t> const T* data() const { return reinterpret_cast<const T*>(shape() + rank()); }
    held* items() { return data<held>(); } // of a nested array; an empty one keeps its prototype in the first
    const held* items() const { return data<held>(); }
    word item_count() const {
        word n = 1;
        for (unsigned i = 0, r = rank(); i < r; ++i) n *= shape()[i];
        return n;
    }
    bool is_simple_scalar() const { return is_plain() && rank() == 0; }
};
static_assert(sizeof(pocket) == header_words * sizeof(word));

inline bool held::is(pocket_class kind) const { return is_pocket() && get()->kind() == kind; }

// Boolean items are bits, the first one the most significant of its byte.
inline bool bit_at(const std::uint8_t* data, word i) { return data[i >> 3] >> (7 - (i & 7)) & 1; }
inline void set_bit_at(std::uint8_t* data, word i, bool value) {
    const std::uint8_t mask = 0x80 >> (i & 7);
    data[i >> 3] = value ? data[i >> 3] | mask : data[i >> 3] & ~mask;
}

// Length in words of an array's block; LIMIT ERROR when it cannot be.
std::int64_t pock_words_needed(element_type type, unsigned rank, word count);

// New arrays, with one reference for the caller, who stores the pocket in a slot before anything else may allocate.
// pock_new writes `count` into the first shape word; for rank 2 and more the caller writes every shape word.
pocket* pock_new(element_type type, unsigned rank, word count);
pocket* pock_new_matrix(element_type type, word rows, word columns);

// Products of counts; LIMIT ERROR on overflow, unless a later axis of the shape is 0.
word pock_shape_count(unsigned n, const word* shape);
word pock_mul_count(word a, word b);

} // namespace zalvor
