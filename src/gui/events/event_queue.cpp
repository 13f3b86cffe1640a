/*
 * Keeps the items in singly linked lists, one for each APL thread, and chooses which of them the
 * running thread gets next. An item goes in at a place that depends on who raised it, and comes
 * out through one unlinking routine, which keeps the end of the list, the mark of what is held
 * back and the tick state of the object in step. The search starts behind that mark, drops items
 * whose object has gone, passes over those that may not run, and returns the first that may. A key
 * is given its object during the search. Before a new set of objects is served, the items must be
 * marked afresh, which also clears the mark.
 */
#include "gui/events/event_queue.h"

#include "codes/ide_notices.h"
#include "core/threads/scheduler.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_frame.h"
#include "gui/events/lost_control.h"
#include "gui/events/session_events.h"
#include "gui/events/signalling.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

bool shared_variable_changed = false;

// Being a record_head itself, the queue serves as the place before the first item, so that
// inserting and unlinking need no special case at the front. `last` and `passed` have references
// of their own and must change through pock_install or pock_release, while `link` is moved from
// hand to hand.
struct event_queue : record_head { // in thread_record::events; its link is the first item
    held last;
    held passed; // all items up to this one are held back

    static constexpr word type_word = 0x50E5, held_words = 2;
};

constexpr held the_root = held::immediate(root_object);
// Spares evt_purge_queue the walk through all queues when no drop has been queued since the last
// purge.
bool drop_may_wait = false; // in some queue

event_queue* queue_of(const apl_thread& thread) { return thread.record()->events.as<event_queue>(); }
event_queue* own_queue() { return thr_running()->events.as<event_queue>(); }
evt_queue_item* after(const record_head* place) { return place ? place->link.as<evt_queue_item>() : nullptr; }

// Keeps tick_waits of a Timer or TCP object in step with its queue: true when the item goes in,
// false when it comes out, whether it is run or dropped. On the way out the class also learns that
// its tick has been taken. Messages made by ⎕NQ don't count, and an object that has gone has no
// record to update.
void note_tick(const evt_queue_item* item, bool waits) {
    if ((item->event != gui_event::timer && item->event != gui_event::tcp_recv) || item->made_by_nq) return;
    gui_record* const record = pock_object_record_or_null(evt_held_object(item->object));
    if (!record) return;
    record->tick_waits = waits;
    if (!waits) gui_run_base_first(gui_routines_of(record->class_code), &class_routines::tick_taken, record->number);
}

void note_early_select(const evt_queue_item* item) {
    evt_early_select_may_wait |= item->event == gui_event::select && item->came_early;
}

// The reference that `before` had to the item becomes the caller's, and the one that the item had
// to its successor becomes that of `before`; no count changes for either. In the queue a, b with
// both `last` and `passed` at b, taking b out moves both to a. Taking out a sole item leaves them
// empty, since the queue itself must not stand there.
held unlink_after(event_queue* queue, record_head* before) { // one reference for the caller
    evt_queue_item* const item = after(before);
    before->link = std::exchange(item->link, held{});
    const held neighbour = before == queue ? held{} : held(before);
    if (queue->last == held(item)) pock_install(queue->last, neighbour);
    if (queue->passed == held(item)) pock_install(queue->passed, neighbour);
    note_tick(item, false);
    ide_notice(notice::events);
    return item;
}

bool is_repeated(const evt_queue_item* key) { return key->numbers.at[event_numbers::repeated] != 0; }

// A key goes to the object that has the focus when its turn comes, in the window that the user is in by then.
object_number addressee(const evt_queue_item* item) {
    // An item with an object keeps to it, and gives 0 once that object has gone. Only a window's
    // key without one goes on to the focus.
    if (item->object || !evt_is_key(item)) return evt_held_object(item->object);
    // 0 makes evt_next_queued_event drop the key, so the repeats of a key held down don't run on
    // into what its first press has led to.
    if (is_repeated(item) && os_has_led_on(evt_act_behind(item))) return 0;
    const window_id typed_into = os_top_level_at(evt_act_behind(item)), focus = os_last_focus(typed_into);
    const object_number object = gui_object_of_window(focus == window_id::none ? typed_into : focus);
    return gui_is_live(object) && !pock_object_record(object).silenced ? object : 0;
}

