// The session's one search: what was last looked for, in which way, and the engine that log, editor and tracer look
// with. It is given its patterns, since expressions are compiled higher up.
#pragma once

#include "session/text/text_edit.h"

#include <functional>

namespace zalvor {

namespace search_option { // kept as a setting
constexpr unsigned match_case = 0x01, whole_words = 0x02, regular_expression = 0x04, upwards = 0x08, wraps = 0x20,
                   looks_into_folds = 0x80;
}

struct text_match {
    int column = 0, length = 0;
};

// The first match in a line between two columns, or the last one. What stands around them counts for whole words.
using line_matcher = std::function<std::optional<text_match>(std::u32string_view line, int from, int to, bool last)>;
std::optional<text_match> ed_find_in_line(std::u32string_view line, int from, int to, bool last); // what is sought

line_matcher ed_match_text(std::u32string_view wanted, unsigned options); // as it stands; it isn't empty

struct search_pattern {
    line_matcher find = {}; // none: it could not be compiled
    // What takes a match's place: `with`, where \1 and its kin stand for what the groups have found. None: just `with`.
    std::function<std::u32string(std::u32string_view line, text_match match, std::u32string_view with)> fill = {};
    // A line with all its matches replaced so, and counted, in one go. None: they are looked for one by one.
    std::function<std::optional<std::u32string>(std::u32string_view line, std::u32string_view with, int& replaced)>
        replace_all = {};
    bool at_line_start = false; // only a match at the start of a line counts
    bool is_slow = false;       // marking its matches in a line took too long: no text marks them any more
    std::u32string complaint = {};
};
search_pattern ed_compile_pattern(std::u32string_view wanted, unsigned options);

struct text_search {
    std::u32string wanted, replacement;
    unsigned options = search_option::wraps;
    search_pattern pattern;
};
extern text_search ed_search;

std::u32string
ed_set_search_string(std::u32string_view wanted); // answers what is wrong with it; then nothing is sought
std::u32string ed_replacement_of(std::u32string_view line, text_match match);
void ed_set_replace_string(std::u32string_view replacement);
void ed_set_search_flags(unsigned set, unsigned clear); // and keep them
void ed_load_search_flags();                            // as they were kept
void ed_observe_search(void (*changed)());              // when something else is sought, or in another way

// While one lives Ctrl+C ends a search with an error, at the prompt, too, where no line runs that it could be for.
class interruptible_search {
    const bool at_prompt_;

  public:
    interruptible_search();
    ~interruptible_search();
    interruptible_search(const interruptible_search&) = delete;
};

enum class search_outcome { none, found, wrapped }; // the last one: found beyond the text's end
struct search_result {
    search_outcome outcome = search_outcome::none;
    text_place place = {};
    int length = 0;
};

// The first match from a place on; or, upwards, the last one before it.
search_result ed_search_lines(const text_lines& lines, const text_folds& folds, text_place from, bool upwards);

search_result ed_find_next(edited_text& text, bool upwards); // selects the match
std::optional<int> ed_replace_one(edited_text& text); // the match at the cursor, which stays before it; the new length
int ed_replace_all(edited_text& text);                // in one step; answers their number

} // namespace zalvor
