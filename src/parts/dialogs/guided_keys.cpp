/*
 * Gives dialogs their keyboard handling from outside, by a filter that sees key presses before the
 * windows they are meant for. It looks for the outermost guided window around the target and tries
 * Tab, marked letters, then Enter, Escape and arrows, and last asks the dialog itself. What it
 * needs is kept as data on the windows: a guide on each dialog, a stop on controls with wishes of
 * their own. The order of turns is read anew from the child windows for each key, so nothing has
 * to be updated when controls come, go or are disabled. A focus observer keeps the default mark on
 * the button that Enter would press.
 */
#include "parts/dialogs/guided_keys.h"

#include "parts/event_pump.h"
#include "parts/mnemonics.h"
#include "parts/pickers/drop_down_pane.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/unseen_question.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

using enum window_kind;

struct guide {
    guided_buttons buttons;
    unseen_question question{true}; // for a dialog that takes no text
};

// On a plain window, having one is what makes it a stop; on other kinds it only changes which keys
// are kept.
struct stop {
    kept_keys its_own = kept_keys::none;
};

bool is_push_button(window_id window) {
    const window_kind kind = os_window_kind(window);
    return kind == push_button || kind == command_link;
}
bool is_button(window_id window) {
    const window_kind kind = os_window_kind(window);
    return is_push_button(window) || kind == check_box || kind == radio_button;
}

bool is_stop(window_id window) {
    switch (os_window_kind(window)) {
    case mailbox:
    case scroll_bar:
    case progress_bar: return false;
    case plain: return os_find_data<stop>(window);
    default: return true;
    }
}

// What keys_make_stop said goes before the kind of window: a text_edit made a stop with
// kept_keys::none no longer keeps Enter.
kept_keys kept_by(window_id window) {
    if (const stop* const said = os_find_data<stop>(window)) return said->its_own;
    const window_kind kind = os_window_kind(window);
    return kind == text_edit || kind == rich_edit ? kept_keys::enter : kept_keys::none;
}

bool types_letters(window_id window) { return !is_button(window); }

// All that can be seen and used, in their order.
void add_all_in(window_id window, std::vector<window_id>& to) {
    for (const window_id child : os_children(window)) {
        // A hidden or disabled window takes everything inside it along.
        if (!os_is_visible(child) || !os_is_enabled(child)) continue;
        to.push_back(child);
        if (os_window_kind(child) == plain) add_all_in(child, to);
    }
}

std::vector<window_id> all_in(window_id dialog) {
    std::vector<window_id> all;
    add_all_in(dialog, all);
    all.push_back(dialog); // a sheet of pages is a stop itself, for its tabs
    return all;
}

// A run of radio buttons is one stop: the one that is chosen.
bool is_passed_over(const std::vector<window_id>& stops, std::size_t at) {
    const auto is_radio = [&](std::size_t i) { return os_window_kind(stops[i]) == radio_button; };
    const auto is_chosen = [&](std::size_t i) { return os_control<button_control>(stops[i])->checked(); };
    if (!is_radio(at) || is_chosen(at)) return false;
    // Neighbouring radio buttons among the stops form the run. If the third of three is chosen,
    // the first two are passed over; if none is, the first is the stop.
    std::size_t first = at, end = at;
    while (first > 0 && is_radio(first - 1)) --first;
    while (end < stops.size() && is_radio(end)) ++end;
    for (std::size_t i = first; i < end; ++i)
        if (is_chosen(i)) return true;
    return at != first;
}

void give_focus(window_id window) {
    os_set_focus(window);
    keys_select_text(window);
}

std::vector<window_id> stops_in(window_id dialog) {
    std::vector<window_id> stops = all_in(dialog);
    std::erase_if(stops, [](window_id window) { return !is_stop(window); });
    return stops;
}