// Raises the Change of the field in which the user has typed before this event. The Change, and all that is raised with
// it, gets in front of the event.
void raise_change_before(const slot& item) {
    // What gets raised is recognised by its place behind the old last item, which therefore has to
    // be remembered, with a reference, before anything is raised.
    const temp_entry last{pock_share(own_queue()->last)};
    evt_raise_pending_change({evt_item(item)->event, addressee(evt_item(item))});
    auto* const end = last.value.as<record_head>();
    if (end->link.empty()) return;
    event_queue* const queue = own_queue();
    record_head* before = queue;
    while (after(before) != evt_item(item)) before = after(before);
    // From a, E, b with the new C behind b, where E is the event: b is cut off from C, a is linked
    // to C, and the last of the new items, here C too, to E. That gives a, C, E, b, and `last`
    // goes back to b.
    const held raised = std::exchange(end->link, held{});
    queue->last.as<record_head>()->link = std::exchange(before->link, raised);
    pock_install(queue->last, last.value);
}

// A suspended thread is woken only if events run at the prompt; threads in other states find the
// item when they next look.
void wake_for_event(apl_thread& thread) {
    if (thread.state() == thread_state::in_dq || (thread.state() == thread_state::suspended && evt_runs_at_prompt()))
        thr_wake(thread);
}

record_head* latest_of(event_queue* queue) { return queue->last ? queue->last.as<record_head>() : queue; }

// Far behind thousands of messages that a program has sent, nobody waits for the effect of a key.
record_head* place_before_input(event_queue* queue) {
    constexpr int farthest = 1000;
    // Nothing goes in among the items that are held back at the beginning, as `passed` vouches for
    // all that is in front of it.
    record_head* before = queue->passed ? queue->passed.as<record_head>() : queue;
    for (int steps = 0; steps < farthest; ++steps) {
        const evt_queue_item* const item = after(before);
        // Input that is held back is stepped over, so the effect may land behind it. Without an
        // item here, `before` is the last one, and the effect goes to the end.
        if (!item || (item->runnable && item->is_input)) return before;
        before = after(before);
    }
    return latest_of(queue);
}

// `input` differs from `back` only in the is_input mark that pock_queue_event_item sets, not in
// the place.
record_head* place_at(event_queue* queue, queue_end end) {
    switch (end) {
    case queue_end::front: return queue;
    case queue_end::before_later_input: return place_before_input(queue);
    case queue_end::back:
    case queue_end::input: break;
    }
    return latest_of(queue);
}

bool is_click(const evt_queue_item* item) {
    return !item->made_by_nq && (item->event == gui_event::mouse_down || item->event == gui_event::mouse_dbl_click);
}

// A click ends the search in its own thread's queue only; those of the other threads are still
// looked through. A thread without a queue has nothing to offer.
held take_typed_since_act() { // the first, up to a click; empty: there is none
    for (const apl_thread* thread : thr_all())
        for (record_head* before = queue_of(*thread); evt_queue_item* const item = after(before); before = item)
            if (is_click(item))
                break;
            else if (evt_is_key(item) && os_is_typed_since_act(evt_act_behind(item)))
                return unlink_after(queue_of(*thread), before);
    return {};
}

bool waits(bool (*wanted)(const evt_queue_item*)) {
    const evt_queue_item* item = after(own_queue());
    while (item && !wanted(item)) item = after(item);
    return item;
}

// What a Change opens is not what the user waits for.
place_id act_behind(gui_event::number event) {
    // A key press that comes while no act is being worked on is itself the act, and gets the place
    // where the user is now.
    if (event == gui_event::change) return place_id::none;
    return event == gui_event::key_press && os_act == place_id::none ? os_here() : os_act;
}

// It types, deletes, or moves the caret.
bool edits_text(const evt_queue_item* item) {
    if (!evt_is_key(item)) return false;
    const double character = item->numbers.at[0];
    const key code{std::uint8_t(item->numbers.at[1])};
    const shift_state shift = shift_state::of(int(item->numbers.at[2]));
    const bool moves = code >= key::page_up && code <= key::down;
    // The letter a, character 97, counts, and so does Shift with it. Enter, character 13, is below
    // the space and no moving or deleting key, so it doesn't. With Alt or Control a key is taken
    // for a command.
    return !shift.alt && !shift.control && (character >= U' ' || moves || code == key::backspace || code == key::del);
}

