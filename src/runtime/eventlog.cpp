/*
 * Hands a text to the system's log under a name from the settings, after asking them at each call
 * whether logging is on.
 */
#include "runtime/eventlog.h"

#include "platform/process.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

namespace zalvor {

void evt_log(event_level level, const std::string& text) {
    if (cfg_get_int("ZALVOR_EVENTLOGGINGLEVEL", 0, cfg_usual_sources | cfg::despite_script) < 1) return;
    os_log_event(cfg_get_setting("ZALVOR_EVENTLOGNAME").value_or(utf8_from_utf32(product_name)), level, text);
}

} // namespace zalvor
