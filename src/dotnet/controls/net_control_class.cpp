/*
 * Places a Windows Forms control as a guest in a window of the GUI and carries messages between
 * the two. create constructs and opens the control, embeds it, then watches its display connection
 * and starts a clock; control_procedure turns window messages into calls to .NET. What the
 * controls get from their own display is worked off in serve_controls, reached from timers, clicks
 * and letters taken. As events can run APL and end an object, the helpers check for a live object
 * or a control number before they go on.
 */
#include "dotnet/controls/net_control_class.h"

#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_events.h"
#include "dotnet/objects/net_objects.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/dialog_keys.h"
#include "gui/objects/grid_links.h"
#include "gui/objects/object_tree.h"
#include "gui/windows/object_look.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/desktop/guest.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// The clock repeats for as long as the window has it; the service timer is stopped at its first
// tick.
enum timer_id : int { clock, service };
constexpr double clock_seconds = 0.1; // for what moves by itself: a caret, an animation

struct input_source {
    int connection = 0; // of all controls with their display
    // True from the moment the service timer is set until its tick, so that there is one such
    // timer at a time.
    bool awaits_service = false;
};

enum class control_note { got_focus, can_take_focus, cannot_take_focus }; // Controls.cs numbers them alike

void take_note(object_number from, control_note note) {
    // The note may name an object that has ended since .NET wrote it.
    if (!gui_is_live(from)) return;
    if (note == control_note::got_focus) // by a click
        os_set_focus(gui_object_hwnd(from));
    else
        pock_object_record(from).settings.active = note == control_note::can_take_focus;
}

void watch_input(object_number object) {
    os_watch_descriptor(gui_object_hwnd(object), gui_native<input_source>(object).connection, {.readable = true});
}

void await_service(object_number object) {
    // The exchange sets the flag and tests its old value in one step: a second call before the
    // tick sets no new timer. Liveness must come first, because the flag lies in the object's own
    // data.
    if (gui_is_live(object) && !std::exchange(gui_native<input_source>(object).awaits_service, true))
        os_set_timer(gui_object_hwnd(object), timer_id::service, 0);
}

// Handles what their display has sent; events may call APL. A click must not overtake the keys that were typed before
// it, so .NET's half holds it until we have looked for these. Answers the number of the first click held, or 0.
int serve_controls(object_number one, bool with_held_click) {
    const word control = net_object_number(one);
    if (!control) return 0;
    net_message request, answer;
    // The request names the domain and not the control, so one object's call serves all controls
    // there.
    net_call(clr_operation::serve_controls, request.in_domain(clr_domain_of(control)).number(with_held_click), answer);
    // The answer holds a count, then that many pairs of space and note, then the first held click.
    // The pairs must be read even if unused, or the click would not be found.
    std::vector<std::pair<object_number, control_note>> notes(std::size_t(answer.next_number()));
    for (auto& [from, note] : notes) {
        from = pock_object_handle_of(net_known_space(answer.next_object()));
        note = control_note(answer.next_number());
    }
    const int first_click = int(answer.next_number());
    // Acted on only when the whole answer has been read, as setting the focus can lead to further
    // messages.
    for (const auto& [from, note] : notes) take_note(from, note);
    return first_click;
}

void let_controls_act(object_number one, bool with_held_click) {
    const int first_click = serve_controls(one, with_held_click);
    // The reply to this question comes back as guest_presses_told and leads to take_untold_click
    // with the same number. Serving may have ended the object, hence the test.
    if (first_click && gui_is_live(one)) os_ask_whether_presses_are_told(gui_object_hwnd(one), first_click);
}

// Keys may still wait in the queue of events. Then a click comes behind these, as a press of the left button.
raised_event press_on(object_number object) { return {gui_event::mouse_down, object, {0, 0, button::left, 0}}; }

void take_click(object_number object) {
    // If the event is not taken up, the held click is let through at once.
    if (!evt_signal_event(press_on(object))) let_controls_act(object, true);
}

