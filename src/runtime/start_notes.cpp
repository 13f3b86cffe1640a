#include "runtime/start_notes.h"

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

} // namespace zalvor
