// Names of direct functions are lexical, though their values lie in the symbol table: whoever moves between scopes
// exchanges the values of the names that these localised.
#include "codes/err.h"
#include "core/assign.h"
#include "core/functions/dfn.h"
#include "core/functions/dfn_within.h"
#include "core/parse.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

// Entry types of localisation frames.
enum frame_state : unsigned {
    active = locals_active,
    swapped_out = locals_swapped_out,
    parked_active = 5,
    parked_swapped_out = 6
};

bool is_locals(const si_frame* f) { return f && f->frame_class() == frame_kind::locals; }
dfn_frame* parent_of(const dfn_frame* f) { return f->parent.as<dfn_frame>(); }

// A trap holds for whatever runs above it, so a change of scope leaves its frame alone. A frame without names counts as
// a trap: it has nothing to exchange.
bool is_trap(local_frame* f) {
    if (f->entries == 0 || f->begin()->name.empty()) return true;
    const auto first = f->begin()->name.as<symtab_entry>();
    return first->classified() == name_class::system &&
           (first->system_slot() == sysvar::trap || first->system_slot() == sysvar::dmx);
}

unsigned depth_of(const dfn_frame* f) { return f ? f->scope_depth : 0; }

dfn_frame* dfn_common_scope(dfn_frame* a, dfn_frame* b) {
    while (a != b && a && b) {
        if (depth_of(a) < depth_of(b)) std::swap(a, b);
        a = parent_of(a);
    }
    return a == b ? a : nullptr;
}

bool localises_names(const dfn_frame* f) { return is_locals(f->below()); }

void dfn_local_swap_out(temp_entry& scope) {
    temp_entry frame{pock_share(scope.value.as<dfn_frame>()->link)};
    for (;; frame.share(frame.value.as<si_frame>()->link)) {
        if (frame.empty() || !is_locals(frame.value.as<si_frame>())) return;
        const auto names = [&] { return frame.value.as<local_frame>(); };
        if (names()->entry_type() != active || is_trap(names())) continue;
        shadow_exchange(names(), true);
        names()->set_entry_type(swapped_out);
    }
}

bool dfn_local_swap_in(temp_entry& scope) { // the latest names come back last
    bool any = false;
    const auto frame_at = [&](unsigned n) {
        si_frame* f = scope.value.as<dfn_frame>()->below();
        while (n-- > 0) f = f->below();
        return static_cast<local_frame*>(f);
    };
    unsigned count = 0;
    while (is_locals(frame_at(count))) ++count;
    while (count-- > 0)
        if (frame_at(count)->entry_type() == swapped_out) {
            shadow_exchange(frame_at(count), false);
            frame_at(count)->set_entry_type(active);
            any = true;
        }
    return any;
}

void exchange_spaces(space_frame* f) {
    const temp_entry keep{pock_share(held(f))};
    const auto frame = [&] { return keep.value.as<space_frame>(); };
    temp_entry space{std::exchange(frame()->space, pock_share(reg.current_space))};
    temp_entry previous{std::exchange(frame()->previous_space, pock_share(reg.previous_space))};
    ns_switch_with_previous(space.value, previous.value);
}

// What stands to the left of ←: positions of names, and codes of system variables.
struct assigned_name {
    unsigned index;
    bool system;
};

bool names_function(unsigned index) {
    const symtab_entry* const entry = exec_name_here(index);
    const name_class c = entry ? entry->classified() : name_class::undefined;
    return (c == name_class::function || c == name_class::op) && dfn_text_sees(exec_running_dfn(), entry);
}

bool value_has_items(word count) {
    const slot& value = reg.left ? reg.left : reg.right; // a function has just returned the latter
    return value && value->is_array() && value->rank() == 1 && value->item_count() == count;
}

void find_assigned_names(std::vector<assigned_name>& found) {
    unsigned lists = 0;
    word targets = 0; // a list in parentheses is one
    std::size_t before_list = 0;
    std::optional<std::size_t> before_function; // that stands to the left of several targets
    const std::uint8_t* const last_target = token_pointer();
    for (const std::uint8_t* t = last_target;;) {
        if (*t == token::reference_end) {
            t = tok_before_reference(t);
            targets += lists == 0;
            continue;
        }
        const bool wide = *t == token::extension && t[-3] == token::first_name;
        if (*t >= token::first_name || wide) {
            const unsigned index = wide ? unsigned(t[-2]) << 8 | t[-1] : *t - token::first_name;
            if (lists == 0 && t != last_target && !before_function && names_function(index)) {
                if (targets == 1) return; // g x←5
                before_function = found.size();
            }
            targets += lists == 0;
            found.push_back({index, false});
        } else if (*t == token::system_variable) {
            if (t[-1] == sysvar::se && before_function) return found.resize(*before_function); // ⎕SE g x y←1 2
            if (t[-1] == sysvar::se) err_signal(err::syntax);
            if (t[-1] != sysvar::quad && t[-1] != sysvar::quote_quad) found.push_back({t[-1], true});
            targets += lists == 0;
        } else if (*t == token::close_parenthesis) {
            if (lists++ == 0) before_list = found.size();
        } else if (*t == token::open_parenthesis && lists > 0) {
            targets += --lists == 0;
        } else {
            if (lists > 0) found.resize(before_list); // (2↑x)←5 changes a name and makes none
            // g x y←1 2 is a call. That of g x y←1 2 3 could only fail, so g is one of the names.
            if (before_function && (lists > 0 || !value_has_items(targets))) found.resize(*before_function);
            return;
        }
        t -= tok_token_bytes(t);
    }
}

