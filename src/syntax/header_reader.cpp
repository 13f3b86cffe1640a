/*
 * Decides whether a row of header items is the call of a function, as in r←x f y, with local names
 * behind it. One reader goes through the items once: read_call stops at the first semicolon or at
 * the end, and read_locals goes on from there, so read_call must run first when both are wanted.
 * They share the position and the set of names met, which is how a local that repeats an argument
 * is noticed. A call that breaks the grammar comes back as an empty header_analysis, which
 * hdr_read tells by its flags of 0.
 */
#include "syntax/header_reader.h"

#include "codes/sysname.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_name(const header_item& i) { return i.code == token::first_name; }

bool may_be_local(const header_item& i) {
    return is_name(i) || (i.code == token::system_variable && i.value != sysvar::se && i.value != sysvar::dmx);
}

// A name's number is its index here, so the memory grows with the largest number and not with how
// many names there are.
struct repeated_names {
    std::vector<bool> met;
    bool add(unsigned name) { // true: it was met before
        if (met.size() <= name) met.resize(name + 1);
        const bool before = met[name];
        met[name] = true;
        return before;
    }
};

// A part of the call: one name, or names in parentheses; braces around it make it optional.
struct part {
    bool optional = false, strand = false;
    std::vector<unsigned> names;

    bool plain() const { return !optional && !strand; }
    bool has(unsigned name) const { return std::find(names.begin(), names.end(), name) != names.end(); }
};

class header_reader {
  public:
    explicit header_reader(std::span<const header_item> items) : items_(items) {}

    header_analysis read_call() {
        header_analysis found{header::valid | header::always, 0, 0};
        std::vector<part> parts;
        while (at_ < items_.size() && items_[at_].code != token::semicolon) {
            if (items_[at_].code == token::assign) {
                // Exactly one part must stand before the arrow, and a second arrow is refused. The
                // part becomes flags and is then cleared, so that find_form gets what is right of
                // the arrow: {r}←x f y leaves x, f and y.
                if (parts.size() != 1 || (found.flags & header::result)) return {};
                found.flags |= header::result;
                if (parts[0].optional) found.flags |= header::shy;
                if (parts[0].strand) found.flags |= header::result_strand;
                parts.clear();
                ++at_;
            } else if (!read_part(parts)) {
                return {};
            }
        }
        if (!find_form(parts, found)) return {};
        // The result was cleared at the arrow, so its name doesn't get into the set. That add
        // returns true for x f x is ignored here, as find_form has already accepted the call.
        for (const part& p : parts)
            for (const unsigned name : p.names) met_.add(name);
        return found;
    }

    local_line read_locals() {
        bool repeated = false;
        for (; at_ < items_.size(); at_ += 2) {
            // The end is tested before the item behind the semicolon is read, and a semicolon that
            // ends the line is refused. After a repeated name the loop goes on, since a later item
            // may still turn the answer into no.
            if (items_[at_].code != token::semicolon || at_ + 1 == items_.size() || !may_be_local(items_[at_ + 1]))
                return local_line::no;
            if (is_name(items_[at_ + 1])) repeated |= met_.add(items_[at_ + 1].value);
        }
        return repeated ? local_line::repeated : local_line::yes;
    }

  private:
    std::span<const header_item> items_;
    std::size_t at_ = 0;
    repeated_names met_;

    // Moves on only if code and value both fit. Parentheses are asked for with the value 0, so a
    // scanner has to give them that value.
    bool take(unsigned code, unsigned keyword = 0) {
        const bool there = at_ < items_.size() && items_[at_].code == code && items_[at_].value == keyword;
        at_ += there;
        return there;
    }

    bool read_part(std::vector<part>& parts) {
        part p;
        p.optional = take(token::control, control::open_brace);
        p.strand = take(token::open_parenthesis);
        // Without a parenthesis the part ends after one name, which makes x f y three parts. With
        // one, names are taken until something else comes.
        while (at_ < items_.size() && is_name(items_[at_])) {
            p.names.push_back(items_[at_++].value);
            if (!p.strand) break;
        }
        if (p.names.empty() || (p.strand && !take(token::close_parenthesis)) ||
            (p.optional && !take(token::control, control::close_brace)))
            return false;
        parts.push_back(std::move(p));
        return true;
    }

    // [left] function [right], where an operator stands in parentheses with its operands. A name may come twice in
    // x f x and (f op)f, but not in (f op f)y, f(f op)y, (f op)(f y) and x f(x y).
    static bool find_form(const std::vector<part>& parts, header_analysis& found) {
        if (parts.empty() || parts.size() > 3) return false;
        // The function is the middle one of three parts and otherwise the first, so of two parts
        // the second is the right argument.
        const std::size_t at = parts.size() == 3 ? 1 : 0;
        const part& function = parts[at];
        if (function.plain()) {
            found.name_token = token::first_name + function.names[0];
        } else {
            // An operator needs at least a right argument. Its name is the second one in (f op)y
            // as well as in (f op g)y.
            const bool has_operands = function.strand && !function.optional && parts.size() > 1;
            if (!has_operands || function.names.size() < 2 || function.names.size() > 3) return false;
            found.name_token = token::first_name + function.names[1];
            found.flags |= header::left_operand;
            if (function.names.size() == 3) found.flags |= header::right_operand;
            if (function.names.size() == 3 && function.names[0] == function.names[2]) return false;
        }
        if (parts.size() == 1) return true;

        const part& right = parts.back();
        found.flags |= header::right;
        if (right.optional) return false;
        if (right.strand) found.flags |= header::right_strand;
        const auto operand_is_in = [&](const part& p) {
            return !function.plain() &&
                   (p.has(function.names[0]) || (function.names.size() == 3 && p.has(function.names[2])));
        };
        if (right.strand && operand_is_in(right)) return false;
        if (parts.size() < 3) return true;

        // A left argument in parentheses is refused, but one in braces is fine and becomes
        // optional.
        const part& left = parts[0];
        found.flags |= header::left;
        if (left.optional) found.flags |= header::left_optional;
        return !left.strand && !operand_is_in(left) && !(right.strand && right.has(left.names[0]));
    }
};

} // namespace

header_analysis hdr_read_call(std::span<const header_item> items) { return header_reader(items).read_call(); }

local_line hdr_check_locals(std::span<const header_item> items) { return header_reader(items).read_locals(); }

header_analysis hdr_read(std::span<const header_item> items) {
    header_reader reader(items);
    header_analysis found = reader.read_call();
    if (found.flags == 0) return {};
    const local_line locals = reader.read_locals();
    if (locals == local_line::no) return {};
    if (locals == local_line::repeated) found.flags |= header::locals_out_of_order; // as in r←f w;w
    return found;
}

} // namespace zalvor
