// Tools hear of what has changed, once for many changes, and only when windows get their turn.
#include "codes/ide_notices.h"
#include "runtime/waitwork.h"
#include "spaces/wsinit.h"
#include "typed_line.h"

#include <gtest/gtest.h>
#include <optional>

using namespace zalvor;

TEST(ide_notices, tell_of_what_lines_change) {
    ws_clear_workspace();
    const struct {
        const char* line;
        unsigned raised;
    } cases[] = {
        {"⎕TPUT 1 1 2", notice::tokens},    {"⎕TGET 1", notice::tokens},
        {"⎕FX'f' '1'", notice::name_fixed}, {"g←2 ⎕FIX':Namespace n' ':EndNamespace'", notice::name_fixed},
        {"{⍵}&1", notice::threads},         {"+/⍳10", 0},
    };
    for (const auto& c : cases) {
        unsigned heard = 0;
        int times = 0;
        // Lives for one pass of the loop, so each line has a listener of its own.
        const notice_listener tool(notice::threads | notice::tokens | notice::name_fixed, [&](unsigned raised) {
            heard |= raised;
            ++times;
        });
        ide_notices.raised = 0;
        run(c.line);
        EXPECT_EQ(times, 0) << "told while it ran";
        rt_wait_for_work({}, 0);
        EXPECT_EQ(heard, c.raised) << c.line;
        // Three tokens put by one line still make a single call, and a line that raises nothing
        // makes none.
        EXPECT_EQ(times, c.raised != 0);
    }
    run("⎕TPUT 5");
    // The listeners above are gone, and a notice that nobody wants is not even recorded.
    EXPECT_EQ(ide_notices.raised, 0u) << "nobody listens";
}

TEST(ide_notices, a_listener_may_end_others_and_itself) {
    std::optional<notice_listener> first, second;
    const unsigned wanted_by_others = ide_notices.wanted; // editors that earlier tests opened
    int heard = 0;
    // Whichever listener is told first destroys both, itself included, while the notices are being
    // told; the other must then not be called, so one call is heard.
    const auto hear = [&](unsigned) {
        ++heard;
        first.reset();
        second.reset();
    };
    first.emplace(notice::focus, hear);
    second.emplace(notice::focus, hear);
    ide_notice(notice::focus);
    ide_tell_notices();
    EXPECT_EQ(heard, 1);
    // The mask falls back to what others want, which need not be 0.
    EXPECT_EQ(ide_notices.wanted, wanted_by_others);
}