// Nobody tells of a click on what has dropped from a control. It has its turn when all others have been told of.
void take_untold_click(object_number object, int click) {
    const auto waits_for_turn = [](object_number other) {
        return gui_is(other, gui_class::net_control) && evt_is_pending(press_on(other));
    };
    // Serving again shows whether the click asked about is still the first one held: asked about
    // 7, an answer of 0 or 8 means that 7 has gone through. If another control's press is pending,
    // nothing happens now; the next clock tick finds the click still held and asks again.
    if (serve_controls(object, false) == click && std::ranges::none_of(gui_tree_of(root_object), waits_for_turn))
        take_click(object);
}

void tick(object_number object, int id) {
    if (id == timer_id::clock) {
        watch_input(object); // one control watches for all, and may have gone
    } else {
        os_kill_timer(gui_object_hwnd(object), id);
        // Cleared before the controls are served, so that input arriving meanwhile can set the
        // timer anew.
        gui_native<input_source>(object).awaits_service = false;
    }
    let_controls_act(object, false);
}

void tell_control(object_number object, clr_operation what) {
    if (const word control = net_object_number(object)) {
        net_message request, answer;
        net_call(what, request.object(control), answer);
    }
}

void tell_focus(object_number object) {
    if (const word control = net_object_number(object)) {
        net_message request, answer;
        // Both keys must be down when the focus arrives: Shift+Tab counts as backwards, a plain
        // Tab or a click does not.
        const bool backwards = os_key_is_down(key::tab) && os_key_is_down(key::shift);
        net_call(clr_operation::focus_control, request.object(control).number(backwards), answer);
    }
}

void tell_size(object_number object, extent now) {
    if (const word control = net_object_number(object)) {
        net_message request, answer;
        net_call(clr_operation::size_control, request.object(control).number(now.width).number(now.height), answer);
    }
}

// .NET sees keys as it numbers them, with Shift, Ctrl and Alt above.
bool hand_over_key(object_number object, clr_operation how, key code, shift_state shift, const std::u32string& text) {
    constexpr int shift_at = 16;
    const word control = net_object_number(object);
    if (!control) return false;
    net_message request, answer;
    // The shift state moves above the low 16 bits. Code 65 with a shift number of 1 gives 65 |
    // 65536, which is 65601.
    request.object(control).number(int(code) | shift.number() << shift_at).text(utf16_from_utf32(text));
    net_call(how, request, answer);
    // Only an offered key has an answer to read. Presses and releases give false, which their
    // callers ignore.
    return how == clr_operation::offer_key && answer.next_flag();
}

bool offer_letter(object_number object, char32_t letter) {
    const word control = net_object_number(object);
    if (!control) return false;
    net_message request, answer;
    net_call(clr_operation::offer_letter, request.object(control).text(utf16_from_utf32({&letter, 1})), answer);
    const bool is_taken = answer.next_flag();
    if (is_taken) await_service(object); // it may have the focus now
    return is_taken;
}

// The two offered cases return whether the control takes the key or letter. Input on the
// connection only sets the service timer, so controls are served from the timer's message and not
// from within this one.
reply control_procedure(object_number object, message& m) {
    return m.handle(
        [&](msg::sized& now) { tell_size(object, now.to); }, [&](msg::focus_gained&) { tell_focus(object); },
        [&](msg::focus_lost&) { tell_control(object, clr_operation::leave_control); },
        [&](msg::offered_key& it) {
            return hand_over_key(object, clr_operation::offer_key, it.press.code, it.press.shift, it.press.text);
        },
        [&](msg::offered_letter& it) { return offer_letter(object, it.letter); },
        [&](msg::key_down& press) {
            hand_over_key(object, clr_operation::press_key, press.code, press.shift, press.text);
        },
        [&](msg::key_up& release) {
            hand_over_key(object, clr_operation::release_key, release.code, release.shift, {});
        },
        [&](msg::guest_pressed&) { take_click(object); }, [&](msg::mouse_down&) { let_controls_act(object, true); },
        [&](msg::guest_presses_told& now) { take_untold_click(object, now.asked_about); },
        [&](msg::descriptor_ready&) { await_service(object); }, [&](msg::timer& it) { tick(object, it.id); });
}

