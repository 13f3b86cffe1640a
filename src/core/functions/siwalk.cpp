/*
 * Answers questions about the calls on the stack: which functions are under way, at which line
 * each stands, and in which space. One walk from the uppermost frame downwards gathers the levels,
 * the newest first, and two further passes complete those of direct functions. The queries at the
 * end turn such levels into names, lines or spaces and leave them in `reg.result`. Spaces need a
 * second walk, which keeps step with the levels. A level points to its frame, so it is good only
 * as long as that frame stays where it is.
 */
#include "core/functions/siwalk.h"

#include "codes/messages/general_messages.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/threads/view.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

// Frames of a built-in function written in APL show as nothing: down to the frame that marks their beginning.
si_frame* below_builtin(si_frame* f) {
    while (f && !f->is(entry::builtin_boundary)) f = f->below();
    return f;
}

// The texts are gathered before the first pocket is made: making one may move others, and the
// items may point to such. No items give an empty text instead of an empty nested list.
template <class Items, class TextOf> action names_result(const Items& items, TextOf text_of) {
    std::vector<std::u16string> names;
    for (const auto& item : items) names.push_back(text_of(item));
    if (names.empty()) {
        reg.result.set(pock_empty_text());
        return action::act_none;
    }
    temp_entry list{pock_new(element_type::nested, 1, names.size())};
    for (std::size_t i = 0; i < names.size(); ++i) {
        const held text = pock_from_wstr(names[i]);
        list->items()[i] = text;
    }
    reg.result.take(list);
    return action::act_none;
}

action lines_result(const std::vector<si_level>& levels) {
    pocket* const lines = pock_new(element_type::int32, 1, levels.size());
    std::transform(levels.begin(), levels.end(), lines->data<std::int32_t>(), [](const si_level& l) { return l.line; });
    reg.result.set(lines);
    return action::act_none;
}

// The space from which each level was called.
std::vector<held> calling_spaces() {
    // A level's answer is known only when the walk reaches the next one, for the space frames
    // between the two count as well. With three levels, the first two answers are stored on
    // meeting the second and third; the last is what remains at the bottom of the stack.
    std::vector<held> spaces;
    held space = reg.current_space;
    bool met_level = false;
    const std::vector<si_level> levels = si_levels();
    std::size_t next = 0;
    for (si_frame* f = si_top(); f && spaces.size() < levels.size(); f = f->below()) {
        if (f->is(entry::space)) {
            space = static_cast<space_frame*>(f)->space;
        } else if (next < levels.size() && f == levels[next].frame) {
            if (met_level) spaces.push_back(space);
            met_level = true;
            ++next;
            // Such a frame keeps its caller's space itself; for a direct function only space
            // frames tell of a change.
            if (f->frame_class() == frame_kind::context) space = static_cast<context_frame*>(f)->space;
        }
    }
    while (spaces.size() < levels.size()) spaces.push_back(space);
    return spaces;
}

// `a` must be a direct function, for only `b` is tested.
bool runs_same_code(const si_level& a, const si_level& b) {
    return is_dfn(b.frame) && dfn_same_definition(static_cast<dfn_frame*>(a.frame), static_cast<dfn_frame*>(b.frame));
}

// si_function_of looks down the stack for the function in which a direct function stands. So in a recursion only the
// outermost call asks it, and the calls inside take over its answer, also where operators stand between them.
void find_direct_functions(std::vector<si_level>& levels) {
    // From the oldest to the newest, so that a caller's answer is there before a call inside it
    // copies it. A suspended level ends the search: nothing is taken over across it.
    for (std::size_t i = levels.size(); i-- > 0;) {
        if (!levels[i].function.empty() || !is_dfn(levels[i].frame)) continue;
        std::size_t caller = i + 1;
        while (caller < levels.size() && !levels[caller].suspended && !runs_same_code(levels[i], levels[caller]) &&
               is_dfn(levels[caller].frame) &&
               static_cast<dfn_frame*>(levels[caller].frame)->kind_of() != dfn_frame::function)
            ++caller;
        const bool goes_on = caller < levels.size() && !levels[caller].suspended;
        levels[i].function = goes_on && runs_same_code(levels[i], levels[caller]) ? levels[caller].function
                                                                                  : si_function_of(levels[i].frame);
    }
}

void count_lines_as_shown(std::vector<si_level>& levels) {
    held latest;
    own_lines own;
    for (si_level& level : levels) {
        if (!is_dfn(level.frame)) continue;
        // In a recursion neighbouring levels share a function, so its lines are looked up once for
        // the whole run.
        if (latest != level.function) own = tfn_own_lines(latest = level.function);
        level.line = own.number_of(level.line);
    }
}

} // namespace

// A direct function that stands in a function with a context frame gives that function; otherwise
// its outermost direct function, whose frame is itself the value. The result isn't shared, so a
// caller that keeps it must do that.
held si_function_of(si_frame* frame) {
    if (frame->frame_class() == frame_kind::context) return static_cast<context_frame*>(frame)->function;
    si_frame* home = dfn_home_frame(frame, true);
    return home->frame_class() == frame_kind::context ? static_cast<context_frame*>(home)->function : held(home);
}

unsigned si_line_of(const context_frame* call) {
    const word lines = call->function.as<function_object>()->lines()->line_count();
    return unsigned(std::min(call->line, call->entry_type() == entry::suspended ? lines : lines - 1));
}

bool si_is_behind_lines(const si_level& level) {
    return !is_dfn(level.frame) && level.line == level.function.as<function_object>()->lines()->line_count();
}

