#include "platform/windows/controls/browser.h"

#include "platform/windows/companions.h"
#include "platform/windows/window_record.h"

namespace zalvor {

namespace {

auto html_load_library() {
    return reinterpret_cast<decltype(&zalvor_open_browser)>(load_companion(web_companion, "zalvor_open_browser"));
}

} // namespace

engine_start html_engine_start(const std::vector<std::string>& switches) {
    static const engine_start first = [&] {
        engine_start outcome{.hindrance = "The browser engine is not installed: libzalvor-web.so could not be loaded"};
        if (const auto open = html_load_library()) open(switches, outcome);
        return outcome;
    }();
    return first;
}

} // namespace zalvor