// Packs the colour as .NET's ARGB with full opacity. Red 255, green 128, blue 0 gives 0xFFFF8000,
// which is -32768 as a signed number.
std::int32_t number_of(colour c) { return std::int32_t(0xFF000000u | c.red << 16u | c.green << 8u | c.blue); }

// It looks like the others in its form, unless it says otherwise itself.
void dress(object_number object) {
    const word control = net_object_number(object);
    if (!control) return;
    constexpr int bold = 1, italic = 2, underline = 4, struck_out = 8;
    const font face = win_font_or_usual(object);
    const font_plan& plan = face->plan();
    // The bits are those of .NET's FontStyle, so bold and italic together give 3.
    const int style = bold * (plan.weight >= font_plan::bold) + italic * plan.italic + underline * plan.underline +
                      struck_out * plan.struck_out;
    net_message request, answer;
    request.object(control).text(utf16_from_utf32(plan.face)).number(face->metrics().em).number(style);
    request.number(number_of(os_system_colour(system_colour::button_text)));
    net_call(clr_operation::dress_control, request.number(number_of(gui_object_bg_colour(gui_parent_handle(object)))),
             answer);
}

// Controls that have no number yet are passed over, since open_control needs one that exists in
// .NET.
word neighbour_of(object_number object) { // 0: the only one in its form
    for (const object_number other : gui_tree_of(gui_owning_form(object)))
        if (other != object && gui_is(other, gui_class::net_control) && net_object_number(other))
            return net_object_number(other);
    return 0;
}

void create(const creation& made) {
    if (!made.given) return; // what comes from a file has lost it
    // Without a desktop nothing is constructed, and the 0 leads to the same failure as a
    // construction that did not succeed.
    const word control = os_can_make_windows() ? net_construct_for(made.object) : 0;
    if (!control) gui_creation_failed();
    const window_id window = gui_create_window(made.object, {}, control_procedure);
    net_message request, answer;
    request.object(control);
    const word neighbour = neighbour_of(made.object);
    neighbour ? request.object(neighbour) : request.nothing();
    // The length goes first, and the loop must then write exactly that many colours, in the order
    // of the enumeration.
    request.begin_list(word(system_colour::count));
    for (int i = 0; i < int(system_colour::count); ++i) request.number(number_of(os_system_colour(system_colour(i))));
    net_call(clr_operation::open_control, request, answer);
    // The answer is read in the order in which .NET writes it: guest window, connection, value
    // property.
    const auto guest = std::uint64_t(answer.next_number());
    gui_native<input_source>(made.object).connection = int(answer.next_number());
    temp_entry value_property{answer.next_value()};
    gui_store(made.object, value_property_name, value_property);
    if (!os_embed_window(window, guest)) gui_creation_failed();
    // Needs the connection stored above.
    watch_input(made.object);
    os_set_timer(window, timer_id::clock, clock_seconds);
    dress(made.object);
    tell_size(made.object, os_client_rect(window).size());
    // Bound last, so that what opening, dressing and sizing raise finds no handler yet.
    net_bind_events(made.object);
}

void destroy(object_number object) {
    // An error from .NET stops here, so that the rest of the object can still be taken down.
    err_guard([&] { tell_control(object, clr_operation::close_control); }); // it may not have come so far
}

} // namespace

const class_routines net_control_routines{.base = &window_routines,
                                          .create = create,
                                          .font_changed = dress,
                                          .destroy = destroy,
                                          .get = net_object_routines.get,
                                          .apply = net_object_routines.apply};

} // namespace zalvor
