// Where the user is, and for whom the keys are that he types while the program is still at work. A place is a control
// that he has clicked, or a window that has become active. What the program opens in answer to his act leads him on
// from the act's place, along with what he has typed there since. The rules stand at the top of inner/typed_ahead.cpp,
// and there the places of a click, a dialog and a box are drawn.
#pragma once

#include "platform/windows/message.h"

#include <utility>

namespace zalvor {

enum class place_id : std::uint32_t { none }; // rises with what the user does

// The place of the act that the running code answers. None: nobody has asked for what it does. Each message has its own
// while it is dispatched, and so has each APL thread.
inline constinit thread_local place_id os_act = place_id::none;

class os_answering {
    const place_id before;

  public:
    explicit os_answering(place_id act) : before(std::exchange(os_act, act)) {}
    ~os_answering() { os_act = before; }
    os_answering(const os_answering&) = delete;
};

place_id os_here();                             // where the user is now; none: in another program
window_id os_top_level_at(place_id place);      // the window that his acts there have led him to; none: it has gone
window_id os_came_to_from(window_id top_level); // the window where he was before that one; none: he can't go back now
bool os_return_to_shown();  // leads him back to a window that was hidden and shows again; false: he was in no such one
bool os_user_has_gone_on(); // he himself has left the place to which os_act has led, and can stay where he is

bool os_is_typed_since_act(place_id key); // whether a key typed at that place goes to where os_act has led
bool os_has_led_on(place_id place);       // his acts there have led to another window. A key held there repeats no more

bool os_press_waits(); // a key or a button has been pressed, and no window has been told yet

// A form is disabled behind a dialog, but what the user has done there may be about to close that. Then a press on the
// form waits for its turn, and the keys behind it are for the form.
inline bool (*os_press_may_wait)(window_id top_level) = nullptr;
inline bool os_waits_for_turn(window_id top_level) { return os_press_may_wait && os_press_may_wait(top_level); }
// For when the dialog stays: what he typed after such a press, at its place `early`, goes to the dialog now. False:
// that is the place of no such press.
bool os_stays_before(place_id early);
bool os_return_to_dialog(); // if he is behind a dialog that stays, he is back in it; false: he was behind none

bool os_box_is_open();                             // or a menu, or the list of a combo
bool os_type_into_box(const msg::key_down& press); // a key from before the box opened; false: it leads on from there

// While this lives, the focus may move within a window that is not the active one, and leaves it where it is.
class focus_stays_behind {
  public:
    focus_stays_behind();
    ~focus_stays_behind();
    focus_stays_behind(const focus_stays_behind&) = delete;
};

// For as long as this lives, the keys typed so far wait; then they go where they were meant to.
class keys_typed_ahead {
  public:
    keys_typed_ahead();
    ~keys_typed_ahead();
    keys_typed_ahead(const keys_typed_ahead&) = delete;
    void forget();
};

} // namespace zalvor
