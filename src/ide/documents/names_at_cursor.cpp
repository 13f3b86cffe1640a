/*
 * Finds what a name in a text stands for, in order to complete it, show its value or open it. Each
 * request goes from near to far: names that the text itself defines, then the definition around
 * the cursor as the workspace has it, then the document's surroundings. enter_definition makes the
 * middle step by changing the current space, so its callers put a space_guard around it that ends
 * before the next step begins. Texts that aren't documents start at ed_edit_at_position, which is
 * also where ed_edit_name ends up if nothing nearer was found.
 */
#include "ide/documents/names_at_cursor.h"

#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "ide/documents/code/new_members.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/opening.h"
#include "ide/source/own_names.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/streams/session_stream.h"
#include "spaces/shadow.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

void edit_suspended_function() {
    const std::vector<si_level> levels = si_levels(1);
    if (levels.empty()) return;
    const int line = int(levels[0].line);
    const std::u16string name = si_function_name(levels[0].function);
    if (name.empty()) return;
    // The name may have been assigned anew while its function was suspended. Then opening it would
    // show something else, so the user is told instead.
    const symtab_entry* const entry = tfn_own_name(levels[0].function);
    const name_class is = entry ? entry->classified() : name_class::undefined;
    if (is != name_class::function && is != name_class::op)
        return void(sess_ask_faces({.title = product_name,
                                    .text = U"Can't Edit: The value of the name has changed",
                                    .icon = box_icon::information}));
    ed_open_window(utf32_from_utf16(name), {.line = line});
}

struct split_name {
    std::u32string_view path, name;
};
split_name split_at_last_dot(std::u32string_view dotted) {
    const std::size_t dot = dotted.rfind(U'.');
    // a.b.f becomes a.b and f; without a dot the path is empty and the name is the whole. Both are
    // views into the argument.
    return dot == dotted.npos ? split_name{{}, dotted} : split_name{dotted.substr(0, dot), dotted.substr(dot + 1)};
}

bool is_edited_script(const document& shown) {
    return shown.role == window_role::edit && is_one_of(shown.kind, definition_kinds);
}

std::vector<own_name> members_at(document& shown, std::u32string_view path) {
    if (!is_edited_script(shown)) return {};
    const int line = shown.text.cursor.line;
    const source_outline& outline = ed_outline(shown);
    // Without a path these are the names visible from the line; with one, the members of the
    // definition to which the path leads from there.
    if (path.empty()) return src_names_around(shown.code, outline, shown.text.lines, line);
    const outline_block* const definition = src_definition_at(outline, line, path);
    return definition ? src_members(shown.code, outline, shown.text.lines, definition) : std::vector<own_name>();
}

std::vector<std::u32string> local_names_at(document& shown) {
    return is_one_of(shown.kind, code_kinds) ? src_local_names(shown.code, shown.text.lines, shown.text.cursor.line)
                                             : std::vector<std::u32string>();
}

// The definition around a line becomes the current space. False: the workspace doesn't have it yet.
bool enter_definition(document& shown, int line) {
    // The current space may have changed even when the result is false, as the home and some outer
    // definitions can have been entered before one is missing. Hence each caller needs a guard
    // that takes it back.
    if (!is_edited_script(shown)) return false;
    const auto around = src_definitions_around(ed_outline(shown), line);
    ns_enter_place(shown.record()->home);
    const bool is_one = is_one_of(shown.kind, script_kinds) && !shown.name.empty(); // its header may say another name
    for (const outline_block* const definition : around) {
        const std::u16string name =
            definition == around.front() && is_one ? shown.name : utf16_from_utf32(definition->name);
        const symtab_entry* const entry =
            sym_defined_in(oo_class_member_table(ns_deref_space(reg.current_space)), name);
        if (!entry || !ns_is_space(entry->value)) return false;
        oo_switch_to_ref_space(entry->value);
    }
    return !around.empty();
}

// An entry alone isn't enough, since a name can be in the table without having a value.
bool has_value(std::u32string_view name) {
    const symtab_entry* const entry = ns_lookup_dotted(utf16_from_utf32(name));
    return entry && entry->value;
}

void add_new_ones(completion_result& to, const completion_result& from) {
    for (const completion_candidate& one : from.candidates)
        if (std::ranges::find(to.candidates, one) == to.candidates.end()) to.candidates.push_back(one);
}

bool goes_to_own_member(document& shown, std::u32string_view dotted, int line_in_it) {
    const auto [path, name] = split_at_last_dot(dotted);
    const std::vector<own_name> members = members_at(shown, path);
    const auto found = std::ranges::find(members, name, &own_name::name);
    if (found == members.end()) return false;
    // The line comes from the text, so this also works for members that have never been fixed.
    ed_goto_defining_line(shown, found->line, line_in_it);
    return true;
}

} // namespace