// Tried in this order: the space recorded in the function, the owner of its name, and for a
// nameless one the space that was current in its call.
space_record* si_home_space(held function) {
    if (!is_dfn(function) && function.is_pocket())
        if (space_record* made_in = ns_deref_space(function.as<function_object>()->space)) return made_in;
    symtab_entry* const name = tfn_own_name(function);
    if (name) return ns_owner_space(name);
    held runs_in = reg.current_space; // a call without a name: what it has called may have left its space
    for (const si_frame* f = si_top(); f && held(f) != function; f = f->below())
        if (f->is(entry::space)) runs_in = static_cast<const space_frame*>(f)->space;
    return ns_deref_space(runs_in);
}

held si_session_space() {
    const std::vector<si_level> levels = si_levels();
    // The index of the first suspended level is also the number of running ones above it. If two
    // run above it, the second was called from the session's space, hence `[running - 1]`. Without
    // a suspended level the oldest call decides.
    const auto running = std::size_t(std::ranges::find_if(levels, &si_level::suspended) - levels.begin());
    return running == 0 ? reg.current_space : calling_spaces()[running - 1];
}

std::optional<running_space> si_runs_in(held function) {
    running_space in{reg.current_space, reg.previous_space};
    for (si_frame* f = si_top(); f; f = f->below()) {
        const bool is_call = f->frame_class() == frame_kind::context;
        // Comparing the code is cheap and spares most direct functions the walk in
        // `si_function_of`.
        const bool may_be_it = is_call || (is_dfn(f) && static_cast<dfn_frame*>(f)->code == tfn_code(function));
        // Tested before `in` changes: the frame holds the space of its caller, not the one it runs
        // in. The newest call wins.
        if (may_be_it && si_function_of(f) == function) return in;
        if (f->is(entry::space)) {
            const auto kept = static_cast<const space_frame*>(f);
            in = {kept->space, kept->previous_space};
        } else if (is_call) {
            const auto caller = static_cast<const context_frame*>(f);
            in = {caller->space, caller->previous_space};
        }
    }
    return {};
}

std::u16string si_function_name(held function) {
    const symtab_entry* const name = tfn_own_name(function);
    return name ? std::u16string(name->text()) : std::u16string();
}

namespace {

enum class frames_of { thread, thread_and_parents };

// `offset` is where the code of the uppermost frame has come to.
std::vector<si_level> levels_from(si_frame* top, word offset, std::size_t most, frames_of whom) {
    std::vector<si_level> levels;
    for (si_frame* f = top; f && levels.size() < most; f = f->below()) {
        if (whom == frames_of::thread && si_is_thread_base(f)) break;
        if (is_dfn(f)) {
            const auto d = static_cast<dfn_frame*>(f);
            if (d->flags & dfn_frame::builtin) {
                f = below_builtin(f);
                if (!f) break;
                continue;
            }
            // A tail caller is no level, but its `caller_token` is still needed for the frame
            // below.
            if (!(d->flags & dfn_frame::tail_caller))
                levels.push_back({f, {}, dfn_line_at(d, offset), (d->flags & dfn_frame::level) != 0});
            // Each frame keeps the place where its caller's code stopped, which gives the line of
            // the next direct function down.
            offset = d->caller_token;
        } else if (f->frame_class() == frame_kind::context) {
            const auto c = static_cast<context_frame*>(f);
            const unsigned e = f->entry_type();
            if (e == entry::running || e == entry::suspended)
                levels.push_back({f, c->function, si_line_of(c), e == entry::suspended});
            offset = c->token;
        }
    }
    // The order matters: lines can be counted from a function's beginning only once the function
    // is known. If `most` cut the list within a recursion, the last level finds its function for
    // itself.
    find_direct_functions(levels);
    count_lines_as_shown(levels);
    return levels;
}

// Lines are read from the right. At the left end of one the token pointer already stands in the line before: hence
// the + 1, here and below.
word running_offset() {
    return reg.code.is_pocket() && token_pointer() ? token_pointer() - reg.code.value.as<std::uint8_t>() + 1 : 0;
}

} // namespace

std::vector<si_level> si_levels(std::size_t most) {
    return levels_from(si_top(), running_offset(), most, frames_of::thread_and_parents);
}

std::vector<si_level> si_levels_of(const apl_thread& thread, std::size_t most) {
    // The registers describe the running thread only; another one's place is in its record.
    const bool runs = &thread == &thr_self();
    return levels_from(thr_top(thread), runs ? running_offset() : thread.record()->token + 1, most, frames_of::thread);
}

action si_quad_si() {
    return names_result(si_levels(), [](const si_level& level) { return si_function_name(level.function); });
}

action si_quad_xsi() {
    return names_result(si_levels(), [](const si_level& level) {
        return ns_full_name(si_home_space(level.function)) + u'.' + si_function_name(level.function);
    });
}

action si_quad_lc() { return lines_result(si_levels()); }

// The argument limits the levels, counted from the newest; 0 gives an empty vector.
action si_line_counts() {
    constexpr auto wrong = why::invalid_right_argument;
    return lines_result(si_levels(pock_require_numeric_singleton(reg.right.value, 0, INT32_MAX, wrong)));
}

action si_quad_nsi() {
    return names_result(calling_spaces(), [](held space) { return ns_full_name(ns_deref_space(space)); });
}

action si_quad_rsi() {
    const std::size_t count = si_levels().size();
    if (count == 0) {
        reg.result.set(pock_empty_numeric());
        return action::act_none;
    }
    // Made before the spaces are looked up, since making it could move what `spaces` refers to.
    temp_entry list{pock_new(element_type::nested, 1, count)};
    const std::vector<held> spaces = calling_spaces();
    for (std::size_t i = 0; i < count; ++i) list->items()[i] = pock_share(ns_deref_space(spaces[i]));
    reg.result.take(list);
    return action::act_none;
}

} // namespace zalvor
