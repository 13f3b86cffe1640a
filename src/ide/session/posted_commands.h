// Commands that change the workspace or end the session. They are chosen in a menu or a dialog, while APL code may be
// running, and wait for the prompt, where they run as if they had been typed. An interrupt takes back what waits.
#pragma once

#include <string>

namespace zalvor {

enum class posted {
    clear,
    load,
    xload,
    save,
    copy,
    pcopy,
    drop,
    wsid,
    change_space, // the name is a namespace's
    reset,        // as the system commands of that name
    continue_later,
    off,
    load_session,
    save_session,
    run_line, // the name is a line of APL
};

struct posted_command {
    posted what;
    std::u32string name = {}; // of a file; whole, and never part of a command line
};
void swin_post_command(posted_command command);

} // namespace zalvor
