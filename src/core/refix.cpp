// A suspended call whose function is fixed again goes on with the new definition. Its names must then be localised as
// the new header says, in the order of the new template.
#include "core/function.h"
#include "core/reduce.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "system/quadvar.h"

namespace zalvor {

namespace {

// Steps past further locals frames and returns the lowest of the run, the call's own names. The
// frame right below the call must be a locals frame, or the cast is wrong; relocalise tests that
// first.
local_frame* names_of(const context_frame* call) {
    si_frame* f = call->below();
    while (f->below()->frame_class() == frame_kind::locals) f = f->below();
    return static_cast<local_frame*>(f);
}

// Where the value of a name lies that is current in this call: calls above it may have localised the name again.
struct current_value { held* value; word flags; };
current_value value_in_call(symtab_entry* name, const si_frame* call) {
    // Each localisation saves the value it hides, so the match nearest the call wins. If X is 1 in
    // the call and two later calls set it to 2 and then 3, the walk finds 3, 2 and at last 1.
    current_value found{&name->value, shadow_saved_flags(name)};
    for (si_frame* f = si_top(); f != call; f = f->below())
        if (f->frame_class() == frame_kind::locals)
            for (local_entry& e : *static_cast<local_frame*>(f))
                if (e.name == held(name)) found = {&e.value, e.flags};
    return found;
}

void localise_anew(local_entry& to, const local_entry& planned, const si_frame* call) {
    const auto name = planned.name.as<symtab_entry>();
    const current_value now = value_in_call(name, call);
    to = {pock_share(held(name)), pock_share(*now.value), now.flags};   // until it is assigned it keeps its value
    name->type |= symtab_entry::localised;
}

void relocalise(temp_entry& call, slot& function) {
    // Both are looked up at each use, so no raw pointer is carried across an allocation.
    const auto frame = [&] { return call.value.as<context_frame>(); };
    const auto plan = [&] { return function.value.as<function_object>()->locals.as<local_frame>(); };
    if (frame()->below()->frame_class() != frame_kind::locals) return;
    const space_guard guard;
    // Names must be rebound in the space the call recorded, not in the one current now.
    ns_switch_with_previous(names_of(frame())->space, names_of(frame())->previous_space);

    const unsigned planned = plan()->entries, before = names_of(frame())->entries;
    // Room for the case that no name is shared. With 3 planned and 2 old names, one of them in
    // both, 4 of the 5 entries are filled.
    temp_entry names{pock_new_entry_table(planned + before)};
    const auto fresh = [&] { return names.value.as<local_frame>(); };
    for (unsigned i = 0; i < planned; ++i) {
        temp_entry name{pock_share(plan()->begin()[i].name)};
        const bool system = name.value.as<symtab_entry>()->classified() == name_class::system;
        if (!system) name.share(held(ns_rebind_entry(name.value.as<symtab_entry>())));
        const local_entry wanted{name.value, plan()->begin()[i].value, plan()->begin()[i].flags};
        local_entry& to = fresh()->begin()[i];
        for (local_entry& e : *names_of(frame()))
            if (e.name == wanted.name) {
                // The saved outer value moves along, and the emptied entry is skipped when the
                // leftovers are gathered.
                to = std::exchange(e, {});
                break;
            }
        if (to.name.empty() && !system) localise_anew(to, wanted, frame());
        // A label takes its new value where the call sees it, which may be an entry saved by a
        // later call. This must follow the saving of the outer value, which would otherwise be
        // lost.
        if (local_kind(wanted.flags) == local_kind::label) {
            held& line = *value_in_call(name.value.as<symtab_entry>(), frame()).value;
            pock_release(line);
            line = pock_share(wanted.value);
        }
    }
    unsigned at = planned;   // names that are local no more stay so in this call
    for (local_entry& e : *names_of(frame()))
        if (e.name) fresh()->begin()[at++] = std::exchange(e, {});

    local_frame* const old = names_of(frame());
    // Moved rather than shared, so releasing the old table leaves these references alone.
    fresh()->space = std::exchange(old->space, held{});
    fresh()->previous_space = std::exchange(old->previous_space, held{});
    // The frame linking to the old table is the call itself or the last locals frame between them.
    si_frame* above = frame();
    while (above->below() != old) above = above->below();
    fresh()->link = std::exchange(old->link, held{});
    held gone = std::exchange(above->link, names.give());
    pock_release(gone);
}

} // namespace

void tfn_replace_suspended(slot& old_function, slot& new_function) {
    const auto is_defined = [](const slot& s) { return s->kind() == pocket_class::function; };
    if (!is_defined(old_function) || !is_defined(new_function)) return;
    temp_entry call{pock_share(reg.si_top)};
    for (; call && call.value.as<si_frame>()->frame_class() != frame_kind::bottom; call.share(call.value.as<si_frame>()->link)) {
        const auto frame = [&] { return call.value.as<context_frame>(); };
        if (frame()->frame_class() != frame_kind::context || frame()->entry_type() != entry::suspended ||
            frame()->function != old_function.value)
            continue;
        // Built only once a suspended call is found; further matches reuse it.
        if (new_function.value.as<function_object>()->locals.empty()) {
            const held made = shadow_build_template(new_function);
            new_function.value.as<function_object>()->locals = made;
        }
        relocalise(call, new_function);
        pock_release(frame()->function);
        frame()->function = pock_share(new_function.value);
        pock_release(frame()->source);
        frame()->source = pock_share(new_function.value.as<function_object>()->names);
    }
}

} // namespace zalvor
