/*
 * Chooses between rt_startup_failure and a notice for the user; a script takes the first even in a
 * window.
 */
#include "runtime/settings/refused_settings.h"

#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/start_notes.h"

namespace zalvor {

void rt_refuse_settings(const std::vector<std::string>& reasons) {
    if (!rt_switches.window || rt_switches.script) rt_startup_failure(reasons);
    rt_tell_without_session(rt_with_reasons("The session uses the usual values", reasons));
}

} // namespace zalvor
