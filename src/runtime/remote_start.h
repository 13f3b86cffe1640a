// A session that a remote editor has started, and that nobody sees here.
#pragma once

#include "runtime/settings/settings.h"

namespace zalvor {

inline bool vimo_is_spawned() {
    static const bool spawned =
        cfg_get_setting("VIMO_SPAWNED", cfg_usual_sources | cfg::despite_script).value_or("").starts_with('1');
    return spawned;
}

} // namespace zalvor
