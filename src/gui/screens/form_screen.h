// ⎕SM and what shows of it. All on the screen follows from the variable: a function that localises it lays its own form
// over those of its callers, and they are as before when it returns.
#pragma once

#include "gui/screens/form_display.h"

namespace zalvor {

extent scr_usual_size(); // as the settings say
extent scr_screen_size();

held scr_sm_assign();      // the value in reg.right as ⎕SM keeps it; without one, that of a clear workspace
void scr_sm_changed();     // it has been assigned, or a function that localised it has returned
void scr_display_closed(); // its window or its SM object has gone: it shows again when ⎕SM is changed or read
void scr_show_changes();   // if there are any that don't show yet
void scr_build_screen(screen_read* read = nullptr); // shows the form as it is now, with the cursor of a read
unsigned scr_form_version();                        // it is another one whenever ⎕SM was assigned or exchanged

} // namespace zalvor
