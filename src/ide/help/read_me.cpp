#include "ide/help/read_me.h"

#include "ide/help/help_topics.h"
#include "ide/session/session_window.h"
#include "ide/source/links.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// The browser takes the keyboard when it comes up. The user, who is about to type his first line, gets it back once.
class keyboard_keeper {
    static constexpr double between_looks = 0.25, patience = 60; // seconds
    static constexpr int looks = 8301;                           // a timer of the session's frame
    int looks_left_ = int(patience / between_looks);
    window_id had_it_ = os_active_window();

    // With the mouse, or by the keys that lead from window to window.
    bool user_has_left() const { return os_key_is_down(key::alt) || !os_window_rect(had_it_).contains(os_pointer()); }

  public:
    explicit keyboard_keeper(window_id frame) { os_set_timer(frame, looks, between_looks); }

    reply serve(message& m) {
        const auto* const tick = m.as<msg::timer>();
        if (!tick || tick->id != looks) return m.pass();
        const window_id active = os_active_window();
        const bool was_taken = active == window_id::none && os_is_window(had_it_);
        if (was_taken && !user_has_left()) os_activate(had_it_);
        if (was_taken || --looks_left_ == 0) os_kill_timer(m.to, looks);
        had_it_ = active;
        return 0;
    }
};

} // namespace

void swin_show_read_me() {
    const std::string page = win_help_location("readme.html");
    if (page.empty() || cfg_get_int("ShowReadMe", 1) == 0 || !ide_open_link(utf32_from_utf8(page))) return;
    cfg_set_int("ShowReadMe", 0);
    const window_id frame = swin_session_frame();
    os_push_procedure(frame, [keeper = keyboard_keeper(frame)](message& m) mutable { return keeper.serve(m); });
}

} // namespace zalvor
