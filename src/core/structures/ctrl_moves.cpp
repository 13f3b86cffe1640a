#include "core/structures/ctrl_moves.h"

#include "core/statements.h"
#include "core/structures/ctrl_statement.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace zalvor {

namespace {

bool keeps_something(unsigned opener) { // for as long as it is entered
    return is_opener(opener) && opener != control::if_ && opener != control::while_ && opener != control::repeat;
}

bool begins_clause(unsigned keyword) {
    using enum control::keyword;
    return keyword == else_ || keyword == case_ || keyword == case_list || keyword == control::clause_end;
}

// Goes by the depths of the keywords, each three bytes before its keyword: while an :End is missing there are no links.
// Where the call stands in its line isn't known: it may be in what begins there, too.
ctrl_keyword_list structures_around(code_pocket* code, unsigned line) {
    ctrl_keyword_list around;
    for (unsigned i = 0; i <= line && i < code->line_count(); ++i)
        for (const std::uint8_t* const keyword : ctrl_keywords_in_line(code, i)) {
            if (begins_clause(*keyword)) continue;
            while (i < line && !around.empty() && around.back()[-3] >= keyword[-3]) around.pop_back();
            const bool is_innermost = around.empty() || around.back()[-3] < keyword[-3];
            if (keeps_something(*keyword) && is_innermost) around.push_back(keyword);
        }
    return around;
}

} // namespace

ctrl_keyword_list ctrl_keywords_in_line(code_pocket* code, unsigned line) {
    ctrl_keyword_list found;
    const std::uint8_t* token = code->at(code->lines()[line].offset());
    for (; *token != token::line_start; token -= tok_token_bytes(token))
        if (*token == token::control) found.push_back(token - 1);
    std::ranges::reverse(found); // the code is read from the right
    return found;
}

ctrl_moves::ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, const ctrl_line_after_edit& after)
    : from_(from), before_(structures_around(from, line)), now_(structures_around(to, after(line))) {
    pair_around(to, after);
    pair_others(to, after);
}

// Pairs the structures around the call with those around its line in the new code: a :For with a :For, and so on, in
// their order from the outermost inwards. As many as possible get a partner; where several would do, one whose line is
// still the same.
void ctrl_moves::pair_around(code_pocket* to, const ctrl_line_after_edit& after) {
    const auto line_of = [](code_pocket* code, const std::uint8_t* keyword) {
        return exec_line_of_offset(code, word(keyword - code->at(0)));
    };
    const auto worth = [&](const std::uint8_t* old, const std::uint8_t* now) {
        constexpr unsigned pair = 1 << 16;
        return *old != *now ? 0 : pair + (after(line_of(from_, old)) == line_of(to, now));
    };
    const std::size_t rows = before_.size(), columns = now_.size();
    std::vector pairs(rows + 1, std::vector<unsigned>(columns + 1)); // what those from here on are worth
    for (std::size_t i = rows; i-- != 0;)
        for (std::size_t j = columns; j-- != 0;)
            pairs[i][j] =
                std::max({worth(before_[i], now_[j]) + pairs[i + 1][j + 1], pairs[i + 1][j], pairs[i][j + 1]});
    for (std::size_t i = 0, j = 0; i < rows && j < columns;) {
        if (pairs[i][j] == pairs[i + 1][j])
            ++i;
        else if (pairs[i][j] == pairs[i][j + 1])
            ++j;
        else
            opener_now_[before_[i++]] = now_[j++];
    }
    for (const std::uint8_t* const opener : before_) opener_now_.try_emplace(opener, nullptr);
}

// The call may have entered other structures, too: it has jumped out of them and may jump back, or they have begun in
// its own line, behind the end of another. Each finds its partner where its line stands now. If it was deeper than a
// structure around the call it must still be deeper, and the other way round.
//
// A line that is gone may have been given the place of a later one. The later line has the first choice there: so the
// lines are taken from the last to the first.
void ctrl_moves::pair_others(code_pocket* to, const ctrl_line_after_edit& after) {
    const auto keeps_order = [&](const std::uint8_t* old, const std::uint8_t* now) {
        return std::ranges::all_of(before_, [&](const std::uint8_t* around) {
            const std::uint8_t* const around_now = opener_now_.at(around);
            return !around_now || old[-3] == around[-3] || (old[-3] <=> around[-3]) == (now[-3] <=> around_now[-3]);
        });
    };
    std::set<const std::uint8_t*> taken(now_.begin(), now_.end());
    for (unsigned line = unsigned(from_->line_count()); line-- != 0;)
        for (const std::uint8_t* const old : ctrl_keywords_in_line(from_, line) | std::views::reverse) {
            if (!keeps_something(*old) || opener_now_.contains(old) || after(line) >= to->line_count()) continue;
            for (const std::uint8_t* const now : ctrl_keywords_in_line(to, after(line)) | std::views::reverse)
                if (*now == *old && keeps_order(old, now) && taken.insert(now).second) {
                    opener_now_[old] = now;
                    break;
                }
        }
}

const std::uint8_t* ctrl_moves::opener_of(word keyword, unsigned depth) const {
    if (keyword == 0) {
        const auto around = std::ranges::find(before_, depth, [](const std::uint8_t* opener) { return opener[-3]; });
        return around == before_.end() ? nullptr : opener_now_.at(*around);
    }
    while (!is_opener(*from_->at(keyword))) keyword = ctrl_link(from_->at(keyword));
    const auto found = opener_now_.find(from_->at(keyword));
    return found == opener_now_.end() ? nullptr : found->second;
}

unsigned ctrl_moves::depth_at_line() const { return now_.empty() ? 0 : now_.back()[-3] + 1; }

} // namespace zalvor
