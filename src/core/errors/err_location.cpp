// After an error: the record of where it happened, from which the report and ⎕DM are made.
#include "core/errors/caught.h"
#include "core/errors/unwind.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/statements.h"
#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

namespace {

// The answer may lie at the far end of a deep recursion, through which the error is passed up from trap to trap. So a
// search leaves a trail: a number in the upper half of the type words of its record and of the frames that it went past
// (si_takes_notes). The next search that meets the trail takes its answer from that record.
// With f←{11::⎕SIGNAL 11 ⋄ ⍵=0:÷0 ⋄ 1+∇⍵-1}, the ÷0 of f 2 fails in the third call, and the search for the function's
// name goes past all three. The trap there passes the error to the second call, and the trap of that one to the first:
// both searches meet the trail at once. Past that function's outermost call there may be operators for a long way: so
// the trail goes on there, and says that nothing more is to be found.
//
// A trail leads to the call of a hidden function, which is shown in place of what fails within it, or to the definition
// that a direct function stands in.
enum class leads_to : word { nothing, locked_call, builtin_call, definition, past_definition, count = 8 };
constexpr unsigned trail_shift = 32;
constexpr word trail_numbers = word(1) << 28; // the highest bits are for the views of threads

word trail_of(const pocket* p) { return p->type >> trail_shift; }
void set_trail(pocket* p, word trail) { p->type = std::uint32_t(p->type) | trail << trail_shift; }
leads_to end_of_trail(held record) {
    return record ? leads_to(trail_of(record.get()) % word(leads_to::count)) : leads_to::nothing;
}

word new_trail(leads_to end) { // a serial number, and in the lowest bits what it leads to
    static word latest = 0;
    latest = (latest + word(leads_to::count)) % trail_numbers;
    return latest + word(end);
}

template <class Test> void lay_trail(word trail, si_frame* from, Test goes_on) {
    for (si_frame* f = from; goes_on(f) && trail_of(f) != trail; f = f->below())
        if (si_takes_notes(f)) set_trail(f, trail);
}

constexpr unsigned near = 64; // frames

// When the trail is near, it is led on to where the search began.
template <class Test> bool joins_trail(word trail, si_frame* from, Test goes_on) {
    si_frame* f = from;
    for (unsigned steps = 0; steps < near && goes_on(f); ++steps, f = f->below())
        if (trail_of(f) == trail) {
            lay_trail(trail, from, goes_on);
            return true;
        }
    return false;
}

// Whether this error shows in the same call of a hidden function as the previous one.
bool is_hidden_like(held previous) {
    const leads_to end = end_of_trail(previous);
    if (end != leads_to::locked_call && end != leads_to::builtin_call) return false;
    return joins_trail(trail_of(previous.get()), si_top(), [&](si_frame* f) {
        if (si_is_suspended(f) || si_begins_stack(f)) return false;
        return end == leads_to::locked_call || !si_is_users_function(f);
    });
}

bool stands_in(const dfn_frame* dfn, held function) {
    if (is_tfn(function)) return function.as<function_object>()->code == dfn->code;
    return is_dfn(function) && dfn_same_definition(function.as<dfn_frame>(), dfn);
}

// The function that a direct one stands in, if it has a name: the search of dfn_home_frame, which goes down a recursion
// and past operators.
void name_direct_function(context_frame* record, dfn_frame* dfn, held previous) {
    // `found` is a function that has a name, or none. Without it the search stops at operators: nothing would tell
    // whose trail lies behind them.
    const auto goes_on = [&](si_frame* f, held found) {
        if (!is_dfn(f))
            return (f->frame_class() != frame_kind::context || f->is_context(entry::execute)) && !si_begins_stack(f);
        const bool is_operator = static_cast<dfn_frame*>(f)->kind_of() != dfn_frame::function;
        return !si_is_suspended(f) && (stands_in(dfn, f) || (found && is_operator));
    };
    const auto is_on = [](word trail, si_frame* f) {
        return trail_of(f) / word(leads_to::count) == trail / word(leads_to::count);
    };

    word trail = 0;
    held function = previous ? previous.as<context_frame>()->function : held{};
    si_frame* home = dfn;
    if (end_of_trail(previous) == leads_to::definition && (!function || stands_in(dfn, function))) {
        si_frame* f = dfn;
        for (unsigned steps = 0; trail == 0 && steps < near && goes_on(f, function); ++steps, f = f->below()) {
            if (stands_in(dfn, f)) home = f;
            if (!is_on(trail_of(previous.get()), f)) continue;
            trail = trail_of(previous.get());
            if (trail_of(f) == trail) home = nullptr; // the function is the one of the previous error
        }
    }
    if (trail == 0) {
        trail = new_trail(leads_to::definition);
        home = dfn_home_frame(dfn, true);
    }
    if (home) function = is_dfn(home) ? held(home) : static_cast<context_frame*>(home)->function;
    if (tfn_own_name(function)) record->function = pock_share(function);
    set_trail(record, trail);
    const word past = trail - word(leads_to::definition) + word(leads_to::past_definition);
    bool is_past = false;
    for (si_frame* f = dfn; goes_on(f, record->function) && !is_on(trail, f); f = f->below()) {
        if (si_takes_notes(f)) set_trail(f, is_past ? past : trail);
        is_past |= f == home;
    }
}

// Where a level stands in its code.
struct place {
    held code, names;
    word offset;
};

// Stepping over a frame gives the state of its caller.
void step_out(const si_frame* f, place& at) {
    if (f->frame_class() == frame_kind::context) {
        const auto c = static_cast<const context_frame*>(f);
        at = {c->code, c->names, c->statement_offset};
    } else if (is_dfn(f)) {
        const auto d = static_cast<const dfn_frame*>(f);
        at = {d->caller_code ? d->caller_code : d->code, d->caller_names ? d->caller_names : d->names,
              d->caller_statement};
    }
}

// The function and its line, of the nearest level that is no execute.
void note_function(context_frame* record, si_frame* level, word offset, held previous) {
    const auto note_kind = [&](const si_frame* f) {
        if (record->entry_type() == entry::none) record->set_entry_type(f->entry_type());
    };
    for (si_frame* f = level; f && !si_begins_stack(f); f = f->below()) {
        if (is_dfn(f)) {
            if (const auto dfn = static_cast<dfn_frame*>(f); !si_is_suspended(dfn)) { // else the line was typed
                name_direct_function(record, dfn, previous);
                record->line = tfn_own_lines(record->function).number_of(dfn_line_at(dfn, offset));
            }
            return note_kind(f);
        }
        if (f->frame_class() != frame_kind::context) continue;
        const auto context = static_cast<context_frame*>(f);
        switch (f->entry_type()) {
        case entry::execute:
            offset = context->token;
            record->set_entry_type(entry::execute);
            break;
        case entry::running:
            record->function = pock_share(context->function);
            record->line = si_line_of(context);
            [[fallthrough]];
        case entry::none:
        case entry::evaluated_input:
        case entry::suspended: return note_kind(f);
        }
    }
}

context_frame* new_context() {
    const word type = frame_type(frame_kind::context, entry::none);
    return static_cast<context_frame*>(ws_new_record(words_in<context_frame>, type));
}

} // namespace

