// Where the formatter of date-times finds its words and named patterns: in the user's dictionary, a namespace with one
// for each language and one for Patterns, and else in what is built in.
#pragma once

#include "memory/regs.h"
#include "system/dates/dtwords.h"

#include <string>

namespace zalvor {

struct dt_locale {
    std::u32string language, region; // "en", and "GB" or nothing

    bool is_well_formed() const;
    bool operator==(const dt_locale&) const = default;
};

class dt_dictionary { // only ever a local variable
  public:
    void use(slot& space) { dictionary_.take(space); }
    void choose(const dt_locale& locale); // it is looked for when something is first wanted of it
    void sysfn_dt_load_language();        // or now

    std::u32string word(dt_list list, unsigned index);
    std::u32string pattern(std::u32string_view name);

  private:
    dt_locale locale_;
    bool loaded_ = false;
    const dt_language* built_in_ = nullptr;
    temp_entry dictionary_;
    temp_entry word_spaces_[2], pattern_spaces_[3]; // in the order of searching; some may be empty
};

} // namespace zalvor
