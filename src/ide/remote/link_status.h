// What the session tells a remote editor unasked.
#pragma once

#include <string>

namespace zalvor {

void vimo_heartbeat(); // at each prompt, to whoever has subscribed
void vimo_send_stack();
void vimo_update_display_name();  // the workspace has another name
void vimo_forget_subscriptions(); // he has left

// A text that a program sets by 3504⌶. The remote editor gets it in answer to GetEngineState.
void vimo_set_user_token(std::u32string token);

} // namespace zalvor
