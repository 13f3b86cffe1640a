// What ⎕SM may hold. A form is checked whole before anything shows.
#pragma once

#include "gui/screens/form/form_fields.h"
#include "memory/regs.h"

namespace zalvor {

// The value in the slot becomes what ⎕SM keeps: a nested matrix, with letters in the case that their field asks for.
// An extent of 0 stands for a form within a form, which no screen bounds.
screen_form scr_sm_validate(slot& matrix, extent screen);

} // namespace zalvor
