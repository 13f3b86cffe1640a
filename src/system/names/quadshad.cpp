// ⎕SHADOW: names become local to the running function although its header doesn't name them.
#include "codes/err.h"
#include "core/quadsym.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/scan.h"
#include "system/sysfns.h"

#include <algorithm>

namespace zalvor {

namespace {

symtab_entry* name_to_localise(const std::u16string& text) {
    if (ns_is_name(text)) return sym_lookup(text, insert::yes);
    const int code = text.starts_with(u'⎕') ? tok_sysvar_index(std::u16string_view(text).substr(1)) : -1;
    if (code < 0 || code == sysvar::quad || code == sysvar::quote_quad || code == sysvar::se || code == sysvar::dmx)
        err_signal(err::domain);
    return (*reg.system_names.as<pocket_list>())[unsigned(code)].as<symtab_entry>();
}

// The entries of the names that the argument lists, as a name table.
held names_argument() {
    std::vector<std::u16string> texts;
    for (const std::u16string& row : sysfn_names_argument()) {
        for (std::size_t from = row.find_first_not_of(u' '); from < row.size();
             from = row.find_first_not_of(u' ', from)) {
            const std::size_t to = std::min(row.find(u' ', from), row.size());
            texts.push_back(row.substr(from, to - from));
            from = to;
        }
    }
    constexpr std::size_t most = 0xFFF;
    if (texts.size() > most) err_signal(err::limit);
    temp_entry table{ws_alloc(3 + std::int64_t(texts.size()))};
    table->count = 1;
    table->type = word(pocket_class::list);
    const auto list = [&]() -> pocket_list& { return *static_cast<pocket_list*>(table.get()); };
    list().set_size(unsigned(texts.size()));
    std::fill(list().begin(), list().end(), held{});
    for (unsigned i = 0; i < texts.size(); ++i) {
        symtab_entry* const entry = name_to_localise(texts[i]); // may move the table
        list()[i] = pock_share(held(entry));
    }
    return table.give();
}

// The call of the running defined function; null when only the session runs.
context_frame* running_call() {
    for (si_frame* f = si_top(); f->frame_class() != frame_kind::bottom; f = f->below())
        if (f->frame_class() == frame_kind::context &&
            (f->entry_type() == entry::running || f->entry_type() == entry::suspended))
            return static_cast<context_frame*>(f);
    return nullptr;
}

void localise(const slot& table) {
    const auto list = [&]() -> pocket_list& { return *static_cast<pocket_list*>(table.get()); };
    const call_view of_call(running_call()); // it may run direct functions, which have local names too
    si_push_local_frame(list().size());
    for (unsigned i = 0; i < list().size(); ++i) {
        const auto entry = list()[i].as<symtab_entry>();
        if (entry->classified() == name_class::system)
            shadow_localise_sysvar(entry->system_slot());
        else
            si_localise_name(i, {}, name_class::undefined, &list());
    }
    // Below the call's frame stand the names that are restored when it ends.
    si_frame* const names = si_top();
    reg.si_top = names->link;
    names->link = std::exchange(running_call()->link, held(names));
}

} // namespace

action sysfn_quad_shadow() {
    const temp_entry table{names_argument()};
    const unsigned count = static_cast<pocket_list*>(table.get())->size();
    if (count != 0 && running_call()) localise(table);
    if (!exec.modes.result_expected) return action::act_none;
    if (count < 2) {
        reg.result.set(count == 0 ? pock_empty_numeric() : ws_constant(constant::vector_1));
    } else {
        pocket* const ones = pock_new(element_type::boolean, 1, count);
        pock_fill_bits(ones->data(), 0, true, count);
        reg.result.set(ones);
    }
    return action::act_none;
}

} // namespace zalvor
