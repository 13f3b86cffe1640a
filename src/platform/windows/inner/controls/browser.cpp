#include "platform/windows/controls/browser.h"

#include "platform/process.h"
#include "platform/windows/companions.h"
#include "platform/windows/window_record.h"

#include <optional>

namespace zalvor {

namespace {

auto html_load_library() {
    return reinterpret_cast<decltype(&zalvor_open_browser)>(load_companion(web_companion, "zalvor_open_browser"));
}

} // namespace

engine_start html_engine_start(const std::vector<std::string>& switches) {
    static std::optional<engine_start> first;
    if (first) return *first;
    constexpr int threads_for_a_page = 50; // in all of its processes; if it gets fewer, the engine ends the interpreter
    constexpr int files_for_a_page = 50;   // likewise
    // `first` stays empty, so that the next page tries again: there may be enough by then.
    if (!os_allows_threads(threads_for_a_page) || !os_allows_open_files(files_for_a_page))
        return {.hindrance = "The browser engine needs more threads or open files than the system allows this session"};
    first = {.hindrance = "The browser engine is not installed: libzalvor-web.so could not be loaded"};
    if (const auto open = html_load_library()) open(switches, *first);
    return *first;
}

} // namespace zalvor
