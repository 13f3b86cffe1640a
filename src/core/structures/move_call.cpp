#include "core/structures/move_call.h"

#include "spaces/shadow.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

constexpr unsigned alias_frame = 1;         // entry type of a localisation frame
constexpr word hidden_name = word(1) << 19; // in the type word of an alias, above the bits of entry_mark

bool is_local_frame(const si_frame* f) { return f->frame_class() == frame_kind::locals; }
bool is_space_frame(const si_frame* f) { return f->is(entry::space); }

void install(held& where, held value) { const temp_entry old{std::exchange(where, pock_share(value))}; }

template <class Frame> void ns_stamp_frame(Frame* frame) {
    install(frame->space, reg.current_space);
    install(frame->previous_space, reg.previous_space);
}

void move_top_below(si_frame* above) {
    si_frame* const frame = si_top();
    reg.si_top = std::exchange(frame->link, above->link);
    above->link = frame;
}

enum class aliases {
    listed, // like names of the new space
    hidden, // not among them
};

class moving_call {
  public:
    moving_call(context_frame* call, const held_list& aliased, aliases how)
        : call_{pock_share(call)}, aliased_(aliased), how_(how) {
        for (word i = 0; is_local_frame(nth_below(i)); ++i) frames_.push_shared(nth_below(i));
    }

    // Whatever can fail comes first: the names change places all together or not at all.
    void ns_move_function() {
        find_new_names();
        const ws_uninterrupted whole;
        const ws_reserve room;
        for (word i = 0; i < frames_.size(); ++i) shadow_exchange(frame(i), true);
        rename();
        for (word i = frames_.size(); i-- > 0;) shadow_exchange(frame(i), false);
        drop_aliases();
        if (!aliased_.empty()) ns_make_alias_frame();
    }

  private:
    const temp_entry call_;
    const held_list& aliased_;
    const aliases how_;
    held_list frames_; // the latest first
    held_list new_names_;

    si_frame* nth_below(word n) const {
        si_frame* f = call_.value.as<si_frame>()->below();
        while (n-- > 0) f = f->below();
        return f;
    }
    local_frame* frame(word i) const { return frames_[i].as<local_frame>(); }

    bool goes_along(held name) const {
        if (name.empty() || name.as<symtab_entry>()->classified() == name_class::system) return false;
        for (word i = 0; i < aliased_.size(); ++i)
            if (aliased_[i] == name) return false;
        return true;
    }

    void find_new_names() {
        for (word i = 0; i < frames_.size(); ++i) {
            if (shadow_holds_space_variables(frame(i))) ns_private_sysvars();
            for (word n = 0; n < frame(i)->entries; ++n) {
                held name = frame(i)->begin()[n].name;
                if (frame(i)->entry_type() != alias_frame && goes_along(name))
                    name = sym_lookup(name.as<symtab_entry>()->text(), insert::yes);
                new_names_.push_shared(name);
            }
        }
    }

    // Earlier aliases are left without names: there is nothing to bring back.
    void rename() {
        word next = 0;
        for (word i = 0; i < frames_.size(); ++i) {
            ns_stamp_frame(frame(i));
            for (local_entry& e : *frame(i)) {
                std::swap(e.name, new_names_[next++]);
                if (frame(i)->entry_type() == alias_frame) pock_release(e.name);
            }
        }
    }

    void drop_aliases() {
        for (si_frame* f = call_.value.as<si_frame>(); is_local_frame(f->below()); f = f->below())
            if (f->below()->entry_type() == alias_frame) return install(f->link, f->below()->link);
    }

    // It lies just above the names of the header, and so below the frames of the function's :Traps, which it outlasts.
    void ns_make_alias_frame() {
        held_list aliases;
        for (word i = 0; i < aliased_.size(); ++i)
            aliases.push_shared(sym_lookup(aliased_[i].as<symtab_entry>()->text(), insert::yes));
        si_push_local_frame(unsigned(aliases.size()));
        local_frame* const names = si_top<local_frame>();
        names->set_entry_type(alias_frame);
        for (word i = 0; i < aliases.size(); ++i) {
            symtab_entry* const meant = ns_resolve_alias(aliased_[i].as<symtab_entry>());
            symtab_entry* const alias = aliases[i].as<symtab_entry>();
            if (alias == meant) continue;
            names->begin()[i] = {pock_share(alias), std::exchange(alias->value, pock_share(meant)),
                                 shadow_saved_flags(alias)};
            alias->classify(name_class::alias);
            alias->type &= ~hidden_name;
            if (how_ == aliases::hidden) alias->type |= hidden_name;
        }
        si_frame* above = call_.value.as<si_frame>();
        for (const si_frame* header = shadow_names_of(call_.value.as<context_frame>()); above->below() != header;)
            above = above->below();
        move_top_below(above);
    }
};