// Whether this key is text that waits for a field which is away for a moment: see lost_control.h. It waits as long as
// the user types only text, Tab and Enter after it. Text before a click, for example, doesn't wait.
bool awaits_field(const evt_queue_item* item, object_number holder) {
    if (!edits_text(item) || !evt_awaits_lost_field(holder)) return false;
    const auto types_on = [](const evt_queue_item* later) {
        const key code{evt_is_key(later) ? std::uint8_t(later->numbers.at[1]) : std::uint8_t{}};
        return edits_text(later) || code == key::tab || code == key::enter;
    };
    // Passes over what is not input, and stops at the first input that is not typing on. Having
    // reached the end means that the key waits: with Tab and b behind a, a waits; with a click
    // behind it, it doesn't.
    while ((item = after(item)) && (!item->is_input || types_on(item))) {
    }
    return !item;
}

// The item may be null. A key is compared by the object that would get it now, so the answer can
// change with the focus.
bool is_same(const evt_queue_item* item, const raised_event& event) {
    return item && item->event == event.number && !item->made_by_nq && addressee(item) == event.object &&
           item->numbers.at[0] == event.numbers.at[0] && item->numbers.at[1] == event.numbers.at[1];
}

} // namespace

// The place travels as a double like the other numbers; its 32 bits fit into one exactly.
place_id evt_act_behind(const evt_queue_item* item) { return place_id(item->numbers.at[event_numbers::act]); }
bool evt_is_key(const evt_queue_item* item) { return item->event == gui_event::key_press && !item->made_by_nq; }

// Whether the form that has a key takes part may change with each event.
bool evt_may_run(const evt_queue_item* item) {
    return item->runnable && (!evt_is_key(item) || gui_takes_part(addressee(item)));
}

// The Root is an immediate value and needs no reference. Others are held by the pocket in their
// space; 0 or an object that has gone gives an empty value.
held evt_hold_object(object_number object) {
    if (object == root_object) return the_root;
    const space_record* const space = gui_is_live(object) ? pock_object_space(object) : nullptr;
    return space ? pock_share(pock_object_in(space)) : held{};
}

// A live object with the right number is not enough, as it may be a later one. If 7 has been
// destroyed and a new object is 7, the pocket in the new one's space is another, and the answer is
// 0.
object_number evt_held_object(held object) {
    if (!object.is_pocket()) return object == the_root ? root_object : 0;
    const auto number = object_number(object.as<object_pocket>()->number);
    const space_record* const space = gui_is_live(number) ? pock_object_space(number) : nullptr;
    return space && held(pock_object_in(space)) == object ? number : 0;
}

held pock_new_event_item(const raised_event& event) {
    evt_queue_item* const item = oo_new_record<evt_queue_item>();
    item->object = evt_hold_object(event.object);
    item->related = evt_hold_object(event.related);
    if (event.extra) item->extra = pock_share(event.extra->value);
    item->numbers = event.numbers;
    // The constructor of event_numbers takes seven numbers at most, so this last place is free to
    // be overwritten.
    item->numbers.at[event_numbers::act] = double(act_behind(event.number));
    item->event = event.number;
    item->runnable = true;
    return item;
}

object_number evt_item_object(const slot& item) { return evt_held_object(evt_item(item)->object); }

// The queue takes its own reference, and the caller keeps his. The queue is that of the thread
// that owns `object`, made at its first event, and need not be the running thread's.
void pock_queue_event_item(object_number object, const slot& item, queue_end at) {
    apl_thread& owner = evt_owning_thread(object);
    if (!queue_of(owner)) {
        const held made = oo_new_record<event_queue>();
        owner.record()->events = made;
    }
    event_queue* const queue = queue_of(owner);
    record_head* const before = place_at(queue, at);
    evt_item(item)->is_input = at == queue_end::input;
    evt_item(item)->link = std::exchange(before->link, pock_share(item.value));
    if (evt_item(item)->link.empty()) pock_install(queue->last, item.value);
    // An item at the front lies before the mark, where the search would never look at it.
    if (at == queue_end::front) pock_release(queue->passed);
    note_tick(evt_item(item), true);
    drop_may_wait |= evt_item(item)->event == gui_event::drag_drop;
    note_early_select(evt_item(item));
    wake_for_event(owner);
    ide_notice(notice::events);
}

