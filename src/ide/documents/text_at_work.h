// A command that has to wait is for the text as it stood when the user gave it, and he may type on meanwhile. That text
// takes the place of his latest one only while the command works: whenever he can see or type something, he has his
// own. Tested in beside_test.py and documents_test.cpp.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

struct text_then {
    line_list lines = {}; // with their marks
    std::uint64_t state = 0;
};
text_then ed_text_now(const document& shown);
bool ed_has_typed_on(const document& shown, const text_then& since);
bool ed_has_typed_on(const document& shown); // since the command was given that works now

unsigned ed_keys_pressed(); // so far, wherever

// A command that was given when so many keys had been pressed. Only one works at a time.
class command_at_work {
  public:
    explicit command_at_work(unsigned keys_pressed);
    command_at_work(unsigned keys_pressed, document& shown, text_then text);
    ~command_at_work();
    command_at_work(const command_at_work&) = delete;
};
bool ed_command_works();
bool ed_works_on_another(const document& than); // for certain: not every command tells its text
bool ed_command_awaits_user();                  // his answer, or that he stops typing
void ed_hold_lines_typed_since(); // since the command at work was given: they wait at the prompt until he runs them

// While this lives the user has his own text, to be asked about it or told of it. A question that comes later than the
// command's key waits until nobody is typing: no word is torn apart, and no letter presses a button.
class user_has_text {
  public:
    enum moment { at_once, when_he_rests, when_he_rests_or_enters };
    explicit user_has_text(moment when = when_he_rests);
    ~user_has_text();
    user_has_text(const user_has_text&) = delete;

    bool has_entered() const { return has_entered_; } // by the first key behind the command's, which goes nowhere else

  private:
    const bool interrupts_work_;
    bool is_being_fixed_ = false, has_entered_ = false;
};

void ed_lead_to_fault(document& shown, text_place fault);

// What has failed, with its cause; and what is safe now, which only a window has room for.
void ed_tell_failure(const document& about, std::u32string_view what, std::u32string_view safe);

// Notes that a text will close once the interpreter is free, or that it stays after all. Until then whoever looks for
// the next text passes it over, unless the user types on in it.
void ed_expect_closing(const document& shown, bool closes);
bool ed_will_close(const document& shown);

} // namespace zalvor