void go_round(window_id dialog, window_id from, bool backwards) {
    const std::vector<window_id> stops = stops_in(dialog);
    // Going back is count - 1 steps forward, modulo count: of five stops, from 1 to (1 + 4) % 5 =
    // 0. Without stops the value is useless, but the loop doesn't run.
    const std::size_t count = stops.size(), step = backwards ? count - 1 : 1;
    std::size_t at = std::ranges::find(stops, from) - stops.begin();
    // A window that is no stop starts just outside the round, so that the first step lands on the
    // first stop, or backwards on the last.
    if (at == count) at = backwards ? 0 : count - 1;
    for (std::size_t tried = 0; tried < count; ++tried)
        if (at = (at + step) % count; !is_passed_over(stops, at)) return give_focus(stops[at]);
}

bool press(window_id button) {
    // False lets the key go on to the rules after this one.
    if (!os_takes_input(button)) return false;
    os_send(os_parent(button), msg::clicked{button});
    return true;
}

bool move_in_run(window_id dialog, window_id button, bool backwards) {
    const std::vector<window_id> stops = stops_in(dialog);
    const auto own = std::ranges::find(stops, button);
    // At either end of the run the arrow is still taken, so it neither wraps round nor reaches the
    // control.
    if (own == stops.end() || (backwards && own == stops.begin())) return true;
    const auto next = backwards ? own - 1 : own + 1;
    // A run ends where the kind changes, so a command_link is no neighbour of a push_button.
    if (next == stops.end() || os_window_kind(*next) != os_window_kind(button)) return true;
    const window_id chosen = *next;
    os_set_focus(chosen);
    // A radio button is chosen by moving to it; a push button only gets the focus.
    return is_push_button(chosen) || press(chosen);
}

bool find_letter(window_id dialog, window_id focused, char32_t letter) {
    std::vector<window_id> all = all_in(dialog);
    // The search begins after the focused window and comes to it last, so repeating a letter goes
    // through all captions that share it: A, B, C with B focused become C, A, B.
    if (const auto from = std::ranges::find(all, focused); from != all.end()) std::ranges::rotate(all, from + 1);
    const auto marks_it = [=](window_id window) {
        const bool has_caption = is_button(window) || (os_window_kind(window) == plain && window != dialog);
        return has_caption && swin_mnemonic_of(os_text(window)) == letter;
    };
    const auto found = std::ranges::find_if(all, marks_it);
    if (found == all.end()) return false;
    // A caption on a window that is no stop leads to the next one that is. That only gets the
    // focus, even if it is a button; a button with the letter in its own caption is pressed too.
    const auto led_to = std::find_if(found, all.end(), is_stop);
    const bool is_a_label = led_to != found;
    if (led_to == all.end()) return false;
    const window_id marked = *led_to;
    give_focus(marked);
    return is_a_label || !is_button(marked) || press(marked);
}

bool takes_no_text(window_id dialog) { return std::ranges::all_of(stops_in(dialog), is_button); }

guided_buttons buttons_in(window_id dialog) { return os_data<guide>(dialog).buttons; }

window_id usual_button(window_id dialog) { // one that has the focus stands in for it
    return os_contains(dialog, os_focus()) && is_push_button(os_focus()) ? os_focus() : buttons_in(dialog).usual;
}

bool take_plain_key(window_id dialog, const msg::key_down& key_press) {
    const window_id focused = os_focus();
    // Beside radio buttons, arrows move only where all stops are buttons, as a field needs them
    // for itself. If a check box has the focus there, they start from the usual button.
    const bool is_radio = os_window_kind(focused) == radio_button, moves = is_radio || takes_no_text(dialog);
    const window_id moves_from = is_radio ? focused : usual_button(dialog);
    switch (key_press.code) {
    case key::enter: return kept_by(focused) != kept_keys::enter && press(usual_button(dialog));
    case key::escape: return press(buttons_in(dialog).cancel);
    case key::left:
    case key::up: return moves && move_in_run(dialog, moves_from, true);
    case key::right:
    case key::down: return moves && move_in_run(dialog, moves_from, false);
    default: return false;
    }
}