// The scopes from `from` up to `end` go out of sight.
void hide_scopes(dfn_frame* from, const temp_entry& end) {
    for (temp_entry scope{pock_share(held(from))}; scope.value != end.value;
         scope.share(scope.value.as<dfn_frame>()->parent))
        if (localises_names(scope.value.as<dfn_frame>())) dfn_local_swap_out(scope);
}

bool show_scopes(const temp_entry& target, const temp_entry& end) {
    std::vector<unsigned> with_names; // by their distance from the target
    unsigned distance = 0;
    for (dfn_frame* f = target.value.as<dfn_frame>(); held(f) != end.value; f = parent_of(f), ++distance)
        if (localises_names(f)) with_names.push_back(distance);
    bool any = false;
    for (; !with_names.empty(); with_names.pop_back()) { // the outer ones first
        dfn_frame* f = target.value.as<dfn_frame>();
        for (unsigned i = 0; i < with_names.back(); ++i) f = parent_of(f);
        temp_entry scope{pock_share(held(f))};
        any |= dfn_local_swap_in(scope);
    }
    return any;
}

// False for the second x in x←1 ⋄ 0::x ⋄ x←2: it is made local once more, and the error guard brings back the first.
bool is_local(const dfn_frame* dfn, assigned_name assigned) {
    const held name = (*(assigned.system ? reg.system_names : reg.name_table).as<pocket_list>())[assigned.index];
    for (si_frame* f = dfn->below(); is_locals(f) && !is_trap(static_cast<local_frame*>(f)); f = f->below())
        for (const local_entry& e : *static_cast<local_frame*>(f))
            if (e.name == name) return true;
    return false;
}

bool holds_name(si_frame* frame, held name) {
    const auto names = static_cast<local_frame*>(frame);
    return names->entry_type() == active && !is_trap(names) &&
           std::ranges::find(names->begin(), names->end(), name, &local_entry::name) != names->end();
}

bool has_made_local(const dfn_frame* call, held name) {
    for (si_frame* f = call->below(); is_locals(f); f = f->below())
        if (holds_name(f, name)) return true;
    return false;
}

// The latest call that has made the name local is that of a traditional function around this code, or the code is a
// line that was typed or executed there.
bool is_local_around(held code, held name) {
    held running = reg.code.value;
    // in_line: this level runs the code. around: so does the traditional function whose local names come next.
    bool in_line = false, around = false;
    for (si_frame* f = si_top(); f; f = f->below()) {
        if (is_locals(f)) {
            if (holds_name(f, name)) return around;
        } else if (is_dfn(f)) {
            const auto call = static_cast<const dfn_frame*>(f);
            running = call->flags & dfn_frame::shares_code ? call->code : call->caller_code;
            in_line = around = false;
        } else if (f->frame_class() == frame_kind::context) {
            in_line |= running == code;
            if (in_line && f->entry_type() == entry::session_line) return true; // the user sees them all
            if (si_is_defined_level(f)) around = std::exchange(in_line, false);
            running = static_cast<const context_frame*>(f)->code;
        }
    }
    return true;
}

// A name that is local already starts afresh.
bool renew_local(const dfn_frame* dfn, assigned_name assigned) {
    if (!is_local(dfn, assigned)) return false;
    if (assigned.system) return true;
    const auto entry = (*reg.name_table.as<pocket_list>())[assigned.index].as<symtab_entry>();
    entry->classify(name_class::undefined);
    pock_release(entry->value);
    return true;
}

void localise(std::span<const assigned_name> names) {
    si_push_local_frame(unsigned(names.size()));
    for (const assigned_name n : names) {
        if (n.system)
            shadow_localise_sysvar(n.index);
        else
            si_localise_name(n.index, {}, name_class::undefined, reg.name_table.as<pocket_list>());
    }
    // It belongs to the direct function, not to the parentheses that it may be in.
    const held locals = std::exchange(reg.si_top, si_top()->link);
    dfn_frame* const owner = exec_running_dfn();
    locals.as<si_frame>()->link = std::exchange(owner->link, locals);
}

} // namespace

bool dfn_text_sees(const dfn_frame* function, const symtab_entry* name) {
    if (!(name->type & symtab_entry::localised)) return true;
    const dfn_frame* outermost = function;
    for (const dfn_frame* f = function; f; f = dfn_static_link(f)) {
        if (has_made_local(f, held(name))) return true;
        outermost = f;
    }
    // Of a function that has called itself, the parent is the caller of its first call: see dfn_scope_of_call.
    for (const dfn_frame* caller = parent_of(outermost); caller; caller = parent_of(caller))
        if (has_made_local(caller, held(name))) return false;
    return is_local_around(outermost->code, held(name));
}

