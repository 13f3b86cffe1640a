// 2010⌶ and 2011⌶: a matrix becomes rows of a DataTable, and the other way round.
#pragma once

#include "codes/action.h"

namespace zalvor {

action dt_array_to_table();
action dt_table_to_array();

} // namespace zalvor
