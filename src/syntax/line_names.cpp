// The line name table, reg.name_table: the tokens of a line refer to its items by number. And what the tokens of a
// header say about its function.
#include "codes/sysname.h"
#include "memory/heap/memory1.h"
#include "syntax/header_reader.h"

#include <algorithm>
#include <vector>

namespace zalvor {

// Asks for 13 words, three for the head and ten for names. The old table stays in the register
// until the new one is set up.
void sym_new_line_table() {
    constexpr std::int64_t names_at_first = 10;
    pocket* const table = ws_alloc(3 + names_at_first);
    table->count = 1;
    table->type = word(pocket_class::list);
    pock_release(reg.name_table);
    reg.name_table = table;
}

void sym_free_line_table() { pock_release(reg.name_table); }

void sym_trim_line_table() {
    const auto table = reg.name_table.as<pocket_list>();
    // Both sizes are worked out before length is overwritten below. With 4 names in a block of 13
    // words, 7 are used and 6 unused.
    const std::int64_t used = 3 + table->size(), unused = table->block_words() - used;
    // With no word left over, there is no room for the head of a free block, and writing one would
    // hit whatever lies behind the table.
    if (unused == 0) return;
    pocket* const tail = reinterpret_cast<pocket*>(table->words() + used);
    // The block is split in two: the table's length is stored as a negative number, that of the
    // free rest as a positive one.
    table->length = -used;
    tail->length = unused;
    ws_note_free(tail, unused);
}

namespace {

// The tokens of a line in reading order, without comments.
std::vector<header_item> items_of(std::span<const std::uint8_t> line) {
    std::vector<header_item> items;
    // A token's code is its last byte, with its operands before it, so the line can only be walked
    // from its end. The line must not be empty, and its first byte is never taken as a token.
    for (const std::uint8_t* at = &line.back(); at > line.data(); at -= tok_token_bytes(at)) {
        const unsigned code = *at;
        if (code >= token::first_name)
            items.push_back({token::first_name, code - token::first_name});
        else if (code == token::extension && at[-3] == token::first_name)
            items.push_back({token::first_name, unsigned(at[-2] << 8 | at[-1])});
        else if (code == token::control || code == token::system_variable || code == token::idiom)
            items.push_back({code, at[-1]});
        else if (code != token::comment && code != token::comment_blanks && code != token::extension)
            items.push_back({code, 0});
    }
    std::reverse(items.begin(), items.end());
    return items;
}

// name←{ ... with the brace that closes the line's last direct function, or with braces left open.
header_analysis direct_function_header(const std::vector<header_item>& items) {
    const bool named = items.size() > 3 && items[0].code == token::first_name && items[0].value == 0 &&
                       items[1].code == token::assign && items[2].code == token::control &&
                       items[2].value == control::open_brace;
    if (!named) return {};
    constexpr std::uint32_t flags = header::valid | header::right | header::left | header::left_optional |
                                    header::result | header::shy | header::direct | header::always;
    // The value alone is tested, so the caller must make sure that the last item is a control
    // token.
    switch (items.back().value) {
    case control::close_brace:
    case control::line_end: return {flags, 0, 0};
    case control::close_monadic_operator: return {flags | header::left_operand, 0, 0};
    case control::close_dyadic_operator: return {flags | header::left_operand | header::right_operand, 0, 0};
    default: return {};
    }
}

} // namespace

header_analysis sym_analyse_header(std::span<const std::uint8_t> line) {
    std::vector<header_item> items = items_of(line);
    std::uint32_t idiom = 0;
    // The marker is taken off first, because the token before it decides which kind of header this
    // is.
    if (!items.empty() && items.back().code == token::idiom) {
        idiom = items.back().value + first_idiom;
        items.pop_back();
    }
    if (items.empty()) return {};
    // No valid traditional header ends in a control token, since find_form refuses a last part in
    // braces.
    header_analysis found = items.back().code == token::control ? direct_function_header(items) : hdr_read(items);
    if (found.flags != 0 && idiom != 0) {
        found.flags |= header::idiom;
        found.idiom = idiom;
    }
    return found;
}

local_line sym_check_local_line(std::span<const std::uint8_t> line) { return hdr_check_locals(items_of(line)); }

} // namespace zalvor
