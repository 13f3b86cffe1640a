#include "core/structures/ctrl_traps.h"

#include "core/exec.h"
#include "core/statements.h"
#include "core/structures/ctrl_frames.h"
#include "core/structures/ctrl_jumps.h"
#include "core/structures/ctrl_left.h"
#include "core/structures/ctrl_statement.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/frame_doors.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/trap.h"

namespace zalvor {

namespace {

using enum control::keyword;
using control::clause_end, control::line_end;

// The function's own frame, or that of a direct function, and what stands on it, out of the way of the names below.
class lifted_frames {
  public:
    lifted_frames() : top_{reg.si_top} {
        last_ = si_top();
        if (last_->frame_class() == frame_kind::statements) last_ = last_->below();
        reg.si_top = std::exchange(last_->link, held{});
    }
    ~lifted_frames() {
        si_frame* last = static_cast<si_frame*>(top_.get());
        while (last->link) last = last->below();
        last->link = reg.si_top;
        reg.si_top = top_.give();
    }

  private:
    temp_entry top_;
    si_frame* last_;
};

// A trap localises ⎕DMX and ⎕TRAP in one frame; high bits of its first flags word tell where it goes on.
constexpr word trap_mark = local_entry::trap_mark;
constexpr unsigned link_shift = local_entry::trap_link_shift, depth_shift = local_entry::trap_depth_shift;

word& mark_of(si_frame* names) { return static_cast<local_frame*>(names)->begin()->flags; }

bool is_trap(si_frame* f) {
    return f->frame_class() == frame_kind::locals && static_cast<local_frame*>(f)->entries == 2 &&
           mark_of(f) & trap_mark;
}

constexpr word link_mask = 0xFFFF, depth_mask = 0xFF;
unsigned trap_depth(si_frame* f) { return mark_of(f) >> depth_shift & depth_mask; }
word trap_link(si_frame* f) { return mark_of(f) >> link_shift & link_mask; }
// When a trap has caught an error, disarm_top has given back ⎕TRAP, the second of its two names.
bool has_caught(si_frame* f) { return static_cast<local_frame*>(f)->begin()[1].name.empty(); }
bool is_left(si_frame* f) { return f->entry_type() == locals_swapped_out; } // by a jump

// The error's description outlives the trap that caught it, up to the end of the structure.
void disarm_top() {
    trap_keeping_diagnostics([] { shadow_restore(1); });
}

bool has_traps(unsigned depth) {
    for (si_frame* f = function_frame()->below(); f->frame_class() == frame_kind::locals; f = f->below())
        if (is_trap(f) && trap_depth(f) >= depth) return true;
    return false;
}

// Names that became local after a trap stand in frames above it. If ⎕TRAP is among them, that frame keeps the ⎕TRAP of
// the trap. The two are exchanged before the trap changes, and exchanged back afterwards.
void exchange_trap(si_frame* names) {
    if (!shadow_hides_values(names)) return;
    const held trap = (*reg.system_names.as<pocket_list>())[sysvar::trap];
    for (local_entry& e : *static_cast<local_frame*>(names))
        if (e.name == trap) std::swap(*sysfn_sysvar_slot(sysvar::trap), e.value->items()[0]);
}

// Ends the traps at this depth and deeper ones. Not `completely`: the one at this depth has just caught an error. It
// keeps its ⎕DMX for the clause that runs next, and gives back only ⎕TRAP.
void ctrl_trap_unwind(unsigned depth, bool completely) {
    if (!has_traps(depth)) return;
    const lifted_frames function;
    temp_entry others; // names localised after the trap stay
    const auto set_aside = [&] {
        si_frame* f = si_top();
        exchange_trap(f);
        reg.si_top = f->link;
        f->link = others.value;
        others.value = f;
    };
    while (si_top()->frame_class() == frame_kind::locals) {
        si_frame* f = si_top();
        if (!is_trap(f) || trap_depth(f) < depth) {
            set_aside();
        } else if (completely) {
            si_pop_localisation_frame();
        } else if (trap_depth(f) > depth || is_left(f)) { // by the error, or by a jump before
            trap_keeping_diagnostics(si_pop_localisation_frame);
        } else {
            disarm_top();
            set_aside();
        }
    }
    while (others) {
        held f = others.value;
        others.value = f.as<si_frame>()->link;
        si_push(f.as<si_frame>());
        exchange_trap(si_top());
    }
}

held error_numbers() {
    if (!reg.right->is_plain() || !reg.right->is_numeric()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const std::vector<std::int64_t> numbers = pock_ints(reg.right);
    if (std::any_of(numbers.begin(), numbers.end(), [](std::int64_t n) { return n < 0; })) err_signal(err::domain);
    pocket* list = pock_new(element_type::int32, 1, numbers.size());
    std::copy(numbers.begin(), numbers.end(), list->data<std::int32_t>());
    list->type |= type_flag::keep_type;
    return list;
}

held trap_entry(word link, unsigned depth) {
    temp_entry entry{pock_new(element_type::nested, 1, 3)};
    held part = error_numbers();
    entry->items()[0] = part;
    part = pock_char(U':');
    entry->items()[1] = part;
    pocket* record = pock_new(element_type::int32, 1, 2);
    record->data<std::int32_t>()[0] = link;
    record->data<std::int32_t>()[1] = depth;
    record->type |= type_flag::keep_type;
    entry->items()[2] = record;
    pocket* value = pock_new(element_type::nested, 1, 1);
    *value->items() = entry.give();
    return value;
}

// An error guard goes on with the expression to its right; names set since it was read are as they were.
action catch_in_direct_function(word link) {
    const auto frame = [] { return si_top<dfn_frame>(); };
    {
        const lifted_frames function;
        const auto at_guard = [=] { return is_trap(si_top()) && trap_link(si_top()) == link; };
        while (si_top()->frame_class() == frame_kind::locals && !at_guard())
            trap_keeping_diagnostics(si_pop_localisation_frame);
        if (at_guard()) disarm_top(); // ⎕DMX stays local until the function ends
    }
    reg.code.share(frame()->code);
    pock_release(reg.name_table);
    reg.name_table = pock_share(frame()->names);
    const word end = link_at(link);
    // To the next token, on the left: between lie the keyword's depth and link, and at a line's end another link.
    const unsigned token_size = keyword_at(end) == line_end ? 6 : 4;
    token_pointer() = reinterpret_cast<std::uint8_t*>(reg.code.get()) + end - token_size;
    return action::act_start_line;
}

// The error numbers are in reg.right.
void begin_trap(word link, unsigned depth) {
    temp_entry value{trap_entry(link, depth)};
    const lifted_frames function;
    si_push_local_frame(2);
    try {
        shadow_localise_sysvar(sysvar::dmx);
        shadow_localise_sysvar(sysvar::trap);
    } catch (...) {
        si_pop_localisation_frame();
        throw;
    }
    mark_of(si_top()) |= trap_mark | link << link_shift | word(depth) << depth_shift;
    std::swap(*sysfn_sysvar_slot(sysvar::trap), value.value);
}

void move_trap(si_frame* names, word link, unsigned depth) {
    word& mark = mark_of(names);
    mark = (mark & ~(link_mask << link_shift | depth_mask << depth_shift)) | link << link_shift |
           word(depth) << depth_shift;
}

template <class Move> void each_trap_of(si_frame* call, Move move) {
    for (si_frame* f = call->below(); f->frame_class() == frame_kind::locals; f = f->below())
        if (is_trap(f)) move(f);
}

// A trap that a jump has left lets the outer ⎕TRAP be in force, until a jump leads back.
void leave_or_enter(si_frame* trap) {
    const bool leaves = !is_left(trap);
    shadow_exchange(static_cast<local_frame*>(trap), leaves);
    trap->set_entry_type(leaves ? locals_swapped_out : locals_active);
}

// The inner ones are left first, and entered last: each has kept the ⎕TRAP of the one around it.
void follow_jump(si_frame* f, code_pocket* code, word line) {
    if (f->frame_class() != frame_kind::locals) return;
    const bool is_armed = is_trap(f) && !has_caught(f);
    if (!is_armed)
        exchange_trap(f);
    else if (!is_left(f))
        leave_or_enter(f);
    follow_jump(f->below(), code, line);
    if (!is_armed)
        exchange_trap(f);
    else if (ctrl_holds_line(code, trap_link(f), line))
        leave_or_enter(f);
}

ctrl_keyword_list guards_in(code_pocket* code, unsigned line, unsigned depth) {
    ctrl_keyword_list found = ctrl_keywords_in_line(code, line);
    std::erase_if(
        found, [=](const std::uint8_t* keyword) { return *keyword != control::error_guard || keyword[-3] != depth; });
    return found;
}

} // namespace

void ctrl_end_traps(unsigned depth) { ctrl_trap_unwind(depth, true); }

void ctrl_follow_jump(code_pocket* code, word line) {
    bool changes = false;
    each_trap_of(function_frame(), [&](si_frame* f) {
        changes |= !has_caught(f) && is_left(f) == ctrl_holds_line(code, trap_link(f), line);
    });
    if (changes) follow_jump(function_frame()->below(), code, line);
}

void ctrl_leave_latest_trap() { leave_or_enter(function_frame()->below()); }

void ctrl_disarm_latest_trap() {
    const lifted_frames function;
    disarm_top();
}

void ctrl_trap_begin(word link, unsigned depth) {
    try {
        begin_trap(link, depth);
    } catch (const apl_error& error) {
        if (error.number != err::ws_full) throw;
        const ws_reserve room; // in a full workspace a trap is needed most
        begin_trap(link, depth);
    }
    reg.right.release();
}

trap_place ctrl_trap_place(si_frame* names, const pocket* record) {
    if (!names) return {}; // its function has gone, or has never begun
    if (is_trap(names)) return {trap_link(names), trap_depth(names)};
    return {word(record->data<std::int32_t>()[0]), unsigned(record->data<std::int32_t>()[1])};
}

action ctrl_trap_catch(trap_place to) {
    const ws_uninterrupted whole;
    const auto [link, depth] = to;
    if (is_dfn(si_top())) return catch_in_direct_function(link);
    context_frame* f = function_frame();
    if (f->entry_type() == entry::suspended) {
        f->set_entry_type(entry::running);
        reg.code.share(f->function.as<function_object>()->code);
        pock_release(reg.name_table);
        reg.name_table = pock_share(f->source);
    }
    const unsigned next = keyword_at(link);
    const bool has_clauses = next == else_ || next == clause_end;
    ctrl_leave_structures(depth);
    ctrl_trap_unwind(depth, !has_clauses);
    if (!has_clauses) return ctrl_jump_past(link);
    const held number = pock_from_int(err_number());
    temp_entry kept{number};
    ctrl_keep_value(kept, link, depth);
    return next == else_ ? ctrl_jump_past(link) : ctrl_enter_clause(link);
}

// From the innermost trap outwards. One whose structure is missing in the new code catches nothing any more: its link
// is 0. Its depth is then no smaller than that of the traps around it, so that it ends before they do: each trap has
// kept the ⎕TRAP of the one around it.
void ctrl_move_traps(si_frame* call, const ctrl_moves& to) {
    unsigned depth = UINT_MAX;
    each_trap_of(call, [&](si_frame* f) {
        const std::uint8_t* opener = to.opener_of(trap_link(f), trap_depth(f));
        if (opener && (*opener != trap || opener[-3] >= depth)) opener = nullptr;
        depth = std::min(depth, opener ? opener[-3] : to.depth_at_line());
        move_trap(f, opener ? ctrl_link(opener) : 0, depth);
    });
}

void ctrl_move_guards(si_frame* call, code_pocket* from, code_pocket* to,
                      const std::function<unsigned(unsigned)>& new_line) {
    each_trap_of(call, [&](si_frame* f) {
        if (trap_link(f) == 0) return;
        const std::uint8_t* const old = from->at(trap_link(f));
        const unsigned line = exec_line_of_offset(from, trap_link(f)), depth = trap_depth(f);
        const auto before = guards_in(from, line, old[-3]), now = guards_in(to, new_line(line), old[-3]);
        const std::size_t which = std::find(before.begin(), before.end(), old) - before.begin();
        move_trap(f, which < now.size() ? word(now[which] - to->at(0)) : 0, depth);
    });
}

held ctrl_trap_visible_value(held trap) {
    if (!trap->is_nested() || trap->item_count() == 0) return pock_share(trap);
    const held* entry = (*trap->items())->items();
    if (!entry[1]->is_character() || *entry[1]->data() != ':') return pock_share(trap);
    temp_entry whole{pock_share(trap)};
    temp_entry visible{pock_new(element_type::nested, 1, 2)};
    for (unsigned i = 0; i < 2; ++i) visible->items()[i] = pock_share((*whole->items())->items()[i]);
    pocket* value = pock_new(element_type::nested, 1, 1);
    *value->items() = visible.give();
    return value;
}

} // namespace zalvor
