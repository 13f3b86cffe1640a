// Forms in a window of their own. An SM object shows them in the same way: see sm_class.cpp.
#include "gui/screens/cell_window.h"
#include "gui/screens/form_screen.h"

#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

class window_display : public cell_window {
    window_id window_ = window_id::none;

    window_id window() override {
        if (os_is_window(window_)) return window_;
        const extent cell = cell_size();
        const extent pixels{size_.width * cell.width, size_.height * cell.height};
        const point middle = os_screens().front().work_area.centre();
        window_ =
            os_create_window({.kind = window_kind::plain,
                              .place = rect::at({middle.x - pixels.width / 2, middle.y - pixels.height / 2}, pixels),
                              .style = {.sizeable = false, .maximise_button = false},
                              .text = U"Zalvor QuadSM"},
                             [this](message& m) {
                                 if (m.is<msg::gone>() && m.to == window_) torn_down();
                                 return serve(m);
                             });
        return window_;
    }

    void torn_down() { // by another program, or with the desktop
        window_ = window_id::none;
        scr_display_closed();
        leave_read();
    }

  public:
    window_display() { size_ = scr_usual_size(); }
    void hide() override { os_destroy_window(std::exchange(window_, window_id::none)); }
};

} // namespace

form_display* scr_window_display() {
    static window_display display;
    return os_can_make_windows() ? &display : nullptr;
}

} // namespace zalvor
