// Exact index-of by bytes, as services of ⌶: for the major cells of simple arrays, and for the rows of nested matrices
// whose items are scalars and vectors. Arguments that a lookup isn't made for get no result. Those that answer a hash
// table show the one that such a lookup uses (9171⌶, 9175⌶ and 9181⌶ on).
#pragma once

#include "arrays/lookup/lookup_table.h"
#include "codes/action.h"

namespace zalvor {

action ix_cells_index_of(hash_variant variant);
action ix_cells_hash_table(hash_variant variant); // filled when both arguments are the very same array

action ix_rows_index_of(hash_variant variant);
action ix_rows_hash_table(hash_variant variant); // filled when both arguments are the very same array
action ix_rows_column_info(); // for each column: widest type, its bytes, rank of the items, whether all have that type

} // namespace zalvor
