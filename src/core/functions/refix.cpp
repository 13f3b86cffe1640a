// A suspended call whose function is fixed again goes on with the new definition. Its names must then be localised as
// the new header says, in the order of the new template.
#include "classes/oo_core.h"
#include "classes/script/values_before.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/parse.h"
#include "core/structures/ctrl_places.h"
#include "core/structures/ctrl_traps.h"
#include "core/threads/hold.h"
#include "core/threads/scheduler.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/structure_frames.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/ctrl_match.h"

namespace zalvor {

namespace {

// Where the value and class of a name lie that are current in this call: calls above it may have localised it again.
struct current_value {
    symtab_entry* name;
    local_entry* saved = nullptr;

    current_value(symtab_entry* n, const si_frame* call) : name(n) {
        for (si_frame* f = si_top(); f != call; f = f->below())
            if (f->frame_class() == frame_kind::locals)
                for (local_entry& e : *static_cast<local_frame*>(f))
                    if (e.name == held(name)) saved = &e;
    }
    held& value() const { return saved ? saved->value : name->value; }
    word flags() const { return saved ? saved->flags : shadow_saved_flags(name); }
    void make_label(held line) const {
        held old = std::exchange(value(), pock_share(line));
        pock_release(old);
        constexpr word its_class = symtab_entry::class_bits >> symtab_entry::class_shift;
        if (saved)
            saved->flags = (saved->flags & ~its_class) | word(name_class::label);
        else
            name->classify(name_class::label);
    }
};

local_frame* as_names(const slot& s) { return s.value.as<local_frame>(); }

// A name that the new header makes local: as the call has it already, or else as it is now.
void localise_planned(unsigned place, const slot& names, const slot& call, const slot& function) {
    const auto frame = [&] { return call.value.as<context_frame>(); };
    const auto planned = [&]() -> const local_entry& {
        return function.value.as<function_object>()->locals.as<local_frame>()->begin()[place];
    };
    temp_entry name{pock_share(planned().name)};
    const bool system = name.value.as<symtab_entry>()->classified() == name_class::system;
    if (!system) name.share(held(ns_rebind_entry(name.value.as<symtab_entry>())));
    local_entry& to = as_names(names)->begin()[place];
    for (local_entry& e : *shadow_names_of(frame()))
        if (e.name == name.value) {
            to = std::exchange(e, {});
            break;
        }
    if (system) return; // unless the call has made it local already, it stays as it is
    const current_value now(name.value.as<symtab_entry>(), frame());
    if (to.name.empty()) { // until it is assigned it keeps its value
        to = {pock_share(name.value), pock_share(now.value()), now.flags()};
        now.name->type |= symtab_entry::localised;
    }
    if (local_kind(planned().flags) == local_kind::label) now.make_label(planned().value);
}

// They take the place of the frame in which the call's names stood.
void install_names(temp_entry& names, si_frame* call, local_frame* old) {
    as_names(names)->space = std::exchange(old->space, held{});
    as_names(names)->previous_space = std::exchange(old->previous_space, held{});
    si_frame* above = call;
    while (above->below() != old) above = above->below();
    as_names(names)->link = std::exchange(old->link, held{});
    held gone = std::exchange(above->link, names.give());
    pock_release(gone);
}

void relocalise(temp_entry& call, slot& function) {
    const auto frame = [&] { return call.value.as<context_frame>(); };
    if (frame()->below()->frame_class() != frame_kind::locals) return;
    const space_guard guard;
    ns_switch_with_previous(shadow_names_of(frame())->space, shadow_names_of(frame())->previous_space);

    const unsigned planned = function.value.as<function_object>()->locals.as<local_frame>()->entries;
    temp_entry names{pock_new_entry_table(planned + shadow_names_of(frame())->entries)};
    for (unsigned i = 0; i < planned; ++i) localise_planned(i, names, call, function);
    unsigned at = planned; // in this call also those names stay local that the new header doesn't have
    for (local_entry& e : *shadow_names_of(frame()))
        if (e.name) as_names(names)->begin()[at++] = std::exchange(e, {});
    install_names(names, frame(), shadow_names_of(frame()));
}

pocket *replaced, *replacement; // while operands are exchanged

pocket* exchange_operands(pocket* block) {
    pocket* const next = ws_after(block, block->block_words());
    if (block->kind() != pocket_class::code_cell) return next;
    const auto cell = static_cast<code_cell*>(block);
    for (held* operand : {&cell->left, &cell->code, &cell->right})
        if (operand->get() == replaced) {
            *operand = pock_share(held(replacement));
            --replaced->count;
        }
    return next;
}

// An operator that waits for the suspended call applies the new definition to the items that are left.
void replace_operands(const slot& old_function, const slot& new_function) {
    replaced = old_function.get();
    replacement = new_function.get();
    const word known = 1 + values_before::holds(old_function.value);
    if (replaced->count > known) ws_for_each_block(exchange_operands);
}

held suspended_function(const si_frame* frame) { // empty: it is no such call
    if (is_dfn(frame)) {
        const auto call = static_cast<const dfn_frame*>(frame);
        return call->flags & dfn_frame::level ? call->closure : held{};
    }
    const bool is_suspended = frame->frame_class() == frame_kind::context && frame->entry_type() == entry::suspended;
    return is_suspended ? static_cast<const context_frame*>(frame)->function : held{};
}

// Whether any name still has that function as its value: after g←f, and f fixed again, g has the old f. The latest
// answer is kept, for in a recursion most calls are of one function.
class named_functions {
    temp_entry latest_;
    bool is_named_ = false;

