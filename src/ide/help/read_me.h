// The page that a new user finds beside the session at its first start.
#pragma once

namespace zalvor {

void swin_show_read_me(); // once, when there is such a page

} // namespace zalvor
