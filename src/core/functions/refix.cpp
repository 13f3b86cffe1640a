// A suspended call whose function is fixed again goes on with the new definition. Its names must then be localised as
// the new header says, in the order of the new template.
#include "core/functions/function.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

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
        if (saved)
            saved->flags = (saved->flags & ~word(15)) | word(name_class::label);
        else
            name->classify(name_class::label);
    }
};

void relocalise(temp_entry& call, slot& function) {
    const auto frame = [&] { return call.value.as<context_frame>(); };
    const auto plan = [&] { return function.value.as<function_object>()->locals.as<local_frame>(); };
    if (frame()->below()->frame_class() != frame_kind::locals) return;
    const space_guard guard;
    ns_switch_with_previous(shadow_names_of(frame())->space, shadow_names_of(frame())->previous_space);

    const unsigned planned = plan()->entries, before = shadow_names_of(frame())->entries;
    temp_entry names{pock_new_entry_table(planned + before)};
    const auto fresh = [&] { return names.value.as<local_frame>(); };
    for (unsigned i = 0; i < planned; ++i) {
        temp_entry name{pock_share(plan()->begin()[i].name)};
        const bool system = name.value.as<symtab_entry>()->classified() == name_class::system;
        if (!system) name.share(held(ns_rebind_entry(name.value.as<symtab_entry>())));
        const local_entry wanted{name.value, plan()->begin()[i].value, plan()->begin()[i].flags};
        local_entry& to = fresh()->begin()[i];
        for (local_entry& e : *shadow_names_of(frame()))
            if (e.name == wanted.name) {
                to = std::exchange(e, {});
                break;
            }
        if (system) continue;
        const current_value now(name.value.as<symtab_entry>(), frame());
        if (to.name.empty()) { // until it is assigned it keeps its value
            to = {pock_share(name.value), pock_share(now.value()), now.flags()};
            now.name->type |= symtab_entry::localised;
        }
        if (local_kind(wanted.flags) == local_kind::label) now.make_label(wanted.value);
    }
    unsigned at = planned; // names that are local no more stay so in this call
    for (local_entry& e : *shadow_names_of(frame()))
        if (e.name) fresh()->begin()[at++] = std::exchange(e, {});

    local_frame* const old = shadow_names_of(frame());
    fresh()->space = std::exchange(old->space, held{});
    fresh()->previous_space = std::exchange(old->previous_space, held{});
    si_frame* above = frame();
    while (above->below() != old) above = above->below();
    fresh()->link = std::exchange(old->link, held{});
    held gone = std::exchange(above->link, names.give());
    pock_release(gone);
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
    if (replaced->count > 1) ws_for_each_block(exchange_operands);
}

} // namespace

void tfn_replace_suspended(slot& old_function, slot& new_function) {
    const auto is_defined = [](const slot& s) { return s->kind() == pocket_class::function; };
    replace_operands(old_function, new_function);
    if (!is_defined(old_function) || !is_defined(new_function)) return;
    temp_entry call{pock_share(reg.si_top)};
    for (; call && call.value.as<si_frame>()->frame_class() != frame_kind::bottom;
         call.share(call.value.as<si_frame>()->link)) {
        const auto frame = [&] { return call.value.as<context_frame>(); };
        if (frame()->frame_class() != frame_kind::context || frame()->entry_type() != entry::suspended ||
            frame()->function != old_function.value)
            continue;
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
