#include "platform/qt/qt_interrupt_key.h"

#include <csignal>
#include <cstdlib>
#include <initializer_list>
#include <memory>
#include <thread>
#include <utility>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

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
    for (int key = 0; key < keys; ++key)
        if (symbols[key * mapping->keysyms_per_keycode] == wanted) return xcb_keycode_t(setup.min_keycode + key);
    return 0;
}

void grab(xcb_connection_t& x, xcb_keycode_t key) {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(&x)).data->root;
    constexpr int caps_lock = XCB_MOD_MASK_LOCK, num_lock = XCB_MOD_MASK_2;
    for (const int locks : {0, caps_lock, num_lock, caps_lock | num_lock})
        xcb_grab_key(&x, true, root, std::uint16_t(XCB_MOD_MASK_SHIFT | locks), key, XCB_GRAB_MODE_ASYNC,
                     XCB_GRAB_MODE_ASYNC);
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
        if (!event) break;
        if ((event->response_type & ~sent_by_a_program) == XCB_KEY_PRESS) pressed();
    }
    xcb_disconnect(x);
}

} // namespace

void watch_interrupt_key(void (*pressed)()) {
    static bool watched = false;
    if (std::exchange(watched, true)) return;
    sigset_t all, before; // signals are the interpreter's business
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread(watch, pressed).detach();
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

} // namespace zalvor::qt
