/*
 * Finds names by reading the text and its outline, without needing anything to be defined. One
 * scan picks out names before an assignment arrow, either inside or outside braces, and serves
 * both local names and members. Members around a line are gathered by running src_members for each
 * definition around it and then for the whole source. Paths are resolved against the same chain of
 * definitions, from the inside out. Outline, colours and lines must describe the same text.
 */
#include "ide/source/own_names.h"

#include "codes/token_codes.h"
#include "syntax/keywords.h"
#include "syntax/source/source_header.h"

#include <algorithm>

namespace zalvor {

namespace {

enum class within_braces { no, yes };

// Calls `visit` with each name of the line that stands before a ←, alone or in parentheses with others.
template <class VISIT>
void each_assigned(std::u32string_view line, std::size_t open_braces, within_braces wanted, VISIT visit) {
    // Outside parentheses each name replaces the one before, so a b←1 assigns only b. Inside them
    // names collect, so (a b)←1 2 assigns both.
    std::vector<std::u32string_view> names; // to which the next ← would belong
    std::size_t parentheses = 0, braces = open_braces;
    bool is_member = false; // of another space: a dot stands before it
    scan_state state(line);
    scan_line(state, [&](const scan_token& token, scan_state&) {
        using enum scan_token_kind;
        // Blanks and idioms leave the state alone, so that a name still belongs to an arrow that
        // stands behind a blank.
        if (token.kind == blanks || token.kind == idiom) return;
        const std::u32string_view token_text = line.substr(token.start, token.length);
        if (token.kind == name || token.kind == function_name || token.kind == direct_function_name) {
            if (parentheses == 0) names.clear();
            if (!is_member) names.push_back(token_text);
            is_member = false;
            return;
        }
        // In A.B←1 nothing is visited: the dot drops A, and B is left out because it belongs to
        // another space.
        is_member = token_text == U".";
        if (token_text == U"(") return void(++parentheses);
        if (token_text == U")" && parentheses > 0) return void(--parentheses);
        // The braces are counted up to this arrow. In F←{x←⍵} the name F is outside and x inside.
        if (token_text == U"←" && parentheses == 0 && (braces > 0) == (wanted == within_braces::yes))
            for (const std::u32string_view assigned : names) visit(assigned);
        // The count starts with the braces left open by earlier lines, and a closing one without a
        // partner doesn't take it below zero.
        if (token_text == U"{") ++braces;
        if (token_text == U"}" && braces > 0) --braces;
        // Any other token parts the names from a later arrow. An arrow does so as well, so in
        // a←b←1 each name is visited once.
        names.clear();
        parentheses = 0;
    });
}

bool is_definition(const outline_block& block) {
    return block.kind() == control::class_ || block.kind() == control::interface || block.kind() == control::namespace_;
}

// What stands inside a function or an inner class is no member of the outer definition.
bool holds_no_members(const outline_block& block) {
    // Sections are excepted because their content still belongs to the definition around them. So
    // does what stands in unnamed blocks such as control structures.
    return !block.name.empty() && block.kind() != control::section && block.first_line() < block.last_line();
}

} // namespace

// Names come in the order declared, labels, assigned, and may occur more than once.
std::vector<std::u32string> src_local_names(source_colours& code, const text_lines& lines, int line) {
    std::vector<std::u32string> found;
    if (const local_names* const locals = code.locals_at(line)) {
        found = locals->names;
        found.insert(found.end(), locals->labels.begin(), locals->labels.end());
    }
    // Widens to the lines joined by open braces. If F←{ stands on 3 and its } on 6, asking at 5
    // reads 3 to 6. F itself isn't found, since its arrow stands before the brace.
    int first = line, last = line;
    while (first > 0 && code.facts(first).before.braces() > 0) --first;
    while (last + 1 < lines.count() && code.facts(last).after.braces() > 0) ++last;
    for (int at = first; at <= last; ++at)
        each_assigned(lines.text(at), code.facts(at).before.braces(), within_braces::yes,
                      [&](std::u32string_view name) { found.emplace_back(name); });
    return found;
}

// The outermost comes first because the outline is in the order of first lines. A definition on a
// single line contains nothing and doesn't appear.
std::vector<const outline_block*> src_definitions_around(const source_outline& outline, int line) {
    std::vector<const outline_block*> around;
    for (const outline_block& block : outline)
        if (!block.is_region && is_definition(block) && block.contains(line)) around.push_back(&block);
    return around;
}

std::vector<own_name> src_members(source_colours& code, const source_outline& outline, const text_lines& lines,
                                  const outline_block* definition) {
    std::vector<own_name> members;
    // Moves forward together with the lines and never back, so the outline is walked once. Blocks
    // that begin before the current line, such as those inside a skipped function, are passed
    // over.
    auto block = outline.begin();
    // The line of the closer is not read; without a definition, all lines are.
    const int end = definition ? definition->last_line() : lines.count();
    for (int line = definition ? definition->first_line() + 1 : 0; line < end; ++line) {
        int last = line; // of what begins here
        for (; block != outline.end() && block->first_line() <= line; ++block) {
            if (block->is_region || block->first_line() < line || block->name.empty()) continue;
            // A section is no member, though the lines within it are still read.
            if (block->kind() != control::section) members.push_back({block->name, line});
            for (const std::u32string& name : block->further_names) members.push_back({name, line});
            if (holds_no_members(*block)) last = std::max(last, block->last_line());
        }
        if (last > line) {
            // Jumps to the last line of the block, and the loop then goes on behind it. What a
            // function or inner class contains is thus never taken for a member here.
            line = last;
        } else if (code.facts(line).role == line_role::header) { // of a function without an end so far
            members.push_back({std::u32string(scan_header(lines.text(line)).name(lines.text(line))), line});
        } else if (!code.locals_at(line)) {
            // Lines with local names belong to a function, and what they assign isn't a member.
            // Elsewhere a name assigned on two lines is listed twice.
            each_assigned(lines.text(line), code.facts(line).before.braces(), within_braces::no,
                          [&](std::u32string_view name) { members.push_back({std::u32string(name), line}); });
        }
    }
    return members;
}

std::vector<own_name> src_names_around(source_colours& code, const source_outline& outline, const text_lines& lines,
                                       int line) {
    std::vector<const outline_block*> around = src_definitions_around(outline, line);
    // Null stands for the source itself. As it is put first, the backward walk below reaches it
    // last.
    around.insert(around.begin(), nullptr);
    std::vector<own_name> names;
    for (auto definition = around.rbegin(); definition != around.rend(); ++definition)
        std::ranges::move(src_members(code, outline, lines, *definition), std::back_inserter(names));
    return names;
}

const outline_block* src_definition_at(const source_outline& outline, int line, std::u32string_view path) {
    std::vector<const outline_block*> around = src_definitions_around(outline, line);
    around.insert(around.begin(), nullptr);
    // Each ## drops the innermost definition, and the dot behind it goes too. Inside Inner of
    // Outer, "##.Other" is looked up from Outer.
    for (; path.starts_with(U"##"); path.remove_prefix(std::min<std::size_t>(path.size(), 3))) {
        around.pop_back();
        if (around.empty() || !around.back()) return nullptr; // what lies around the source isn't in it
    }
    // Nothing but ## signs, or an empty path, means the definition arrived at. Null here means
    // that the line lies in none.
    if (path.empty()) return around.back();
    const auto find = [&](const outline_block* within, std::u32string_view name) {
        const auto found = std::ranges::find_if(outline, [&](const outline_block& block) {
            if (block.is_region || !is_definition(block) || block.name != name) return false;
            const auto outer = src_definitions_around(outline, block.first_line());
            // A definition of several lines is itself the last one around its first line, so its
            // parent is the one before it.
            const outline_block* const parent = outer.size() > 1 ? outer[outer.size() - 2] : nullptr;
            return parent == within;
        });
        return found == outline.end() ? nullptr : &*found;
    };
    // Tries the whole path from the innermost definition, then from each one further out, and last
    // from the source. If only a first part matches, the search starts again one level out.
    for (; !around.empty(); around.pop_back()) {
        const outline_block* found = around.back();
        for (std::u32string_view rest = path; !rest.empty();) {
            const std::size_t dot = std::min(rest.find(U'.'), rest.size());
            found = find(found, rest.substr(0, dot));
            if (!found) break;
            rest.remove_prefix(std::min(dot + 1, rest.size()));
        }
        if (found) return found;
    }
    return nullptr;
}

} // namespace zalvor
