// As sync_post_request, but whoever tells goes on at once.
#pragma once

#include <functional>

namespace zalvor {

void sync_post_news(std::function<void()> work);

} // namespace zalvor
