// An icon in the desktop's panel. The panel tells only of whole clicks: for each, its window gets `mouse_down` and
// `mouse_up`, without a place.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/message.h"

namespace zalvor {

enum class balloon_icon { none, information, warning, error }; // as APL code numbers them

struct balloon_plan {
    std::u32string title, text; // without a text it only takes the last one away
    balloon_icon icon = balloon_icon::none;
    image picture = {}; // in place of that
};

namespace msg {
struct balloon_changed {
    enum { shown, hidden, timed_out, clicked } is;
};
} // namespace msg

class tray_icon {
  public:
    virtual ~tray_icon() = default;
    virtual void set_picture(const image& picture) = 0;
    virtual void set_tip(std::u32string_view text) = 0;
    virtual bool show_balloon(const balloon_plan& plan) = 0; // false: no panel shows the icon
};

std::unique_ptr<tray_icon> os_make_tray_icon(window_id told); // null without a desktop

} // namespace zalvor
