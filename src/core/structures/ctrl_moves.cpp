#include "core/structures/ctrl_moves.h"

#include "core/statements.h"
#include "core/structures/ctrl_statement.h"

#include <algorithm>

namespace zalvor {

namespace {

unsigned line_of(code_pocket* code, const std::uint8_t* keyword) {
    return exec_line_of_offset(code, keyword - code->at(0));
}

const std::uint8_t* last_keyword(code_pocket* code, const std::uint8_t* opener) { // null: it matches nothing
    const std::uint8_t* last = opener;
    while (ctrl_link(last) != 0 && code->at(ctrl_link(last)) != opener) last = code->at(ctrl_link(last));
    return ctrl_link(last) == 0 ? nullptr : last;
}

bool keeps_something(unsigned opener) { // for as long as it is entered
    return is_opener(opener) && opener != control::if_ && opener != control::while_ && opener != control::repeat;
}

std::vector<const std::uint8_t*> structures_around(code_pocket* code, unsigned line) {
    std::vector<const std::uint8_t*> around;
    for (unsigned i = 0; i <= line && i < code->line_count(); ++i) {
        const std::uint8_t* token = code->at(code->lines()[i].offset());
        for (; *token != token::line_start; token -= tok_token_bytes(token)) {
            const std::uint8_t* const keyword = token - 1;
            if (*token != token::control || !keeps_something(*keyword)) continue;
            const std::uint8_t* const last = last_keyword(code, keyword);
            if (last && line_of(code, last) >= line) around.push_back(keyword);
        }
    }
    std::ranges::sort(around, {}, [](const std::uint8_t* opener) { return opener[-3]; });
    return around;
}

} // namespace

// As many as can be paired in their order, by what they are.
ctrl_moves::ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, unsigned new_line)
    : now_(structures_around(to, new_line)) {
    const keywords before = structures_around(from, line);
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
