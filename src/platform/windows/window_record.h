// What the layer knows of a window, and what its modules ask of each other. For the layer alone.
#pragma once

#include "platform/windows/backend.h"

namespace zalvor {

struct window_record {
    window_id id;
    window_plan plan;                                 // as it is now; `place` is the window's rectangle
    std::vector<window_id> children = {}, owned = {}; // from back to front
    bool dying = false, dark = false;
    enum { not_early, may_come_early, came_early } appears = not_early; // see early_windows.h

    struct layer {
        layer_id id; // rises with the stack
        std::shared_ptr<procedure> run;
    };
    std::vector<layer> layers = {};
    std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> data = {};

    std::unique_ptr<window_peer> peer = {}; // null for a mailbox
    margins drawn_frame = {};               // the answer to measure_frame
    frame_layout layout = {};
    window_state state = window_state::normal;
    rect normal_place = {};
    extent least_size = {}, most_size = {};
    menu menu_bar = {};
    window_id last_focus = window_id::none; // of a top-level window
    place_id focused_by = place_id::none;   // the act that has put it there

    image pixels = {}; // made when first drawn on
    rect kept = {};    // the part of the client area that they hold
    region invalid = {};
    bool frame_invalid = false, frame_painted = false;
    std::optional<brush> background = {};
    std::optional<colour> ink = {};
    font face = {};

    bool is_plain() const { return plan.kind == window_kind::plain; }
    rect client() const { return rect::of(layout.client.size()); }
};

// window.cpp
window_record* find_window(window_id window);      // null: dead
window_record* find_real_window(window_id window); // null: dead, or a mailbox
// While one of these lives, no record, procedure or widget is freed: a pointer to one stays good across a send.
class keep_the_dead {
  public:
    // With code of Qt's still on the stack they are kept longer: until some later one ends that isn't `under_qt`.
    explicit keep_the_dead(bool under_qt = false);
    ~keep_the_dead();

  private:
    bool under_qt;
};

inline bool dark_now = false; // whether the window that is being served is dark

// window_place.cpp
void lay_out_new_window(window_id window);
bool place_window(window_id window, rect to, bool by_user);
void follow_desktop(window_id top_level); // which has moved or sized it, or changed its state
frame_layout layout_at(const window_record& window, rect place);
void lay_out_and_tell(window_record& window, rect place);

// window_stretch.cpp
void stretch_to_desktop(); // the picture of windows that have another size there, while nobody is served
void end_stretch();        // as soon as they can be laid out in truth

// window_default.cpp
reply default_procedure(window_record& window, message& m);
margins border_widths(const window_record& window);

// canvas.cpp
void pixels_follow_size(window_record& window);
void pixels_forget(window_id window);
void pixels_follow_places();               // of huge windows, which keep only the part that can show
void paint_when_showing(window_id window); // and its children
std::vector<window_id> take_windows_to_paint();
bool windows_wait_for_paint();
void paint_window(window_id window);
void sketch_window(window_record& window);

// input.cpp, window_focus.cpp
void queue_input(raw_input input);
std::optional<queued_message> take_input(place_id& act); // the next; `act` becomes the place where the user did it
void give_up_input(window_id window);                    // it is being hidden, disabled or destroyed
void follow_activation(window_id top_level);
void note_activation(window_id before, window_id now); // of top-level windows
void forget_keys_held();
// These two don't wait for the input that came before: a turn of the wheel over one of the windows, and whether there
// was a click in that place, which is then taken from the queue.
std::optional<queued_message> take_wheel_over(std::span<const window_id> windows);
bool take_click_in(window_id window, rect place);
bool left_release_waits();
void play_mouse(window_record& control, message& press_or_release);

// typed_ahead.cpp, which explains what a place is. It is told of everything in the order in which it happens. `pressed`
// is the control under a press of the mouse, or none.
place_id place_of(const raw_input& raw, window_id pressed);
void note_place_of(const raw_input::activated& change);
bool is_click_since_act(place_id click, window_id focus); // whether he clicked there on what has the focus now
void lead_back_from(window_id going); // his act closes this window: he is back where an earlier act had opened it
bool lead_to(window_id top_level);    // a program opens or activates it; false: the user has gone elsewhere, and stays

// pump.cpp
void pump_open();                   // before the first window
void pump_forget(window_id window); // its timers and watches
void pump_wake();
void dispatch_posted();                         // all posted messages that are there
void pump_keep_error(std::exception_ptr error); // it can't pass through Qt, and is thrown by the next os_next_message

std::int64_t pump_looked_at(); // when Qt had its turn last

// meanwhile.cpp
bool is_served_now(const message& sent); // false: Qt sends it while the interpreter computes, so nobody gets it
bool lives_meanwhile(window_id window);  // see os_live_meanwhile
bool menus_open_meanwhile(window_id top_level);
void open_menu_meanwhile(menu_items& opening);
bool chosen_meanwhile(int menu_item); // true: it stops the interpreter, and has no other effect
void keep_windows_in_sight();         // from now on, by this thread: it has made one
inline bool has_new_window = false;   // on the desktop, and nobody has looked whether it shows

// look.cpp
void follow_shade_later();

// early_windows.cpp
void show_early_windows(); // when their makers have had their time

// overlay.cpp
void hide_outlines_of_drag(); // whoever drags will hear of the release later

// screen.cpp
void* load_companion(const char* file, const char* function); // a shared object of ours; null: it is not there

backend* the_backend();    // loads it; null: there is no Qt
backend* loaded_backend(); // null unless it is loaded and may have its turn
void lose_display();
void end_with_the_display(std::weak_ptr<bool> dialog_ended); // becomes true when the display is lost

} // namespace zalvor
