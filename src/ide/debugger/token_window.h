// The window Token Pool: the tokens of ⎕TPUT that nobody has taken yet.
#pragma once

namespace zalvor {

void dbg_register_token_pool(); // when the session starts
void dbg_show_tpool();

} // namespace zalvor
