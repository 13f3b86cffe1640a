/*
 * Gathers the open texts that have changes into one UTF-8 string and hands it on in two ways: to
 * the session's log by a timer while texts are being changed, and to a file beside the core when
 * the session ends. An edit starts the timer; a tick compares the ids and states of the changed
 * documents with those last noted, and writes if they differ.
 */
#include "ide/documents/files/kept_texts.h"

#include "ide/documents/document.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/core_names.h"
#include "runtime/text/utf.h"
#include "session/log/kept_session.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

std::string changed_texts() {
    std::string texts;
    for (const auto& one : ed_windows()) {
        if (!one->is_changed()) continue;
        texts += "⍝ ---- " + utf8_from_utf16(one->name) + '\n';
        for (int line = 0; line < one->text.lines.count(); ++line)
            texts += utf8_from_utf32(one->text.lines.text(line)) + '\n';
    }
    return texts;
}

// A killed session can't keep them any more. The clock runs only while there are some.
class texts_noter : public text_watcher {
    using state = std::pair<int, std::uint64_t>; // of each changed document
    static constexpr int timer = 1;
    static constexpr double pause = 2;        // seconds
    static constexpr double times_cost = 100; // a large text, or a slow disk, must not hold up who types

    window_id clock_ = window_id::none;
    bool runs_ = false;
    std::vector<state> noted_;

    void note() {
        std::vector<state> now;
        for (const auto& one : ed_windows())
            if (one->is_changed()) now.push_back({one->id, one->text.state});
        runs_ = !now.empty();
        if (now != noted_) {
            const double began = rt_elapsed_ms();
            if (sess_note_texts(changed_texts())) noted_ = std::move(now); // else the next time
            // A write that took 50 ms makes the next pause 100 * 50 / 1000 = 5 seconds; at 20 ms
            // or less it stays at 2.
            os_set_timer(clock_, timer, std::max(pause, times_cost * (rt_elapsed_ms() - began) / 1000));
        }
        // This comes after the timer has been set above. When the last changed text has been
        // saved, the empty list differs from what was noted, so an empty string is noted first and
        // then the clock stops.
        if (!runs_) os_kill_timer(clock_, timer);
    }

  public:
    void lines_changed(line_range, int) override {
        // While the clock runs, further typing must not put off the tick that is due.
        if (runs_ || !sess_has_notebook()) return;
        if (clock_ == window_id::none)
            clock_ = os_create_window({}, [this](message& m) { return m.handle([this](msg::timer&) { note(); }); });
        runs_ = true;
        os_set_timer(clock_, timer, pause);
    }
    void note_at_once() {
        if (runs_) note();
    }
    void forget() {
        if (!std::exchange(noted_, {}).empty()) sess_note_texts({});
    }
} noter;

} // namespace

void ed_note_texts_from_now_on() { ed_watches_all_texts = &noter; }
void ed_note_texts_at_once() { noter.note_at_once(); }

std::string ed_keep_changed_texts(const std::string& core) {
    const std::string texts = changed_texts();
    if (texts.empty()) return {};
    const std::string kept = fatal_write_texts(core, texts);
    // Without a file the notes stay, so that the texts can still be found there.
    if (!kept.empty()) noter.forget();
    return kept;
}

std::string ed_keep_changed_texts() {
    const bool has_some = std::ranges::any_of(ed_windows(), [](const auto& one) { return one->is_changed(); });
    return has_some ? ed_keep_changed_texts(fatal_dizoduv_name()) : std::string();
}

} // namespace zalvor