bool take_key(window_id dialog, const msg::key_down& press) {
    // Such a window gets even Tab and Escape itself.
    if (kept_by(os_focus()) == kept_keys::all || ctl_drop_down_of(os_focus()) != window_id::none) return false;
    // Space is left out, so it reaches the focused control.
    const bool types = !press.text.empty() && press.text.front() > U' ';
    if (press.code == key::tab && !press.shift.control && !press.shift.alt) {
        go_round(dialog, os_focus(), press.shift.shift);
        return true;
    }
    const bool needs_alt = types_letters(os_focus()) || buttons_in(dialog).letters_need_alt;
    // Ctrl rules letters out even with Alt, since AltGr arrives as both and types characters.
    if (types && !press.shift.control && (press.shift.alt || !needs_alt) &&
        find_letter(dialog, os_focus(), case_upper(press.text.front())))
        return true;
    if (press.shift == shift_state{} && take_plain_key(dialog, press)) return true;
    return os_send(dialog, msg::unguided_key{press});
}

// The outermost guides: a page that could stand alone obeys its sheet.
window_id guide_around(window_id window) {
    window_id found = window_id::none;
    for (; window != window_id::none; window = os_parent(window))
        if (os_find_data<guide>(window)) found = window;
    return found;
}

bool filter(queued_message& taken) {
    const auto* const press = taken.as<msg::key_down>();
    const window_id dialog = press ? guide_around(taken.to) : window_id::none;
    if (dialog == window_id::none) return false;
    if (takes_no_text(dialog) && os_data<guide>(dialog).question.ignores(*press)) return true;
    const std::optional<msg::key_down> latin = os_latin_choice(*press);
    // The Latin reading of the key is tried only when the key as typed did nothing, so the dialog
    // can get unguided_key once for each.
    return take_key(dialog, *press) || (latin && take_key(dialog, *latin));
}

void show_usual_button(window_id dialog) {
    const window_id usual = usual_button(dialog);
    for (const window_id button : all_in(dialog))
        if (is_push_button(button)) os_control<button_control>(button)->set_default(button == usual);
}

void follow_focus(window_id from, window_id to) {
    const window_id left = guide_around(from), entered = guide_around(to);
    // The mark moves only when a push button gains or loses the focus, because only those stand in
    // for the usual one. A dialog that is left needs its own update, to mark its usual button
    // again.
    if (entered != window_id::none && (is_push_button(from) || is_push_button(to))) show_usual_button(entered);
    if (left != window_id::none && left != entered && is_push_button(from)) show_usual_button(left);
}

void start_once() {
    if (static bool started = false; std::exchange(started, true)) return;
    evt_add_message_filter(filter);
    os_observe_focus(follow_focus);
}

reply dialog_procedure(message& m) {
    if (const auto* const change = m.as<msg::activated>(); change && change->now) {
        os_data<guide>(m.to).question.shows();
        if (os_last_focus(m.to) == window_id::none) keys_focus_first(m.to);
    }
    return m.pass();
}

} // namespace

void keys_guide(window_id dialog, guided_buttons buttons) {
    if (!os_is_window(dialog)) return;
    start_once();
    // This has to come before os_data, which attaches a guide; otherwise the procedure would not
    // be pushed. On later calls it keeps it from being pushed twice.
    if (!os_find_data<guide>(dialog)) os_push_procedure(dialog, dialog_procedure);
    os_data<guide>(dialog).buttons = buttons;
    show_usual_button(dialog);
}

void keys_make_stop(window_id control, kept_keys its_own) {
    if (os_is_window(control)) os_data<stop>(control).its_own = its_own;
}

void keys_select_text(window_id field) {
    auto* edit = os_window_kind(field) == line_edit ? os_control<edit_control>(field) : nullptr;
    // A combo without a field leaves edit null, and so gets the message like any other window.
    if (auto* const combo = os_control<combo_control>(field)) edit = combo->field();
    edit ? edit->select({0, INT32_MAX}) : void(os_send(field, msg::select_text{}));
}

// No stop equals window_id::none, so go_round begins at the start.
void keys_focus_first(window_id within) { go_round(within, window_id::none, false); }

int keys_turn_pages(const msg::key_down& press) {
    const bool is_page_key = press.code == key::page_up || press.code == key::page_down;
    if (!press.shift.control || (press.code != key::tab && !is_page_key)) return 0;
    // Shift turns back with any of these keys, Page down included.
    return press.shift.shift || press.code == key::page_up ? -1 : 1;
}

} // namespace zalvor
