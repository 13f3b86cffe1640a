// Regular expressions, compiled by the PCRE library and kept for the next use. They live outside the workspace.
#pragma once

#include <compare>
#include <memory>
#include <string>
#include <string_view>

struct pcre2_real_code_8;

namespace zalvor {

struct rx_syntax {
    bool literal = false; // every character stands for itself
    bool ignore_case = false, multi_line = false, dot_all = false, greedy = true, unicode_properties = false;

    auto operator<=>(const rx_syntax&) const = default;
};

// Where a match and its subpatterns lie, in bytes.
struct rx_match {
    static constexpr int most_pairs = 64, unset = -1;

    int pairs; // one more than the last subpattern that took part; 0: there is no match
    int offsets[2 * most_pairs];

    int start(int pair = 0) const { return offsets[2 * pair]; }
    int end(int pair = 0) const { return offsets[2 * pair + 1]; }
    std::string_view in(std::string_view block, int pair = 0) const {
        return start(pair) == unset ? "" : block.substr(start(pair), end(pair) - start(pair));
    }
};

enum class rx_reach { anywhere, at_start };
enum class rx_empty { allowed, not_at_start, never };

class rx_pattern {
  public:
    rx_pattern(std::string text, unsigned options);
    rx_pattern(const rx_pattern&) = delete;
    ~rx_pattern();

    // Of a pattern that the library refused; the offset counts characters.
    const std::string& complaint() const { return complaint_; }
    std::size_t complaint_offset() const { return complaint_offset_; }

    // The subject is UTF-8 as the standard has it, of less than 2 GB. The library's limits are LIMIT ERROR.
    void find(std::string_view subject, int from, rx_match& match, rx_reach reach = rx_reach::anywhere,
              rx_empty empty = rx_empty::allowed);

    int subpattern_number(const std::string& name) const; // negative: there is none
    std::string_view subpattern_name(int number) const;
    bool only_cr_ends_lines() const;

  private:
    struct program {
        pcre2_real_code_8* code = nullptr;
        bool is_machine_code = false;
        bool tried = false; // without code: the library has refused it
    };
    enum class watch { never, each_start, each_step }; // when the library looks for an interrupt
    static constexpr int watches = 3, reaches = 2;

    program compile(const std::string& text, unsigned options);
    const program& in_form(rx_reach reach, watch looks);
    const pcre2_real_code_8* plain() const { return programs_[0][0].code; }

    std::string text_;
    unsigned options_;
    program programs_[reaches][watches];
    std::string complaint_;
    std::size_t complaint_offset_ = 0;
};

std::shared_ptr<rx_pattern> rx_pattern_compile(std::string_view text, rx_syntax syntax);
void rx_cache_make_room(); // before a call, so that no call pushes out its own patterns

} // namespace zalvor
