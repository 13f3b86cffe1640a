#include "ide/options/option_values.h"

namespace zalvor {

std::string option_values::operator[](const option_row& row) const {
    const auto found = changed.find(&row);
    return found == changed.end() ? cfg_option_stored(row) : found->second;
}

void option_values::change(const option_row& row, std::string value) {
    if (value == cfg_option_stored(row))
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
