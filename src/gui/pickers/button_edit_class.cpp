// ButtonEdit: a field with a button at one end, which raises DropDown.
#include "gui/classes/codes/window_codes.h"
#include "gui/controls/edit_class.h"
#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/pickers/field_frame.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// held means that the left button went down on the button and has not come up yet. It stays set
// while the pointer is dragged off, so that coming back shows the button pressed again.
struct button_state {
    bool held = false, under_pointer = false;
    bool operator==(const button_state&) const = default;
};

enum image_list_for : word { normal, hot, disabled, pressed }; // as they stand in ImageListObj

// Disabled outranks pressed, and pressed outranks hot. A pressed button is under the pointer too,
// so testing hot first would hide the pressed picture.
image_list_for list_for(look_state state) {
    if (state.disabled) return disabled;
    if (state.pressed) return pressed;
    return state.hot ? hot : normal;
}

// A state without a picture of its own borrows the normal one. The answer is null when that is
// absent too, and a negative ImageIndex counts as 0.
image picture_of(object_number object, image_list_for state) {
    const int index = std::max(0, settings_of(object).image_index);
    const image own = img_list_picture(gui_object_image_list(object, state), index);
    return own ? own : img_list_picture(gui_object_image_list(object, normal), index);
}

// The width comes from the normal picture whatever the state, so the field does not shift when the
// button turns hot or pressed. A picture 16 wide gives 16 + 8 = 24; without one, the height of the
// font stands in for the width.
field_frame ctl_buttonedit_layout(object_number object) {
    constexpr int margins = 8;
    const image picture = picture_of(object, normal);
    const int content = picture ? picture->size().width : win_font_or_usual(object)->metrics().height;
    return {object, content + margins, settings_of(object).align == gui_align::left};
}

void draw_button(object_number object, canvas& on, rect place) {
    const window_id window = gui_object_hwnd(object);
    const button_state now = os_data<button_state>(window);
    const look_state state{
        .disabled = !os_is_enabled(window), .pressed = now.held && now.under_pointer, .hot = now.under_pointer};
    const bool is_flat = win_style_keyword(settings_of(object), prop::control_style).starts_with(u"Flat");
    if (!win_style_flag(settings_of(object), prop::transparent))
        on.fill(place, os_system_colour(system_colour::button_face));
    on.draw_part(is_flat ? look_part::tool_button : look_part::push_button, place, state);
    if (const image picture = picture_of(object, list_for(state)))
        on.picture(place.centre() - rect::of(picture->size()).centre(), picture);
    else
        on.text(place, U"…", os_text_style(window), {alignment::centre, alignment::centre});
}

// Mouse moves call this constantly, so the frame is redrawn only when the state has changed.
void show(window_id window, button_state now) {
    if (std::exchange(os_data<button_state>(window), now) != now) os_invalidate_frame(window);
}

void drop_down(object_number object) { evt_run_bound_event({gui_event::drop_down, object}); }

// The layout is worked out afresh for each message. Presses on the button, releases that end them
// and Alt+Down are kept from the edit procedure; other messages, including the moves noted here,
// go on to it.
reply ctl_buttonedit_proc(object_number object, message& m) {
    const field_frame frame = ctl_buttonedit_layout(object);
    const button_state before = os_data<button_state>(m.to);
    frame.serve(m, [&](canvas& on) { draw_button(object, on, frame.buttons()); });
    if (frame.is_press_on_buttons(m)) {
        show(m.to, {true, true});
        os_set_focus(m.to);
        return true;
    }
    if (const auto* const move = m.as<msg::mouse_move>()) show(m.to, {before.held, frame.buttons().contains(move->at)});
    if (m.is<msg::mouse_left>()) show(m.to, {before.held, false});
    // A release counts as a click only if the press began on the button and the pointer is still
    // over it. The state is stored before the event runs, so the button is no longer held during
    // the callback.
    if (const auto* const release = m.as<msg::mouse_up>(); release && release->which == button::left && before.held) {
        const bool is_click = frame.buttons().contains(release->at);
        show(m.to, {false, is_click});
        if (is_click) drop_down(object);
        return true;
    }
    if (const auto* const press = m.as<msg::key_down>(); press && press->code == key::down && press->shift.alt) {
        drop_down(object);
        return true;
    }
    return gui_edit_procedure(object, m);
}

// Fills in the usual look only where the description is silent, so that given values stand.
void prepare_button_edit(gui_desc& desc) {
    if (!desc.given(prop::control_style)) win_style_set_keyword(desc, prop::control_style, u"FlatButtons");
    if (!desc.given(prop::transparent)) win_style_set_flag(desc, prop::transparent, true);
}

void create_button_edit(const creation& made) {
    gui_create_edit(made.object, ctl_buttonedit_proc, field_frame::style);
    ctl_field_frame_changed(made.object);
}

} // namespace

// Font, picture and alignment all enter into the layout, hence the frame is worked out again after
// a change to the properties, a resource or the font.
const class_routines button_edit_routines{
    .base = &any_edit_routines,
    .prepare = prepare_button_edit,
    .create = create_button_edit,
    .finish = [](object_number object, const gui_desc&) { ctl_field_frame_changed(object); },
    .resource_changed = [](object_number object, object_number) { ctl_field_frame_changed(object); },
    .font_changed = ctl_field_frame_changed};

} // namespace zalvor