void dfn_localise_assigned() {
    static std::vector<assigned_name> names;
    names.clear();
    find_assigned_names(names);
    const dfn_frame* const dfn = exec_running_dfn();
    std::erase_if(names, [&](assigned_name n) { return renew_local(dfn, n); });
    if (!names.empty()) localise(names);
}

void dfn_localise_sysvar(unsigned code) {
    const assigned_name name{code, true};
    if (!is_local(si_top<dfn_frame>(), name)) localise({&name, 1});
}

void dfn_localise_name(unsigned index) {
    const assigned_name name{index, false};
    // The caller stores a value next. Until then a name that is local already keeps its array, but nothing else.
    const held value = (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>()->value;
    if (value.is_pocket() && value->is_array() ? !is_local(si_top<dfn_frame>(), name)
                                               : !renew_local(si_top<dfn_frame>(), name))
        localise({&name, 1});
}

bool dfn_switch_scope(dfn_frame* from, dfn_frame* to) {
    const temp_entry end{pock_share(held(dfn_common_scope(from, to)))}, target{pock_share(held(to))};
    hide_scopes(from, end);
    return show_scopes(target, end);
}

// Names that were visible all along, through a defined function between two direct ones, stay so.
void dfn_return_to_scope(dfn_frame* from, dfn_frame* to, bool brought_names) {
    const temp_entry end{pock_share(held(dfn_common_scope(from, to)))}, target{pock_share(held(to))};
    if (brought_names) hide_scopes(from, end);
    show_scopes(target, end);
}

// A function defined on its own hides nothing, like a defined function; but it doesn't see the names of its own
// earlier calls, nor those of an operator that was given it.
dfn_frame* dfn_scope_of_call(const dfn_frame* function, dfn_frame* caller) {
    if (dfn_frame* const enclosing = dfn_static_link(function); enclosing || !caller) return enclosing;
    if (dfn_same_body(function, caller)) return parent_of(caller);
    if (caller->kind_of() == dfn_frame::function) return caller;
    return dfn_is_among(function, caller->alpha_alpha, caller->omega_omega) ? nullptr : caller;
}

bool dfn_is_among(const dfn_frame* function, held left_operand, held right_operand) {
    const auto is_it = [&](const dfn_frame* operand) { return dfn_same_body(operand, function); };
    return dfn_any_within(left_operand, is_it) || dfn_any_within(right_operand, is_it);
}

const dfn_frame* dfn_outermost(const dfn_frame* f) {
    while (dfn_static_link(f)) f = dfn_static_link(f);
    return f;
}

bool dfn_needs_scope(held function, const dfn_frame* scope) {
    return dfn_any_within(function, [&](const dfn_frame* f) {
        while (f && f != scope) f = dfn_static_link(f);
        return f != nullptr;
    });
}

void dfn_park_frames(unsigned levels) {
    unsigned left = levels + 1;
    const auto top = [] { return si_top<context_frame>(); };
    for (;;) {
        si_frame* f = top()->below();
        switch (f->frame_class()) {
        case frame_kind::bottom: return;
        case frame_kind::context:
            // An ⍎ and the function that it runs in are one level. If the last level has an ⍎, the line runs in that.
            if (f->entry_type() != entry::execute || left == 1) --left;
            break;
        case frame_kind::locals:
            if (f->entry_type() == swapped_out) {
                f->set_entry_type(parked_swapped_out);
            } else {
                shadow_exchange(static_cast<local_frame*>(f), true);
                top()->below()->set_entry_type(parked_active);
            }
            break;
        case frame_kind::other:
            if (is_dfn(held(f))) --left;
            if (f->entry_type() == entry::space) exchange_spaces(static_cast<space_frame*>(f));
            if (f->entry_type() == entry::thread_base && left > 1) err_signal(err::internal);
            break;
        }
        if (left == 0) return;
        const held parked = std::exchange(top()->link, top()->below()->link);
        parked.as<si_frame>()->link = std::exchange(top()->parked, parked);
    }
}

void dfn_swap_parked_frames(context_frame* frame) {
    const temp_entry keep{pock_share(held(frame))};
    const auto top = [&] { return keep.value.as<context_frame>(); };
    while (!top()->parked.empty()) {
        const auto parked = [&] { return top()->parked.as<si_frame>(); };
        if (parked()->frame_class() == frame_kind::locals) {
            if (parked()->entry_type() == parked_swapped_out) {
                parked()->set_entry_type(swapped_out);
            } else {
                shadow_exchange(static_cast<local_frame*>(parked()), false);
                parked()->set_entry_type(active);
            }
        } else if (parked()->is(entry::space)) {
            exchange_spaces(static_cast<space_frame*>(parked()));
        }
        const held back = std::exchange(top()->parked, parked()->link);
        back.as<si_frame>()->link = std::exchange(top()->link, back);
    }
}

} // namespace zalvor
