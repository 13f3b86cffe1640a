// From source text to tokenised lines, as codes/token_codes.h describes them.
#pragma once

#include "memory/layouts.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

namespace zalvor {

// What the lines of one definition hand on to each other: braces, and a clause keyword, may stay open.
struct scan_carry {
    std::uint32_t brace_depth = 0;
    bool open_clause = false;
    std::array<std::uint8_t, 256> operands{}; // of the direct function at each depth: 1 uses ⍺⍺, 2 uses ⍵⍵
};

enum class scan_result { done = 0, too_many_names = -2 };

struct scanned_line {
    line_header header;
    std::vector<std::uint8_t> tokens; // the first one is the line start
};

// Tokenises a line, which must not lie in the workspace: its pocket would move. Names and constants join the line name
// table in reg.name_table (made when there is none). Malformed text is no failure here: it becomes a token that fails
// when it is reached.
scan_result tok_scan(std::u32string_view text, scan_carry& carry, scanned_line& line);
scan_result tok_scan_line(std::u32string_view text); // a line of its own, into reg.code
held tok_line_pocket(const scanned_line& line);

class line_table_aside { // running code keeps its name table, while other lines are scanned
    temp_entry kept_{std::exchange(reg.name_table, held{})};

  public:
    ~line_table_aside() { std::swap(reg.name_table, kept_.value); }
};

void sym_new_line_table();
void sym_free_line_table();
void sym_trim_line_table();

struct header_analysis {
    std::uint32_t flags;      // 0: no valid header
    std::uint32_t name_token; // of the function's name: its place in the line name table + token::first_name; 0 for
                              // a direct function, whose name is the first there
    std::uint32_t idiom;      // that a direct function is, such as {⍵[⍋⍵]}: first_idiom + its number; 0: none
};
header_analysis sym_analyse_header(std::span<const std::uint8_t> tokens);

enum class local_line { no, yes = 1, repeated = 3 };                   // repeated: yes, and one twice, as in ;a;b;a
local_line sym_check_local_line(std::span<const std::uint8_t> tokens); // does it only name local names?

} // namespace zalvor
