// Who gets the keys. The user types on while the program is at work, and when a key has its turn another window may be
// in front than the one that he saw. So all that he does is marked with the place where he does it, and each place
// knows where his acts there have led him.
//
//  1. He always is at a place: `here`. A new one begins with a click on another control, and whenever another window
//     becomes active.
//  2. A key belongs to the window that he typed it into, and there to the control that has the focus when its turn
//     comes. While that window waits for a ⎕DQ, so does the key. If the window has gone, the key is nobody's.
//  3. His act, be it a key, a click or a choice, leads him from its place to whatever window the program opens or
//     activates in answer, and what he has typed at that place since goes along. A message box throws away the
//     letters from before it could be seen.
//  4. Whatever a callback starts answers the same act: a box, a menu, an event, a thread. What follows a ⎕DQ answers
//     the act that has ended it.
//  5. What a Timer, a socket or a Change opens answers no act, and gets nothing that was typed before it showed.
//  6. Of several windows that one act has opened the latest is in front. One that a ⎕DQ disables has its turn when that
//     ends.
//  7. When a ⎕DQ ends he is back where he was before it, unless his act has opened a window meanwhile, or he has gone
//     to another one himself.
//  8. Where nothing in a form has the focus, text goes to the first control that takes it.
//  9. If his control is disabled, hidden or erased, he goes on in the next one that takes what he types, as Tab would
//     lead him, but from a field never back into a filled one. Where he can't have known, what he types waits a moment
//     for his own.
// 10. A letter without Alt presses something only while a button has the focus. Keys behind Alt+F go to the menu that
//     it opens.
//
// This module knows only windows, and so has rules 1 to 5. In gui/events/ going_on.cpp has 6 and 7, and
// lost_control.cpp has 9; gui/input/ has the others.
//
// One click. In the form Home he clicks Name, then New…, and types ab. A moment later the program opens Client:
//
//     2 Home, Name  <-- before --  3 Home, New…  --- next -->  4 Client (here)
//                                                <-- before --
//
// ab were typed at 3. That leads to 4 when they have their turn, so Client gets them. When Client closes he is back in
// Home, at a new place 5, and 4 leads there: so do 3 and all that still waits.
//
// One dialog. New… opens Client and waits for it. He presses Enter there, and while OK is at work he clicks Name in the
// form behind, and types c. Home is disabled, but OK may be about to end that: the click and c wait at an early place.
//
//     2 Home, New…  --- next -->  3 Client  <-- before, dialog --  4 Home, Name, early (here)
//                   <-- before --
//
// If the dialog closes, 4 lies behind none any more: Name is clicked, and gets c. If it stays, he has never left it.
// The click is dropped, and c goes to where 4 leads now:
//
//     2 Home, New…  --- next -->  3 Client (here)  <-- before, next --  4 Home, Name, early
//                   <-- before --
//
// One message box. He clicks New…, and types a before the program asks "Sure?". He presses Enter, types b, and only
// then Client opens. A box is no place: the answer is an act at the one where he was.
//
//     2 Home, New…  --- next -->  3 Client (here)
//                   <-- before --
//
// a came before he saw the box, which throws it away. b goes along to Client.
//
// One form that hides. A Timer hides Home, where he is, and the desktop activates Other. That only stands in: when
// Home shows again he is led back, with what he has typed meanwhile. Had he clicked there himself, Other would be
// chosen, and he would stay, whatever his earlier acts open.
//
//     2 Home, Name  <-- before --  3 Other, stands in  --- next -->  4 Home (here)
//                                                      <-- before --
//
// Who changes a condition here hears of it from who_gets_keys_test.cpp, where we play the desktop, and from
// typing_test.py on a real one. typing_lives_test.py has users who do all this at random, and everyday_test.py some
// with usual forms.
#include "platform/windows/typed_ahead.h"

#include "platform/windows/window_record.h"

#include <deque>

