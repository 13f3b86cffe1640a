// Forms in a window of their own. An SM object shows them in the same way: see sm_class.cpp.
#include "gui/screens/cell_window.h"
#include "gui/screens/form_screen.h"

#include "codes/err.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

class window_display : public cell_window {
    // May name a window that no longer exists, which is why window() asks the system about it
    // before each use.
    window_id window_ = window_id::none;

    // Makes the window when it is first needed, and again after it has gone. It is centred in the
    // work area of the first screen: 80 by 25 cells of 8 by 16 pixels are 640 by 400, so round the
    // middle {960, 520} the corner is {640, 320}.
    window_id window() override {
        if (os_is_window(window_)) return window_;
        const extent cell = cell_size();
        const extent pixels{size_.width * cell.width, size_.height * cell.height};
        const point middle = os_screens().front().work_area.centre();
        window_ =
            os_create_window({.kind = window_kind::plain,
                              .place = rect::at({middle.x - pixels.width / 2, middle.y - pixels.height / 2}, pixels),
                              .text = U"Zalvor QuadSM"},
                             [this](message& m) {
                                 // While the window is being made, window_ doesn't hold its id
                                 // yet, so a size told then isn't taken for a change of size.
                                 if (m.is<msg::gone>() && m.to == window_) torn_down();
                                 if (const auto* const sized = m.as<msg::sized>(); sized && m.to == window_)
                                     resized(cells_within(sized->to));
                                 if (auto* const asked = m.as<msg::placing>()) keep_whole_cells(*asked);
                                 return serve(m);
                             });
        return window_;
    }

    // Rounds a size that the user drags to whole cells and keeps the corner. Maximised windows and
    // moves by the program are left alone.
    void keep_whole_cells(msg::placing& asked) const {
        if (!asked.by_user || os_state(window_) != window_state::normal) return;
        const extent cell = cell_size(), cells = cells_within(asked.to.size());
        asked.to = rect::at(asked.to.corner(), {cells.width * cell.width, cells.height * cell.height});
    }

    // What waits for a key or an event goes on. Anything else is told by an error.
    void resized(extent cells) {
        // A size equal to the present one ends here. Bad sizes are refused before fit, whereas the
        // resize error comes after it, when the new size already holds.
        if (cells == size_) return;
        if (cells.width < 1 || cells.height < 1 || cells.height > most_screen_rows) err_signal(err::field_size);
        const auto awaits_events = [](const apl_thread* one) { return one->state() == thread_state::in_dq; };
        const bool is_awaited = is_read() || std::ranges::any_of(thr_all(), awaits_events);
        fit(cells);
        scr_sm_changed();
        if (!is_awaited) err_signal(err::resize);
    }

    void torn_down() { // by another program, or with the desktop
        window_ = window_id::none;
        scr_display_closed();
        leave_read();
    }

  public:
    window_display() { size_ = scr_usual_size(); }
    // window_ is emptied before the window is destroyed, so the message that it is gone doesn't
    // count as torn_down.
    void hide() override { os_destroy_window(std::exchange(window_, window_id::none)); }
};

window_display& the_display() {
    static window_display display;
    return display;
}

} // namespace

// Null where no windows can be made, so callers must check. Asking for the size makes the display
// object but no window.
form_display* scr_window_display() { return os_can_make_windows() ? &the_display() : nullptr; }
extent scr_window_size() { return the_display().size(); }

} // namespace zalvor
