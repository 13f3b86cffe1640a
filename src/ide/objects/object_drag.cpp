/*
 * Drags the selected objects of a list to a window that accepts them. One drag runs at a time,
 * held in `drag`: expl_list_begin_drag creates it and grabs the mouse, and drag_procedure then
 * follows the moves until a release, Escape, lost capture or the end of the window. Just a release
 * can lead to a drop, directly or, for the right button, after a menu has asked whether to move or
 * copy.
 */
#include "ide/objects/object_drag.h"

#include "ide/objects/object_commands.h"
#include "parts/mouse/mouse_grab.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

#include <memory>

namespace zalvor {

namespace {

struct running_drag {
    dragged_objects what;
    button held;
    window_id over = window_id::none; // it has accepted them
    std::unique_ptr<mouse_grab> grab = {};
};
std::unique_ptr<running_drag> drag;

cursor cursor_for(const running_drag& of) {
    if (of.over == window_id::none) return {cursor_shape::forbidden};
    return {of.what.copies ? cursor_shape::hand : cursor_shape::arrow};
}

window_id accepting_window(const dragged_objects& what, point on_screen) {
    // Starts at the innermost window and climbs through the parents until one accepts. The
    // question is sent, not posted, because the answer is read from `asked` straight afterwards.
    for (window_id at = os_window_at(on_screen); at != window_id::none; at = os_parent(at)) {
        drop_msg::over asked{what, on_screen};
        os_send(at, asked);
        if (asked.accepted) return at;
    }
    return window_id::none;
}

void expl_drag_feedback(point on_screen, shift_state shift) {
    // Set before the windows are asked, as they get it with the question. Control is read anew on
    // each move, so the user can change between move and copy on the way.
    drag->what.copies = shift.control;
    const window_id now = accepting_window(drag->what, on_screen);
    if (drag->over != now && drag->over != window_id::none) os_send(drag->over, drop_msg::left{});
    drag->over = now;
    os_set_drag_cursor(cursor_for(*drag));
}

// Ends it; answers what was dragged.
running_drag finish() {
    // `drag` is emptied before the grab is released. A capture_lost caused by the release then
    // finds no drag and passes through, instead of ending it a second time.
    running_drag ended = std::move(*std::exchange(drag, nullptr));
    ended.grab.reset();
    if (ended.over != window_id::none) os_send(ended.over, drop_msg::left{});
    return ended;
}

void drop(const running_drag& ended, point on_screen) {
    if (ended.over != window_id::none) os_post(ended.over, drop_msg::dropped{ended.what, on_screen});
}

// Which of the two it is to be. The menu belongs to the list: it lives as long as the question makes sense.
void ask_and_drop(running_drag ended, point on_screen) {
    const menu offered = std::make_shared<menu_items>();
    offered->items = {expl_menu_item(object_command::move, U"&Move Here"),
                      expl_menu_item(object_command::copy, U"&Copy Here"),
                      {.separator = true},
                      {.text = U"C&ancel"}};
    offered->highlights_first = true;
    // Read before `ended` is moved from below.
    const window_id list = ended.what.from;
    // The procedure needs its own layer's id to remove itself, but gets that id after it was made;
    // both share this place for it.
    const auto layer = std::make_shared<layer_id>();
    const auto answered = std::make_shared<running_drag>(std::move(ended));
    *layer = os_push_procedure(list, [=](message& m) {
        if (const auto* const chosen = m.as<msg::menu_chosen>()) {
            answered->what.copies = chosen->id == object_command::copy;
            // Cancel has neither id, so nothing is dropped.
            if (answered->what.copies || chosen->id == object_command::move) drop(*answered, on_screen);
            return reply(true);
        }
        if (!m.is<msg::menu_closed>()) return m.pass();
        os_drop_procedure(m.to, *layer);
        return reply(true);
    });
    // If the menu doesn't open, the procedure is taken off here rather than on menu_closed.
    if (!os_pop_up_menu(list, offered, on_screen)) os_drop_procedure(list, *layer);
}

reply drag_procedure(message& m) {
    if (!drag) return m.pass();
    return m.handle([&](msg::mouse_move& to) { expl_drag_feedback(os_to_screen(m.to, to.at), to.shift); },
                    [&](msg::mouse_up& at) {
                        const point on_screen = os_to_screen(m.to, at.at);
                        // Asks once more at the point of release, so target and Control key are
                        // those of this moment, not of the last move.
                        expl_drag_feedback(on_screen, at.shift);
                        running_drag ended = finish();
                        if (ended.held == button::right && ended.over != window_id::none)
                            ask_and_drop(std::move(ended), on_screen);
                        else
                            drop(ended, on_screen);
                    },
                    [&](msg::key_down& press) {
                        if (press.code != key::escape) return m.pass();
                        finish();
                        return reply(true);
                    },
                    [&](msg::capture_lost&) { finish(); },
                    [&](msg::destroying&) {
                        finish();
                        return m.pass();
                    });
}

} // namespace

void expl_list_begin_drag(window_id list, button held) {
    if (drag) return;
    drag = std::make_unique<running_drag>(
        running_drag{.what = {objlist_selected_names(list), objlist_of(list).scope, list}, .held = held});
    // The grab comes second because its first cursor is worked out from `drag`: forbidden, as no
    // window has accepted yet.
    drag->grab = std::make_unique<mouse_grab>(list, drag_procedure, cursor_for(*drag));
}

} // namespace zalvor
