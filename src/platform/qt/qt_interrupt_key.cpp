/*
 * Tells the program of its interrupt keys from two detached threads, each with its own connection
 * to the X server. One blocks until a grabbed key press arrives. The other looks at the keyboard's
 * state again and again, but only while `turns` stays at one even number for a while. `note_turn`
 * moves that counter and wakes the second thread if it rests. Both callbacks run on the watching
 * thread, not on the caller's.
 */
#include "platform/qt/qt_interrupt_key.h"

#include <QGuiApplication>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <initializer_list>
#include <memory>
#include <thread>
#include <utility>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

// xcb hands out replies and events from malloc, and the caller has to free them.
template <class T> using answer = std::unique_ptr<T, decltype(&std::free)>;

// 0: this keyboard has no such key.
xcb_keycode_t code_of(xcb_connection_t& x, xcb_keysym_t wanted) {
    const xcb_setup_t& setup = *xcb_get_setup(&x);
    const int keys = setup.max_keycode - setup.min_keycode + 1;
    const answer<xcb_get_keyboard_mapping_reply_t> mapping(
        xcb_get_keyboard_mapping_reply(&x, xcb_get_keyboard_mapping(&x, setup.min_keycode, std::uint8_t(keys)),
                                       nullptr),
        std::free);
    if (!mapping) return 0;
    const xcb_keysym_t* const symbols = xcb_get_keyboard_mapping_keysyms(mapping.get());
    // The reply is one flat row with `keysyms_per_keycode` symbols for each key, of which only the
    // first, plain one is compared. With 7 a key, index 30 looks at symbol 210, and a lowest code
    // of 8 makes it key 38.
    for (int key = 0; key < keys; ++key)
        if (symbols[key * mapping->keysyms_per_keycode] == wanted) return xcb_keycode_t(setup.min_keycode + key);
    return 0;
}

void grab(xcb_connection_t& x, xcb_keycode_t key) {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(&x)).data->root;
    constexpr int caps_lock = XCB_MOD_MASK_LOCK, num_lock = XCB_MOD_MASK_2;
    // A grab holds for exactly the modifiers it names, so each state of the two locks needs its
    // own.
    for (const int locks : {0, caps_lock, num_lock, caps_lock | num_lock})
        xcb_grab_key(&x, true, root, std::uint16_t(XCB_MOD_MASK_SHIFT | locks), key, XCB_GRAB_MODE_ASYNC,
                     XCB_GRAB_MODE_ASYNC);
    // Waiting for events does not send what xcb has buffered, so the grabs have to be flushed
    // first.
    xcb_flush(&x);
}

void watch(void (*pressed)()) {
    constexpr xcb_keysym_t pause = 0xFF13;
    constexpr int sent_by_a_program = 0x80;
    xcb_connection_t* const x = xcb_connect(nullptr, nullptr);
    const xcb_keycode_t key = xcb_connection_has_error(x) ? 0 : code_of(*x, pause);
    if (key) grab(*x, key);
    while (key) {
        const answer<xcb_generic_event_t> event(xcb_wait_for_event(x), std::free);
        // Null means that the connection is broken, which ends the thread. A refused grab arrives
        // as an event of type 0 and is passed over.
        if (!event) break;
        if ((event->response_type & ~sent_by_a_program) == XCB_KEY_PRESS) pressed();
    }
    xcb_disconnect(x);
}

// The turns of the interpreter's thread: odd while it serves windows or waits for something to do.
std::atomic<unsigned> turns = 0;
std::atomic<bool> watcher_rests = false;

class keyboard_state {
    xcb_connection_t* const x = xcb_connect(nullptr, nullptr);
    const bool is_open = !xcb_connection_has_error(x);
    const xcb_keycode_t c = is_open ? code_of(*x, 'c') : 0, left_control = is_open ? code_of(*x, 0xFFE3) : 0,
                        right_control = is_open ? code_of(*x, 0xFFE4) : 0;

  public:
    keyboard_state() = default;
    keyboard_state(const keyboard_state&) = delete;
    ~keyboard_state() { xcb_disconnect(x); }

    bool is_lost() const { return !is_open || xcb_connection_has_error(x); }

    bool has_ctrl_c() const {
        constexpr int bits = 8;
        const answer<xcb_query_keymap_reply_t> map(xcb_query_keymap_reply(x, xcb_query_keymap(x), nullptr), std::free);
        // The map has one bit for each key: code 54 is bit 6 of byte 6. A failed query or a code
        // of 0 counts as not pressed.
        const auto is_down = [&](xcb_keycode_t key) { return map && key && map->keys[key / bits] >> key % bits & 1; };
        return is_down(c) && (is_down(left_control) || is_down(right_control));
    }

    bool focus_is_in(std::uint32_t resources) const { // of the client that has these
        const answer<xcb_get_input_focus_reply_t> focus(xcb_get_input_focus_reply(x, xcb_get_input_focus(x), nullptr),
                                                        std::free);
        // Clearing the bits that a client numbers its own resources with leaves its base: with a
        // mask of 0x1FFFFF, window 0x4200007 gives 0x4200000.
        return focus && (focus->focus & ~xcb_get_setup(x)->resource_id_mask) == resources;
    }
};

void watch_keyboard(void (*pressed)(), std::uint32_t our_resources) {
    using namespace std::chrono_literals;
    constexpr auto patience = 300ms, between_looks = 30ms;
    const keyboard_state keyboard;
    while (!keyboard.is_lost()) {
        const unsigned now = turns;
        const bool serves_windows = now % 2 == 1;
        if (!serves_windows) {
            std::this_thread::sleep_for(patience);
            while (turns == now && !(keyboard.has_ctrl_c() && keyboard.focus_is_in(our_resources)))
                std::this_thread::sleep_for(between_looks);
            if (turns != now) continue;
            pressed();
        }
        // Set before the wait: a turn that begins earlier has changed `turns`, so the wait returns
        // at once, and a later one sees the flag and notifies. Resting here also limits `pressed`
        // to one call a turn.
        watcher_rests = true;
        turns.wait(now);
    }
}

// Signals are the interpreter's business.
void start_thread(std::function<void()> run) {
    sigset_t all, before;
    sigfillset(&all);
    // A new thread inherits the mask of its creator, so all is blocked before it starts and
    // restored here afterwards.
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread(std::move(run)).detach();
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

} // namespace

void watch_interrupt_key(void (*pressed)()) {
    static bool watched = false;
    if (!std::exchange(watched, true)) start_thread([=] { watch(pressed); });
}

void watch_ctrl_c(void (*pressed)()) {
    static bool watched = false;
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    // Without X11 `watched` stays false, so a later call can still start the thread.
    if (!x || std::exchange(watched, true)) return;
    start_thread([pressed, ours = xcb_get_setup(x->connection())->resource_id_base] { watch_keyboard(pressed, ours); });
}

void note_turn() {
    // The count goes first, or a woken watcher would find the old number and sleep on.
    ++turns;
    if (watcher_rests.exchange(false)) turns.notify_one();
}

} // namespace zalvor::qt
