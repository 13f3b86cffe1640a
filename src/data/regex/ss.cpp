/*
 * Finds, and if wished replaces, the matches of a pattern in a line of characters. The pattern
 * works on UTF-8 and in bytes, so the line is converted first and each match is translated back
 * into character places. A search starts with rx_compile; its result then serves any number of
 * lines. line_search does the work for both searching and replacing, and gathers the accepted
 * matches in `found`. The groups of a match are not kept there, so filling them in later means
 * matching once more.
 */
#include "data/regex/ss.h"

#include "codes/messages/general_messages.h"
#include "data/text/converting.h"
#include "data/text/utf8_text.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/text/casemap.h"
#include "runtime/text/name_text.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// With é, which takes two bytes, the index 2 in "éa" becomes 3. An index behind the end counts as
// the end, since substr cuts the length.
int utf8_offset(std::u32string_view line, std::size_t index) {
    return int(utf8_from_utf32(line.substr(0, index)).size());
}

std::u32string filled(std::u32string_view text, std::string_view subject, const rx_match& groups) {
    std::u32string filled;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // The blank stands for "no escape here", so a backslash at the end, or before another
        // character such as q, is copied as it is. Only one digit is read: \12 is group 1 and then
        // a 2. A group beyond those that took part adds nothing.
        const char32_t next = text[i] == U'\\' && i + 1 < text.size() ? text[i + 1] : U' ';
        if (next == U'\\' || is_decimal_digit(next)) ++i;
        if (!is_decimal_digit(next))
            filled += text[i];
        else if (const int group = int(next - U'0'); group < groups.pairs)
            filled += utf32_from_utf8(groups.in(subject, group));
    }
    return filled;
}

// One search of one line, which the caller must keep alive. The texts handed to the pattern are
// views into utf8_, even when cut shorter, so pointers into them can be compared with place_.
class line_search {
  public:
    // What stands before the first place still counts for \b and its kin.
    line_search(const rx_search& search, std::u32string_view line, std::size_t from)
        : search_(search), line_(line), utf8_(utf8_from_utf32(line)), first_(utf8_offset(line, from)),
          place_(utf8_.data()) {}

    std::vector<rx_found> found;

    void run(std::size_t most) {
        attempt([&] { search_.flags& search_flag::backwards ? go_backwards(most) : go_forwards(most); });
    }

    // What becomes of the line up to the end of the last match, which overlaps none.
    std::u32string replace(std::u32string_view with) {
        std::u32string changed;
        attempt([&] {
            std::size_t copied = 0;
            // Going on from the match's end prevents overlaps, while the subject stays whole, so
            // that ^ and \b still see what stands before. `copied` follows in characters what
            // `from` does in bytes.
            for (int from = first_; find_next(utf8_, from); from = match_.end()) {
                const auto [at, length] = found.back();
                changed.append(line_.substr(copied, at - copied)) += filled(with, utf8_, match_);
                copied = at + length;
            }
        });
        return changed;
    }

  private:
    void attempt(const auto& work) {
        // The pattern takes int offsets and doesn't check the UTF-8 itself, so a text too long or
        // malformed must not reach it.
        if (utf8_.size() >= INT32_MAX || utf8_unicode_prefix(utf8_) != utf8_.size()) return;
        try {
            work();
        } catch (const apl_error& error) {
            // If the library gives up on the text, the search ends quietly and keeps what it has
            // found so far. Other errors go on to the caller.
            if (error.number != err::limit && error.number != err::domain) throw;
        }
    }

    // Looks on until accept() takes a match. Searching for the whole word ab in "abc ab" refuses
    // the one at 0, goes on from 1 and takes the one at 4.
    bool find_next(std::string_view text, int from) {
        for (;; from = behind_first_character(text)) {
            ws_work_on();
            search_.pattern->find(text, from, match_, rx_reach::anywhere, rx_empty::never);
            if (match_.pairs == 0) return false;
            if (accept(match_.in(text))) return true;
        }
    }

    // A match is not empty, so it has a first character. Stepping over all its bytes keeps the
    // next start on a character boundary, as the pattern requires.
    int behind_first_character(std::string_view text) const { // of the match
        const char* next = match_.in(text).data();
        utf8_next(next);
        return int(next - text.data());
    }

    // Behind the first character of each match the text begins anew, for ^ and \b too.
    void go_forwards(std::size_t most) {
        std::string_view text = utf8_;
        // Only the first round starts at first_. Later ones start at 0, because the text in front
        // has been cut off.
        for (int from = first_; found.size() < most && find_next(text, from); from = 0)
            text.remove_prefix(std::size_t(behind_first_character(text)));
    }

    // Tries each place from right to left, with the match tied to it. After a hit the text loses
    // the match's last character, so the next match must end earlier: for aa in aaaa, the hit at 2
    // leaves aaa, in which the place 1 is the next to match.
    void go_backwards(std::size_t most) {
        std::string_view text = utf8_;
        for (const char* at = text.end(); at != text.begin() + first_ && found.size() < most;) {
            ws_work_on();
            at = utf8_before(at);
            search_.pattern->find(text, int(at - text.begin()), match_, rx_reach::at_start, rx_empty::never);
            if (match_.pairs == 0 || !accept(match_.in(text))) continue;
            at = utf8_before(match_.in(text).end());
            text = {text.begin(), at};
        }
    }

