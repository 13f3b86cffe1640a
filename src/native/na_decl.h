// What the right argument of ⎕NA declares: [result] library|function[*][&] arguments...
// Every fault in it is a DOMAIN ERROR that quotes the declaration.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

enum class na_type : std::uint8_t {
    character,        // C, T
    integer,          // I
    unsigned_integer, // U
    floating,         // F
    decimal,          // D
    complex,          // J
    pointer,          // P
    text,             // UTF
    structure,        // {...}
    callback,         // ∇(...)
    serialised,       // A
    transfer,         // Z
    array_slot,       // PP
};

enum class na_direction : char { by_value = 0, in = '<', both = '=', out = '>' };
enum class na_marker : char { none = 0, terminated = '0', counted = '#' };

struct na_spec { // of an argument, a member of a structure, or the result
    na_type type{};
    na_direction direction{};
    na_marker marker{};
    bool is_array = false;
    std::uint32_t count = 0;      // of an array; 0: the argument tells
    std::uint32_t width = 0;      // bytes of an item; of text: bits of a code unit
    std::vector<na_spec> members; // of a structure; of a callback: its arguments

    bool is_input() const { return direction != na_direction::out; }
    bool is_output() const { return direction == na_direction::out || direction == na_direction::both; }
    bool is_whole_array() const { return type >= na_type::serialised; } // passed as it is, not item by item
    std::uint32_t member_items() const { return is_array ? count : 1; }
};

constexpr unsigned na_most_callbacks = 16, na_most_callback_arguments = 16;

struct na_decl_state {
    std::u16string library;  // with ".so" where it had no extension
    std::u16string function; // as it was written; empty: by ordinal
    bool wide = false;       // the library's name for it has a W more
    bool asynchronous = false;
    std::optional<na_spec> result;
    std::vector<na_spec> arguments;
};

na_decl_state na_parse_decl(std::u16string_view declaration);
[[noreturn]] void na_parse_fail(std::u16string_view quoted, std::u16string_view message);

} // namespace zalvor
