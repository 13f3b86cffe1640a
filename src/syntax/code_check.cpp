/*
 * Decides whether tokenised code can be walked without leaving its pocket or its table of names,
 * and moves the places stored in code when its head changes size. For the check, line() walks each
 * line from its last token to its first and collects the control keywords on the way. Then
 * links_are_sound, which needs the complete collection, has ctrl_match derive the links anew and
 * compares the result byte by byte. tok_shift_offsets works without the checker and makes its own,
 * more lenient walk, which ends at a token that doesn't fit.
 */
#include "syntax/code_check.h"

#include "codes/sysname.h"
#include "memory/tables/pool.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

// Wrong tables, indexes past the end and items of another class all give a null, so callers have a
// single thing to test.
held item_of(held names, word index) {
    if (!names.is(pocket_class::list) || index >= names->subtype()) return {};
    const held item = (*names.as<pocket_list>())[index];
    return item.is(pocket_class::name) ? item : held{};
}

// Tokens are read from the right: the last byte of each says which token it is, and its operand stands before that (see
// token_codes.h). In an operand of two bytes the high one comes first, but in that of a separator the low one.
class checker {
  public:
    checker(held code, held names) : base_(code.as<std::uint8_t>()), names_(names) {}

    bool line(word first, word last) {         // offsets of its bytes
        word at = last, next_separator = last; // the last token is one if there are any, and each leads to the next
        for (; at > first; at -= tok_token_bytes(base_ + at)) {
            const word bytes = tok_token_bytes(base_ + at);
            // The size is tested first, since the operand may be read only when the whole token
            // lies behind `first`. No token can reach past `first`, so the loop ends exactly
            // there.
            if (bytes == 0 || bytes > at - first || !operand_is_sound(base_ + at)) return false;
            if (!spans_whole_tokens(first, at - bytes, bytes_spoken_of(base_ + at))) return false;
            if (base_[at] == token::separator) {
                if (at != next_separator) return false;
                // The operand is the distance to the next separator on the left, counted from
                // behind this token. With a 3-byte separator at 40 and a distance of 10, the next
                // must be at 27.
                next_separator = at - bytes - (base_[at - 2] | base_[at - 1] << 8);
            }
            if (base_[at] != token::control) continue;
            // ctrl_match uses the code as a column of its grammar table, so it must be in range
            // before it gets there.
            if (base_[at - 1] >= control::count) return false;
            keywords_.push_back(at - 1);
        }
        // Without separators, next_separator still equals last; otherwise the leftmost one must
        // lead to the start of the line.
        return base_[first] == token::line_start && (next_separator == last || next_separator == first);
    }

    // The links between keywords follow from the tokens: they are made once more, and must be the same. The braces of a
    // direct function are known by the keyword of its first statement.
    bool links_are_sound(word bytes, const std::vector<unsigned>& line_ends, word first_statement) {
        // line() collects from right to left, but ctrl_match wants reading order and the binary
        // searches need sorted places.
        std::sort(keywords_.begin(), keywords_.end());
        if (first_statement != 0 && !stands_in_braces(first_statement)) return false;
        if (keywords_.empty()) return true;
        std::vector<std::uint8_t> again(base_, base_ + bytes);
        for (const unsigned at : keywords_) { // ctrl_match makes until_and of an and_if behind an :Until
            if (again[at] == control::until_and) again[at] = control::and_if;
            if (again[at] == control::until_or) again[at] = control::or_if;
        }
        ctrl_link_open_lines(again.data(), line_ends);
        // The result can be ignored: keywords that match nothing get a zero link, and the stored
        // code must have the same zero there.
        ctrl_match(again.data(), keywords_);
        return std::equal(again.begin(), again.end(), base_);
    }

  private:
    const std::uint8_t* base_;
    held names_;
    std::vector<unsigned> keywords_;

    // Follows the links from the first statement to the closing brace, from there to the opening
    // one, and expects that to lead back to the first statement. Each place must be a known
    // keyword before its bytes are read, and the step limit ends the walk if damaged links go
    // round in a circle.
    bool stands_in_braces(word first_statement) const {
        word at = first_statement;
        for (std::size_t steps = 0; steps <= keywords_.size(); ++steps, at = ctrl_link(base_ + at)) {
            if (!std::ranges::binary_search(keywords_, at)) return false;
            if (!ctrl_closes_braces(base_[at])) continue;
            const word opening = ctrl_link(base_ + at);
            return std::ranges::binary_search(keywords_, opening) && base_[opening] == control::open_brace &&
                   ctrl_link(base_ + opening) == first_statement;
        }
        return false;
    }

    static word bytes_spoken_of(const std::uint8_t* at) { // to the left of the token
        switch (*at) {
        case token::idiom: return at[-2];
        case token::reference_dot:
        case token::reference_end: return at[-2] << 8 | at[-1];
        default: return 0;
        }
    }

    // So many bytes that end at `last`, within the line that starts at `first`.
    bool spans_whole_tokens(word first, word last, word bytes) const {
        // Stays behind `first`, and the sizes must add up exactly: 5 bytes can be tokens of 3 and
        // 2, but after one of 3 another of 4 is refused.
        if (bytes > last - first) return false;
        for (word size; bytes != 0; bytes -= size, last -= size)
            if (size = tok_token_bytes(base_ + last); size == 0 || size > bytes) return false;
        return true;
    }

