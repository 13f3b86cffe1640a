/*
 * Builds the block outline of a text when it is needed and answers from it what can be folded,
 * where the cursor can jump and which lines belong to which existing function. All of this goes
 * through ed_outline, which rebuilds only after the text's revision has changed, so block pointers
 * and references from it hold only until then. Folds are ranges of lines, saved as plain numbers
 * and checked against the blocks when restored. Functions in a script are found by following the
 * nesting of blocks and looking the names up in the workspace alongside.
 */
#include "ide/documents/look/document_outline.h"

#include "codes/token_codes.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <optional>
#include <ranges>

namespace zalvor {

namespace {

bool is_function_block(const outline_block& block) {
    return block.kind() == control::definition || block.kind() == control::open_brace;
}

bool is_definition(const outline_block& block) {
    return block.kind() == control::class_ || block.kind() == control::interface || block.kind() == control::namespace_;
}

line_range body_of(const outline_block& block) {
    return {block.first_line() + 1, block.last_line() - block.first_line()};
}

text_place place_behind(const outline_keyword& keyword) {
    const keyword_row* const row = tok_keyword_row(keyword.code);
    return {keyword.line, keyword.column + (row ? int(row->display.size()) : 0)};
}

// Walks a structure in a ring: from the opener to the first part, from each part to the next, from
// the last to the closer, and from there back to the opener. Without parts, opener and closer
// point at each other.
const outline_keyword* partner_of(const source_outline& outline, text_place at) {
    if (const outline_block* const block = oo_outline_keyword_at(outline, at))
        return block->parts.empty() ? &block->closer : &block->parts.front();
    if (const outline_block* const block = oo_outline_closer_at(outline, at)) return &block->opener;
    const outline_part found = oo_outline_segment_at(outline, at);
    if (!found.block) return nullptr;
    return found.part == &found.block->parts.back() ? &found.block->closer : found.part + 1;
}

// A name that is defined at the end of a path, from the current place on; null: it leads nowhere. The path's last space
// stays current.
symtab_entry* find_member(std::u16string_view path) {
    for (;;) {
        const std::size_t dot = path.find(u'.');
        const space_record* const space = ns_deref_space(reg.current_space);
        // Only the last name may stand for something other than a space; each one before it must
        // be a space that can be entered, or the search ends with null.
        symtab_entry* const entry = sym_defined_in(oo_class_member_table(space), path.substr(0, dot));
        if (dot == path.npos || !entry) return entry;
        if (!ns_is_space(entry->value)) return nullptr;
        oo_switch_to_ref_space(entry->value);
        path.remove_prefix(dot + 1);
    }
}

bool is_function(const symtab_entry* entry) {
    return entry && (entry->classified() == name_class::function || entry->classified() == name_class::op);
}

void tell_folded(const document& shown) {
    ed_tell_faces(shown, [](document_face& face) { face.scrolled(); });
}

} // namespace

const source_outline& ed_outline(document& shown) {
    // The exchange notes the new revision while comparing the old one, so repeated calls for the
    // same text cost next to nothing. Keywords are paired first, as the outline is made from that
    // code.
    if (std::exchange(shown.outlined, shown.text.revision) != shown.text.revision) {
        shown.code.pair_keywords();
        shown.outline = oo_outline_after_colouring(shown.code, shown.text.lines);
    }
    return shown.outline;
}

void ed_toggle_fold(document& shown, int line) {
    const source_outline& outline = ed_outline(shown);
    const auto block = std::ranges::find_if(
        outline, [line](const outline_block& one) { return one.first_line() == line && one.last_line() > line; });
    if (block == outline.end()) return;
    text_folds& folds = shown.text.view.folds;
    if (folds.begins_below(line))
        folds.open(body_of(*block));
    else
        folds.close(body_of(*block));
    tell_folded(shown);
}

void ed_fold_all(document& shown, bool closes) {
    text_folds& folds = shown.text.view.folds;
    // Clearing comes first in both cases, so folds of blocks that are no functions are opened even
    // when everything else closes.
    folds.clear();
    if (closes)
        for (const outline_block& block : ed_outline(shown))
            if (is_function_block(block)) folds.close(body_of(block));
    tell_folded(shown);
    const int line = shown.text.cursor.line;
    if (folds.is_hidden(line)) ed_set_cursor(shown.text, {folds.previous_shown(line), 0}); // behind it may be none
}

void ed_keep_folds(document& shown) {
    const std::vector<line_range> folds = shown.text.view.folds.all();
    if (!shown.record()->script) return;
    // Two numbers for each fold, its first line and its count, in the order in which
    // ed_restore_folds reads them.
    const temp_entry numbers{pock_new(element_type::int32, 1, 2 * folds.size())};
    auto next = numbers->data<std::int32_t>();
    for (const line_range& fold : folds) {
        *next++ = fold.first;
        *next++ = fold.count;
    }
    pock_install(shown.record()->script.as<script_record>()->outline, numbers.value);
}

// Lines may have come or gone in another window, or in the file.
void ed_restore_folds(document& shown) {
    const held script = shown.record()->script;
    const held kept = script ? script.as<script_record>()->outline : held{};
    if (!kept || !kept->is_array() || kept->element() != element_type::int32) return;
    const std::vector<std::int32_t> numbers(kept->data<std::int32_t>(),
                                            kept->data<std::int32_t>() + kept->item_count());
    // A number without a partner at the end is ignored. A fold is closed again only if some block
    // still has exactly this body; the others are dropped.
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2) {
        const line_range fold{numbers[i], numbers[i + 1]};
        const auto is_body = [=](const outline_block& block) { return body_of(block) == fold; };
        if (std::ranges::any_of(ed_outline(shown), is_body)) shown.text.view.folds.close(fold);
    }
}