// The lowest of the frames that go when the call returns. A niladic function may have been called in the middle of a
// statement: then the frame below its names keeps what the statement has read so far.
si_frame* first_frame_of(context_frame* call) {
    si_frame* const names = shadow_names_of(call);
    const bool niladic = !(call->function.as<function_object>()->header_flags() & header::right);
    return niladic && names->below()->frame_class() == frame_kind::arguments ? names->below() : names;
}

// The space in which the call began is current again when it returns.
void restore_space_at_return(const slot& call) {
    const auto frame = [&] { return call.value.as<context_frame>(); };
    if (is_space_frame(first_frame_of(frame())->below())) return;
    ns_push_space_frame();
    install(si_top<space_frame>()->space, frame()->space);
    install(si_top<space_frame>()->previous_space, frame()->previous_space);
    move_top_below(first_frame_of(frame()));
}

bool ends_search(const si_frame* f) { return si_is_level(f) || si_begins_stack(f); }

// Null: the session runs, or a script.
context_frame* ns_find_function_frame(bool through_execute) {
    si_frame* f = si_top();
    for (; !ends_search(f); f = f->below())
        if (!through_execute && f->is_context(entry::execute)) err_signal(err::domain);
    if (is_dfn(f) && !si_is_suspended(f)) err_signal(err::nonce);
    return si_is_defined_level(f) ? static_cast<context_frame*>(f) : nullptr;
}

// `enter` makes the new space current. Where the names can't go along, the call stays where it was.
void move_call(const slot& call, const held_list& aliased, aliases how, auto enter) {
    restore_space_at_return(call);
    const temp_entry space{pock_share(reg.current_space)}, previous{pock_share(reg.previous_space)};
    enter();
    try {
        moving_call(call.value.as<context_frame>(), aliased, how).ns_move_function();
    } catch (...) {
        ns_switch_with_previous(space.value, previous.value);
        throw;
    }
    ns_stamp_frame(call.value.as<context_frame>());
}

void find_references(const slot& call, const slot& home, held_list& found) {
    const auto each_reference = [&](auto visit) {
        for (si_frame* f = call.value.as<si_frame>()->below(); is_local_frame(f); f = f->below()) {
            if (f->entry_type() == alias_frame) continue;
            for (const local_entry& e : *static_cast<local_frame*>(f))
                if (const auto name = e.name.as<symtab_entry>();
                    name && name->classified() == name_class::space && ns_owner_space(name) == home.get())
                    visit(name);
        }
    };
    word count = 0;
    each_reference([&](symtab_entry*) { ++count; });
    found.reserve(count);
    each_reference([&](symtab_entry* name) { found.push_shared(name); });
}

} // namespace

void ns_move_call(context_frame* frame, held space, held previous_space, held home) {
    const temp_entry call{pock_share(frame)}, target{pock_share(space)}, previous{pock_share(previous_space)};
    const temp_entry left{pock_share(home)};
    held_list references;
    if (target.value != left.value) find_references(call, left, references);
    move_call(call, references, aliases::hidden, [&] { ns_switch_with_previous(target.value, previous.value); });
}

bool ns_is_own_name(const symtab_entry* entry) {
    return entry->classified() != name_class::alias || !(entry->type & hidden_name);
}

void ns_move_caller(const slot& space, const held_list& aliased) {
    const temp_entry call{pock_share(ns_find_function_frame(aliased.empty()))};
    if (call.empty() && !aliased.empty()) err_signal(err::domain);
    const auto enter = [&] { ns_switch_to_space(space.value); };
    call ? move_call(call, aliased, aliases::listed, enter) : enter();
    // In ⍎'⎕CS a' the frame of the ⍎ brings a space back when it ends. From now on that is the new one.
    for (si_frame* f = si_top(); !ends_search(f); f = f->below())
        if (is_space_frame(f))
            ns_stamp_frame(static_cast<space_frame*>(f));
        else if (f->frame_class() == frame_kind::context)
            ns_stamp_frame(static_cast<context_frame*>(f));
}

} // namespace zalvor
