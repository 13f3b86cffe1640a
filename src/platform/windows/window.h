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
    // The stock controls of controls.h.
    push_button,
    command_link,
    check_box,
    radio_button,
    line_edit,
    text_edit,
    rich_edit, // in rich_text.h
    list,
    drop_list,
    drop_edit,
    edit_with_list,
    scroll_bar,
    track_bar,
    progress_bar,
    // Those of view_controls.h.
    tree_view,
    list_view,
    browser, // see browser.h
};

enum class border { usual, none, line, sunken, raised }; // usual: a stock control's own, else none

struct window_style {
    bool operator==(const window_style&) const = default;

    border edge = border::usual;
    bool horizontal_bar = false, vertical_bar = false; // in the frame: see os_scroll_bar
    bool see_through = false;                          // what it has not drawn shows what lies behind; for good
    bool keeps_picture = false;                        // a new size makes only the new part invalid
    bool ignores_mouse = false;
    bool accepts_files = false, accepts_text = false; // that are dragged over it

    // Of a top-level window. Its title bar and sizing border are the desktop's, and count as size 0.
    bool title_bar = true, sizeable = true;
    bool close_button = true, minimise_button = true, maximise_button = true, help_button = false;
    bool tool = false;   // a small title bar, no entry in the task bar
    bool dialog = false; // the desktop treats it as one, as it does any window that has an owner
    bool pop_up = false; // nothing of the desktop's, above all others, never active: a tip, a list of completions
    bool on_top = false;
};

struct window_plan {
    window_kind kind = window_kind::mailbox;
    window_id parent = window_id::none; // under none or a mailbox a window is top-level
    rect place = {};
    int id = 0; // for its parent to know it by
    window_style style = {};
    std::u32string text = {};
    bool top_level = false; // though it has a parent: that one owns it
    bool visible = false, enabled = true;
    bool follows_shade = false; // see os_follow_shade; so does whatever lies in such a window
};

// None when it cannot be made: the parent is dead or lies too deep, or there is no display. It lies above its siblings.
// Sends `created`.
window_id os_create_window(const window_plan& plan, procedure first);
void os_destroy_window(window_id window); // with its children, and the windows that it owns
bool os_is_window(window_id window);
window_kind os_window_kind(window_id window);
void os_set_kind(window_id button, window_kind another_button); // it keeps its text and font, and nothing else

layer_id os_push_procedure(window_id window, procedure above);
void os_drop_procedure(window_id window, layer_id layer);

reply os_send_message(message sent);
template <class M> reply os_send(window_id to, M&& body) {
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

// The tree.
window_id os_parent(window_id window); // none for a top-level window
window_id os_owner(window_id window);  // of a top-level window
window_id os_top_level(window_id window);
bool os_contains(window_id outer, window_id inner);     // or they are the same
std::vector<window_id> os_children(window_id window);   // from back to front
std::vector<window_id> os_top_level_windows();          // from back to front, as far as we know
int os_window_number(window_id window);                 // the `id` of its plan
void os_set_parent(window_id window, window_id parent); // it keeps its rectangle; none makes it top-level
void os_set_owner(window_id window, window_id owner);   // it keeps its rectangle, and is top-level in any case
void os_raise_window(window_id window);
void os_lower_window(window_id window);

// A window's rectangle has its frame in it, and counts from its parent's client area, or else from the screen.
rect os_window_rect(window_id window);
rect os_client_rect(window_id window);     // its corner is (0, 0)
margins os_frame_widths(window_id window); // all round the client area: border, menu bar, scroll bars
point os_to_screen(window_id window, point in_client);
point os_from_screen(window_id window, point on_screen);
bool os_place_window(window_id window, rect to); // sends `placing`, `moved`, `sized`; false: refused
void os_frame_changed(window_id window);         // it would answer `measure_frame` otherwise now
void os_set_size_limits(window_id window, extent least, extent most = {}); // for the user; 0: none

void os_show_window(window_id window, bool activate = true); // only top-level windows are activated
void os_hide_window(window_id window);
bool os_is_visible(window_id window); // by itself
bool os_is_showing(window_id window); // and so are all its parents
void os_enable_window(window_id window, bool enabled);
bool os_is_enabled(window_id window);  // by itself
bool os_takes_input(window_id window); // it is showing, and enabled with all its parents

// Maximised, a window fills the work area or its parent. A minimised child stays where it is: its owner places it.
void os_set_state(window_id window, window_state state);
window_state os_state(window_id window);
rect os_normal_rect(window_id window); // where it is when it is neither minimised nor maximised
void os_set_normal_rect(window_id window, rect to);

window_style os_style(window_id window);
void os_set_style(window_id window, const window_style& style);

// A title, a caption in which & marks the mnemonic, or what an edit holds.
std::u32string os_text(window_id window);
void os_set_text(window_id window, std::u32string_view text);

} // namespace zalvor
