// What a session is to remote editors: they may call it, or have started it. In names `vimo` stands for them.
#pragma once

#include "runtime/settings/settings.h"

namespace zalvor {

inline bool vimo_serves_editors = false; // from the time when one can call

// Whether one has started it, so that nobody sees it here.
inline bool vimo_is_spawned() {
    static const bool spawned = cfg_get_text("VIMO_SPAWNED", cfg_usual_sources | cfg::despite_script).starts_with('1');
    return spawned;
}

} // namespace zalvor
