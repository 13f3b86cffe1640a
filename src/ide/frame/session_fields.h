// The status fields that tell of the session's window: Ins or Rep, PAUSE, and what the name at the cursor is.
#pragma once

namespace zalvor {

void swin_follow_session_fields(); // called once; then they follow whatever the user does

} // namespace zalvor
