/*
 * Lets the user edit an item's label in a small edit field laid over the view. A press on the
 * label of the one selected item is noted, its release starts a timer, and if no other press or
 * key comes in between, the timer opens the field. Enter, a loss of focus, scrolling or a new size
 * take the text, while Escape brings back the old label. The state hangs on the view's window and
 * is reset before the field is destroyed, so messages sent during the closing find nothing left to
 * end.
 */
#include "gui/views/label_editing.h"

#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/objects/object_get.h"
#include "gui/views/view_items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Applied to the field and again in text_item_label_edited, which is also open to other callers.
constexpr int longest_label = 255;
constexpr int click_timer = 2;
constexpr double double_click_time = 0.5;

struct editing {
    window_id field = window_id::none;
    int item = no_item;    // in the field
    int clicked = no_item; // which is to be edited, unless another click follows
};

editing& editing_of(object_number view) { return os_data<editing>(gui_object_hwnd(view)); }

enum class typed_text : bool { dropped, taken };

void end_editing(object_number view, typed_text typed) {
    // The last test makes a second call harmless: closing the field can itself cause a focus_lost,
    // which comes back here.
    if (!gui_is_live(view) || pock_object_record(view).dying || editing_of(view).item == no_item) return;
    // A copy, because lvtv_abandon_editing resets the state. The text too must be read while the
    // field still exists.
    const editing was = editing_of(view);
    const std::u32string text = typed == typed_text::taken ? os_text(was.field) : lvtv_control(view).label(was.item);
    lvtv_abandon_editing(view);
    // Moving the focus and destroying the field can run other code, so the view may be gone by
    // now.
    if (!gui_is_live(view)) return;
    const temp_entry told{pock_from_u32str(text)};
    // The event is signalled for a dropped edit as well, with the old label. A true result means
    // that the label is not stored here.
    if (!evt_signal_event({gui_event::end_edit_label, view, {was.item}, 0, &told}))
        text_item_label_edited(view, was.item, text);
}

reply field_procedure(object_number view, message& m) {
    return m.handle(
        [&](msg::key_down& press) {
            if (press.code != key::enter && press.code != key::escape) return m.pass();
            // Enter gives true, which is `taken`; Escape gives false, which is `dropped`.
            end_editing(view, typed_text(press.code == key::enter));
            return reply(true);
        },
        [&](msg::focus_lost&) { m.pass(), end_editing(view, typed_text::taken); });
}

rect field_rect(object_number view, int item) {
    constexpr int room_to_type = 40, border_width = 2;
    // Two pixels for the border on each side and 40 more at the right: a label from 10 to 70 gets
    // a field from 8 to 112, cut off at the view's edge.
    const rect wanted = lvtv_control(view).label_rect(item).grown(border_width).grown({.right = room_to_type});
    return wanted & os_client_rect(gui_object_hwnd(view));
}

void begin_by_click(object_number view) {
    // The timer would go on ticking, so it is stopped at its first tick.
    os_kill_timer(gui_object_hwnd(view), click_timer);
    const int item = std::exchange(editing_of(view).clicked, no_item);
    // The focus may have moved since the click, and an editor must not pull it back.
    if (item == no_item || os_focus() != gui_object_hwnd(view)) return;
    if (!evt_signal_event({gui_event::begin_edit_label, view, {item}})) lvtv_edit_label(view, item);
}

} // namespace

void lvtv_edit_label(object_number view, int item) {
    if (item == no_item) return;
    // An edit still open is finished first. That signals an event, after which the view may no
    // longer be live.
    end_editing(view, typed_text::taken);
    if (!gui_is_live(view)) return;
    // Must come before field_rect, which asks where the label is now.
    lvtv_control(view).reveal(item);
    const std::u32string label = lvtv_control(view).label(item);
    const window_id field = os_create_window({.kind = window_kind::line_edit,
                                              .parent = gui_object_hwnd(view),
                                              .place = field_rect(view, item),
                                              .text = label,
                                              .visible = true},
                                             [view](message& m) { return field_procedure(view, m); });
    edit_control* const control = os_control<edit_control>(field);
    if (!control) return;
    // Set before the focus moves, so that messages from the field already find the item they
    // belong to.
    editing_of(view) = {.field = field, .item = item};
    control->set_options({.longest = longest_label});
    // The whole label is selected, so typing replaces it.
    control->select({0, int(label.size())});
    os_set_font(field, win_object_font(view));
    os_set_focus(field);
}

void lvtv_abandon_editing(object_number view) {
    // Resets the state first, the clicked item included, and keeps only the field for the steps
    // below.
    const window_id field = std::exchange(editing_of(view), {}).field;
    // The focus returns to the view only if the field has it; if the user went elsewhere, it stays
    // there.
    if (field != window_id::none && os_focus() == field) os_set_focus(gui_object_hwnd(view));
    os_destroy_window(field);
}

void text_item_label_edited(object_number view, int item, std::u32string_view text) {
    if (item == no_item) return;
    text = text.substr(0, longest_label);
    temp_entry items{gui_get_property(view, prop::items)}, label{pock_from_u32str(text)};
    pock_squeeze_slot(label);
    if (items->is_nested()) {
        // Other holders of the value must not see the change, so it is made their own before the
        // item is replaced. The swap leaves the old label in `label`, to be released with it.
        pock_unshare(items);
        std::swap(items->items()[item], label.value);
    }
    // Items that are not nested are replaced as a whole by the new label.
    gui_store(view, prop::items, items->is_nested() ? items : label);
    lvtv_control(view).set_label(item, text);
}

void lvtv_note_press(object_number view, const view_hit& hit, const msg::mouse_down& press) {
    // Any new press calls off a waiting edit, so a double click does not open the field.
    os_kill_timer(gui_object_hwnd(view), click_timer);
    const bool is_plain = press.which == button::left && !press.twice && press.shift == shift_state{};
    // Asks for an edit only if the item was already the sole selection. This has to run before the
    // press changes the selection, or a first click would count too.
    const bool asks = pock_object_record(view).settings.edit_labels && is_plain && hit.part == view_part::label &&
                      hit.column == 0 && lvtv_control(view).selected() == std::vector{hit.item};
    editing_of(view).clicked = asks ? hit.item : no_item;
}

void lvtv_note_release(object_number view, const view_hit& hit) {
    // The release must be over the item that was pressed; otherwise no timer starts and nothing
    // opens.
    if (hit.item != no_item && hit.item == editing_of(view).clicked)
        os_set_timer(gui_object_hwnd(view), click_timer, double_click_time);
}

reply lvtv_editing_procedure(object_number view, message& m) {
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == click_timer) return begin_by_click(view), true;
    // A key pressed in the view during the wait calls off the edit: the timer still ticks, but
    // begin_by_click finds no item.
    if (m.is<msg::key_down>()) editing_of(view).clicked = no_item;
    if (m.is<msg::mouse_wheel>() || m.is<msg::sized>()) end_editing(view, typed_text::taken); // the label moves away
    return m.pass();
}

} // namespace zalvor