  public:
    bool has(held function) {
        if (latest_.value == function) return is_named_;
        latest_.share(function);
        is_named_ = false;
        ws_each_block_in_use([&](const pocket* block) {
            is_named_ |=
                block->kind() == pocket_class::name && static_cast<const symtab_entry*>(block)->value == latest_.value;
        });
        return is_named_;
    }
};

// The whole script of a space may have been fixed again, where the call then goes on.
bool is_namesake(held called, held function) {
    const symtab_entry* const name = tfn_own_name(called);
    symtab_entry* const latest = tfn_own_name(function);
    if (!name || !latest || is_dfn(called) != is_dfn(function)) return false;
    if (name == latest) return true;
    if (name->text() != latest->text()) return false;
    // A direct function knows its home only by its name, which may have outlived that.
    if (is_tfn(called) && si_home_space(called) == si_home_space(function)) return true;
    const std::optional<running_space> place = si_runs_in(called);
    return place && ns_deref_space(place->space) == ns_owner_space(latest);
}

// Whether the call has stopped in an earlier text of `function`, which was fixed again while the call was under way.
bool is_earlier_version(held called, held function, const si_frame* call, named_functions& named) {
    return is_namesake(called, function) && !current_value(tfn_own_name(function), call).saved && !named.has(called);
}

// The running thread also answers for the frames that it has from its parents.
template <class Visit> void each_suspended_call(const slot& function, Visit visit) {
    named_functions named;
    for (const apl_thread* thread : thr_all()) {
        const bool is_running = thread == &thr_self();
        for (temp_entry at{pock_share(is_running ? reg.si_top : thread->record()->saved_top)}; at;
             at.share(at.value.as<si_frame>()->link)) {
            const auto frame = at.value.as<si_frame>();
            if (!is_running && si_ends_thread(frame)) break;
            const held called = suspended_function(frame);
            if (called &&
                (called == function.value || (is_running && is_earlier_version(called, function.value, frame, named))))
                visit(at, is_running);
        }
    }
}

local_frame* template_of(slot& function) {
    if (function.value.as<function_object>()->locals.empty()) {
        const held made = shadow_build_template(function);
        function.value.as<function_object>()->locals = made;
    }
    return function.value.as<function_object>()->locals.as<local_frame>();
}

bool localise_alike(local_frame* a, local_frame* b) {
    return std::equal(a->begin(), a->end(), b->begin(), b->end(), [](const local_entry& x, const local_entry& y) {
        if (x.flags != y.flags) return false;
        if (local_kind(x.flags) == local_kind::system) return x.name == y.name;
        return x.name.as<symtab_entry>()->text() == y.name.as<symtab_entry>()->text() &&
               (!x.value || pock_item_float(x.value.get(), 0, 0) == pock_item_float(y.value.get(), 0, 0));
    });
}

// Calls may have stopped in several versions; in a recursion most have the same.
class places_of_versions {
  public:
    explicit places_of_versions(const slot& new_function) : new_function_(new_function) {}
    const line_places& from(const slot& old_function) {
        if (version_.value != old_function.value) {
            version_.share(old_function.value);
            places_ = tfn_lines_after_edit(old_function.value, new_function_.value);
        }
        return places_;
    }

