// Runs the work on the interpreter's thread, as sync_post_request in sync.h does, but whoever posts it goes on at once.
#pragma once

#include <functional>

namespace zalvor {

void sync_post_news(std::function<void()> work);

} // namespace zalvor
