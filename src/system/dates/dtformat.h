// Day numbers as text, by a pattern such as 'Dddd, D Mmmm YYYY "at" hh:mm'.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sysfn_format_date_time(); // ⍺: the pattern. Options: Dictionary, Language

} // namespace zalvor
