/*
 * Ends the process in a fixed order: the registered handlers run, the display closes, and then the
 * process goes by a signal, at once or through std::exit. The handlers form a stack that empties
 * as it runs, so one that calls rt_exit itself does not start them again. A failed start takes the
 * same way with code 1.
 */
#include "runtime/exits.h"

#include "platform/process.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace zalvor {

int rt_exit_code = 0, rt_exit_signal = 0;

namespace {

std::vector<exit_handler>& handlers() {
    static auto& list = *new std::vector<exit_handler>; // never destroyed: used until the very end
    return list;
}

} // namespace

bool rt_on_exit(exit_handler handler) {
    auto& list = handlers();
    if (std::find(list.begin(), list.end(), handler) != list.end()) return false;
    list.push_back(handler);
    return true;
}

void rt_run_exit_handlers() {
    for (auto& list = handlers(); !list.empty();) {
        const exit_handler handler = list.back();
        list.pop_back(); // first, so that a handler may register others, which run next
        handler();
    }
}

void rt_exit(unsigned code) {
    rt_run_exit_handlers();
    const bool is_tidy = os_close_display();
    // The signal goes before the code. A death by signal does not write out stdio's buffers, hence
    // the fflush.
    if (rt_exit_signal != 0) {
        std::fflush(nullptr);
        os_end_by_signal(rt_exit_signal);
    }
    if (!is_tidy) {
        std::fflush(nullptr);
        os_end_process(static_cast<int>(code));
    }
    std::exit(static_cast<int>(code));
}

std::string rt_with_reasons(std::string what, const std::vector<std::string>& reasons) {
    std::string before = " because ";
    for (std::size_t i = 0; i < reasons.size(); ++i) {
        what += before + reasons[i];
        // Chooses what stands before the next reason. Three reasons give "because a, b and c.": at
        // i = 0, 2 < 3 chooses the comma, at i = 1 the "and".
        before = i + 2 < reasons.size() ? ", " : " and ";
    }
    return reasons.empty() ? what : what + '.';
}

void rt_startup_failure(const std::vector<std::string>& reasons) {
    const std::string text = rt_with_reasons(utf8_from_utf32(product_name) + " could not initialise", reasons);
    std::fprintf(stderr, "%s\n", text.c_str());
    if (const auto tell = std::exchange(rt_tells_of_startup_failure, nullptr)) tell(text); // which may fail, too
    rt_exit(1);
}

} // namespace zalvor
