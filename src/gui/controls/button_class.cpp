// Button: push buttons, check boxes, radio buttons, command links and split buttons. The record has its State; the
// window only shows it.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/controls/basic_controls.h"
#include "gui/controls/button_faces.h"
#include "gui/events/lost_control.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

namespace {

button_control* button_of(object_number object) { return os_control<button_control>(gui_object_hwnd(object)); }

// The class is tested first because set_state asks this of all the children of a parent, whatever
// they are.
bool is_radio(object_number object) {
    return gui_is(object, gui_class::button) && settings_of(object).style_code == gui_style::radio;
}

// With a picture, any style looks like a push button; one that has a State stays down.
window_kind kind_of(object_number object) {
    if (ctl_button_has_picture(object)) return window_kind::push_button;
    switch (settings_of(object).style_code) {
    case gui_style::toggle:
    case gui_style::check: return window_kind::check_box;
    case gui_style::radio: return window_kind::radio_button;
    case gui_style::command_link: return window_kind::command_link;
    default: return window_kind::push_button;
    }
}

image shield() {
    constexpr extent size{16, 16};
    constexpr point outline[] = {{8, 1}, {14, 3}, {14, 9}, {12, 12}, {8, 15}, {4, 12}, {2, 9}, {2, 3}};
    constexpr colour steel = colour::hex(0x2F5FA8), gold = colour::hex(0xF2C230);
    const image picture = os_make_image(size, colours::clear);
    os_draw(picture)->polygon(outline, {steel}, {gold});
    return picture;
}

// The face depends on Active and on the window's size as well as on State, which is why the
// procedure calls this on enabling and sizing too. Without a button control it does nothing.
void show_state(object_number object) {
    button_control* const button = button_of(object);
    if (!button) return;
    button->set_checked(settings_of(object).state);
    button->set_picture(settings_of(object).elevated ? shield() : nullptr);
    button->set_face(ctl_button_face(object));
}

// Switching a radio button on switches off its siblings under the same parent. If A is on and B is
// chosen, the call for B calls this for A with false, which returns before the loop, so it goes no
// deeper. In a Grid, radio buttons do not affect one another. No event is signalled here.
void set_state(object_number object, bool on) {
    settings_of(object).state = on;
    show_state(object);
    if (!on || !is_radio(object) || gui_parent_is(object, gui_class::grid)) return;
    for (const object_number other : gui_children(gui_parent_handle(object)))
        if (other != object && is_radio(other) && settings_of(other).state) set_state(other, false);
}

// One button in a form looks like the one that Enter presses.
void show_default(object_number object) {
    // Kept with the form, to remember which window has the default look now.
    struct shown_as_default {
        window_id window = window_id::none;
    };
    const object_number focus = gui_current_focus_object(), form = gui_owning_form(object);
    // The focus decides only if it is in this form; otherwise the object itself is asked about.
    const window_id now = gui_object_hwnd(swin_default_button(gui_owning_form(focus) == form ? focus : object));
    // The exchange hands back the window shown before, which loses the look, and then the new one
    // gets it. If both are the same, it is just set twice. Windows that are not buttons are
    // skipped.
    for (const window_id window : {std::exchange(gui_native<shown_as_default>(form).window, now), now})
        if (button_control* const button = os_control<button_control>(window)) button->set_default(window == now);
}

// Only a push button can be its form's Default or Cancel button, and only one at a time.
template <class Flag>
void claim(object_number object, Flag gui_settings::* role, object_number (*holder)(object_number)) {
    // The flag is taken away before the test, so a button whose style cannot hold the role ends
    // without it.
    const bool claims = std::exchange(settings_of(object).*role, false) && gui_can_be_default(object);
    if (!claims) return;
    while (const object_number before = holder(gui_owning_form(object))) settings_of(before).*role = false;
    // Set only after the loop has cleared the earlier holders, which would otherwise go on until
    // it had cleared this one as well.
    settings_of(object).*role = true;
}

void claim_roles(object_number object) {
    claim(object, &gui_settings::is_default, gui_find_default_button);
    claim(object, &gui_settings::cancel, gui_find_cancel_button);
}

// Brings an existing window into line with the record. The kind comes first, as a new style or
// picture may call for another one, and the window is then dressed again.
void dress(object_number object) {
    const gui_settings& of = settings_of(object);
    if (const window_id window = gui_object_hwnd(object); os_window_kind(window) != kind_of(object)) {
        os_set_kind(window, kind_of(object));
        gui_dress_window(object);
    }
    button_control& button = *button_of(object);
    button.set_split(of.style_code == gui_style::split);
    // Align says where the text stands, so left puts the mark at the right. Push buttons have no
    // mark to move.
    button.set_mark_at_right(of.align == gui_align::left && !gui_can_be_default(object));
    button.set_alignment(of.justify == gui_justify::none ? std::nullopt : std::optional(gui_alignment_of(of.justify)));
    constexpr std::size_t longest_note = 1024;
    button.set_note(gui_stored_text(object, prop::note).substr(0, longest_note));
    // Sets the State that the record already has, in order to show it and, for a radio button that
    // is on, to switch off its siblings.
    set_state(object, of.state);
    claim_roles(object);
}

// The State changes before the event, so a callback sees the new one. A check box goes from 0 to 1
// and back, a radio button outside a Grid stays at 1, and a push button stays at 0. ReadOnly keeps
// the State but still lets the event through; an inactive button does nothing.
void press(object_number object) {
    const gui_settings& of = settings_of(object);
    if (!of.active) return;
    const bool stays_on = is_radio(object) && !gui_parent_is(object, gui_class::grid);
    if (!of.read_only) set_state(object, stays_on || (!gui_can_be_default(object) && !of.state));
    if (gui_can_be_default(object)) evt_note_press(object);
    evt_select(object);
}

// A click and an invocation take the same path through press. Gaining and losing the focus both
// work out the default button anew, as either can change which one Enter presses.
reply button_procedure(object_number object, message& m) {
    return m.handle([&](msg::clicked&) { press(object); },
                    [&](msg::invoked&) {
                        press(object);
                        return true;
                    },
                    [&](msg::dropping_down&) { evt_run_bound_event({gui_event::drop_down, object}); },
                    [&](msg::focus_gained&) { show_default(object); }, [&](msg::focus_lost&) { show_default(object); },
                    [&](msg::enabled&) { show_state(object); }, [&](msg::sized&) { show_state(object); });
}

void create_button(const creation& made) {
    gui_create_window(made.object, {.kind = kind_of(made.object)}, button_procedure);
    dress(made.object);
    // Asked after dress, because claim_roles may have taken the flag away.
    if (settings_of(made.object).is_default) show_default(made.object);
}

bool apply_to_button(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    // A new style can gain or lose the right to be Default, so the default look is worked out
    // again as well. The second claim_roles changes nothing, since dress has already settled the
    // roles.
    case prop::style: dress(object); [[fallthrough]];
    case prop::is_default:
    case prop::cancel:
        claim_roles(object);
        show_default(object);
        return true;
    case prop::state:
    case prop::note:
    case prop::elevated:
    case prop::btn_pix:
    // All of these need dress and not just show_state: a picture that comes or goes can change the
    // window's kind, and the note is set only there.
    case prop::picture: dress(object); return true;
    default: return false;
    }
}

// A callback has refused the MouseUp, without which the button would stay down.
bool refused(method_call& call) {
    if (call.number == gui_event::mouse_up) button_of(call.object)->set_pressed(false);
    return false;
}

} // namespace

const class_routines button_routines{
    .base = &window_routines,
    .create = create_button,
    .resource_changed = [](object_number object, object_number) { show_state(object); },
    .apply = apply_to_button,
    .refused = refused};

} // namespace zalvor
