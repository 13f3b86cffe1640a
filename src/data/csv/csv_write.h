// From an array to CSV text.
#pragma once

#include "data/csv/csv.h"

namespace zalvor {

// The argument is a matrix or a vector of columns, or that and a header. Nothing is allocated in the workspace.
void csv_write_all(held argument, const csv_options& options, std::string_view line_end, text_buffer& text);

} // namespace zalvor
