// The names that complete a word while it is typed, in a small list below the cursor. The text keeps the focus: the
// list only takes the keys that choose from it, and closes at any other.
#pragma once

#include "ide/panes/text_pane.h"

namespace zalvor {

void sess_acpop_refresh(window_id pane); // something has been typed there: names are offered when the user pauses
// They are offered now. `how`: flags of `completing`, such as by_key when the user has asked for them.
void sess_acpop_update(window_id pane, std::uint32_t how = 0);
bool sess_acpop_takes_key(window_id pane, const msg::key_down& press);
void sess_acpop_close();

constexpr int completion_timer = 3; // of a pane; it calls sess_acpop_update

} // namespace zalvor