void ed_goto_matching(document& shown) {
    const text_place cursor = shown.text.cursor;
    // A jump leaves the cursor behind the keyword, so the keyword is looked for one column to the
    // left. That way repeated calls go on from where the last one ended.
    const text_place before{cursor.line, std::max(0, cursor.column - 1)};
    if (const outline_keyword* const partner = partner_of(ed_outline(shown), before))
        ed_set_cursor(shown.text, place_behind(*partner));
    ed_show_cursor(shown.text);
}

void ed_goto_definition(document& shown, std::u32string_view dotted_name, int line_in_it) {
    const int lines = shown.text.lines.count();
    const found_member found = oo_outline_find_path(ed_outline(shown), lines, dotted_name);
    if (found.block) ed_goto_defining_line(shown, found.block->first_line(), line_in_it);
}

void ed_goto_defining_line(document& shown, int line, int line_in_it) {
    const source_outline& outline = ed_outline(shown);
    const auto block = std::ranges::find_if(
        outline, [line](const outline_block& one) { return !one.is_region && one.first_line() == line; });
    if (block != outline.end()) {
        shown.text.view.folds.open(body_of(*block)); // it is to be read
        line = std::min(line + line_in_it, block->last_line());
    }
    ed_select_nothing(shown.text);
    ed_set_cursor(shown.text, {line, 0});
    if (!shown.text.history.can_undo()) shown.text.home = shown.text.cursor;
    ed_show_cursor(shown.text, true);
}

void ed_for_each_script_function(document& shown, const std::function<void(symtab_entry*, line_range)>& visit) {
    const int lines = shown.text.lines.count();
    if (!is_one_of(shown.kind, definition_kinds)) {
        const document_home home(shown);
        symtab_entry* const entry = sym_lookup(shown.name, insert::no);
        if (is_function(entry)) visit(entry, {shown.own_lines.first, lines - shown.own_lines.first});
        return;
    }
    // A copy, since `around` points into it while `visit` runs, and the document's own outline may
    // be rebuilt meanwhile.
    const source_outline outline = ed_outline(shown);
    std::vector<const outline_block*> around; // definitions and functions, the innermost last
    temp_entry outermost;                     // the value of the first of these, whose name may be local to a call
    std::optional<global_view> behind_locals; // there its members have been fixed
    for (const outline_block& block : outline) {
        const bool is_function_here = is_function_block(block);
        if (block.name.empty() || (!is_function_here && !is_definition(block))) continue;
        while (!around.empty() && around.back()->last_line() < block.last_line()) around.pop_back();
        around.push_back(&block);
        const document_home home(shown);
        const bool is_outermost = around.size() == 1;
        // An outermost name is looked up with the locals of calls in sight. Its members are then
        // reached through the value found, not through the name, which may mean something else
        // behind the locals. Inner classes and namespaces aren't looked up by themselves; they
        // only lend their names to the path.
        if (is_outermost)
            behind_locals.reset();
        else if (is_function_here && ns_is_space(outermost.value))
            oo_switch_to_ref_space(outermost.value);
        else
            continue;
        std::u32string path;
        // For f in B in A the path is B.f, because the search already starts inside A.
        for (const outline_block* const one : around | std::views::drop(is_outermost ? 0 : 1))
            path.append(path.empty() ? U"" : U".").append(one->name);
        symtab_entry* const entry = find_member(utf16_from_utf32(path));
        if (is_outermost) outermost.share(entry ? entry->value : held{});
        // Only after the outermost definition has been found, or its own local name would be out
        // of sight. The view stays until the next outermost block.
        if (!is_function_here)
            behind_locals.emplace();
        else if (is_function(entry))
            visit(entry, {block.first_line(), block.last_line() - block.first_line() + 1});
    }
}

line_range ed_comment_range(document& shown) {
    const text_selection& selected = shown.text.selection;
    if (!selected.empty()) return {selected.from().line, selected.to().line - selected.from().line + 1};
    if (shown.kind == source_kind::function) return {0, shown.text.lines.count()};
    // Without a selection or a function around the cursor the range is empty.
    const outline_block* const around =
        oo_outline_innermost_of(ed_outline(shown), shown.text.cursor.line, {control::definition, control::open_brace});
    if (!around) return {};
    return {around->first_line(), around->last_line() - around->first_line() + 1};
}

} // namespace zalvor