int ed_line_in_brackets(std::u32string_view behind_name) {
    if (!behind_name.starts_with(U'[')) return 0;
    // [12]+x gives 12. Without a closing bracket the rest is taken, and the conversion stops at
    // the first character that is no digit. With no number there, or one too large for an int,
    // line keeps its 0.
    const std::string digits = utf8_from_utf32(behind_name.substr(1, behind_name.find(U']') - 1));
    int line = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), line);
    return line;
}

void ed_edit_at_position(std::u32string_view text, std::size_t column) {
    if (text.find_first_not_of(U' ') == text.npos) return edit_suspended_function();
    if (const std::optional<column_span> name = sess_variable_at_caret(text, column))
        ed_open_window(text.substr(name->start, name->end - name->start),
                       {.line = ed_line_in_brackets(text.substr(name->end))});
}

completion_offer ed_complete(document& shown, std::u32string_view line, std::size_t column, std::uint32_t context) {
    const completion_word typed = ed_completion_prefix(line, column, context);
    if (!typed.text) return {};
    const std::u32string_view path = split_at_last_dot(*typed.text).path;
    // A name behind a dot can't be a local one, so locals are offered only without a path.
    std::vector<std::u32string> own = path.empty() ? local_names_at(shown) : std::vector<std::u32string>();
    for (own_name& member : members_at(shown, path)) own.push_back(std::move(member.name));
    std::optional<completion_offer> within;
    {
        // The guard has to end before the second query, which is to see the document's
        // surroundings and not the definition.
        const space_guard back;
        if (enter_definition(shown, shown.text.cursor.line)) within = sess_ac_query(line, column, context, own);
    }
    const document_context around(shown);
    completion_offer offer = sess_ac_query(line, column, context, own);
    // Candidates from the definition come first, followed by those that only the surroundings
    // know. Both queries are given the names in `own`, so without the comparison in add_new_ones
    // these could appear twice.
    if (!within || within->found.candidates.empty()) return offer;
    add_new_ones(within->found, offer.found);
    return *within;
}

std::optional<value_tip> ed_value_at(document& shown, text_place at, tip_limits limits) {
    const std::u32string& line = shown.text.lines.text(at.line);
    {
        const space_guard back;
        if (enter_definition(shown, at.line))
            if (auto tip = sess_vtip_remote(line, std::size_t(at.column), limits)) return tip;
    }
    const document_context around(shown);
    // Only the second attempt looks through the traced call; a value found in the definition has
    // been returned by then.
    const call_view as_it_sees(ed_call_shown(shown));
    return sess_vtip_remote(line, std::size_t(at.column), limits);
}

held ed_call_shown(const document& shown) {
    return shown.thread == thr_current_number() ? held(ed_traced_frame(shown)) : held{};
}

void ed_edit_name(document& shown, std::u32string_view line, std::size_t column) {
    const std::optional<column_span> span = sess_variable_at_caret(line, column);
    if (span && is_edited_script(shown)) {
        const std::u32string name(line.substr(span->start, span->end - span->start));
        // The cursor's line is noted now, because it is still needed to find the definition and to
        // insert a new function.
        const int line_in_it = ed_line_in_brackets(line.substr(span->end)), cursor_line = shown.text.cursor.line;
        const std::vector<std::u32string> locals = local_names_at(shown);
        const bool is_local = std::ranges::find(locals, name) != locals.end();
        // A local name hides a member of the same name, so it must not lead to that member, nor is
        // a function made for it further down.
        if (!is_local && goes_to_own_member(shown, name, line_in_it)) return;
        {
            const space_guard back;
            if (enter_definition(shown, cursor_line) && has_value(name))
                return void(ed_open_window(name, {.line = line_in_it}));
        }
        const document_context around(shown);
        // Something is inserted only where nothing can be lost or doubled: the text isn't locked,
        // the name is valid, and it is neither local nor known in the surroundings. The cursor
        // must also stand in a definition, else there is no place for a method.
        const bool is_new = !is_local && shown.locked == 0 && ns_is_name(utf16_from_utf32(name)) && !has_value(name);
        if (is_new && !src_definitions_around(ed_outline(shown), cursor_line).empty()) {
            ed_insert_new_item(shown, cursor_line, name, new_member::method);
            return ed_move(shown.text, cursor_move::line_end); // arguments come next
        }
    }
    // Reached by texts that are no edited scripts, and by names in scripts that led nowhere so
    // far. The name is then opened as the document's surroundings know it.
    const document_context around(shown);
    ed_edit_at_position(line, column);
}

} // namespace zalvor
