// ⎕STATE: what became of one name along the execution stack.
#include "codes/sysname.h"
#include "core/functions/siwalk.h"
#include "core/quadsym.h"
#include "memory/values/unshare.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

// The name at each level of the stack. Good until the next allocation.
struct name_state {
    struct level {
        held function;
        bool running, localised;
        name_class before;
        held value, value_in_caller; // before it was localised here; and as the caller of this level sees it

        bool hides_something() const { return localised && before != name_class::undefined; }
    };
    std::vector<level> levels; // none without a name

    explicit name_state(const symtab_entry* name) {
        if (!name) return;
        held value = name->classified() == name_class::system ? held{} : name->value;
        for (si_frame* f = si_top(); f; f = f->below()) {
            if (si_is_level(f)) {
                levels.push_back({is_dfn(f) ? held(f) : static_cast<context_frame*>(f)->function,
                                  f->entry_type() != entry::suspended,
                                  false,
                                  name_class::undefined,
                                  {},
                                  value});
            } else if (f->frame_class() == frame_kind::locals && !levels.empty()) {
                auto names = static_cast<local_frame*>(f);
                for (local_entry* e = names->end(); e-- != names->begin();) {
                    if (e->name != held(name)) continue;
                    value = e->value;
                    level& l = levels.back();
                    l.localised = true;
                    l.before = name_class(e->flags & 15);
                    l.value = l.value_in_caller = value;
                }
            }
        }
    }

    // 2: the function runs further down, 1: it is suspended there.
    int activity(std::size_t caller) const {
        int found = 0;
        for (std::size_t i = caller; i < levels.size(); ++i)
            if (levels[i].function && levels[i].function == levels[caller - 1].value_in_caller)
                found = std::max(found, levels[i].running ? 2 : 1);
        return found;
    }
};

// A shared field is what it holds: its cell will hold something else later.
held saved_value(const name_state::level& l, const symtab_entry* name) {
    if (const field_cell* const field = oo_cell<field_cell>(l.value))
        return field->value && !ns_is_space(field->value) ? pock_share(field->value) : pock_empty_numeric();
    // While ⎕TRAP is localised, its earlier value is kept in a pair with the ⎕DMX of that time.
    if (l.before == name_class::system && name->system_slot() == sysvar::trap) return pock_share(l.value->items()[0]);
    return l.before == name_class::space || !l.value ? pock_empty_numeric() : pock_share(l.value);
}

int class_shown(const name_state::level& l) {
    if (const field_cell* const field = oo_cell<field_cell>(l.value))
        return int(field->value ? ns_value_class(field->value) : name_class::variable);
    return l.before == name_class::system ? -1 : int(l.before);
}

} // namespace

action si_quad_state() {
    // For each level: does it localise the name, and does what the name stands for there run further down. For each
    // that does localise it: what the name was before, and its value if it had one.
    enum part : unsigned { localises, activity, classes, values, parts };
    const temp_entry name{pock_share(held(sym_lookup_text(sysfn_text_argument())))};
    const auto state = [&] { return name_state(name.value.as<symtab_entry>()); };
    std::size_t counts[parts] = {};
    for (const name_state::level& l : state().levels) {
        ++counts[localises];
        ++counts[activity];
        counts[classes] += l.localised;
        counts[values] += l.hides_something();
    }
    const element_type types[parts] = {element_type::int8, element_type::int8, element_type::int16,
                                       counts[values] != 0 ? element_type::nested : element_type::int8};
    temp_entry result{pock_new(element_type::nested, 1, parts)};
    for (unsigned i = 0; i < parts; ++i) {
        const held made = pock_new(types[i], 1, counts[i]);
        result->items()[i] = made;
    }

    const name_state now = state();
    const auto in = [&](part which) { return result->items()[which].get(); };
    std::size_t next_class = 0, next_value = 0;
    for (std::size_t i = 0; i < now.levels.size(); ++i) {
        const name_state::level& l = now.levels[i];
        in(localises)->data<std::int8_t>()[i] = l.localised;
        in(activity)->data<std::int8_t>()[i] = now.activity(i + 1);
        if (l.localised) in(classes)->data<std::int16_t>()[next_class++] = class_shown(l);
        if (l.hides_something()) in(values)->items()[next_value++] = saved_value(l, name.value.as<symtab_entry>());
    }
    if (counts[values] != 0) {
        temp_entry simplified{std::exchange(result->items()[values], held{})};
        pock_simplify(simplified);
        result->items()[values] = simplified.give();
    }
    reg.result.take(result);
    return action::act_none;
}

} // namespace zalvor
