// JSON text and APL values, each as the other: objects are namespaces, arrays are vectors, and true, false and null are
// enclosed texts. In the matrix form every JSON value is a row of level, name, value and type.
#pragma once

#include "codes/action.h"
#include "data/text/text_buffer.h"

namespace zalvor {

enum class json_mode { plain, matrix, split }; // split: arrays of higher rank are written as vectors of vectors
enum class json_type { object = 1, array, number, string, null, truth, literal }; // literal: text without quotes
constexpr word json_matrix_columns = 4;

struct json_options {
    json_mode mode = json_mode::plain;
    bool json5 = false;
    bool null_is_reference = false; // ⎕NULL, and not ⊂'null'
    bool compact = true;
    bool duplicate_names = true, fold_names = false;
    bool hierarchy = true;     // an object's parent is the object around it, and not the current space
    bool wide_strings = false; // they are wchar32, and stay so
};

held json_import(std::string_view utf8, const json_options& options = {}); // any bytes that do not lie in the workspace
void json_export(held value, text_buffer& utf8, const json_options& options = {});

action sysfn_json();
action json_name_convert(); // ⍺: 0 a member's name as APL has it, 1 and back

} // namespace zalvor
