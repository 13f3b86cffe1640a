/*
 * Turns selected lines into a function by giving each name in them a role. The constructor reads
 * the lines in order through name_collector, makes the last local name the result and derives the
 * function's name from it. After that, text and call_line build their strings anew from the names
 * and roles at each call, so a caller may change those in between. Both go through calling_form,
 * the header with the new names and the call with the old ones.
 */
#include "ide/refactoring/extracted_function.h"

#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "syntax/source/source_scan.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum name_role;

struct found_token {
    std::u32string_view text;
    bool is_name; // that is looked up here, and not in what stands before a dot
};

// A dot behind one of these leads to a member; behind anything else, as in +.×, it is an operator.
bool may_have_members(scan_token_kind kind, std::u32string_view text) {
    return kind == scan_token_kind::name || kind == scan_token_kind::space || text == U")" || text == U"]";
}

std::vector<found_token> tokens_of(std::u32string_view line) {
    std::vector<found_token> tokens;
    bool after_holder = false, after_dot = false;
    scan_state state(line);
    scan_line(state, [&](const scan_token& token, scan_state&) {
        if (token.kind == scan_token_kind::idiom) return;
        const std::u32string_view text = line.substr(token.start, token.length);
        // In a.b.c only a counts as a name: b and c each follow a dot that has a holder before it.
        // The views point into the line, which must outlive the tokens.
        tokens.push_back({text, token.kind == scan_token_kind::name && !after_dot});
        after_dot = text == U"." && after_holder;
        after_holder = may_have_members(token.kind, text);
    });
    return tokens;
}

// What is assigned is local, and what first occurs to the right of an assignment comes from outside. In x←y+z ⋄ w←x, x
// and w are local, y and z make the right argument. The last local name then becomes the result: w.
class name_collector {
  public:
    std::vector<mapped_name> names;

    void read(std::u32string_view line) {
        // A new line is a new statement, but the names and roles found so far are kept.
        begin_statement();
        for (const found_token& token : tokens_of(line)) {
            if (token.text == U"←") assign();
            if (token.text == U"⋄") begin_statement();
            if (token.is_name) meet(token.text);
        }
    }

  private:
    std::size_t statement_start_ = 0;
    name_role new_ones_ = unknown;

    // Until an arrow comes, names that are new in this statement are unknown, and they stay so if
    // none comes.
    void begin_statement() {
        statement_start_ = names.size();
        new_ones_ = unknown;
    }
    void assign() {
        // Only names first met since the statement began or since its last arrow become local. In
        // a←b←c, b is first taken for a right argument, and the second arrow makes it local like
        // a. In z←y ⋄ y←3, y was met earlier and remains a right argument.
        for (std::size_t i = statement_start_; i < names.size(); ++i) names[i].role = local;
        statement_start_ = names.size();
        new_ones_ = right_argument;
    }
    void meet(std::u32string_view name) {
        if (std::ranges::find(names, name, &mapped_name::name) == names.end())
            names.push_back({std::u32string(name), std::u32string(name), new_ones_});
    }
};

enum class strand { plain, in_parentheses };

std::u32string list_of(const std::vector<mapped_name>& names, name_role role, std::u32string mapped_name::* shown,
                       strand how) {
    std::u32string list;
    int count = 0;
    for (const mapped_name& one : names)
        if (one.role == role) list += (count++ == 0 ? U"" : U" ") + one.*shown;
    // A single name needs no parentheses, and an empty list gives an empty string, on which
    // with_blank relies to leave out the arrow or blank as well.
    return how == strand::in_parentheses && count > 1 ? U'(' + list + U')' : list;
}

std::u32string with_blank(std::u32string text, std::u32string_view before, std::u32string_view after) {
    return text.empty() ? text : std::u32string(before).append(text).append(after);
}

// For x←y+z ⋄ w←x the header starts w←get_w (y z), and the call reads w←get_w y z.
std::u32string calling_form(const extracted_function& of, std::u32string mapped_name::* shown, strand how) {
    return with_blank(list_of(of.names, result, shown, how), U"", U"←") +
           with_blank(list_of(of.names, left_argument, shown, how), U"", U" ") + of.function_name +
           with_blank(list_of(of.names, right_argument, shown, how), U" ", U"");
}

std::u32string header_of(const extracted_function& of) {
    std::u32string header = calling_form(of, &mapped_name::renamed, strand::in_parentheses);
    // Names that are unknown or global appear nowhere in the header; they are only renamed in the
    // lines.
    for (const mapped_name& one : of.names)
        if (one.role == local) header += U';' + one.renamed;
    return header;
}

std::u32string rename_in(std::u32string_view line, const std::vector<mapped_name>& names) {
    std::u32string renamed;
    for (const found_token& token : tokens_of(line)) {
        const auto mapped = std::ranges::find(names, token.text, &mapped_name::name);
        // A member behind a dot keeps its text even if a name of the same spelling is renamed.
        renamed += token.is_name && mapped != names.end() ? std::u32string_view(mapped->renamed) : token.text;
    }
    return renamed;
}

} // namespace

extracted_function::extracted_function(std::vector<std::u32string> selected) : lines(std::move(selected)) {
    name_collector found;
    for (const std::u32string& line : lines) found.read(line);
    names = std::move(found.names);
    const auto is_assigned = [](const mapped_name& one) { return one.role == local; };
    // Last in the order of first occurrence, not of assignment: in x←1 ⋄ w←2 ⋄ x←3 it is w.
    // Without a local name there is no result, and the function is called do_this.
    const auto last = std::find_if(names.rbegin(), names.rend(), is_assigned);
    if (last != names.rend()) last->role = result;
    function_name = last != names.rend() ? U"get_" + last->name : U"do_this";
}

std::vector<std::u32string> extracted_function::text() const {
    std::vector<std::u32string> all{header_of(*this)};
    for (const std::u32string& line : lines) all.push_back(rename_in(line, names));
    return all;
}

std::u32string extracted_function::call_line() const { return calling_form(*this, &mapped_name::name, strand::plain); }

std::u32string extracted_function::naming_fault(std::span<const std::u32string> functions) const {
    std::vector<std::u32string> all{function_name};
    for (const mapped_name& one : names) all.push_back(one.renamed);
    for (auto name = all.begin(); name != all.end(); ++name) {
        const std::u32string quoted = U'"' + *name + U'"';
        if (!ns_is_name(utf16_from_utf32(*name))) return quoted + U" can't be a name";
        // The search covers only the names before this one and ends at it when there is no
        // duplicate.
        if (std::find(all.begin(), name, *name) != name) return U"Two things would have the name " + quoted;
    }
    // Only the function's own name is compared with the other functions; its local names may equal
    // theirs.
    const bool is_taken = std::ranges::find(functions, function_name) != functions.end();
    return is_taken ? U"There is a function \"" + function_name + U"\" already" : U"";
}

} // namespace zalvor
