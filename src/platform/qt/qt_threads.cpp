#include "platform/qt/qt_threads.h"

#include "platform/environment.h"
#include "platform/qt/qt_values.h"

#include <QAccessible>
#include <QThread>
#include <QThreadPool>
#include <chrono>
#include <csignal>
#include <latch>
#include <memory>
#include <sys/mman.h>
#include <system_error>
#include <thread>

namespace zalvor::qt {

namespace {

bool are_scarce = false;

// Qt ends the process when it gets no memory.
bool has_memory(int painters) {
    constexpr std::size_t megabyte = 1 << 20, for_all = 160 * megabyte, for_a_painter = 80 * megabyte;
    const std::size_t needed = for_all + std::size_t(painters) * for_a_painter; // addresses, most of them never used
    void* const room = mmap(nullptr, needed, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    return room != MAP_FAILED && munmap(room, needed) == 0;
}

// They stay, for one that the system refuses later would be waited for without end.
void start_painters(int count) {
    QThreadPool& painters = *QThreadPool::globalInstance();
    painters.setMaxThreadCount(count);
    painters.setExpiryTimeout(-1);
    const auto all_are_there = std::make_shared<std::latch>(count);
    for (int started = 0; started < count; ++started) painters.start([=] { all_are_there->arrive_and_wait(); });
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
    constexpr int listening = 2, our_own = 4, most_painters = 8; // listening to the display, and to the desktop's bus
    const int painters = std::min(QThread::idealThreadCount(), most_painters);
    are_scarce = !host->allows_threads(listening + painters + our_own) || !has_memory(painters);
    if (are_scarce) std::this_thread::sleep_for(10ms); // the system still counts those that have just ended
    if (are_scarce && (!host->allows_threads(listening + 1) || !has_memory(0))) return false;
    if (are_scarce) os_change_environment({{"QT_NO_GUI_THREADPOOL", "1"}}); // newer versions have painters of their own
    start_painters(are_scarce ? 1 : painters);
    return true;
}

void keep_last_threads() {
    if (are_scarce) QAccessible::isActive(); // it speaks on the bus
}

} // namespace zalvor::qt
