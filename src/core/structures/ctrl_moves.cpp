#include "core/structures/ctrl_moves.h"

#include "core/structures/ctrl_statement.h"

#include <algorithm>

namespace zalvor {

namespace {

bool keeps_something(unsigned opener) { // for as long as it is entered
    return is_opener(opener) && opener != control::if_ && opener != control::while_ && opener != control::repeat;
}

bool begins_clause(unsigned keyword) {
    using enum control::keyword;
    return keyword == else_ || keyword == case_ || keyword == case_list || keyword == control::clause_end;
}

// The line will run from its start. Depths tell more than links, which a definition lacks while one of its ends does.
ctrl_keyword_list structures_around(code_pocket* code, unsigned line) {
    ctrl_keyword_list around;
    for (unsigned i = 0; i < line && i < code->line_count(); ++i)
        for (const std::uint8_t* const keyword : ctrl_keywords_in_line(code, i)) {
            if (begins_clause(*keyword)) continue;
            while (!around.empty() && around.back()[-3] >= keyword[-3]) around.pop_back();
            if (keeps_something(*keyword)) around.push_back(keyword);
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

// As many as can be paired in their order, by what they are.
ctrl_moves::ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, unsigned new_line)
    : now_(structures_around(to, new_line)) {
    const ctrl_keyword_list before = structures_around(from, line);
    const std::size_t rows = before.size(), columns = now_.size();
    std::vector pairs(rows + 1, std::vector<unsigned>(columns + 1)); // among those from here on
    for (std::size_t i = rows; i-- != 0;)
        for (std::size_t j = columns; j-- != 0;)
            pairs[i][j] = *before[i] == *now_[j] ? 1 + pairs[i + 1][j + 1] : std::max(pairs[i + 1][j], pairs[i][j + 1]);
    for (std::size_t i = 0, j = 0; i < rows && j < columns;) {
        if (*before[i] == *now_[j])
            opener_of_[before[i++][-3]] = now_[j++];
        else
            pairs[i + 1][j] >= pairs[i][j + 1] ? ++i : ++j;
    }
}

const std::uint8_t* ctrl_moves::opener_of(unsigned depth) const {
    const auto found = opener_of_.find(depth);
    return found == opener_of_.end() ? nullptr : found->second;
}

unsigned ctrl_moves::depth_at_line() const { return now_.empty() ? 0 : now_.back()[-3] + 1; }

} // namespace zalvor
