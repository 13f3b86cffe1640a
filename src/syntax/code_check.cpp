#include "syntax/code_check.h"

#include "memory/values/pool.h"
#include "syntax/ctrl_match.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

bool is_a(held value, pocket_class kind) { return value.is_pocket() && value->kind() == kind; }

held item_of(held names, word index) {
    if (!is_a(names, pocket_class::list) || index >= names->subtype()) return {};
    const held item = (*names.as<pocket_list>())[index];
    return is_a(item, pocket_class::name) ? item : held{};
}

class checker {
  public:
    checker(held code, held names) : base_(code.as<std::uint8_t>()), names_(names) {}

    bool line(word first, word last) { // offsets of its bytes
        word at = last;
        for (; at > first; at -= tok_token_bytes(base_ + at)) {
            const word bytes = tok_token_bytes(base_ + at);
            if (bytes == 0 || bytes > at - first || !operand_is_sound(base_ + at)) return false;
            if (base_[at] == token::idiom && !spans_whole_tokens(first, at - bytes, base_[at - 2])) return false;
            if (base_[at] == token::control) keywords_.push_back(at - 1);
        }
        return base_[first] == token::line_start;
    }

    bool links_are_sound(word wanted) {
        std::sort(keywords_.begin(), keywords_.end());
        const auto known = [this](word at) { return at == 0 || std::ranges::binary_search(keywords_, at); };
        return known(wanted) && std::ranges::all_of(keywords_, [&](word at) { return known(ctrl_link(base_ + at)); });
    }

  private:
    const std::uint8_t* base_;
    held names_;
    std::vector<word> keywords_;

    // So many bytes that end at `last`, within the line that starts at `first`.
    bool spans_whole_tokens(word first, word last, word bytes) const {
        if (bytes > last - first) return false;
        for (word size; bytes != 0; bytes -= size, last -= size)
            if (size = tok_token_bytes(base_ + last); size == 0 || size > bytes) return false;
        return true;
    }

    bool operand_is_sound(const std::uint8_t* at) const {
        const bool extended = *at == token::extension;
        const unsigned code = extended ? at[-3] : *at;
        const word wide = at[-2] << 8 | at[-1];
        if (code >= token::first_name) return tok_names_symbol(names_, extended ? wide : code - token::first_name);
        const auto is_constant = [this](word index) {
            const held item = item_of(names_, index);
            return item && pool_is_node(item) && item.as<pool_node>()->value.is_pocket();
        };
        if (code == token::constant || code == token::numeric_vector) return is_constant(extended ? wide : at[-1]);
        if (code != token::comment && code != token::keyword_text) return true;
        return is_constant(wide) && item_of(names_, wide).as<pool_node>()->value->is_character();
    }
};

} // namespace

bool tok_names_symbol(held names, word index) {
    const held item = item_of(names, index);
    return item && !pool_is_node(item);
}

bool tok_code_is_sound(held code, held names, word keyword) {
    if (!is_a(names, pocket_class::list) || !code.is_pocket()) return false;
    checker check(code, names);
    if (code->is_plain()) {
        if (code->element() != element_type::wchar8 || code->rank() != 1 || code->shape()[0] <= sizeof(line_header))
            return false;
        const word last = first_token_offset - sizeof(line_header) + code->shape()[0] - 1;
        return check.line(first_token_offset, last) && check.links_are_sound(keyword);
    }
    if (code->kind() != pocket_class::code) return false;
    const auto lines = code.as<code_pocket>();
    const word bytes = code->block_words() * sizeof(word);
    word first = sizeof(pocket) + lines->line_count() * sizeof(code_pocket::line);
    if (lines->line_count() == 0 || first >= bytes) return false;
    for (const code_pocket::line line : std::span(lines->lines(), lines->line_count())) {
        if (line.offset() < first || line.offset() >= bytes || !check.line(first, line.offset())) return false;
        if (line.label() != 0 && !tok_names_symbol(names, line.name_index())) return false;
        first = line.offset() + 1;
    }
    return check.links_are_sound(keyword);
}

} // namespace zalvor
