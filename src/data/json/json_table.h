// Tabular data, which JSON export writes as an array with one object for each row:
//     ⊂2 matrix   ⊂3 (matrix names)   ⊂4 (columns names)
// each perhaps followed by a selection of rows and one of columns. The first row of the first form holds the names.
#pragma once

#include "memory/pocket.h"

#include <string>
#include <vector>

namespace zalvor {

// The first two are no tables but a text: ⊂0 'a"b' gives a"b as it stands, and ⊂1 'a"b' gives a\"b.
enum class json_special_form { raw_text, escaped_text, matrix_with_header, matrix_and_names, columns_and_names };

struct json_selection {
    word count = 0;
    std::vector<word> listed; // ascending
    bool all_others = true;   // than those listed

    word next_from(word index) const; // count: there is none
};

struct json_table {
    json_special_form form;
    std::vector<std::string> names; // UTF-8
    json_selection rows, columns;

    // Checks the items of the form, and allocates nothing in the workspace. With `may_split`, which the option HighRank
    // asks for, a column may be a matrix with a row for each row of the table.
    json_table(json_special_form form, pocket* items, bool may_split);
    held data_in(pocket* items) const; // the matrix, or the vector of columns
};

} // namespace zalvor