void err_record_location() {
    if (is_hidden_like(reg.error_location)) return;
    const temp_entry previous{std::exchange(reg.error_location, held{})};
    temp_entry made{new_context()};
    const auto record = made.value.as<context_frame>();

    place at{reg.code.value, reg.name_table, exec.statement_offset};
    si_frame* const level = si_error_cut_target();
    const si_frame* hidden_call = nullptr; // the outermost
    for (si_frame* f = si_top(); f != level; f = f->below()) {
        step_out(f, at);
        if (si_is_level(f)) hidden_call = f;
    }
    if (!at.code.is_pocket() || !at.names.is_pocket()) return;

    note_function(record, level, at.offset, previous.value);
    if (!record->function && at.code.is(pocket_class::code)) // a thread has no level for the line that has begun it
        record->line = exec_line_of_offset(at.code.as<code_pocket>(), at.offset);
    record->code = pock_share(at.code);
    record->token = std::int64_t(at.offset) > 0 ? at.offset : 1;
    record->names = pock_share(at.names);
    if (hidden_call) {
        set_trail(record, new_trail(is_dfn(hidden_call) ? leads_to::builtin_call : leads_to::locked_call));
        lay_trail(trail_of(record), si_top(), [&](const si_frame* f) { return f != hidden_call; });
    }
    reg.error_location = made.give();
}

void err_record_location(err_place&& at) {
    if (reg.error_location.empty() || reg.error_location->count != 1) {
        const temp_entry previous{std::exchange(reg.error_location, held{})};
        reg.error_location = new_context();
    }
    const auto record = reg.error_location.as<context_frame>();
    record->type = frame_type(frame_kind::context, at.kind);
    record->line = 0;
    if (at.code.value.is(pocket_class::code)) {
        const unsigned line = exec_line_of_offset(at.code.value.as<code_pocket>(), at.offset);
        record->line = tfn_own_lines(at.function.value).number_of(line);
    }
    record->token = std::max<word>(at.offset, 1);
    std::swap(record->function, at.function.value);
    std::swap(record->code, at.code.value);
    std::swap(record->names, at.names.value);
}

} // namespace zalvor
