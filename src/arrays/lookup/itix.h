// Index-of for inverted tables: vectors of columns, each a simple vector or matrix with a row for each record.
//
// Equality is exact. Of two matrices of different widths the narrower counts as filled up with blanks or zeros.
#pragma once

#include "arrays/lookup/lookup_table.h"
#include "codes/action.h"

namespace zalvor {

// index_of is 8⌶. The others show how that works (9210⌶ to 9232⌶): the table in which it looks, the hash of each row on
// the left, and as its plan which hash is in force, and whether the types and widths of the columns agree.
enum class itix_operation : unsigned { index_of, hash_table, row_hashes, plan };

action itix_index_of(itix_operation operation, hash_variant variant);

} // namespace zalvor
