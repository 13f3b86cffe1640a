// Where the form that ⎕SM describes shows, and where its keys come from: the terminal, a window of its own, or an SM
// object.
#pragma once

#include "core/threads/scheduler.h"
#include "gui/screens/reading/screen_read.h"

namespace zalvor {

class form_display {
  public:
    virtual ~form_display() = default;
    virtual extent size() const = 0; // cells
    virtual void show(const screen_picture& picture, const screen_caret& caret) = 0;
    virtual void hide() = 0;
    virtual void lose_picture() = 0; // something else was written over it: all of it shows anew

    virtual void begin_read() {} // the keys are the form's
    virtual void end_read() {}   // or a callback's, for a while
    virtual void step_aside() {} // what was there before shows, or has the focus, until the next key comes
    virtual std::optional<screen_key> next_key() = 0;
    virtual void leave_keys_to_prompt() {}        // or ⍞
    virtual void forget_keys() {}                 // nobody reads them
    virtual int descriptor() const { return -1; } // where the next one will come; negative: it wakes whoever waits
};

form_display* scr_display(); // null: a form can't be shown anywhere

form_display& scr_terminal_display();
form_display* scr_window_display();                     // null without a desktop
extent scr_window_size();                               // also before there is one
inline form_display* (*scr_object_display)() = nullptr; // of the SM object, if there is one

key_code scr_code_of_key(keystroke pressed); // or `unbound`

} // namespace zalvor