held evt_next_queued_event(events_of which) {
    // Comes before the test for a queue, because queueing this event can be what makes one.
    if (std::exchange(shared_variable_changed, false)) evt_signal_event({gui_event::dde, root_object});
    if (!own_queue()) return {};
    if (evt_has_lost_control() && waits(evt_is_key)) evt_give_back_focus();
    event_queue* const queue = own_queue();
    record_head* before = queue->passed ? queue->passed.as<record_head>() : queue;
    // `passed` may advance only over an unbroken run of items that stay as they are until the next
    // evt_hold_back_events. A key ends the run, since the focus may move, and a search for session
    // events proves nothing about the others.
    bool stays_held_back = true;     // all up to there
    object_number without_field = 0; // a form, for a moment
    const auto waits_for_field = [&](const evt_queue_item* item, object_number object) {
        const auto form = [=] { return gui_find_ancestor(object, gui_is_desktop_window); };
        if (!without_field && awaits_field(item, object)) without_field = form();
        // Once one key waits for its field, later input for the same form waits too, even Enter,
        // which would not wait by itself. Otherwise it would overtake the text typed before it.
        return without_field && item->is_input && form() == without_field;
    };
    while (evt_queue_item* const item = after(before)) {
        const object_number object = addressee(item);
        if (object == 0) {
            // `before` stays where it is, since the next item has moved up behind it.
            const temp_entry dead{unlink_after(queue, before)};
        } else if (evt_may_run(item) && (which == events_of::all || ide_object_in_session(object)) &&
                   !waits_for_field(item, object)) {
            // The Change now stands in front of this item, so the search starts again and finds it
            // first.
            if (!item->made_by_nq && evt_ends_pending_change({item->event, object})) {
                raise_change_before(temp_entry{pock_share(held(item))});
                return evt_next_queued_event(which);
            }
            // From here on the key belongs to this object, even if its callback moves the focus.
            if (item->object.empty()) item->object = evt_hold_object(object);
            return unlink_after(queue, before);
        } else {
            before = item;
            stays_held_back &= which == events_of::all && !evt_is_key(item);
            if (stays_held_back) pock_install(queue->passed, item);
        }
    }
    return {};
}

held evt_idle_event() {
    const bool bound = evt_is_queued_for(pock_event_action(root_object, gui_event::idle));
    return bound ? pock_new_event_item({gui_event::idle, root_object}) : held{};
}

// Must run whenever the set of objects that may run changes, since `runnable` and `passed` hold
// only for the set they were made for. Items held back earlier can become runnable again here, but
// came_early stays set once it is. A key without an object is judged as object 0.
void evt_hold_back_events(bool (*may_run)(object_number)) {
    event_queue* const queue = own_queue();
    if (queue) pock_release(queue->passed);
    for (evt_queue_item* item = after(queue); item; item = after(item)) {
        item->runnable = may_run(evt_held_object(item->object));
        item->came_early |= !item->runnable && !item->made_by_nq;
        note_early_select(item);
    }
}

bool evt_renew_queued_event(const raised_event& event) {
    for (evt_queue_item* item = after(own_queue()); item; item = after(item))
        if (item->event == event.number && !item->made_by_nq && addressee(item) == event.object) {
            // Copies the numbers up to, but not including, the act, so the waiting item keeps its
            // place and the act that first raised it.
            std::copy_n(event.numbers.at, event_numbers::act, item->numbers.at);
            return true;
        }
    return false;
}

// Afterwards addressee() answers with the stored object and no longer follows the focus. A key
// that nobody would get now stays without an object.
void evt_address_waiting_keys() {
    for (evt_queue_item* item = after(own_queue()); item; item = after(item))
        if (item->event == gui_event::key_press && item->object.empty())
            item->object = evt_hold_object(addressee(item));
}

void evt_refuse_early_presses() {
    const object_number his = gui_object_of_window(os_top_level_at(os_here()));
    if (gui_is_live(his) && evt_owning_thread(his).record() == thr_running() && os_return_to_dialog())
        os_activate(os_top_level_at(os_here())); // the desktop may have gone to the form behind it
    event_queue* const queue = own_queue();
    for (record_head* before = queue; evt_queue_item* const item = after(before);)
        if (!item->runnable && (is_click(item) || item->event == gui_event::context_menu) &&
            os_stays_before(evt_act_behind(item)))
            temp_entry{unlink_after(queue, before)}.release();
        else
            before = item;
}

// A click since the act, there or elsewhere, closes a menu that opens only now. What he typed before that is for it.
void evt_type_on_in_box() {
    // Settled before any key is taken, as the keys typed into the box may change the answer.
    const bool closes = os_act != place_id::none && (os_user_has_gone_on() || waits(is_click));
    while (os_box_is_open())
        if (const temp_entry key{take_typed_since_act()}; key.empty())
            return closes ? os_close_pop_ups() : void();
        else if (!is_repeated(evt_item(key)))
            gui_windows.type_into_box(key);
}

