// What each kind of edited object is called, which sign chooses it, and which margins and background it has.
#pragma once

#include "codes/source_kinds.h"

#include <optional>
#include <string_view>

namespace zalvor {

// Kinds as sets: each is a bit.
constexpr bool is_one_of(source_kind kind, int kinds) { return (int(kind) & kinds) != 0; }
constexpr int script_kinds = int(source_kind::name_space) | int(source_kind::a_class) | int(source_kind::interface);
constexpr int definition_kinds = script_kinds | int(source_kind::several);
constexpr int kinds_with_variables = int(source_kind::name_space) | int(source_kind::several);
constexpr int code_kinds = definition_kinds | int(source_kind::function);

struct edit_kind_row {
    std::u32string_view name;
    char32_t sign;    // as lists show it; 0: none
    char32_t chooser; // as ⎕ED and )ED take it; 0: cannot be chosen
    unsigned margins; // the columns beside the text that show at first: a bit for each gutter_column
};
const edit_kind_row& ed_kind_row(source_kind kind);
std::optional<source_kind> ed_kind_chosen_by(char32_t sign); // the kind with this `chooser`; nothing: there is none

int ed_background_element(source_kind kind, bool view_only); // a colour_class; 0: the session's

} // namespace zalvor
