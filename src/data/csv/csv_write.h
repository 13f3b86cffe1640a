// From an array to CSV text.
#pragma once

#include "data/csv/csv.h"

namespace zalvor {

// The argument is a matrix or a vector of columns, or that and a header. With a list for them, lines get no endings,
// and the list is told where each ends. Nothing is allocated in the workspace.
void csv_write_all(held argument, const csv_options& options, text_buffer& text, std::vector<std::size_t>* line_ends);

} // namespace zalvor
