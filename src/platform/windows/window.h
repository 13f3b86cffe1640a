// Windows: a handle, a stack of procedures, a place in a tree. We keep every fact about them ourselves, so that what
// was set reads back at once, shown or not. All of this belongs to the interpreter's thread. A dead or null handle is
// harmless everywhere: nothing happens, and questions get empty answers.
#pragma once

#include "platform/windows/message.h"

#include <memory>

namespace zalvor {

enum class window_kind {
    mailbox, // messages, timers and descriptors only: needs neither Qt nor a display
    plain,   // its procedure draws it
};

struct window_plan {
    window_kind kind = window_kind::mailbox;
    window_id parent = window_id::none;
    rect place = {};
    int id = 0; // for its parent to know it by
};

// None when it cannot be made: the parent is dead, or there is no display. Sends `created`.
window_id os_create_window(const window_plan& plan, procedure first);
void os_destroy_window(window_id window); // with its children, and the windows that it owns
bool os_is_window(window_id window);

layer_id os_push_procedure(window_id window, procedure above);
void os_drop_procedure(window_id window, layer_id layer);

answer os_send_message(message sent);
template <class M> answer os_send(window_id to, M&& body) {
    static_assert(!std::is_const_v<std::remove_reference_t<M>>, "a receiver may change it");
    return os_send_message({to, &typeid(M), &body});
}

// A window has one T for whoever asks, made at the first use. It dies with the window, but not while a procedure runs.
std::shared_ptr<void>& os_data_place(window_id window, const std::type_info& type);
void* os_find_data(window_id window, const std::type_info& type);
void os_drop_data(window_id window, const std::type_info& type);
template <class T> T& os_data(window_id window) {
    std::shared_ptr<void>& place = os_data_place(window, typeid(T));
    if (!place) place = std::make_shared<T>();
    return *static_cast<T*>(place.get());
}
template <class T> T* os_find_data(window_id window) { return static_cast<T*>(os_find_data(window, typeid(T))); }
template <class T> void os_drop_data(window_id window) { os_drop_data(window, typeid(T)); }

window_id os_parent(window_id window);
std::vector<window_id> os_children(window_id window);

} // namespace zalvor
