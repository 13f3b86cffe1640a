// What a text stands for that is edited, fixed or coloured, and how it is to be read.
#pragma once

#include <cstdint>

namespace zalvor {

// Each is a bit, so that several can be asked for at once. Remote editors know these numbers, and the tables in
// ide/documents/edit_kinds.cpp have a row for each bit, in this order.
enum class source_kind : std::int32_t {
    unknown = 0,
    function = 0x1,
    character_array = 0x2,
    numeric_array = 0x4,
    mixed_array = 0x8,
    text = 0x10, // a vector of lines
    object_representation = 0x20,
    native_file = 0x40,
    markup = 0x80, // a character vector
    name_space = 0x100,
    a_class = 0x200,
    interface = 0x400,
    session = 0x800,
    function_signature = 0x1000,
    source_file = 0x2000,
    several = 0x4000,    // several definitions, or a function below a comment
    executable = 0x8000, // a file whose lines run, such as one that begins with #!
};

enum class code_class : std::int32_t { plain, code, json, xml };

} // namespace zalvor
