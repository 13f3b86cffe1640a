// What a line of source says to the lines around it: which brackets it leaves open, whether a function begins or ends
// there, its label and its keywords. It is known for whole texts, while colours are made only for lines that show.
#pragma once

#include "codes/source_kinds.h"
#include "syntax/source/source_scan.h"

#include <algorithm>
#include <string>
#include <vector>

namespace zalvor {

// The brackets that are open at a place of a source. When a line ends, braces stay open, and so does what was opened
// before them: both of ({ but only the first of {(
class open_brackets {
    std::string open_; // the innermost one stands last

  public:
    bool operator==(const open_brackets&) const = default;
    std::uint16_t braces() const { return std::uint16_t(std::count(open_.begin(), open_.end(), '{')); }
    std::size_t size() const { return open_.size(); }

    void open(char32_t bracket) { open_ += char(bracket); }
    bool close(char32_t bracket); // false: it was not open. A brace closes all that is open within it.
    std::size_t end_line();       // closes what must not stay open, and answers how many brackets that were
};

struct line_keyword {
    std::uint32_t column = 0, length = 0; // 0: it only ends the clause of the one before it
    std::uint8_t code = 0;
    bool unmatched = false; // told by whoever knows the whole source
};

enum class line_role : std::uint8_t {
    plain,
    header, // of a traditional function
    more_local_names,
    definition_end, // the ∇ behind a function
};

struct line_facts {
    open_brackets before, after;
    line_role role = line_role::plain;
    std::uint32_t label_at = 0, label_length = 0;
    std::vector<line_keyword> keywords = {};
};

line_facts sess_read_line(std::u32string_view text, const open_brackets& before, source_kind kind, bool is_first_line);

} // namespace zalvor
