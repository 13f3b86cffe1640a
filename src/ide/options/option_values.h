// What the open option sheet holds: the values as the store has them, and those that the user has changed.
#pragma once

#include "runtime/settings/option_rows.h"

#include <map>

namespace zalvor {

class option_values {
  public:
    std::string operator[](const option_row& row) const;
    void change(const option_row& row, std::string value);
    bool save() const; // all that has changed; true: some of it waits for the next start

  private:
    std::map<const option_row*, std::string> changed;
};

} // namespace zalvor
