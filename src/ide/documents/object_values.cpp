#include "ide/documents/object_values.h"

#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

std::optional<unsigned> ed_system_variable(std::u16string_view name) {
    if (!name.starts_with(u'⎕')) return {};
    constexpr int no_texts[] = {-1, sysvar::quad, sysvar::quote_quad, sysvar::se, sysvar::dmx};
    const int code = tok_sysvar_index(name.substr(1));
    return std::ranges::find(no_texts, code) == std::end(no_texts) ? std::optional(unsigned(code)) : std::nullopt;
}

held ed_value_of(const document& shown) {
    const document_home home(shown);
    if (const auto code = ed_system_variable(shown.name)) return sysfn_sysvar_value(*code);
    const symtab_entry* const entry = sym_lookup(shown.name, insert::no);
    return pock_share(entry ? entry->value : held{});
}

} // namespace zalvor