    // Whether the border before this index splits a name. The ends of the line split none.
    bool inside_name(std::size_t index) const {
        return index > 0 && index < line_.size() && trans_is_word_char(line_[index - 1], name_dots::separate) &&
               trans_is_word_char(line_[index], name_dots::separate);
    }

    // Word borders are judged by the whole line, not by the text as cut for the search.
    bool accept(std::string_view match) {
        // Counting only from the last place spares a count from the line's start for each match.
        // index_ is unsigned, but adding a negated count wraps round to the right value: 5 and -3
        // give 2. Both fields move even if the match is then refused, as they must stay in step.
        index_ += match.data() < place_ ? -utf8_length({match.data(), place_}) : utf8_length({place_, match.data()});
        place_ = match.data();
        const std::size_t length = utf8_length(match);
        if (search_.flags & search_flag::whole_words && (inside_name(index_) || inside_name(index_ + length)))
            return false;
        found.push_back({index_, length});
        return true;
    }

    const rx_search& search_;
    const std::u32string_view line_;
    const std::string utf8_;
    const int first_;
    const char* place_;     // in the UTF-8 text, and
    std::size_t index_ = 0; // the same in the line
    rx_match match_;
};

// With its groups. A pattern with \K has read from further to the left on.
rx_match match_again(const rx_search& search, std::string_view subject, int at, int end) {
    rx_match match;
    search.pattern->find(subject, at, match, rx_reach::at_start, rx_empty::never);
    // Runs through the matches from the line's start until one begins at `at`. If none does, the
    // known borders serve as group 0, and the other groups stay empty.
    for (int from = 0; match.pairs == 0 || match.start() != at; from = match.end()) {
        search.pattern->find(subject, from, match, rx_reach::anywhere, rx_empty::never);
        if (match.pairs == 0 || match.end() <= from || match.start() > at) return {1, {at, end}};
    }
    return match;
}

} // namespace

rx_search rx_compile(std::u32string_view pattern, unsigned flags) {
    const bool regular = flags & search_flag::regular_expression;
    const rx_syntax syntax{
        .literal = !regular, .ignore_case = !(flags & search_flag::match_case), .unicode_properties = true};
    rx_cache_make_room();
    rx_search search{
        rx_pattern_compile(utf8_from_utf32(pattern), syntax), flags, regular && pattern.starts_with(U'∧'), {}};
    search.error_text = utf16_from_utf8(search.pattern->complaint());
    // An empty complaint means that the pattern compiled. Otherwise only this search lets go of
    // it; the cache keeps it, with its complaint.
    if (!search.error_text.empty()) {
        search.error_text[0] = char16_t(case_upper(search.error_text[0]));
        search.pattern = nullptr;
    }
    return search;
}

std::vector<rx_found> rx_search_text(const rx_search& search, std::u32string_view line, std::size_t from,
                                     std::size_t most) {
    if (!search.pattern) return {};
    line_search running(search, line, from);
    running.run(most);
    return std::move(running.found);
}

std::optional<std::u32string> rx_replace_all(const rx_search& search, std::u32string_view line,
                                             std::u32string_view with, int& replaced) {
    line_search running(search, line, 0);
    // This ends with the last match, so the rest of the line is added below. Replacing aa by x in
    // aaaab gives xx, then b, and adds 2 to `replaced`.
    std::u32string changed = running.replace(with);
    if (running.found.empty()) return {};
    replaced += int(running.found.size());
    const auto [at, length] = running.found.back();
    return changed.append(line.substr(at + length));
}

std::u32string rx_fill_groups(const rx_search& search, std::u32string_view line, rx_found match,
                              std::u32string_view text) {
    const std::string subject = utf8_from_utf32(line);
    const rx_match groups =
        match_again(search, subject, utf8_offset(line, match.at), utf8_offset(line, match.at + match.length));
    return filled(text, subject, groups);
}

// The right argument's shape is checked before its two items are read. A pattern that doesn't
// compile gives a matrix without rows, not an error.
action ss_search() {
    constexpr auto wrong = why::invalid_right_argument;
    require_text_vector(reg.left.value, why::invalid_left_argument);
    if (!reg.right->is_nested()) err_signal(err::domain, wrong);
    if (reg.right->rank() != 1) err_signal(err::rank, wrong);
    if (reg.right->item_count() != 2) err_signal(err::length, wrong);
    require_text_vector(reg.right->items()[0], wrong);
    const std::int32_t flags = pock_require_numeric_singleton(reg.right->items()[1], INT32_MIN, INT32_MAX, wrong);

    const rx_search search = rx_compile(pock_to_u32(reg.right->items()[0].get()), flags);
    const std::vector<rx_found> found = rx_search_text(search, pock_to_u32(reg.left.get()));
    pocket* const rows = pock_new_matrix(element_type::int32, found.size(), 2);
    std::int32_t* to = rows->data<std::int32_t>();
    for (const auto [at, length] : found) {
        *to++ = std::int32_t(at) + quad_io();
        *to++ = std::int32_t(length);
    }
    return give(rows);
}

} // namespace zalvor
