/*
 * Carries out ⎕SR as a read that is resumed until it ends. scr_sr checks the arguments, pushes a
 * hold frame with them and an event frame above it, and enters a reading under the number that the
 * event frame keeps. scr_sr_step serves events, takes the keys that are there, then waits to be
 * resumed or lets finish build the result and remove both frames. From the hold frame
 * current_reading can build the reading again if the map lacks it. scr_sr_abandoned and
 * scr_on_ws_event settle what becomes of keys typed after a read.
 */
#include "gui/screens/qsr.h"

#include "codes/messages/workspace_messages.h"
#include "core/safepoint.h"
#include "gui/events/activation.h"
#include "gui/events/event_message.h"
#include "gui/events/going_on.h"
#include "gui/events/qdq.h"
#include "gui/screens/form_screen.h"
#include "gui/screens/sm_class.h"
#include "memory/heap/memory1.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "parts/event_pump.h"
#include "runtime/clocks.h"
#include "runtime/settings/remote_start.h"
#include "session/io.h"
#include "session/keys/key_names.h"
#include "session/log/line_reader.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <map>

namespace zalvor {

namespace {

constexpr std::uint32_t key_code_rank_error = 62;

event_frame* reading_frame() { return si_top<event_frame>(); }

// What the hold frame below keeps, in the workspace: all that a read can be made from again.
enum kept : word { left_argument, right_argument, latest_result, kept_count };

// fields and places run in step, and the position of a cursor is an index into both. If the right
// argument is a name and two references, places holds 1 and 2.
struct field_list {
    std::vector<field_path> fields;
    std::vector<word> places; // of each in the right argument
    std::vector<object_number> objects;
};

bool is_name(held item) { return item->is_character(); }

field_path path_of(held reference) {
    temp_entry numbers{pock_share(reference)};
    if (!numbers->is_numeric() && numbers->item_count() != 0) err_signal(err::domain);
    if (numbers->rank() > 1) err_signal(err::rank);
    if (numbers->item_count() == 0) err_signal(err::length);
    field_path path;
    for (const std::int64_t number : pock_ints(numbers)) {
        // With ⎕IO 1, the reference 2 1 becomes the path {1, 0}; a path counts from 0 whatever ⎕IO
        // is.
        const std::int64_t position = number - quad_io();
        if (position < 0 || position > INT32_MAX) err_signal(err::index);
        path.push_back(int(position));
    }
    return path;
}

// Names of objects and references to fields stand together.
field_list scr_sr_right_arg(const slot& right) {
    if (!right->is_array()) err_signal(err::domain);
    if (right->rank() > 1) err_signal(err::rank);
    field_list list;
    // A simple 1 2 is two items and so two fields; enclosed, it is one reference to a field within
    // a form.
    for (word i = 0; i < right->item_count(); ++i) {
        const temp_entry item{pock_item_at(right, i)};
        if (is_name(item.value)) {
            list.objects.push_back(evt_value_to_object(item.value));
        } else {
            list.fields.push_back(path_of(item.value));
            list.places.push_back(i);
        }
    }
    // Nothing at all is a length error, names alone are a domain error: objects can only go along
    // with fields.
    if (list.fields.empty()) err_signal(list.objects.empty() ? err::length : err::domain);
    return list;
}

std::vector<key_code> exit_keys(held given) {
    if (given->rank() > 1) err_signal(err::rank);
    if (!given->is_character() && !given->is_nested()) err_signal(err::domain);
    std::vector<key_code> keys;
    // In simple text each character is a key of its own; in a nested list each item is the text
    // for one key.
    if (given->is_character()) {
        for (const char32_t c : pock_to_u32(given.get())) keys.push_back(key_code(c));
    } else {
        for (word i = 0; i < given->item_count(); ++i) keys.push_back(io_keycode_from_text(given->items()[i]));
    }
    return keys;
}

std::vector<bool> changed_fields(held given, std::size_t fields) {
    temp_entry bits{pock_share(given)};
    if (bits->rank() > 1) err_signal(err::rank);
    if (bits->item_count() != fields) err_signal(err::length);
    std::vector<bool> changed;
    for (const std::int64_t bit : pock_ints(bits)) {
        if (bit != 0 && bit != 1) err_signal(err::domain);
        changed.push_back(bit == 1);
    }
    return changed;
}

// The result of an earlier read, or the beginning of one.
screen_read::context context_of(const slot& given, const field_list& list) {
    enum place : word { field, row, column, key, flags, changed, most };
    if (!given->is_array()) err_signal(err::domain);
    if (given->rank() > 1) err_signal(err::rank);
    const word count = given->item_count();
    if (count > most) err_signal(err::length);
    screen_read::context from;
    const auto item = [&](word at) { return pock_item_at(given, at); };
    const auto number = [&](word at) {
        temp_entry value{item(at)};
        const std::int64_t given = pock_int(value);
        if (given < INT32_MIN || given > INT32_MAX) err_signal(err::limit);
        return int(given);
    };
    if (count > field) {
        const temp_entry reference{item(field)};
        // Looked up by its path, so the field must be among those of the right argument but may
        // stand elsewhere than in the earlier read.
        const auto found = std::ranges::find(list.fields, path_of(reference.value));
        if (found == list.fields.end()) err_signal(err::index);
        from.cursor.position = int(found - list.fields.begin());
    }
    // Rows and columns count from 1 here whatever ⎕IO is; scr_sr_result adds the 1 again.
    if (count > row) from.cursor.in_contents.y = number(row) - 1;
    if (count > column) from.cursor.in_contents.x = number(column) - 1;
    if (count > flags) from.status = number(flags);
    if (count > key) {
        const temp_entry name{item(key)};
        from.key = io_keycode_from_text(name.value);
    }
    if (count > changed) {
        const temp_entry bits{item(changed)};
        from.changed = changed_fields(bits.value, list.fields.size());
    }
    return from;
}

struct reading {
    field_list list;
    std::unique_ptr<screen_read> read;
    unsigned form_version;
    thread_id thread;
    // ⎕RTL counts from here, so a reading that is built anew starts with the whole time.
    double since = rt_elapsed_ms();
};

// Reads lie within each other when a callback reads a form too. The frame knows the number of its own.
std::map<word, reading> readings;
word latest_reading = 0;
form_display* may_have_keys = nullptr; // typed since its latest read

reading make_reading(const slot& kept) {
    const auto item = [&](word which) { return pock_share(kept->items()[which]); };
    const temp_entry left{item(left_argument)}, right{item(right_argument)}, result{item(latest_result)};
    reading made{scr_sr_right_arg(right), nullptr, scr_form_version(), thr_current_number()};

    std::vector<key_code> exits{keycmd::quit, keycmd::enter, keycmd::exit};
    std::optional<screen_read::context> from;
    if (left->item_count() != 0) {
        if (left->rank() > 1) err_signal(err::rank);
        if (left->item_count() > 2) err_signal(err::length);
        const temp_entry keys{pock_item_at(left, 0)};
        exits = exit_keys(keys.value);
        if (left->item_count() == 2) {
            const temp_entry context{pock_item_at(left, 1)};
            from = context_of(context, made.list);
        }
    }
    // Goes before the context in the left argument, being later; it is empty until park has stored
    // one.
    if (result->item_count() != 0) from = context_of(result, made.list);
    made.read = std::make_unique<screen_read>(made.list.fields, std::move(exits), scr_screen_size());
    made.read->begin(from);
    return made;
}

slot& kept_below(temp_entry& into) {
    // The hold frame lies directly under the event frame, in the order in which scr_sr pushes
    // them.
    into.share(static_cast<holding_frame*>(reading_frame()->below())->value);
    return into;
}

reading& current_reading() {
    const auto found = readings.find(reading_frame()->header_flags);
    if (found != readings.end()) return found->second;
    temp_entry kept; // the workspace has been loaded meanwhile
    // Made before the frame gets its number, so an error here doesn't leave it with the number of
    // a reading that was never entered. The frame's old number isn't kept, since latest_reading
    // may still count up to it for another read.
    reading made = make_reading(kept_below(kept));
    reading_frame()->header_flags = ++latest_reading;
    return readings.emplace(latest_reading, std::move(made)).first->second;
}

held field_reference(const reading& now, int position) {
    temp_entry kept;
    kept_below(kept);
    const temp_entry right{pock_share(kept->items()[right_argument])};
    // The item as the caller wrote it, not one made from the path, so ⎕IO needn't be added back.
    return pock_item_at(right, now.list.places[std::size_t(position)]);
}

held scr_sr_result(const reading& now, const screen_read::context& ended, int more_status = 0) {
    const auto number = [](int value) { return [value] { return pock_from_int(value); }; };
    const auto changed = [&] {
        temp_entry bits{pock_vector_of(0, [](word) { return held{}; })};
        // One field gives a scalar flag, any other number of them a vector.
        pocket* const p = pock_new_shaped(bits, element_type::int8, ended.changed.size() == 1 ? 0 : 1,
                                          std::array<word, 1>{ended.changed.size()}.data());
        std::ranges::copy(ended.changed, p->data<std::int8_t>());
        return bits.give();
    };
    const auto key = [&] {
        const bool none = ended.key == keycmd::no_key || ended.status & read_status::timed_out;
        if (none) return pock_empty_text();
        // Negative codes are commands, which have a text of their own; the others are the
        // character itself.
        return ended.key < 0 ? io_keycode_to_text(ended.key) : pock_from_u32str(std::u32string(1, char32_t(ended.key)));
    };
    const auto at = [&](const cursor_place& cell) { return [&] { return field_reference(now, cell.position); }; };
    const point cursor = ended.cursor.in_contents;
    if (!ended.clicked)
        return pock_strand(at(ended.cursor), number(cursor.y + 1), number(cursor.x + 1), key,
                           number(ended.status | more_status), changed);
    const point clicked = ended.clicked->in_contents;
    return pock_strand(at(ended.cursor), number(cursor.y + 1), number(cursor.x + 1), key,
                       number(ended.status | more_status), changed, at(*ended.clicked), number(clicked.y + 1),
                       number(clicked.x + 1));
}

action finish() {
    // A payload means that an event ends the read and not a key; the status then says so.
    const bool by_event = !reading_frame()->payload.empty();
    reading& now = current_reading();
    if (!by_event && !now.read->has_ended()) now.read->stop(0); // none of its objects is left
    now.read->leave();
    // Built first, as it needs the reading, which the erase below destroys, and the hold frame,
    // which is dropped after that.
    temp_entry result{scr_sr_result(now, now.read->state(), by_event ? read_status::event_waits : 0)};
    scr_build_screen(now.read.get());
    // The number is in the event frame, so this must come before that frame goes. It also tells
    // scr_sr_abandoned that the read has ended by itself.
    readings.erase(reading_frame()->header_flags);
    if (form_display* const display = scr_display()) display->end_read();
    evt_pop_event_frame();
    si_drop_top();
    gui_dq_activate();
    reg.result.take(result);
    return action::act_check_result;
}

// A callback may do anything, also read a form of its own: the read goes on from what it has reached.
void park() {
    const reading& now = current_reading();
    temp_entry result{scr_sr_result(now, now.read->state())};
    temp_entry kept;
    kept_below(kept);
    // Both arguments stay, and the state reached so far becomes the third item. The reading
    // remains in the map as well; the kept value is used only if it is missing there later.
    temp_entry next{pock_strand([&] { return pock_share(kept->items()[left_argument]); },
                                [&] { return pock_share(kept->items()[right_argument]); },
                                [&] { return result.give(); })};
    std::swap(static_cast<holding_frame*>(reading_frame()->below())->value, next.value);
    if (form_display* const display = scr_display()) display->end_read();
}

double seconds_left(const reading& now) {
    constexpr double milliseconds = 1000;
    // Negative means no limit and must differ from 0, which means that time is over. With ⎕RTL 5
    // and 3200 ms gone, 1.8 seconds are left; after 7000 ms it is 0, not -2.
    if (quad_rtl() == 0) return -1;
    return std::max(0.0, quad_rtl() - (rt_elapsed_ms() - now.since) / milliseconds);
}

// As for ⎕DQ: with the last of its objects the read ends.
bool awaited_have_gone() {
    const auto list = reading_frame()->objects.as<slots_frame>();
    return list && list->slots != 0 && evt_awaited_objects(reading_frame()).empty();
}

constexpr event_wait sr_wait{park, awaited_have_gone, finish};

bool another_thread_reads() {
    return std::ranges::any_of(readings, [](const auto& each) {
        const apl_thread* const thread = thr_find(each.second.thread);
        return thread && thread != &thr_self() && thread->state() == thread_state::in_dq;
    });
}

} // namespace

action scr_sr() {
    if (vimo_is_spawned()) err_signal(err::domain, why::disabled_in_this_environment);
    if (!scr_display() || another_thread_reads()) err_signal(err::full_screen);
    if ((*sysfn_sysvar_slot(sysvar::sm))->shape()[0] == 0) err_signal(err::index);
    temp_entry kept{pock_strand([] { return reg.left.empty() ? pock_empty_numeric() : pock_share(reg.left.value); },
                                [] { return pock_share(reg.right.value); }, pock_empty_numeric)};
    // No frame has been pushed yet, so an error in the arguments leaves the stack as it was.
    reading made = make_reading(kept);
    pock_push_hold(kept);
    std::vector<object_number> awaited = made.list.objects;
    if (const object_number form = scr_hosting_form()) awaited.push_back(form);
    evt_dq_prepare(awaited, event_mode::screen_read);
    // Only now is the new event frame on top, where reading_frame finds it.
    reading_frame()->header_flags = ++latest_reading;
    readings.emplace(latest_reading, std::move(made));
    return action::act_resume_operator;
}

action scr_sr_step() {
    if (form_display* const display = scr_display()) display->begin_read(); // whatever comes from now on is the read's
    // Events may change ⎕SM, erase the display or end the read, so the reading and the display are
    // looked up after them.
    PASS_ON(evt_serve_events(sr_wait));
    reading& now = current_reading();
    form_display* const display = scr_display();
    if (!display) err_signal(err::full_screen);
    if (std::exchange(now.form_version, scr_form_version()) != now.form_version) now.read->form_changed();
    display->begin_read(); // again: this is another display if the events have erased the SM object
    while (!now.read->has_ended()) {
        if (now.read->steps_aside()) display->step_aside();
        ws_meet_interrupt(); // no key is taken then: the next read has all that were typed
        const std::optional<screen_key> key = display->next_key();
        if (!key) break;
        if (key->code == keycmd::screen_redraw || key->code == keycmd::reformat) display->lose_picture();
        now.read->take(*key);
    }
    // After the keys: those already typed are taken even if the time has run out.
    const double seconds = seconds_left(now);
    if (!now.read->has_ended() && seconds == 0) now.read->time_is_over();
    if (now.read->has_ended()) return finish();
    scr_build_screen(now.read.get());
    // Resuming leads back into this function, so whatever ends the wait, a key, an event or the
    // time, goes through the same steps again.
    return thr_wait(thread_state::in_dq, [] { return action::act_resume_operator; },
                    {.descriptor = display->descriptor(), .seconds = seconds});
}

void scr_sr_abandoned() {
    // finish erases the reading before it pops the frame, so having nothing to erase here means a
    // regular end and not an interrupt.
    const bool has_ended_by_itself = readings.erase(reading_frame()->header_flags) == 0;
    if (!has_ended_by_itself) screen_read::forget_unfinished();
    form_display* const display = scr_display();
    if (display) display->end_read();
    if (thr_current_number() != 0) return;                   // the session's prompt may wait beside it
    may_have_keys = has_ended_by_itself ? display : nullptr; // what was typed before an interrupt is no line for APL
    evt_next_read_may_come = may_have_keys != nullptr;
}

void scr_on_ws_event(ws_event event) {
    const bool prompt_waits = event == ws_event::after_line ? !io_reads_script() : sess_is_typing();
    const bool dq_waits = event == ws_event::idle && thr_current_number() == 0 && si_top()->is(entry::dq);
    if ((prompt_waits || dq_waits) && may_have_keys) {
        form_display* const display = std::exchange(may_have_keys, nullptr);
        // A waiting prompt gets what was typed; while ⎕DQ waits, the same keys are dropped.
        prompt_waits ? display->leave_keys_to_prompt() : display->forget_keys();
        evt_next_read_may_come = false;
        ide_restore_pending_focus();
    }
    if (event == ws_event::cleared) readings.clear();
    // ⎕SM is then another one without having been assigned. This only marks it; the drawing comes
    // with the next idle or after_line event.
    if (event == ws_event::cleared || event == ws_event::loaded) scr_sm_changed();
    if (event == ws_event::idle || event == ws_event::after_line) scr_show_changes();
}

} // namespace zalvor