namespace zalvor {

namespace {

struct place {
    window_id top_level = window_id::none, control = window_id::none;
    bool is_chosen = false;           // by the user; else he was led there, or the desktop has chosen
    bool is_early = false;            // see os_press_may_wait
    place_id dialog = place_id::none; // that it lies behind: what he did before may yet close that
    bool stands_in = false;           // since the window where he was is hidden, and not by him
    place_id next = place_id::none;   // where his acts there have led him
    place_id before = place_id::none; // where he was then
};

std::deque<place>& places = *new std::deque<place>; // the latest ones
std::uint32_t forgotten = 0;                        // so many came before them
place_id here = place_id::none;
bool is_away = false; // in another program
window_id told_active = window_id::none;

place& at(place_id id) {
    static place nowhere;                                             // whatever is noted there is forgotten
    const std::uint32_t position = std::uint32_t(id) - forgotten - 1; // of none, and of those forgotten, far beyond
    return position >= places.size() ? nowhere = {} : places[position];
}

window_id top_level_of(place_id place) { return os_top_level(at(place).top_level); }
bool is_in(window_id top_level, place_id place) { // which may have gone
    return top_level_of(place) == top_level || at(place).top_level == top_level;
}

place_id begin(place made) {
    constexpr std::size_t most = 10'000;
    if (made.before == place_id::none) made.before = here;
    made.stands_in = !made.is_chosen && os_act == place_id::none && !os_is_showing(top_level_of(here));
    places.push_back(made);
    if (places.size() > most) {
        places.pop_front();
        ++forgotten;
    }
    return place_id(forgotten + places.size());
}

place_id place_now(place_id then) {
    while (at(then).next != place_id::none) then = at(then).next;
    return then;
}

// A desktop takes its time: what comes there still is from where he has been led on.
place_id latest_in(window_id top_level) {
    for (place_id one = here; one != place_id::none; one = at(one).before)
        if (is_in(top_level, one)) return one;
    for (std::uint32_t i = places.size(); i > 0; --i)
        if (const place_id one{forgotten + i}; is_in(top_level, one)) return one;
    if (!os_is_window(top_level)) return place_id::none;
    const place_id first = begin({top_level});
    if (os_is_enabled(top_level)) here = first;
    return first;
}

bool is_behind(window_id dialog) {
    for (place_id one = at(here).dialog; one != place_id::none; one = at(one).next)
        if (is_in(dialog, one)) return true;
    return false;
}

template <class... Kind> bool is_one_of(const raw_input& raw) {
    return (std::holds_alternative<Kind>(raw.what) || ...);
}

// A window behind a dialog takes no press, and the user stays in the dialog, unless that may be about to close.
place_id place_of_press(window_id top_level, window_id control) {
    const place& now = at(here);
    if (top_level_of(here) == top_level && now.control == control) return here;
    const bool is_early = os_waits_for_turn(top_level);
    const place_id dialog = now.dialog == place_id::none ? here : now.dialog;
    if (is_early || os_is_enabled(top_level))
        here = begin({.top_level = top_level,
                      .control = control,
                      .is_chosen = true,
                      .is_early = is_early,
                      .dialog = is_early ? dialog : place_id::none});
    return here;
}

} // namespace

place_id place_of(const raw_input& raw, window_id pressed) {
    const window_id top_level = raw.top_level == window_id::none ? os_active_window() : raw.top_level;
    // Typed as a menu or a box closes.
    if (top_level == window_id::none) return is_one_of<msg::key_down, msg::key_up>(raw) ? os_here() : place_id::none;
    if (pressed != window_id::none) return place_of_press(os_top_level(pressed), pressed);
    if (is_one_of<msg::mouse_down>(raw)) return here;
    // A desktop may tell of a window that has gone only now. But keys that we make up have no window.
    if (is_one_of<msg::key_down>(raw) && raw.top_level != window_id::none) is_away = false;
    const bool is_key = is_one_of<msg::key_down, msg::key_up>(raw);
    if (is_key && is_behind(top_level)) {
        const window_id his = top_level_of(here);
        if (os_takes_input(his) || os_waits_for_turn(his)) return here;
        os_return_to_dialog();
    }
    const bool is_act =
        is_one_of<msg::key_down, msg::key_up, msg::mouse_up, msg::close_asked, msg::files_dropped, msg::text_dropped>(
            raw);
    return is_act ? latest_in(top_level) : place_id::none;
}

bool os_stays_before(place_id early) {
    const place_id stays = place_now(at(early).before);
    if (!at(early).is_early || stays == early) return false; // no place leads to itself
    at(early).next = stays;
    return true;
}

bool os_return_to_dialog() {
    const place_id dialog = place_now(std::exchange(at(here).dialog, place_id::none));
    if (dialog == place_id::none || os_takes_input(top_level_of(here))) return false;
    here = dialog;
    return true;
}

// When the window where he was has gone, the desktop chooses the next one.
void note_place_of(const raw_input::activated& change) {
    const bool has_gone = !os_is_showing(top_level_of(here));
    is_away = change.in_another_program && !has_gone;
    if (change.now == window_id::none && !change.in_another_program) return; // a menu or box: it leads back by itself
    // The same one again: the desktop takes its time with the one that we have asked for.
    if (std::exchange(told_active, change.now) == change.now) return;
    if (change.was_asked || change.now == top_level_of(here)) return;
    if (os_is_enabled(change.now))
        here = begin({.top_level = change.now, .is_chosen = !has_gone});
    else if (has_gone && os_is_window(change.now)) // it waits for where his acts there have led him
        here = place_now(latest_in(change.now));
}

bool lead_to(window_id top_level) {
    const place_id from = place_now(os_act);
    const bool stays = os_act != place_id::none && os_user_has_gone_on();
    if (stays && top_level_of(from) == top_level) return false;
    if (is_behind(top_level)) return true;
    place_id to = here;
    if (stays || top_level_of(here) != top_level) to = begin({.top_level = top_level, .before = from});
    const window_id his = top_level_of(here);
    const bool has_clicked_ahead = from != place_id::none && from != here && at(here).is_chosen;
    // He may be in another program, and find this one when he comes back to a window that waits.
    if (has_clicked_ahead && os_waits_for_turn(his))
        at(here).dialog = to;
    else if (!stays || !os_takes_input(his))
        here = to;
    const bool is_circle = place_now(to) == from;
    if (from < to && !is_circle && top_level_of(from) != top_level) at(from).next = to;
    return !stays;
}

void lead_back_from(window_id going) {
    const place_id from = place_now(os_act);
    place_id before = from;
    while (top_level_of(before) == going) before = at(before).before;
    const bool was_led = top_level_of(place_now(before)) == going;
    if (!was_led || !os_is_showing(top_level_of(before))) return;
    const place_id to = begin({top_level_of(before)});
    at(from).next = to;
    if (here == from) here = to;
}

bool is_click_since_act(place_id click, window_id focus) {
    return os_act != place_id::none && click > place_now(os_act) && os_contains(at(click).control, focus);
}

place_id os_here() { return is_away ? place_id::none : here; }
window_id os_top_level_at(place_id place) { return top_level_of(place_now(place)); }
bool os_has_led_on(place_id place) { return os_top_level_at(place) != top_level_of(place); }

bool os_user_has_gone_on() {
    return is_away || (here != place_now(os_act) && at(here).is_chosen && os_takes_input(top_level_of(here)));
}

bool os_is_typed_since_act(place_id key) { return os_act != place_id::none && place_now(key) == place_now(os_act); }

bool os_return_to_shown() {
    const window_id his = top_level_of(at(here).before);
    if (!at(here).stands_in || !os_takes_input(his)) return false;
    const place_id from = here, to = begin({.top_level = his});
    here = at(from).next = to;
    os_activate(his);
    return true;
}

window_id os_came_to_from(window_id top_level) {
    place_id before = here;
    while (before != place_id::none && (top_level_of(before) == top_level || !os_is_showing(top_level_of(before))))
        before = at(before).before;
    return !is_away && os_takes_input(top_level_of(before)) ? top_level_of(before) : window_id::none;
}

} // namespace zalvor
