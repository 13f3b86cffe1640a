// What is printed: the session's log, an edited text, or an object by its name, each as lines with their colours.
#pragma once

#include "ide/documents/document.h"
#include "session/coloured_line.h"

namespace zalvor {

enum class printed_kind { function, variable, other, log };

struct printed_line {
    std::u32string text;
    std::vector<colour_code> codes = {}; // none: all in the colour of `rest`
};

struct printed_text {
    printed_kind kind = printed_kind::other;
    std::u32string name = {}, space = {}, author = {};
    std::int64_t fixed_at = 0; // seconds since 1970; 0: nobody knows
    colour_class rest = colour_class::plain;
    int first_number = 0; // of its first line
    std::vector<printed_line> lines = {};
};

enum class printed_part { whole, this_session, selection };
printed_text sprn_log_text(printed_part part);
printed_text sprn_document_text(document& shown, printed_part part);
std::optional<printed_text> sprn_object_text(std::u16string_view name); // nothing: it cannot be printed

} // namespace zalvor
