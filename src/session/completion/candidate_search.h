// What can complete a word. Nothing of the user's runs for it, unless the value of an expression is asked for.
#pragma once

#include "session/completion/completion_prefix.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

namespace zalvor {

struct completion_candidate {
    std::u16string text;        // the whole word
    std::string workspace = {}; // its path, when the word loads one

    bool operator==(const completion_candidate&) const = default;
};

struct completion_result {
    std::size_t replaced = 0; // so many characters at the end of the word
    std::vector<completion_candidate> candidates = {};
    std::size_t own = 0; // the first of them come from the text itself
};

// `context` has bits of completing::context. `own_names` are those that the edited text itself knows where the word
// leads to. The current space may be another one afterwards.
completion_result sess_ac_find_candidates(std::u32string_view word, std::uint32_t context,
                                          std::span<const std::u32string> own_names = {});

// Names that higher floors know: members of the current space's GUI object, or of what lies outside the workspace.
using name_source = std::vector<std::u16string> (*)(std::u16string_view prefix);
extern const std::span<const name_source> completion_name_sources;

// As ns_enter_segment, but also into a type or namespace of .NET that nobody has used yet.
bool sess_enter_segment(const std::u16string& segment);

std::vector<std::u16string>& sess_ac_user_commands(); // what ] can begin, without it

} // namespace zalvor
