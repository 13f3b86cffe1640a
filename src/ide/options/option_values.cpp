#include "ide/options/option_values.h"

#include "memory/heap/region.h"
#include "runtime/settings/cfgstore.h"

namespace zalvor {

namespace {

// A workspace without a limit of its own may take most of the memory. That is shown, and not stored.
std::string usual_entry(const option_row& row) {
    const bool has_no_limit = row.name == "maxws" && cfg_read_store(settings_store::user, row.setting()).empty();
    constexpr int megabyte = 20;
    return has_no_limit ? std::to_string(ws_size >> megabyte) + 'M' : cfg_option_stored(row);
}

} // namespace

std::string option_values::operator[](const option_row& row) const {
    const auto found = changed.find(&row);
    return found == changed.end() ? usual_entry(row) : found->second;
}

void option_values::change(const option_row& row, std::string value) {
    if (value == usual_entry(row))
        changed.erase(&row);
    else
        changed[&row] = std::move(value);
}

bool option_values::save() const {
    bool waits = false;
    for (const auto& [row, value] : changed)
        if (cfg_store_option(*row, value)) waits |= row->takes_effect == applies::after_restart;
    return waits;
}

} // namespace zalvor
