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

std::vector<const std::uint8_t*> structures_around(code_pocket* code, unsigned line) {
    std::vector<const std::uint8_t*> around;
    for (unsigned i = 0; i <= line && i < code->line_count(); ++i) {
        const std::ptrdiff_t others = std::ssize(around);
        const std::uint8_t* token = code->at(code->lines()[i].offset());
        for (; *token != token::line_start; token -= tok_token_bytes(token)) {
            const std::uint8_t* const keyword = token - 1;
            if (*token != token::control || !is_opener(*keyword)) continue;
            const std::uint8_t* const last = last_keyword(code, keyword);
            if (last && line_of(code, last) >= line) around.push_back(keyword);
        }
        std::reverse(around.begin() + others, around.end()); // the code is read from the right
    }
    return around;
}

} // namespace

ctrl_moves::ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, unsigned new_line)
    : before_(structures_around(from, line)), now_(structures_around(to, new_line)) {}

const std::uint8_t* ctrl_moves::opener_of(unsigned depth) const {
    const auto old = std::ranges::find_if(before_, [=](const std::uint8_t* opener) { return opener[-3] == depth; });
    if (old == before_.end()) return nullptr;
    const auto is_alike = [=](const std::uint8_t* opener) { return *opener == **old; };
    auto which = std::count_if(before_.begin(), old, is_alike);
    const auto found =
        std::ranges::find_if(now_, [&](const std::uint8_t* opener) { return is_alike(opener) && which-- == 0; });
    return found == now_.end() ? nullptr : *found;
}

unsigned ctrl_moves::depth_at_line() const { return now_.empty() ? 0 : now_.back()[-3] + 1; }

} // namespace zalvor
