// The line name table, and what the tokens of a header say about its function.
#include "codes/sysname.h"
#include "memory/heap/memory1.h"
#include "syntax/scan.h"

#include <algorithm>
#include <vector>

namespace zalvor {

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
    const std::int64_t used = 3 + table->size(), unused = table->block_words() - used;
    if (unused == 0) return;
    pocket* const tail = reinterpret_cast<pocket*>(table->words() + used);
    table->length = -used;
    tail->length = unused;
    ws_note_free(tail, unused);
}

namespace {

struct item {
    unsigned code;
    unsigned value; // position of a name, operand of a ⎕ name, keyword code of a control token
};

bool is_name(const item& i) { return i.code == token::first_name; }

// The tokens of a line in reading order, without comments.
std::vector<item> items_of(std::span<const std::uint8_t> line) {
    std::vector<item> items;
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

bool may_be_local(const item& i) {
    return is_name(i) || (i.code == token::system_variable && i.value != sysvar::se && i.value != sysvar::dmx);
}

struct repeated_names {
    std::vector<bool> met;
    bool add(unsigned name) { // true: it was met before
        if (met.size() <= name) met.resize(name + 1);
        const bool before = met[name];
        met[name] = true;
        return before;
    }
};

// A part of the call: one name, or names in parentheses or in braces.
struct part {
    unsigned bracket = 0; // open_parenthesis, control for braces, or 0
    std::vector<unsigned> names;

    bool plain() const { return bracket == 0; }
    bool optional() const { return bracket == token::control; }
    bool strand() const { return bracket == token::open_parenthesis; }
    bool has(unsigned name) const { return std::find(names.begin(), names.end(), name) != names.end(); }
};

class header_reader {
  public:
    explicit header_reader(const std::vector<item>& items) : items_(items) {}

    header_analysis read() {
        header_analysis found{header::valid | header::always, 0, 0};
        std::vector<part> parts;
        while (at_ < items_.size() && items_[at_].code != token::semicolon) {
            if (items_[at_].code == token::assign) {
                if (parts.size() != 1 || (found.flags & header::result)) return {};
                found.flags |= header::result;
                if (parts[0].optional()) found.flags |= header::shy;
                if (parts[0].strand()) found.flags |= header::result_strand;
                parts.clear();
                ++at_;
            } else if (!read_part(parts)) {
                return {};
            }
        }
        if (!read_call(parts, found) || !read_locals(parts, found)) return {};
        return found;
    }

  private:
    const std::vector<item>& items_;
    std::size_t at_ = 0;

    bool read_part(std::vector<part>& parts) {
        part p;
        const item& first = items_[at_++];
        if (is_name(first)) {
            p.names.push_back(first.value);
        } else if (first.code == token::open_parenthesis ||
                   (first.code == token::control && first.value == control::open_brace)) {
            p.bracket = first.code;
            while (at_ < items_.size() && is_name(items_[at_])) p.names.push_back(items_[at_++].value);
            if (at_ == items_.size() || p.names.empty()) return false;
            const item& last = items_[at_++];
            if (p.optional() ? p.names.size() != 1 || last.code != token::control || last.value != control::close_brace
                             : last.code != token::close_parenthesis)
                return false;
        } else {
            return false;
        }
        parts.push_back(std::move(p));
        return true;
    }

    // [left] function [right], where an operator stands in parentheses with its operands.
    static bool read_call(const std::vector<part>& parts, header_analysis& found) {
        if (parts.empty() || parts.size() > 3) return false;
        const std::size_t at = parts.size() == 3 ? 1 : 0;
        const part& function = parts[at];
        if (function.plain()) {
            found.name_token = token::first_name + function.names[0];
        } else {
            if (!function.strand() || parts.size() == 1 || function.names.size() < 2 || function.names.size() > 3)
                return false;
            found.name_token = token::first_name + function.names[1];
            found.flags |= header::left_operand;
            if (function.names.size() == 3) found.flags |= header::right_operand;
            if (function.names.size() == 3 && function.names[0] == function.names[2]) return false;
        }
        if (parts.size() == 1) return true;

        const part& right = parts.back();
        found.flags |= header::right;
        if (right.optional()) return false;
        if (right.strand()) found.flags |= header::right_strand;
        const auto operand_is_in = [&](const part& p) {
            return !function.plain() &&
                   (p.has(function.names[0]) || (function.names.size() == 3 && p.has(function.names[2])));
        };
        if (right.strand() && operand_is_in(right)) return false;
        if (parts.size() < 3) return true;

        const part& left = parts[0];
        found.flags |= header::left;
        if (left.optional()) found.flags |= header::left_optional;
        return !left.strand() && !operand_is_in(left) && !(right.strand() && right.has(left.names[0]));
    }

    bool read_locals(const std::vector<part>& parts, header_analysis& found) {
        repeated_names met;
        for (const part& p : parts)
            for (const unsigned name : p.names) met.add(name);
        for (; at_ < items_.size(); at_ += 2) {
            if (items_[at_].code != token::semicolon || at_ + 1 == items_.size() || !may_be_local(items_[at_ + 1]))
                return false;
            if (is_name(items_[at_ + 1]) && met.add(items_[at_ + 1].value)) found.flags |= header::locals_out_of_order;
        }
        return true;
    }
};

// name←{ ... with the brace that closes the line's last direct function, or with braces left open.
header_analysis direct_function_header(const std::vector<item>& items) {
    const bool named = items.size() > 3 && is_name(items[0]) && items[0].value == 0 && items[1].code == token::assign &&
                       items[2].code == token::control && items[2].value == control::open_brace;
    if (!named) return {};
    constexpr std::uint32_t flags = header::valid | header::right | header::left | header::left_optional |
                                    header::result | header::shy | header::direct | header::always;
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
    std::vector<item> items = items_of(line);
    std::uint32_t idiom = 0;
    if (!items.empty() && items.back().code == token::idiom) {
        idiom = items.back().value + first_idiom;
        items.pop_back();
    }
    if (items.empty()) return {};
    header_analysis found =
        items.back().code == token::control ? direct_function_header(items) : header_reader(items).read();
    if (found.flags != 0 && idiom != 0) {
        found.flags |= header::idiom;
        found.idiom = idiom;
    }
    return found;
}

local_line sym_check_local_line(std::span<const std::uint8_t> line) {
    const std::vector<item> items = items_of(line);
    repeated_names met;
    bool repeated = false;
    if (items.size() % 2 != 0) return local_line::no;
    for (std::size_t i = 0; i < items.size(); i += 2) {
        if (items[i].code != token::semicolon || !may_be_local(items[i + 1])) return local_line::no;
        if (is_name(items[i + 1])) repeated |= met.add(items[i + 1].value);
    }
    return repeated ? local_line::repeated : local_line::yes;
}

} // namespace zalvor
