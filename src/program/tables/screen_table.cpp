// ⎕SM and ⎕SR for the executor, which can't call up to the windows by itself.
#include "gui/screens/form_screen.h"
#include "gui/screens/qsr.h"
#include "spaces/doors/screen_doors.h"

namespace zalvor {

const screen_routines screen_doors{.assign_sm = scr_sm_assign,
                                   .sm_changed = scr_sm_changed,
                                   .show_changes = scr_show_changes,
                                   .read_step = scr_sr_step,
                                   .read_abandoned = scr_sr_abandoned};

} // namespace zalvor
