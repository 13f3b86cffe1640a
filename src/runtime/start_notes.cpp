#include "runtime/start_notes.h"

#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"

#include <cstdio>
#include <deque>

namespace zalvor {

namespace {

std::deque<std::string> untold;

}

void rt_tell_without_session(const std::string& text) {
    std::fprintf(stderr, "%s\n", text.c_str());
    rt_show_box ? rt_show_box(text) : untold.push_back(text);
}

std::string rt_take_untold() {
    if (untold.empty()) return {};
    std::string text = std::move(untold.front());
    untold.pop_front();
    return text;
}

void rt_refuse_settings(const std::vector<std::string>& reasons) {
    if (!rt_switches.window || rt_switches.script) rt_startup_failure(reasons);
    rt_tell_without_session(rt_with_reasons("The session uses the usual values", reasons));
}

} // namespace zalvor
