// The source text of tokenised lines: listings, failing lines with their caret, ⎕NR and its kin all come from here.
#pragma once

#include "core/code.h"

#include <string>

namespace zalvor {

struct rendered_line {
    std::u32string text;
    std::size_t caret = 0;   // column of the token asked for
};

struct render_options {
    int level = 0;               // indentation: read and left for the next line
    bool keep_layout = false;    // AutoFormat 0 keeps the blanks as they were typed
    word caret_token = 0;        // offset of the token under which the caret goes; 0: none
};

// The line whose last token byte stands at the offset in the code pocket; names is its name table.
rendered_line disp_tokens_to_text(held code, held names, word last_token, render_options& options);
word disp_last_token(held code, unsigned line = 0);   // of a tokenised line, or of a line of a defined function

std::u32string disp_constant_text(const pocket* constant);   // as it would be typed
std::u32string disp_float_text(double value);                // the shortest digits that read back

} // namespace zalvor