    bool operand_is_sound(const std::uint8_t* at) const {
        const bool extended = *at == token::extension;
        // An extension token has the real code in front of a two-byte operand.
        const unsigned code = extended ? at[-3] : *at;
        const word wide = at[-2] << 8 | at[-1];
        // A short name token has no operand: its index is the distance of its code from
        // first_name.
        if (code >= token::first_name) return tok_names_symbol(names_, extended ? wide : code - token::first_name);
        const auto is_constant = [this](word index) {
            const held item = item_of(names_, index);
            return item && pool_is_node(item) && item.as<pool_node>()->value.is_pocket();
        };
        if (code == token::system_variable)
            return !sysfn_name_by_code(extended ? std::uint8_t(wide) : at[-1], sysname_kind::variable).empty();
        if (code == token::constant || code == token::numeric_vector) return is_constant(extended ? wide : at[-1]);
        if (code != token::comment && code != token::keyword_text && code != token::unrecognised) return true;
        // is_constant has to come first, as it makes sure that there is a node with a value to
        // look into.
        return is_constant(wide) && item_of(names_, wide).as<pool_node>()->value->is_character();
    }
};

void shift_place(std::uint8_t* high, int by) {
    // Zero means that there is no link, and stays zero. Otherwise 0x01FC moved by 8 becomes
    // 0x0204, so both bytes can change.
    const unsigned place = high[0] << 8 | high[1];
    if (place == 0) return;
    high[0] = std::uint8_t((place + by) >> 8);
    high[1] = std::uint8_t(place + by);
}

void shift_links(std::uint8_t* base, word first, word last, int by) {
    for (word at = last, bytes; at > first && (bytes = tok_token_bytes(base + at)) != 0 && bytes <= at - first;
         at -= bytes) {
        if (base[at] != token::control) continue;
        shift_place(base + at - 3, by);
        if (base[at - 1] == control::line_end) shift_place(base + at - 6, by); // its second link, left of its depth
    }
}

bool is_line(const pocket* code) {
    return code->is_plain() && code->element() == element_type::wchar8 && code->rank() == 1 &&
           code->shape()[0] > sizeof(line_header);
}
// The shape counts the header too, so the data starts that much before first_token_offset. With an
// offset of 28, a header of 4 and a shape of 10, it runs from 24 to 33.
word last_token_of(const pocket* line) { return first_token_offset - sizeof(line_header) + line->shape()[0] - 1; }

word first_token_of(const code_pocket* code) { return sizeof(pocket) + code->line_count() * sizeof(code_pocket::line); }

} // namespace

int tok_narrow_difference(const pocket* code) {
    // Half the head, as narrow words are half as long; a plain vector has one word of shape on top
    // of it.
    return int((sizeof(pocket) + (code->is_plain() ? sizeof(word) : 0)) / 2);
}

void tok_shift_offsets(pocket* code, int by) {
    const auto base = reinterpret_cast<std::uint8_t*>(code);
    if (is_line(code)) {
        if (std::uint16_t& chain = code->data<line_header>()->control_chain; chain != 0) chain += by;
        return shift_links(base, first_token_offset, last_token_of(code), by);
    }
    if (code->kind() != pocket_class::code) return;
    const auto lines = static_cast<code_pocket*>(code);
    const word bytes = code->block_words() * sizeof(word);
    word first = first_token_of(lines);
    if (first >= bytes) return;
    for (code_pocket::line& line : std::span(lines->lines(), lines->line_count())) {
        // Must be read before the offset is changed. Code from a narrow system still has its old
        // offsets: with by = 8, a line said to end at 92 ends at 100 here.
        const word last = line.offset() + std::max(by, 0); // by > 0: the offset doesn't hold here yet
        // The offset is the upper half of the bits. A negative difference wraps round and so
        // subtracts, leaving the lower half alone.
        line.bits += std::uint32_t(by) << 16;
        if (last < bytes) shift_links(base, std::exchange(first, last + 1), last, by);
    }
}

bool tok_names_symbol(held names, word index) {
    const held item = item_of(names, index);
    return item && !pool_is_node(item);
}

bool tok_code_is_sound(held code, held names, word first_statement) {
    if (!names.is(pocket_class::list) || !code.is_pocket()) return false;
    checker check(code, names);
    if (is_line(code.get()))
        return check.line(first_token_offset, last_token_of(code.get())) &&
               check.links_are_sound(last_token_of(code.get()) + 1, {}, first_statement);
    if (code->kind() != pocket_class::code) return false;
    const auto lines = code.as<code_pocket>();
    const word bytes = code->block_words() * sizeof(word);
    word first = first_token_of(lines);
    if (lines->line_count() == 0 || first >= bytes) return false;
    std::vector<unsigned> ends;
    for (const code_pocket::line line : std::span(lines->lines(), lines->line_count())) {
        // Lines lie one behind the other without gaps: each starts right after the last byte of
        // the one before, and must end at or behind its start.
        if (line.offset() < first || line.offset() >= bytes || !check.line(first, line.offset())) return false;
        if (line.label() != 0 && !tok_names_symbol(names, line.name_index())) return false;
        first = line.offset() + 1;
        ends.push_back(line.offset());
    }
    // By now `first` is the end of the last line, so what may lie behind it in the block is not
    // compared.
    return check.links_are_sound(first, ends, first_statement);
}

} // namespace zalvor
