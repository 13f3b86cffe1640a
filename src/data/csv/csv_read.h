// From the fields of CSV text to an array.
#pragma once

#include "data/csv/csv_scanner.h"

namespace zalvor {

enum class csv_column_type : std::uint8_t {
    dropped,
    text,
    number,          // what is no number is a DOMAIN ERROR
    number_or_fill,  // what is no number becomes the fill
    number_or_text,  // what is no number stays text
    number_or_empty, // an empty field becomes the fill; else as `number`
};

struct csv_columns {
    std::optional<word> count;          // unknown: the first record tells. The option Ragged needs it
    std::vector<csv_column_type> types; // one for each column, or none
    csv_column_type usual = csv_column_type::text;
    bool has_header = false;

    csv_column_type type_of(word column) const { return column < types.size() ? types[column] : usual; }
};

held csv_read_all(csv_scanner& scanner, const csv_options& options, csv_columns columns);

} // namespace zalvor
