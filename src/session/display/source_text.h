// The source text of tokenised lines: listings, failing lines with their caret, ⎕NR and its kin all come from here.
#pragma once

#include "codes/sysname.h"
#include "memory/layouts.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

struct rendered_line {
    std::u32string text;
    std::size_t caret = 0; // column of the token asked for
};

struct render_options {
    int level = 0;                  // indentation: read and left for the next line
    word caret_token = 0;           // offset of the token under which the caret goes; 0: none
    word first_token = 0;           // where to begin inside the line, without indentation; 0: at its start
    std::optional<int> column = {}; // where the text begins, whatever the level
};

// The line whose last token byte stands at the offset in the code pocket; names is its name table.
rendered_line disp_tokens_to_text(held code, held names, word last_token, render_options& options);
word disp_last_token(held code, unsigned line = 0); // of a tokenised line, or of a line of a defined function

// Each token of a tokenised line by itself, and each number of a vector.
std::vector<std::u32string> disp_token_texts(held code, held names);

bool disp_has_lines(held value); // a defined or direct function

// Its lines, the header or the opening brace in the first; a direct function's name and
// ← come before it when asked for. None of a locked function. Nothing is allocated in the workspace.
std::vector<std::u32string> disp_function_lines(held function, bool with_name = true);

// The function as a listing: ∇ before the header, numbers before the other lines, a last ∇.
std::vector<std::u32string> disp_listing(held function);

std::u32string disp_glyph(unsigned function_code); // of a primitive or system function; empty: none

// Lists of the language for tools: code points of the glyphs, and the ⎕ names of one kind.
held disp_glyph_list();
held tok_keyword_list();
held disp_system_names(sysname_kind kind);

std::u32string disp_constant_text(const pocket* constant); // as it would be typed
std::u32string disp_float_text(double value);              // the shortest digits that read back

// Numbers of more characters than this are written with an exponent in source text. Answers the former limit. -1: the
// built-in limit.
int disp_set_longest_number(int limit);

// Long numbers of many zeros in exponent form: 12000000000000 is 1.2E13 when ten characters are the limit.
void disp_compact_number(std::u32string& text, int limit);

} // namespace zalvor
