// Colours for whoever has no document: a typed line, and lines that an APL program hands over. And what their colours
// say about lines that are still being typed: whether a block is open.
#pragma once

#include "codes/action.h"
#include "codes/source_kinds.h"
#include "session/coloured_line.h"
#include "session/colouring/line_facts.h"
#include "syntax/ctrl_match.h"

#include <span>
#include <string>
#include <vector>

namespace zalvor {

using coloured_source = std::vector<std::vector<colour_code>>;
coloured_source sess_colour_lines(std::span<const std::u32string> lines, source_kind kind);

// A line of the session, whose names are those that are there now. The prompt stays what it is. Brackets may be open
// before the line, and are handed on to the next one of a definition.
std::vector<colour_code> sess_colour_session_line(std::u32string_view line, std::size_t prompt_length,
                                                  open_brackets& open);
// What is open before an input's first line: the brace of the direct function that is suspended, or nothing. A command
// such as )SI never stands within that brace.
open_brackets sess_open_in_session(std::u32string_view line, std::size_t prompt_length);

// after_braces: what should be a direct function doesn't end with its closing brace.
enum class open_block { none = 0, braces = 2, script = 3, control_structure = 4, after_braces = 5 };
// What the first keyword without a partner opens. Without one, `last_code` is what the last token is.
open_block sess_check_source(std::span<const std::u32string> lines, source_kind kind, colour_code& last_code);

enum class typed_source { any = 0, function = 1, direct_function = 2, script = 3, control_structure = 4 };
// The same for what is typed. `any`: the lines are checked as a script first, and then as a function.
open_block sess_check_source_state(std::span<const std::u32string> lines, typed_source typed);

// Looks in lines, as they come, for the first keyword that no further line can make good, such as an :EndIf or an :Else
// without an :If. Of a script only its definitions count, since each of its functions stands for itself.
class wrong_keyword_search {
    const typed_source typed_;
    open_brackets open_;
    std::vector<ctrl_keyword> keywords_;
    std::vector<std::u32string> words_;
    int depth_ = 0; // how many structures are open

  public:
    explicit wrong_keyword_search(typed_source typed) : typed_(typed) {}
    bool read(std::u32string_view line); // false: what was open before the line can't end in it
    std::u32string found() const;        // empty: there is none
};

action sess_colour_source(); // 200⌶: the codes of each character of the lines in ⍵

} // namespace zalvor
