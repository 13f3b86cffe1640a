// Other threads of the process call APL functions while the session's thread waits for their word.
#include "core/threads/sync.h"

#include "core/threads/scheduler.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/waitwork.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "spaces/space.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>
#include <thread>

using namespace zalvor;

namespace {

// The answer, or the function's result.
int call(const char16_t* name, int argument) {
    int result = 0;
    const std::int32_t answer =
        sync_native_callback({.name = name,
                              .argument = [&] { return pock_from_int(argument); },
                              .result = [&](slot& r) { result = pock_item_int(r.get(), 0, 0); }});
    // A failed call leaves result unset, so its nonzero answer is passed on instead: bad divides
    // by 0 and gives 11.
    return answer != 0 ? answer : result;
}

std::vector<std::u32string> lines;
line_read next_line(const line_request&) {
    // Once the typed lines are used up, this prints the number of the thread in which the
    // destructor last ran, the final 0 of the expected text.
    if (lines.empty()) {
        const temp_entry ended_in{exec_execute_c_string("ended_in")};
        std::fprintf(stderr, " %d", int(pock_item_int(ended_in.get(), 0, 0)));
        return {line_status::none, {}};
    }
    line_read read{line_status::line, lines.front()};
    lines.erase(lines.begin());
    return read;
}

[[noreturn]] void session_with_client() {
    ws_clear_workspace();
    rt_sem_create();
    sync_register_own_thread();
    io.quit_on_input_error = false;
    const captured_output unseen;
    io_input_hook = next_line;
    temp_entry{exec_execute_c_string(
        "n←⎕NS'' ⋄ n.v←100 ⋄ n.f←{v+⍵+⎕TID} ⋄ bad←{_←⎕NEW Frail ⋄ ÷⍵} ⋄ die←{⎕TKILL ⎕TID} ⋄ ask←{_←⎕TPUT 1 ⋄ ⎕TGET 2}"
        "⋄ ⎕FIX':Class Frail' '∇end' ':Implements Destructor' ':Trap 0 ⋄ 1 2+⍳3 ⋄ :EndTrap ⋄ #.ended_in←⎕TID' '∇' "
        "':EndClass'"
        "⋄ x←⎕NEW Frail")};
    // Called from the session's own thread, where ⎕TID is 0: 100+5+0 is 105.
    std::fprintf(stderr, "%d %d;", call(u"n.f", 5), call(u"bad", 0));
    // The session waits for token 1, which ask puts, answers it with 77 in token 2 and then waits
    // for token 3. So it stays inside this line while the other calls are served.
    lines = {U"⎕TGET 1 ⋄ 77 ⎕TPUT 2 ⋄ ⎕TGET 3"};
    std::thread([] {
        // All these calls share one APL thread, so n.f gives 100+0+1. After die has killed that
        // thread the next call gets a new one, and n.f gives 102.
        for (const char16_t* name : {u"ask", u"n.f", u"bad", u"n.f", u"none", u"die", u"n.f"})
            std::fprintf(stderr, " %d", call(name, 0));
        sync_post_request([] {
            temp_entry{exec_execute_c_string("⎕TPUT 3")};
            pock_release(ns_lookup_dotted(u"#.x")->value); // in a thread that only waits for requests
        });
    }).detach();
    exec_enter_main_loop();
}

} // namespace

TEST(sync, each_client_has_a_thread_for_its_calls) {
    EXPECT_EXIT(session_with_client(), testing::ExitedWithCode(0), "105 11; 77 101 11 101 -1 -6 102 0");
}
