/*
 * Maps the code of a system variable to the place of its value, by way of variable_places. The
 * live values lie in three blocks held by reg or with the running thread, while sysfn_slot_in
 * looks up the same positions in the blocks of another workspace. The names in each block and the
 * scope of each code are worked out here too.
 */
#include "spaces/records/variable_slots.h"

#include "codes/err.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/thread.h"

#include <map>

namespace zalvor {

held* sysfn_sysvar_slot(unsigned code) {
    if (code >= sysvar::count) return nullptr;
    const variable_place p = variable_places[code];
    switch (p.where) {
    case variable_place::session: return reg.session_variables->items() + p.item;
    case variable_place::workspace: return reg.workspace_variables->items() + p.item;
    case variable_place::space: return reg.space_variables->items() + p.item;
    case variable_place::thread_name: {
        // A thread without a name gets the empty text here and keeps it, so the slot has a value
        // when it is handed out.
        held& name = thr_running()->name;
        if (name.empty()) name = pock_empty_text();
        return &name;
    }
    case variable_place::thread_diagnostics: return &thr_running()->diagnostics;
    case variable_place::output: err_signal(err::syntax);
    case variable_place::none: break;
    }
    return nullptr;
}

held* sysfn_slot_in(const variable_blocks& blocks, unsigned code) {
    if (code >= sysvar::count) return nullptr;
    const variable_place p = variable_places[code];
    // Stays empty for ⎕, ⍞ and what a thread keeps, which gives null. The count is checked because
    // a block may be too short: ⎕WX is item 7 and needs at least 8 items.
    held block;
    if (p.where == variable_place::session) block = blocks.session;
    if (p.where == variable_place::workspace) block = blocks.workspace;
    if (p.where == variable_place::space) block = blocks.space;
    return block.is_pocket() && block->is_nested() && p.item < block->item_count() ? block->items() + p.item : nullptr;
}

held sysfn_sysvar_block_names() {
    const auto names_in = [](variable_place::home block, std::initializer_list<std::u16string> more = {}) {
        // Keyed by item to get the order of the block: ⎕ML has code 15 but item 3, so it comes
        // between ⎕IO and ⎕PP.
        std::map<unsigned, std::u16string> by_item;
        for (std::uint8_t code = 0; code < sysvar::count; ++code)
            if (variable_places[code].where == block)
                by_item[variable_places[code].item] = sysfn_name_by_code(code, sysname_kind::variable);
        std::vector<std::u16string> names;
        for (const auto& [item, name] : by_item)
            if (!name.empty()) names.push_back(name);
        names.insert(names.end(), more);
        return pock_from_texts(names);
    };
    return pock_strand([&] { return names_in(variable_place::session); },
                       [&] { return names_in(variable_place::workspace, {u"⎕TNAME", u"⎕DMX"}); },
                       [&] { return names_in(variable_place::space); });
}

// Does not consult variable_places, so a new variable of the session or workspace needs a case
// here as well; otherwise it counts as the space's.
sysvar::scope sysfn_sysvar_scope(unsigned code) {
    switch (code) {
    case sysvar::lx:
    case sysvar::trap:
    case sysvar::sm:
    case sysvar::wsid:
    case sysvar::tname:
    case sysvar::dmx:
    case sysvar::workspace_dct:
    case sysvar::workspace_fr: return sysvar::scope::workspace;
    case sysvar::pw:
    case sysvar::se:
    case sysvar::path: return sysvar::scope::session;
    default: return sysvar::scope::space;
    }
}

} // namespace zalvor