  private:
    const slot& new_function_;
    temp_entry version_;
    line_places places_;
};

code_pocket* code_of(const slot& function) { return tfn_code(function.value).as<code_pocket>(); }

void move_guards(si_frame* call, const slot& old_function, const slot& new_function, const line_places& places) {
    const own_lines before = tfn_own_lines(old_function.value), now = tfn_own_lines(new_function.value);
    ctrl_move_guards(call, code_of(old_function), code_of(new_function),
                     [&](unsigned line) { return std::min(now.first + places.of(before.number_of(line)), now.last); });
}

// Each structure that the call is in gets its depth in the new code, which stands three bytes before its keyword. One
// that the new code no longer has ends together with the one within it. The tokens of such a :Hold are free at once,
// for other threads may wait for them.
void move_structures(context_frame* call, const ctrl_moves& to) {
    unsigned depth = UINT_MAX;
    for (auto s = call->structures.as<structure_frame>(); s; s = s->link.as<structure_frame>()) {
        const std::uint8_t* opener = to.opener_of(s->keyword_link(), s->depth());
        if (opener && opener[-3] >= depth) opener = nullptr;
        depth = std::min(depth, opener ? opener[-3] : to.depth_at_line());
        if (!opener && s->type & structure_frame::holds_tokens) {
            thr_release_holds((*s)[0].get());
            s->type &= ~structure_frame::holds_tokens;
        }
        s->set_entry_type(depth);
        s->set_keyword_link(opener ? ctrl_link(opener) : 0);
    }
    ctrl_move_traps(call, to);
}

// Where the call stands in the new code. Its line may be gone, and a clause may begin in its place: that hasn't begun.
line_place place_after_edit(line_place stopped_at, const slot& old_function, const slot& new_function,
                            const line_places& places) {
    const unsigned line = places.of(stopped_at.line);
    const bool was_clause = ctrl_clause_of_line(code_of(old_function), stopped_at.line);
    const bool is_clause = ctrl_clause_of_line(code_of(new_function), line);
    return {std::uint16_t(line), was_clause == is_clause ? stopped_at.statement : std::uint16_t(0)};
}

// The names of a thread that waits are out of reach: its call changes only if they can stay as they are.
void tfn_replace_in_stacks(const slot& latest, slot& new_function) {
    places_of_versions places_in_new(new_function);
    each_suspended_call(latest, [&](temp_entry& call, bool in_running_thread) {
        temp_entry old_function{pock_share(suspended_function(call.value.as<si_frame>()))};
        const line_places& places = places_in_new.from(old_function);
        template_of(old_function); // makes it now: if it were made below, `planned` could move
        local_frame* const planned = template_of(new_function);
        if (in_running_thread)
            relocalise(call, new_function);
        else if (!localise_alike(template_of(old_function), planned))
            return;
        const auto frame = call.value.as<context_frame>();
        const auto line = unsigned(frame->line);
        frame->line = places.of_call(line);
        frame->stopped_at = place_after_edit(frame->stopped_at, old_function, new_function, places);
        move_structures(frame, {code_of(old_function), line, code_of(new_function),
                                [&](unsigned any_line) { return places.of(any_line); }});
        pock_install(call.value.as<context_frame>()->function, new_function.value);
        pock_install(call.value.as<context_frame>()->source, new_function.value.as<function_object>()->names);
    });
}

bool stands_in_lines(const dfn_frame* function) { return function->code->kind() == pocket_class::code; }

void tfn_replace_dfn_in_stacks(const slot& latest, const slot& new_function) {
    places_of_versions places_in_new(new_function);
    each_suspended_call(latest, [&](const slot& suspended, bool) {
        const temp_entry old_function{pock_share(suspended_function(suspended.value.as<si_frame>()))};
        const line_places& places = places_in_new.from(old_function);
        const auto call = suspended.value.as<dfn_frame>(), fresh = new_function.value.as<dfn_frame>();
        if (!stands_in_lines(fresh) || call->kind_of() != fresh->kind_of() || call->depth != fresh->depth) return;
        const own_lines own = tfn_own_lines(fresh);
        // No offset is needed: a suspended call knows where it has stopped.
        const unsigned now = tfn_own_lines(old_function.value).number_of(dfn_line_at(call, 0));
        const unsigned line = std::min(own.first + places.of_call(now), own.last);
        move_guards(call, old_function, new_function, places);
        if (call->flags & dfn_frame::shares_code) {
            call->caller_code = pock_share(call->code);
            call->caller_names = pock_share(call->names);
        }
        constexpr word of_old_code = dfn_frame::shares_code | dfn_frame::runs_bytecode | dfn_frame::has_stops;
        call->flags = (call->flags & ~of_old_code) | (fresh->flags & dfn_frame::has_stops);
        for (const auto part : {&dfn_frame::code, &dfn_frame::names, &dfn_frame::name, &dfn_frame::bytecode})
            pock_install(call->*part, fresh->*part);
        pock_install(call->closure, fresh);
        call->body = fresh->body;
        call->bytecode_entry = fresh->bytecode_entry;
        call->resume = line == 0 ? 0 : dfn_statement_offset(fresh, line);
    });
}

} // namespace

bool tfn_is_suspended(const slot& function) {
    bool found = false;
    each_suspended_call(function, [&](const slot&, bool) { found = true; });
    return found;
}

void tfn_replace_functions(slot& old_function, slot& new_function) {
    replace_operands(old_function, new_function);
    if (is_tfn(old_function.value) && is_tfn(new_function.value))
        tfn_replace_in_stacks(old_function, new_function);
    else if (is_dfn(old_function.value) && is_dfn(new_function.value))
        tfn_replace_dfn_in_stacks(old_function, new_function);
}

} // namespace zalvor
