#include "platform/qt/qt_threads.h"

#include <QAccessible>
#include <QThreadPool>
#include <chrono>
#include <csignal>
#include <future>
#include <sys/mman.h>
#include <system_error>
#include <thread>
#include <vector>

namespace zalvor::qt {

namespace {

bool are_scarce = false;

// Side by side, and no more than asked for.
int threads_allowed(int most) {
    std::promise<void> all_are_there;
    const std::shared_future<void> end(all_are_there.get_future());
    std::vector<std::thread> started;
    try {
        while (int(started.size()) < most) started.emplace_back([end] { end.wait(); });
    } catch (const std::system_error&) { // that was one too many
    }
    all_are_there.set_value();
    for (std::thread& each : started) each.join();
    return int(started.size());
}

// Qt ends the process when it gets no memory.
bool has_memory() {
    constexpr std::size_t needed = 160 << 20; // mostly libraries, fonts and stacks
    void* const room = mmap(nullptr, needed, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    return room != MAP_FAILED && munmap(room, needed) == 0;
}

} // namespace

bool start_thread(std::function<void()> run) {
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    bool is_started = true;
    try {
        std::thread(std::move(run)).detach();
    } catch (const std::system_error&) {
        is_started = false;
    }
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return is_started;
}

bool prepare_system() {
    using namespace std::chrono_literals;
    constexpr int listening = 2, at_least = listening + 1, our_own = 4; // to the display, and to the desktop's bus
    QThreadPool& painters = *QThreadPool::globalInstance();
    const int wanted = listening + painters.maxThreadCount() + our_own, allowed = threads_allowed(wanted);
    if (allowed == wanted) return has_memory();
    std::this_thread::sleep_for(10ms); // the system still counts those that have just ended
    if (allowed < at_least || !has_memory()) return false;
    are_scarce = true;
    qputenv("QT_NO_GUI_THREADPOOL", "1"); // newer versions have painters of their own
    painters.setMaxThreadCount(1);
    painters.setExpiryTimeout(-1);
    painters.start([] {});
    return true;
}

void keep_last_threads() {
    if (are_scarce) QAccessible::isActive(); // it speaks on the bus
}

} // namespace zalvor::qt
