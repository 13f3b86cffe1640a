// A window that shows the form in ⎕SM, in cells of a character each, and the keys and clicks that it gets for ⎕SR.
#pragma once

#include "gui/screens/form_display.h"
#include "platform/windows/message.h"

namespace zalvor {

constexpr int most_screen_rows = 255;

class cell_window : public form_display {
  public:
    extent size() const override { return size_; }
    void show(const screen_picture& picture, const screen_caret& caret) override;
    void lose_picture() override { shown_ = screen_picture(); }
    void begin_read() override;
    void end_read() override { reading_ = false; }
    void step_aside() override;
    std::optional<screen_key> next_key() override;
    void leave_keys_to_prompt() override;
    void forget_keys() override { keys_.clear(); }

    reply serve(message& m);

  protected:
    static extent cell_size();
    virtual window_id window() = 0; // made if need be
    static extent cells_within(extent pixels);
    bool fit(extent cells); // takes this size, which ends a read that is going on; false: it had that size already
    bool is_read() const { return reading_; }
    void leave_read(); // somebody closes the window
    extent size_;

  private:
    screen_picture shown_;
    screen_caret caret_;
    std::deque<screen_key> keys_;
    bool reading_ = false;
    window_id before_ = window_id::none; // had the focus

    void paint(canvas& on, rect area) const;
    void place_caret();
    void press(screen_key key);
    bool press_button(point at, key_code code);
};

} // namespace zalvor
