// ⎕NL: the names of the current space, chosen by class and first letter.
#include "classes/siblings.h"
#include "codes/err.h"
#include "core/quadsym.h"
#include "core/structures/move_call.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/member_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <bitset>
#include <cmath>
#include <optional>

namespace zalvor {

namespace {

// What one call asks for. The bits are numbered by ten times the class, so 2.1 is bit 21. Without
// `initials` every first letter passes, whereas an empty list of them lets no name pass.
struct selection {
    std::bitset<256> classes;
    bool as_vector = false;
    std::optional<std::u32string> initials;

    bool allows_initial(char32_t initial) const { return !initials || initials->find(initial) != initials->npos; }
    bool wants(const symtab_entry* entry) const {
        if (!allows_initial(entry->text()[0]) || !ns_is_own_name(entry)) return false;
        // An alias is judged by what it stands for. Results of zero or less are refused before the
        // cast to unsigned, which would turn a negative one into an index far outside the bitset.
        const int refined = sysfn_entry_class(ns_resolve_alias(const_cast<symtab_entry*>(entry)));
        return refined > 0 && classes[unsigned(refined)];
    }
};

// A code is multiplied by ten and cut: 2 becomes 20 and selects 20 to 29, 2.1 becomes 21 and
// selects that alone, and -3 selects 30 to 39 and asks for the vector form as well.
selection read_selection() {
    selection wanted;
    if (reg.right->rank() > 1) err_signal(err::rank);
    local_acc codes(reg.right, value_type::float64);
    for (word i = 0; i < codes.count; ++i) {
        codes.next();
        constexpr double nearly_one = 1 + 1e-14; // 2.1 is a little less than that, and yet means 21
        const double code = std::trunc(codes.float64 * 10 * nearly_one);
        if (code < 0) wanted.as_vector = true;
        const double magnitude = std::fabs(code);
        // Written in the negative so that a NaN is dropped too. Converting a huge number to
        // unsigned would be undefined, and the bitset ends at 255. The sign has counted already:
        // -30 selects nothing but still asks for a vector.
        if (!(magnitude < 256)) continue;
        const auto n = unsigned(magnitude);
        const bool whole_class = n % 10 == 0 && ((n >= 10 && n <= 40) || n == 80 || n == 90);
        for (unsigned i = n; i < n + (whole_class ? 10 : 1); ++i)
            if (i != 0 && i != 140) wanted.classes.set(i); // names without a value, and the hidden ones of triggers
    }
    if (reg.left.empty()) return wanted;
    if (!reg.left->is_character()) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    wanted.initials = pock_to_u32(reg.left.get());
    return wanted;
}

void add_members(const selection& wanted, std::vector<std::u16string>& names) {
    held_list members;
    oo_list_public_members(members);
    for (word i = 0; i < members.size(); ++i)
        if (const auto member = members[i].as<symtab_entry>(); wanted.wants(member)) names.emplace_back(member->text());
}

void sysfn_nl_external_names(const selection& wanted, std::vector<std::u16string>& names) {
    for (const auto& [refined, kind] : external_member_classes)
        if (wanted.classes[unsigned(refined)])
            for (std::u16string& name : gui_member_names(kind))
                if (wanted.allows_initial(name[0])) names.push_back(std::move(name));
}

} // namespace

action sysfn_nl() {
    const selection wanted = read_selection();
    oo_make_all_sibling_cells();
    std::vector<std::u16string> names; // in the order of the symbol table: by code points
    for (const symtab_entry* e = sym_next_entry(nullptr); e; e = sym_next_entry(const_cast<symtab_entry*>(e)))
        if (wanted.wants(e)) names.emplace_back(e->text());
    if (wanted.as_vector) {
        if (ns_current_space()->flags & space_flag::object_oriented) add_members(wanted, names);
        sysfn_nl_external_names(wanted, names);
        // Members and external names are appended behind those of the symbol table and may repeat
        // them. Since unique drops only equal neighbours, the sort must come first.
        std::ranges::sort(names);
        names.erase(std::unique(names.begin(), names.end()), names.end());
    }
    reg.result.set(wanted.as_vector ? pock_from_texts(names) : pock_text_matrix(names));
    return action::act_none;
}

} // namespace zalvor
