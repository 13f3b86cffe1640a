/*
 * Measures time and counts calls per line, in a tree of records where a function has one record
 * for each path that led to it. The current position names a record and a line; entering a
 * function descends to a child, leaving returns to the parent's calling line. A move closes the
 * open interval at the old position and opens one at the new, so the two calls must stay in pairs.
 * When threads take turns, their positions are parked by thread number. The data outlive a stop
 * and go when cleared.
 */
#include "core/functions/profile.h"

#include "core/doors/bytecode.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/parse.h"
#include "core/threads/scheduler.h"
#include "core/threads/view.h"
#include "spaces/space_paths.h"

#include <algorithm>
#include <unordered_map>

namespace zalvor {

// While this is true, all has a value; the hooks below rely on it and don't test.
bool profile_active = false;

namespace {

struct position {
    profile_index record = profile_top_level;
    int line = profile_no_line;
};

struct collector : profile_data {
    position current;
    std::unordered_map<thread_id, position> waiting; // of the other threads
    std::unordered_map<std::u16string, profile_index> name_numbers;
};
// Empty until the first start. A later start adds to what is there.
std::optional<collector> all;

double read_timer() { return rt_timer_seconds(all->timer); }

profile_slot& sysfn_profile_line_slot(position at) {
    profile_record& record = all->records[at.record];
    if (at.line == profile_no_line) return record.own;
    if (std::size_t(at.line) >= record.lines.size()) record.lines.resize(at.line + 1);
    return record.lines[at.line];
}

// The collector's own work lies between a closing and the next opening, and is charged to nobody.
void close_interval(position at, double now) {
    profile_slot& slot = sysfn_profile_line_slot(at);
    --slot.open;
    ++slot.timings;
    // Opening has subtracted its time and closing adds its own: opened at 10.0 and closed at 12.5,
    // the slot gains 2.5. In between the sum is off by the start time, and open tells how many
    // such intervals are pending.
    slot.seconds += now;
}
void close_interval() { close_interval(all->current, read_timer()); }
void open_interval() {
    profile_slot& slot = sysfn_profile_line_slot(all->current);
    ++slot.open;
    // The timer is read last, after the slot has been found or made.
    slot.seconds -= read_timer();
}

// Processor time goes to the thread that runs; other time passes for all of them.
bool runs_on_while_waiting() { return all->mode != profile_mode::cpu; }

profile_index name_of(held function) {
    symtab_entry* const entry = tfn_own_name(function);
    const std::u16string name = entry ? ns_qualified_name_of(entry) : u"<unnamed dfn>";
    // The number is the name's place in names. Functions with the same qualified name share it, as
    // do all direct functions without a name.
    const auto [place, is_new] = all->name_numbers.try_emplace(name, all->names.size());
    if (is_new) all->names.push_back(name);
    return place->second;
}

// Finds or adds the child for this name and calling line. A function called from two lines of its
// caller gets two records, and a recursion goes one record deeper at each call.
void descend(profile_index name, unsigned first_line = 0) {
    const auto [parent, line] = all->current;
    const std::vector<profile_index>& children = all->records[parent].children;
    const auto known = std::ranges::find_if(children, [&, from = line](profile_index child) {
        return all->records[child].name == name && all->records[child].calling_line == from;
    });
    if (known != children.end()) return void(all->current = {*known});
    const auto added = profile_index(all->records.size());
    profile_record& record = all->records.emplace_back();
    record.parent = parent;
    record.calling_line = line;
    record.name = name;
    record.first_line = first_line;
    // The parent is reached by its index again, because adding the record may have moved them all.
    all->records[parent].children.push_back(added);
    all->current = {added};
}

// The functions that the running thread is in already get their records.
void sysfn_profile_rebuild_path() {
    struct call {
        profile_index name;
        unsigned line, first_line;
    };
    std::vector<call> path;
    const std::vector<si_level> levels = si_levels();
    auto level = levels.begin();
    for (si_frame* f = si_top(); !si_ends_thread(f); f = f->below())
        if (level != levels.end() && level->frame == f) {
            path.push_back({name_of(level->function), level->line, tfn_own_lines(level->function).first});
            ++level;
        } else if (si_is_level(f)) { // the state indicator doesn't show it
            path.push_back({name_of(f), 0, 0});
        }
    all->current = {};
    // The stack was walked from the top down, so the outermost call is at the back. If f has
    // called g, f is entered first and its line set, and that becomes the calling line of g.
    for (; !path.empty(); path.pop_back()) {
        descend(path.back().name, path.back().first_line);
        all->current.line = int(path.back().line);
        sysfn_profile_line_slot(all->current); // makes the line's slot: ⎕PROFILE adds the times of its calls there
    }
    open_interval();
}

// Called from the same definition, it has its caller's name: no need to search the stack in a recursion.
bool stands_in_caller(dfn_frame* call) {
    si_frame* caller = call->below();
    while (!si_is_level(caller) && !si_begins_stack(caller)) caller = caller->below();
    return is_dfn(caller) && dfn_same_definition(call, static_cast<dfn_frame*>(caller));
}

// In cpu mode the interval ends here. In the others it stays open while the thread waits, and the
// position is kept to close it later.
void sysfn_profile_thread_suspend() {
    if (!runs_on_while_waiting()) close_interval();
    all->waiting[thr_self().number] = all->current;
}

void sysfn_profile_thread_resume() {
    const auto known = all->waiting.extract(thr_self().number);
    // A thread without a parked position hasn't been seen since the start: its path is built from
    // its stack, which also opens its interval.
    if (known.empty()) return sysfn_profile_rebuild_path();
    all->current = known.mapped();
    if (!runs_on_while_waiting()) open_interval();
}

// A thread that ends while parked may still have an open interval, which would otherwise stay
// pending.
void sysfn_profile_thread_end(thread_id number) {
    const auto known = all->waiting.extract(number);
    if (!known.empty() && runs_on_while_waiting()) close_interval(known.mapped(), read_timer());
}

constexpr turn_watcher turns{sysfn_profile_thread_suspend, sysfn_profile_thread_resume, sysfn_profile_thread_end};

void set_active(bool active) {
    // Adds 1, 0 or -1 to the watchers: setting the same state twice counts nothing.
    bc_watchers += int(active) - int(std::exchange(profile_active, active));
    thr_turn_watcher = active ? &turns : nullptr;
}

} // namespace

const profile_data* sysfn_profile_collected() { return all ? &*all : nullptr; }

void sysfn_profile_start(profile_mode mode, timer_kind timer) {
    // Starting twice changes nothing. The mode and timer of the first start hold until the data
    // are cleared.
    if (profile_active) return;
    if (!all) {
        all.emplace();
        all->mode = mode;
        all->timer = timer;
    }
    sysfn_profile_rebuild_path();
    set_active(true);
}

// The caller gives the time, so all pending intervals end at the same moment.
void sysfn_profile_stop(double now) {
    if (!profile_active) return;
    close_interval(all->current, now);
    if (runs_on_while_waiting())
        for (const auto& [number, at] : all->waiting) close_interval(at, now);
    all->waiting.clear();
    set_active(false);
}

void sysfn_profile_clear() {
    // Switched off first, so that no hook is active when the data are gone.
    set_active(false);
    all.reset();
}

void sysfn_profile_ws_event(ws_event event) {
    if (event == ws_event::teardown || event == ws_event::cleared) sysfn_profile_clear();
}

void sysfn_profile_enter_function() {
    close_interval();
    si_frame* const call = si_top();
    const bool inner = is_dfn(call) && stands_in_caller(si_top<dfn_frame>());
    const held function = inner ? held{} : si_function_of(call);
    const profile_record& caller = all->records[all->current.record];
    // Name and first line are passed by value, as descend may move the records that caller refers
    // to.
    inner ? descend(caller.name, caller.first_line) : descend(name_of(function), tfn_own_lines(function).first);
    profile_slot& own = all->records[all->current.record].own;
    ++own.calls;
    // A direct function that is called from within itself has another `function`, or none.
    own.counted_calls += !is_dfn(call) || function == held(call);
    open_interval();
    if (is_dfn(call)) sysfn_profile_count_line(dfn_line_at(si_top<dfn_frame>(), si_top<dfn_frame>()->body));
}

// At top level there is no parent to return to. Otherwise the caller's line is charged again for
// the rest of its statement.
void sysfn_profile_leave_function() {
    if (all->current.record == profile_top_level) return;
    close_interval();
    const profile_record& left = all->records[all->current.record];
    all->current = {left.parent, left.calling_line};
    open_interval();
}

profile_external_call::profile_external_call() {
    close_interval();
    descend(name_of(reg.function));
    record_ = all->current.record;
    ++all->records[record_].own.calls;
    ++all->records[record_].own.counted_calls;
    open_interval();
}

profile_external_call::~profile_external_call() { // a callback may have stopped the profiler, or begun anew
    // The record tells whether the profiler still stands where the constructor put it; if not,
    // there is nothing of this call to close.
    if (profile_active && all->current.record == record_) sysfn_profile_leave_function();
}

void sysfn_profile_count_line(unsigned line) {
    if (all->current.record == profile_top_level) return;
    close_interval();
    all->current.line = int(line - all->records[all->current.record].first_line);
    profile_slot& slot = sysfn_profile_line_slot(all->current);
    ++slot.calls;
    ++slot.counted_calls;
    open_interval();
}

} // namespace zalvor
