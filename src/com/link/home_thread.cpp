#include "com/home_thread.h"

#include "com/link/object_link.h"
#include "com/link/program_threads.h"
#include "core/threads/news.h"
#include "core/threads/sync.h"
#include "memory/regs.h"

#include <chrono>
#include <thread>

namespace zalvor {

bool com_is_at_home() { return sync_is_own_thread(); }

bool com_do_at_home(const std::function<void()>& work) {
    if (com_is_at_home()) {
        work();
        return true;
    }
    if (!reg.root_space.empty()) return sync_post_request(work) == 0;
    const program_turn turn;
    work();
    return true;
}

void com_tell_home(std::function<void()> work) {
    if (!reg.root_space.empty()) return sync_post_news(std::move(work));
    const program_turn turn;
    work();
}

void com_serve_others(double seconds) {
    // The interpreter's thread, if there is one, serves the calls. Another one that comes here only has to wait.
    const bool others_do = !com_is_at_home() && !reg.root_space.empty();
    if (!others_do) return void(link_await([] { return false; }, seconds));
    constexpr double day = 86400;
    do std::this_thread::sleep_for(std::chrono::duration<double>(seconds < 0 ? day : std::min(seconds, day)));
    while (seconds < 0);
}

} // namespace zalvor
