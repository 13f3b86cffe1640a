/*
 * Runs the key field as a plain window whose procedure turns keys, clicks on the cross and menu
 * choices into calls of ctl_hotkey_set. That one function stores the value, renews the window's
 * text and asks for a repaint, so the three stay in step. Painting reads the text back from the
 * window and the state of the cross from field_state. Changes made by the user notify the parent;
 * those made by code do so only on request.
 */
#include "platform/windows/controls/hot_key_field.h"

#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/shade.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

// The desktop may keep these from the field, so the field's menu offers them.
constexpr std::pair<keystroke, std::u32string_view> offered_keys[] = {
    {{key::tab, {.shift = true, .control = true}}, U"Shift+Control+Tab"},
    {{key::tab, {.control = true}}, U"Control+Tab"}};

// Kept as the window's data. The cross looks pressed only while it is both hot and held, so
// dragging off it releases the look but not the hold.
struct field_state {
    keystroke value;
    bool cross_is_hot = false, cross_is_held = false;
};

// A square at the right end, as wide as the field is high: a field of 100 by 20 has it at 80..100.
// It is empty when the field is disabled or no wider than high; then nothing is drawn and no click
// can hit it.
rect ctl_clear_button_rect(window_id field) {
    const rect all = os_client_rect(field);
    return os_is_enabled(field) && all.width() > all.height() ? all.shrunk({.left = all.width() - all.height()})
                                                              : rect{};
}

void paint(window_id field, canvas& on) {
    constexpr int margin = 2;
    const field_state& state = os_data<field_state>(field);
    const text_style style = os_text_style(field);
    const rect all = os_client_rect(field), cross = ctl_clear_button_rect(field);
    // Centres the line: a font height of 16 in a field of 20 gives top 2.
    const int height = style.face->metrics().height, top = (all.height() - height) / 2;
    if (!os_is_enabled(field)) on.fill(all, os_system_colour(system_colour::button_face));
    on.text(all.shrunk({.left = margin, .right = cross.width()}), os_text(field), style, {.down = alignment::centre});
    // The text starts at one margin and the caret stands one more behind its end. With top 2 and
    // height 16 it begins at 3 and is 14 high.
    os_set_caret(field, rect::at({2 * margin + style.face->width(os_text(field)), top + 1}, {1, height - margin}));
    if (cross.empty()) return;
    on.draw_part(look_part::tool_button, cross,
                 {.pressed = state.cross_is_hot && state.cross_is_held, .hot = state.cross_is_hot});
    on.draw_part(look_part::close_mark, cross.shrunk(margin));
}

void take_key(window_id field, const msg::key_down& press) {
    const bool is_modifier = press.code == key::shift || press.code == key::control || press.code == key::alt;
    // The key being pressed is counted as held even if the message's shift state does not have it
    // yet. Control alone thus gives no key with control set, and the field shows a combination as
    // it is being built.
    const shift_state held{press.shift.shift || press.code == key::shift,
                           press.shift.control || press.code == key::control,
                           press.shift.alt || press.code == key::alt};
    const keystroke pressed{is_modifier ? key::none : press.code, held};
    // Only bare Backspace clears. With a modifier held the comparison fails, and Shift+Backspace
    // is stored like any other combination.
    ctl_hotkey_set(field, pressed == keystroke{key::backspace} ? keystroke{} : pressed, true);
}

void follow_pointer(window_id field, bool is_on_the_cross) {
    // The exchange stores the new state and yields the old one, so that moves within the cross, or
    // outside it, cause no repaint.
    if (std::exchange(os_data<field_state>(field).cross_is_hot, is_on_the_cross) != is_on_the_cross)
        os_invalidate(field);
}

void press_mouse(window_id field, const msg::mouse_down& press) {
    if (press.which != button::left) return;
    // Every left press sets this anew, so a press beside the cross cannot leave an old hold
    // behind.
    os_data<field_state>(field).cross_is_held = ctl_clear_button_rect(field).contains(press.at);
    os_invalidate(field);
    os_set_focus(field);
}

void release_mouse(window_id field, point at) {
    os_invalidate(field);
    // The hold ends wherever the button comes up, but the value is cleared only if the pointer is
    // still on the cross. The exchange must come first, or a release elsewhere would leave the
    // cross held.
    if (std::exchange(os_data<field_state>(field).cross_is_held, false) && ctl_clear_button_rect(field).contains(at))
        ctl_hotkey_set(field, {}, true);
}

void offer_keys(window_id field, point on_screen) {
    const menu offered = std::make_shared<menu_items>();
    // The ids are the index plus one, so 1 and 2; ctl_hotkey_proc subtracts one to find the
    // keystroke again. Both must change together.
    for (const auto& [value, caption] : offered_keys)
        offered->items.push_back({.id = int(offered->items.size()) + 1, .text = std::u32string(caption)});
    os_pop_up_menu(field, offered, on_screen);
}

// The brush holds a fixed colour, so it is taken again whenever the shade changes.
void take_paper(window_id field) { os_set_background(field, brush{os_system_colour(system_colour::window)}); }

reply ctl_hotkey_proc(message& m) {
    const window_id field = m.to;
    return m.handle(
        [&](msg::paint& wanted) { paint(field, wanted.on); }, [&](msg::enabled&) { os_invalidate(field); },
        [&](msg::key_down& press) {
            // Returning true marks every key as handled, Tab and Enter among them.
            take_key(field, press);
            return true;
        },
        [&](msg::mouse_down& press) { press_mouse(field, press); },
        [&](msg::mouse_up& release) {
            release_mouse(field, release.at);
            return m.pass();
        },
        [&](msg::mouse_move& move) { follow_pointer(field, ctl_clear_button_rect(field).contains(move.at)); },
        [&](msg::mouse_left&) { follow_pointer(field, false); }, [&](msg::shade_changed&) { take_paper(field); },
        [&](msg::context_menu& asked) {
            offer_keys(field, asked.on_screen);
            // The choice comes back later as menu_chosen. It is stored without notify, so the
            // parent hears nothing from this path.
            return true;
        },
        [&](msg::menu_chosen& item) { ctl_hotkey_set(field, offered_keys[item.id - 1].first); });
}

} // namespace

window_id ctl_hotkey_create(window_id parent, rect place, int id) {
    const window_id field = os_create_window({.kind = window_kind::plain,
                                              .parent = parent,
                                              .place = place,
                                              .id = id,
                                              .style = {.edge = border::line},
                                              .visible = true},
                                             ctl_hotkey_proc);
    const colours_of_window its_own(field);
    take_paper(field);
    // Stores the first value, by which ctl_is_hotkey_field then knows the window, and sets the
    // matching text. The parent is not told.
    ctl_hotkey_set(field, {});
    return field;
}

bool ctl_is_hotkey_field(window_id window) { return os_find_data<field_state>(window); }

keystroke ctl_hotkey_get(window_id field) {
    return ctl_is_hotkey_field(field) ? os_data<field_state>(field).value : keystroke{};
}

void ctl_hotkey_set(window_id field, keystroke value, bool notify) {
    if (!os_is_window(field)) return;
    os_data<field_state>(field).value = value;
    os_set_text(field, ctl_hotkey_text(value));
    os_invalidate(field);
    // Sent last, so a parent that asks for the value or the text at once gets the new one.
    if (notify) os_send(os_parent(field), msg::text_changed{field});
}

} // namespace zalvor