// A key without an object is not void, and is offered to `wanted`. The item has a reference of its
// own while `wanted` looks at it, and its place is searched for only afterwards.
void evt_discard_first_event(const std::function<bool(const slot& item)>& wanted) {
    const auto is_void = [](const evt_queue_item* item) { return item->object && !evt_held_object(item->object); };
    temp_entry item{own_queue() ? pock_share(own_queue()->link) : held{}};
    while (item && (is_void(evt_item(item)) || !wanted(item))) item.set(pock_share(evt_item(item)->link));
    if (item.empty()) return;
    record_head* before = own_queue();
    while (after(before) != evt_item(item)) before = after(before);
    item.set(unlink_after(own_queue(), before));
}

// Each item is kept alive during its visit. If the visit unlinks it, its link is empty, and the
// walk through this thread's queue ends there.
void evt_each_queued_event(const std::function<void(apl_thread& owner, const slot& item)>& visit) {
    for (apl_thread* const thread : thr_all()) {
        temp_entry item{queue_of(*thread) ? pock_share(queue_of(*thread)->link) : held{}};
        for (; item; item.set(pock_share(evt_item(item)->link))) visit(*thread, item);
    }
}

void evt_discard_queued(std::uint16_t id) {
    for (const apl_thread* const thread : thr_all()) {
        event_queue* const queue = queue_of(*thread);
        record_head* before = queue;
        while (after(before) && after(before)->id != id) before = after(before);
        if (after(before)) return temp_entry{unlink_after(queue, before)}.release();
    }
}

// The event being run has left the queue already, so the innermost frame is asked before the items
// that wait.
bool evt_is_pending(const raised_event& event) {
    const event_frame* const frame = evt_innermost_event_frame();
    if (frame && is_same(frame->payload.as<evt_queue_item>(), event)) return true;
    for (const evt_queue_item* item = after(own_queue()); item; item = after(item))
        if (is_same(item, event)) return true;
    return false;
}

// Counts for thread 0, and leaves out what the search would drop: events of objects that have
// gone, and keys that nobody would get now.
word evt_session_queue_length() {
    word length = 0;
    for (const evt_queue_item* item = after(queue_of(*thr_find(0))); item; item = after(item))
        length += addressee(item) != 0;
    return length;
}

// In a workspace that has been loaded: what the user did in the saved one is past.
void evt_keep_events_of_nq() {
    event_queue* const queue = own_queue();
    for (record_head* before = queue; evt_queue_item* const item = after(before);) {
        // Ids and places belong to the session that gave them out, and mean nothing in this one.
        item->id = 0;
        item->numbers.at[event_numbers::act] = double(place_id::none);
        if (item->made_by_nq)
            before = item;
        else
            temp_entry{unlink_after(queue, before)}.release();
    }
}

// The object's own events have become void by themselves. All drops that wait are void, too: the user aimed them while
// the object was there.
void evt_purge_queue() {
    // An item without an object that is no key has the addressee 0, so releasing the object is
    // enough: the next search drops the item. No valid drop is left then, and the flag can be
    // cleared until another is queued.
    evt_wake_waiters();
    if (!std::exchange(drop_may_wait, false)) return;
    for (const apl_thread* thread : thr_all())
        for (evt_queue_item* item = after(queue_of(*thread)); item; item = after(item))
            if (item->event == gui_event::drag_drop) pock_release(item->object);
}

void evt_hand_over_queue(word from_thread, word to_thread) {
    apl_thread *const from = thr_find(thread_id(from_thread)), *const to = thr_find(thread_id(to_thread));
    if (!from || !to || !after(queue_of(*from))) return;
    if (event_queue* const taker = queue_of(*to); after(taker)) {
        // With x, y in the taker and a, b in the other, the result is x, y, a, b. The link is
        // moved out first, so that releasing the old queue doesn't take its items along. The
        // taker's `passed` stays right, since nothing changes in front of it.
        taker->last.as<record_head>()->link = std::exchange(queue_of(*from)->link, held{});
        pock_install(taker->last, queue_of(*from)->last);
        pock_release(from->record()->events);
    } else {
        // The taker has no items, so the whole queue changes hands, with its `last` and `passed`.
        std::swap(from->record()->events, to->record()->events);
    }
    wake_for_event(*to);
}

void evt_note_shared_variable_change() {
    shared_variable_changed = true;
    evt_wake_waiters();
}

// Only threads in ⎕DQ are woken; each then looks for itself whether it has to go on waiting.
void evt_wake_waiters() {
    for (apl_thread* thread : thr_all())
        if (thread->state() == thread_state::in_dq) thr_wake(*thread);
}

} // namespace zalvor
