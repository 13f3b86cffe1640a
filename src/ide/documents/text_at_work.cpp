/*
 * Swaps two states of one document's text: the one a command was given for, and the one the user
 * has typed since. take_up replaces the lines that differ and keeps his view, redo steps and state
 * in work; put_down undoes until his state is back. command_at_work keeps the older text in place
 * while the command runs, and user_has_text reverses that for a time, usually after waiting for
 * the keys to rest. The wait relies on the count and time of presses that note_press keeps as a
 * message filter. A user_has_text that interrupts a command must end before its command_at_work
 * does.
 */
#include "ide/documents/text_at_work.h"

#include "parts/event_pump.h"
#include "platform/windows/pump.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/clocks.h"
#include "runtime/version.h"
#include "session/io.h"
#include "session/keys/key_queue.h"

#include <algorithm>
#include <map>
#include <optional>

namespace zalvor {

namespace {

double latest_press_ms = 0;

// What the user has typed since, while the older text stands in its place.
struct users_text {
    std::uint64_t state;
    text_view view;
    std::optional<text_position> phantom_from;
    std::vector<undo_step> redo;
    line_range typed_on; // the lines that he has changed, as his text has them
    int then;            // how many the older text has in their place
    std::optional<text_place> fault = {};

    text_place place_now(text_place place) const {
        if (place.line >= typed_on.first + then)
            place.line += typed_on.count - then;
        else if (place.line >= typed_on.end())
            place.line = std::max(0, typed_on.end() - 1);
        return place;
    }
};

struct work_in_progress {
    unsigned presses_then;
    int document = 0; // the one whose older text is worked on; 0: none
    text_then text = {};
    std::optional<users_text> users = {};
    bool rests = false; // the user has his text
    bool awaits_enter = false;
};
std::optional<work_in_progress> work;
std::map<int, std::uint64_t> closing; // documents, and the states of their texts

// True takes the message away from whoever would get it next. Only a plain Enter that is the very
// first press counts: with presses_then 41 it must be press 42, so an Enter behind a typed letter
// stays an ordinary key.
bool note_press(queued_message& taken) {
    const auto* const press = taken.as<msg::key_down>();
    if (!press) return false;
    ++evt_presses;
    latest_press_ms = rt_elapsed_ms();
    const bool is_awaited = work && work->awaits_enter && evt_presses == work->presses_then + 1 &&
                            press->code == key::enter && press->shift == shift_state{};
    if (is_awaited) work->awaits_enter = false;
    return is_awaited;
}

document* text_worked_on() { return work ? ed_window_by_id(work->document) : nullptr; }

line_list copy_of(const line_list& lines) {
    line_list copy;
    copy.reserve(lines.size());
    for (const auto& line : lines) copy.push_back(std::make_unique<text_line>(text_line{line->text, line->marks}));
    return copy;
}

// So folds, colours and places of all other lines stay.
line_change lines_that_differ(const text_lines& now, line_list wanted) {
    const int count = int(wanted.size()), most = std::min(now.count(), count);
    const auto is_same = [&](int line, int in_wanted) {
        const text_line& other = *wanted[std::size_t(in_wanted)];
        return now[line].marks == other.marks && now.text(line) == other.text;
    };
    // The second loop stops where the first one ended. With now A A and wanted A, above is 1 and
    // below stays 0, which gives one line to remove at 1 and none to insert; without the
    // subtraction the single wanted line would be counted twice.
    int above = 0, below = 0;
    while (above < most && is_same(above, above)) ++above;
    while (below < most - above && is_same(now.count() - 1 - below, count - 1 - below)) ++below;
    wanted.erase(wanted.end() - below, wanted.end());
    wanted.erase(wanted.begin(), wanted.begin() + above);
    return {above, now.count() - above - below, std::move(wanted)};
}

void take_up() {
    document* const shown = text_worked_on();
    if (!shown || shown->text.state == work->text.state) return;
    edited_text& text = shown->text;
    line_change change = lines_that_differ(text.lines, copy_of(work->text.lines));
    if (change.count == 0 && change.lines.empty()) return;
    // Saved before the edit below, which moves change away and alters the text's state and
    // history.
    work->users = {.state = text.state,
                   .view = text.view,
                   .phantom_from = std::exchange(text.phantom_from, {}),
                   .redo = text.history.exchange_redo({}),
                   .typed_on = {change.first, change.count},
                   .then = int(change.lines.size())};
    const edit_step step(text);
    ed_replace_lines(text, std::move(change));
    ed_set_cursor(text, {std::min(text.cursor.line, text.last_line()), text.cursor.column});
    // The text now passes for the command's own, so ed_has_typed_on doesn't take the swap itself
    // for typing.
    text.state = work->text.state;
}

void put_down() {
    document* const shown = text_worked_on();
    std::optional<users_text> users = std::exchange(work->users, {});
    if (!shown || !users) return;
    edited_text& text = shown->text;
    // The command may have changed the text on top of the swap, so this goes back as many steps as
    // it takes, or until nothing is left to undo.
    while (text.state != users->state && ed_undo_redo(text, false)) {
    }
    // Undoing leaves the command's steps to be redone; the user's own take their place.
    text.history.exchange_redo(std::move(users->redo));
    text.phantom_from = users->phantom_from;
    text.view = users->view;
    for (text_watcher* const watcher : text.watchers) watcher->scrolled();
    // This comes after the view is restored, so that the fault is what he sees in the end.
    if (users->fault) {
        ed_select_nothing(text);
        ed_set_cursor(text, users->place_now(*users->fault));
        ed_show_cursor(text);
    }
    ed_update_caption(*shown);
}

// Who types straight on behind the command's key does so before he could see a question. True: he knows it, and has
// answered by Enter.
bool await_rest(bool or_enter) {
    constexpr double straight_on_ms = 250, rest_ms = 1000, looks_every = 0.02; // the last in seconds
    work->awaits_enter = or_enter;
    const auto has_entered = [&] { return or_enter && !work->awaits_enter; };
    const auto is_typing = [&] {
        // With no press since the command's key 250 ms are enough; after one, a full second must
        // pass since the latest.
        const double enough = evt_presses == work->presses_then ? straight_on_ms : rest_ms;
        return os_press_waits() || rt_elapsed_ms() - latest_press_ms < enough;
    };
    if (is_typing()) evt_pump_until([&] { return has_entered() || !is_typing(); }, looks_every);
    const bool answer = has_entered();
    // Otherwise note_press could still swallow a first Enter that comes after this wait.
    work->awaits_enter = false;
    return answer;
}

} // namespace

text_then ed_text_now(const document& shown) {
    text_then now{.state = shown.text.state};
    now.lines.reserve(std::size_t(shown.text.lines.count()));
    for (int line = 0; line < shown.text.lines.count(); ++line)
        now.lines.push_back(
            std::make_unique<text_line>(text_line{shown.text.lines.text(line), shown.text.lines[line].marks}));
    return now;
}

// Not so if the text has only followed a newer value, or the steps of the tracer.
bool ed_has_typed_on(const document& shown, const text_then& since) {
    return shown.locked == 0 && shown.text.state != since.state && shown.text.state != shown.followed;
}

bool ed_has_typed_on(const document& shown) { return text_worked_on() == &shown && work->users; }

// The first call installs the filter, so earlier presses aren't counted; what matters is the
// difference between two results.
unsigned ed_keys_pressed() {
    static const bool watches = [] {
        evt_add_message_filter(note_press);
        latest_press_ms = rt_elapsed_ms(); // of the very first command's key
        return true;
    }();
    (void)watches;
    return evt_presses;
}

bool ed_command_works() { return work.has_value(); }
bool ed_works_on_another(const document& than) { return work && work->document != 0 && work->document != than.id; }
bool ed_command_awaits_user() { return work && work->rests; }

void ed_hold_lines_typed_since() {
    if (work) evt_hold_typed_lines(work->presses_then);
}

command_at_work::command_at_work(unsigned keys_pressed) { work = {.presses_then = keys_pressed}; }

command_at_work::command_at_work(unsigned keys_pressed, document& shown, text_then text) {
    work = {.presses_then = keys_pressed, .document = shown.id, .text = std::move(text)};
    if (ed_has_typed_on(shown, work->text)) take_up();
}

// put_down finds the document and the user's text through work, so the reset comes last.
command_at_work::~command_at_work() {
    put_down();
    work.reset();
}

// The exchange lets only the outermost of nested objects act: an inner one finds rests already
// set, and neither waits nor swaps anything back.
user_has_text::user_has_text(moment when) : interrupts_work_(work && !std::exchange(work->rests, true)) {
    if (!interrupts_work_) return;
    if (document* const shown = text_worked_on()) {
        work->text = ed_text_now(*shown); // a fix may have put it into its usual form
        put_down();
        is_being_fixed_ = std::exchange(shown->is_being_fixed, false);
    }
    if (when != at_once) has_entered_ = await_rest(when == when_he_rests_or_enters);
}

// What he typed during the interruption is saved by take_up as his latest text, and the command
// goes on with the text that the constructor noted.
user_has_text::~user_has_text() {
    if (!interrupts_work_) return;
    work->rests = false;
    take_up();
    if (document* const shown = text_worked_on()) shown->is_being_fixed = is_being_fixed_;
}

void ed_lead_to_fault(document& shown, text_place fault) {
    {
        // When this ends the older text is in place again, and fault is a place in that one. Noted
        // in users as well, it is carried over into his own text by put_down.
        const user_has_text until_he_rests;
    }
    if (work && work->users) work->users->fault = fault;
    ed_select_nothing(shown.text);
    ed_set_cursor(shown.text, {std::min(fault.line, shown.text.last_line()), fault.column});
    ed_show_cursor(shown.text);
}

void ed_tell_failure(const document& about, std::u32string_view what, std::u32string_view safe) {
    constexpr int unseen = -1;
    const std::u32string told(what);
    const message_box_plan plan{
        .title = product_name, .text = told + U"\n\n" + std::u32string(safe), .icon = box_icon::warning};
    // With this answer the failure goes to the session instead, without the part about what is
    // safe.
    if (ed_ask(&about, plan, unseen).button == unseen) io_write(told + U'\n');
}

void ed_expect_closing(const document& shown, bool closes) {
    closes ? void(closing[shown.id] = shown.text.state) : void(closing.erase(shown.id));
}

// The note holds only for the state it was made with: once an edit has changed the state, it no
// longer counts, though it is still in the map.
bool ed_will_close(const document& shown) {
    const auto known = closing.find(shown.id);
    return known != closing.end() && known->second == shown.text.state;
}

} // namespace zalvor
