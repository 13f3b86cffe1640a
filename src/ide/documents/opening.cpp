#include "ide/documents/opening.h"

#include "classes/oo_core.h"
#include "codes/messages/general_messages.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "data/source/script_source.h"
#include "data/source/source_kind.h"
#include "data/source/source_links.h"
#include "data/text/textfile.h"
#include "ide/documents/code/new_members.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/object_values.h"
#include "ide/source/declared_names.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/unicode.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "session/display/source_text.h"
#include "session/text/line_values.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// What a name leads to: its home, and the value that it has there.
struct found_object {
    temp_entry home, value;
    std::u16string name;
    name_class stands_for = name_class::undefined;
    bool is_beside_script = false; // its home has a script, but has got this value in another way

    void take(symtab_entry* entry) {
        home.share(entry->owner ? entry->owner : ns_current_place());
        name = entry->text();
        stands_for = entry->classified();
        value.share(entry->value);
    }
};

// No script defines a space without a parent, such as #, though workspaces of older versions may have given it one.
const source_reference* script_of_space(held place) {
    return ns_is_space(place) && ns_deref_space(place)->parent ? oo_source_of(ns_deref_space(place)) : nullptr;
}

const source_reference* script_of_value(held value) {
    return ns_is_space(value) ? script_of_space(value) : src_reference_of(value);
}

bool defines_function(const script_lines& script, std::u32string_view name) {
    return std::ranges::any_of(script, [name](std::u32string_view line) {
        line.remove_prefix(std::min(line.find_first_not_of(U" \t"), line.size()));
        return (line.starts_with(U'∇') || ed_is_direct_function(line)) && ed_header_name(line) == name;
    });
}

// A space belongs to the script that it was made in, whatever names lead to it. Whatever else stands in a class belongs
// to that one's.
bool is_beside_script(const found_object& found) {
    const source_reference* const source = script_of_space(found.home.value);
    if (!source || !found.value || script_of_value(found.value.value)) return false;
    if (ns_is_space(found.value.value)) {
        const source_reference* const around = script_of_space(ns_deref_space(found.value.value)->parent);
        return !around || around->script != source->script;
    }
    if (ns_has_flag(found.home.value, space_flag::class_or_interface)) return false;
    if (found.stands_for == name_class::variable) return true;
    return !defines_function(src_script_lines(temp_entry{pock_share(source->script)}), utf32_from_utf16(found.name));
}

// A function is edited under its own name, wherever it is called from.
void follow_to_own_name(found_object& found) {
    if (found.stands_for != name_class::function && found.stands_for != name_class::op) return;
    symtab_entry* const own = tfn_own_name(found.value.value);
    if (own && own->value == found.value.value) found.take(own);
}

// The definitions of a script know each other by cells of their own. What is edited is the space that one leads to.
void follow_to_known_space(found_object& found) {
    const field_cell* const cell = found.value ? oo_cell<field_cell>(found.value.value) : nullptr;
    if (!cell || !(cell->flags & member_flag::class_name) || !ns_is_space(cell->value)) return;
    const space_record* const space = ns_deref_space(cell->value);
    if (!space->parent) return;
    found.home.share(space->parent);
    found.name = ns_own_name(space);
    found.stands_for = name_class::space;
    found.value.share(cell->value);
}

bool find_object(std::u16string_view text, found_object& found) {
    const std::vector<std::u16string> path = ns_split_path(text);
    if (path.empty()) return false;
    const space_guard back;
    for (std::size_t i = 0; i + 1 < path.size(); ++i)
        if (!ns_enter_segment(path[i])) return false;
    if (const auto code = ed_system_variable(path.back())) {
        found.home.share(ns_current_place());
        found.name = path.back();
        found.value.set(sysfn_sysvar_value(*code));
        found.stands_for = name_class::variable;
        return true;
    }
    if (!ns_is_name(path.back())) return false;
    // Also what only a class itself sees.
    symtab_entry* entry = sym_defined_in(oo_class_member_table(ns_current_space()), path.back());
    if (!entry) entry = oo_lookup_dotted_member(path.back());
    if (entry) found.take(ns_resolve_alias(entry));
    found.name = found.value ? found.name : path.back();
    if (!found.home) found.home.share(ns_current_place());
    follow_to_own_name(found);
    follow_to_known_space(found);
    found.is_beside_script = is_beside_script(found);
    return true;
}

// Global values are in force only while the name is looked up. What follows may ask the user and run functions, which
// must see their own.
bool find_object_in_scope(std::u32string_view name, bool is_global, found_object& found) {
    std::optional<global_view> globals;
    if (is_global) globals.emplace();
    return find_object(utf16_from_utf32(name), found);
}

bool is_hidden(held value) { // a locked function
    return is_tfn(value) && value.as<function_object>()->lock() & function_object::hidden;
}

source_kind kind_of_space(const space_record* space) {
    if (space->flags & space_flag::is_class) return source_kind::a_class;
    return space->flags & space_flag::is_interface ? source_kind::interface : source_kind::name_space;
}

void show_lines(document& shown, std::vector<std::u32string> lines) {
    ed_install_lines(shown.text, lines_of_texts(std::move(lines)));
    shown.unchanged = shown.text.state;
    shown.in_file.reset();
}

// The outermost space that came with the same script. The path gets the names that lead from there to the place.
held outermost_space(held place, held script, std::u32string& path) {
    temp_entry outermost{pock_share(place)};
    for (;;) {
        const space_record* const space = ns_deref_space(outermost.value);
        path = utf32_from_utf16(ns_own_name(space)) + (path.empty() ? U"" : U".") + path;
        const source_reference* const above = script_of_space(space->parent);
        if (!above || above->script != script) return outermost.give();
        outermost.share(space->parent);
    }
}

const source_reference* script_of(const found_object& found) {
    if (!found.value || found.is_beside_script) return nullptr;
    const source_reference* const own = script_of_value(found.value.value);
    return own ? own : script_of_space(found.home.value);
}

// Takes the lines that were fixed last, which the workspace keeps, and not those of the file. The document stays linked
// to the file. False: an older workspace lacks the lines.
bool take_fixed_lines(document& shown, const slot& script, script_lines& lines) {
    lines = src_fixed_lines(script);
    if (lines.empty()) return false;
    temp_entry link{pock_share(script.value.as<script_record>()->source)};
    pock_unshare(link);
    std::swap(shown.record()->file, link.value);
    return true;
}

struct script_text {
    script_lines lines;
    bool is_in_file = true; // or the workspace alone has it
};

// The file may have another text by now than the one that was fixed: then the user says which he wants. No lines: the
// workspace lacks the fixed ones, and the file's can't be read or aren't wanted. Then the object's own value is shown.
script_text text_of_script(document& shown, const slot& script, bool is_function) {
    const held source = script.value.as<script_record>()->source;
    if (source->whole_type() != file_link::type_word) return {src_script_lines(script), false};
    const temp_entry old{pock_share(source)};
    const auto link = [&] { return old.value.as<file_link>(); };
    std::u32string name = pock_to_u32(link()->name.get());
    script_lines lines;
    try {
        lines = src_link_file(shown, name);
    } catch (const apl_error& error) {
        if (!src_is_about_file(error)) throw;
        if (take_fixed_lines(shown, script, lines) || is_function) return {lines};
        throw;
    }
    if (link()->checksum.is_same(shown.record()->file.as<file_link>()->checksum)) {
        script_lines fixed = src_fixed_lines(script); // none in an older workspace
        if (fixed.empty() || fixed == lines) return {lines};
        return {std::move(fixed), false};
    }
    // A tool that shows one object after the other asks nothing. If the user changes the text, he is asked before it
    // takes the place of the file's.
    switch (shown.is_inside_a_tool ? changed_file::keep_out : src_ask_changed_file(name, link()->written)) {
    case changed_file::keep_out:
        if (!take_fixed_lines(shown, script, lines)) pock_release(shown.record()->file);
        return {lines};
    case changed_file::browse:
        name = src_choose_file(shown);
        if (!name.empty()) lines = src_link_file(shown, name);
        break;
    case changed_file::use: break;
    }
    return {lines};
}

void show_script(document& shown, const slot& script, const script_text& text) {
    show_lines(shown, text.lines);
    if (shown.is_linked()) shown.in_file = text.is_in_file ? shown.text.state : document::never;
    const held source = script.value.as<script_record>()->source, file = shown.record()->file;
    const bool is_newer = file && source->whole_type() == file_link::type_word &&
                          !source.as<file_link>()->checksum.is_same(file.as<file_link>()->checksum);
    if (is_newer) shown.unchanged = document::never; // the object is not yet what the file says
}

// Its own name, or that of a variable beside it which refers to it. Empty: it can't be fixed under any.
std::u16string name_of_space(const space_record* space) {
    if (space->own_name || space->flags & space_flag::object_oriented) return ns_own_name(space);
    std::u16string name;
    sym_each_defined(ns_deref_space(space->parent)->table, [&](const symtab_entry* entry) {
        if (ns_is_space(entry->value) && ns_deref_space(entry->value) == space) name = entry->text();
    });
    return name;
}

// The text of a copy says what the original is called, but fixing it is to change the copy.
void name_in_header(script_lines& lines, word first_line, std::u16string_view wanted) {
    const auto header = std::find_if(lines.begin() + std::min<word>(first_line, lines.size()), lines.end(),
                                     [](std::u32string_view line) { return ed_script_header_kind(line).has_value(); });
    if (header == lines.end()) return;
    const std::u32string name = ed_script_header_name(*header), own = utf32_from_utf16(wanted);
    if (!name.empty() && name != own)
        header->replace(header->find(name, header->find_first_of(U" \t", header->find(U':'))), name.size(), own);
}

// Of a file that has brought functions. With git's marks at its top it is still what it was.
source_kind kind_of_function_file(const script_lines& lines, const slot& script) {
    source_verdict verdict = src_classify_lines(lines);
    if (verdict.is != code_class::code) verdict = src_classify_lines(src_fixed_lines(script));
    return verdict.is == code_class::code ? verdict.kind : source_kind::function;
}

// What a script has defined is edited within the whole script, and what a file has defined within the file's text.
void bind_to_script(document& shown, const found_object& found) {
    const bool is_space = ns_is_space(found.value.value);
    const source_reference* const source = script_of(found);
    if (!source) return;
    const source_reference* const around = script_of_space(found.home.value);
    const bool is_member = around && around->script == source->script; // what a file defines by itself isn't
    const int first_line = int(source->first_line), line_count = int(source->line_count);
    const temp_entry script{pock_share(source->script)};
    const bool is_function = !is_space && !is_member;
    script_text text = text_of_script(shown, script, is_function);
    script_lines& lines = text.lines;
    if (lines.empty()) return;
    shown.own_lines = {first_line, line_count != 0 ? line_count : int(lines.size())};
    std::u32string member;
    if (is_function) {
        shown.kind = kind_of_function_file(lines, script);
    } else {
        if (!is_space) member = utf32_from_utf16(found.name);
        const temp_entry outermost{
            outermost_space(is_space ? found.value.value : found.home.value, script.value, member)};
        const space_record* const space = ns_deref_space(outermost.value);
        const bool is_itself = is_space && space == ns_deref_space(found.value.value);
        std::u16string name = name_of_space(space);
        const bool lies_elsewhere = name.empty() && is_itself; // a copy that was made in another space
        if (lies_elsewhere) name = found.name;
        if (name.empty()) return;
        if (!shown.is_linked()) name_in_header(lines, oo_source_of(space)->first_line, name);
        shown.name = name;
        shown.kind = kind_of_space(space);
        pock_install(shown.record()->home, lies_elsewhere ? found.home.value : space->parent);
    }
    pock_install(shown.record()->script, script.value);
    show_script(shown, script, text);
    ed_follow_definitions(shown);
    shown.code.set_kind(shown.kind);
    if (const found_member at = oo_outline_find_path(ed_outline(shown), int(lines.size()), member); at.block)
        shown.own_lines = {at.block->first_line(), at.block->last_line() - at.block->first_line() + 1};
    shown.text.home.line += shown.own_lines.first;
    ed_restore_folds(shown);
    shown.text.view.folds.open({shown.own_lines.first + 1, shown.own_lines.count - 1}); // it is to be read
    if (cfg_options.add_class_headers && shown.own_lines.count < int(lines.size())) {
        ed_fold_all(shown, false);
        for (const outline_block& around : oo_member_range_regions(shown.own_lines, int(lines.size())))
            shown.text.view.folds.close({around.first_line() + 1, around.last_line() - around.first_line()});
    }
}

void show_value(document& shown, const slot& value) {
    shown.locked |= view_only::shows_a_value;
    temp_entry kept_left{reg.right.give()}, kept_result{reg.result.give()};
    reg.right.share(value.value);
    disp_format_array(disp_mode::matrix);
    show_lines(shown, ed_texts_from_value(reg.result));
    reg.right.take(kept_left);
    reg.result.take(kept_result);
}

void load_array(document& shown, const slot& value) {
    shown.kind = ed_kind_of_array(value.value);
    if (!ed_is_text_array(value.value)) return show_value(shown, value);
    shown.locked &= ~view_only::shows_a_value;
    if (shown.kind != source_kind::markup) return show_lines(shown, ed_texts_from_value(value));
    const std::u32string text = pock_to_u32(value.get());
    shown.separator = ed_line_separator(text);
    show_lines(shown, ed_split_text(text, shown.separator));
}

code_class colours_of(const document& shown) {
    if (is_one_of(shown.kind, code_kinds | int(source_kind::executable))) return code_class::code;
    if (shown.locked & view_only::shows_a_value) return code_class::plain;
    const std::u32string& first = shown.text.lines.text(0);
    if (first.starts_with(U'{')) return code_class::json;
    return first.starts_with(U'<') ? code_class::xml : code_class::plain;
}

void load_new_object(document& shown, source_kind kind) {
    shown.kind = kind;
    const std::u32string name = utf32_from_utf16(shown.name);
    std::vector<std::u32string> lines{{}};
    if (kind == source_kind::function)
        lines = {name};
    else if (kind == source_kind::name_space)
        lines = {U":Namespace " + name, U":EndNamespace"};
    else if (kind == source_kind::a_class)
        lines = {U":Class " + name, U":EndClass"};
    else if (kind == source_kind::interface)
        lines = {U":Interface " + name, U":EndInterface"};
    show_lines(shown, lines);
    if (kind == source_kind::function) shown.text.home.column = int(name.size());
}

// A name that was new when its text was opened is at home in the space itself; others are in the reference to it.
bool is_at_home_in(const document& shown, const found_object& found) {
    const held one = shown.record()->home, other = found.home.value;
    return one == other || (!ns_is_level(one) && !ns_is_level(other) && ns_deref_space(one) == ns_deref_space(other));
}

// Either the object itself or the script that has defined it. Where a call has given the name a value since, that gets
// a text beside the other one. The text of a call that has ended comes up again: it may have changes.
document* find_open_window(const found_object& found, bool is_global) {
    const source_reference* const source = script_of(found);
    document* of_ended_call = nullptr;
    for (const auto& one : ed_windows()) {
        const bool is_read_alone = one->role == window_role::trace && one->locked != 0; // else a call is mended there
        if (one->is_inside_a_tool || is_read_alone) continue;
        const document_record* const record = one->record();
        if (source && record->script == source->script) return one.get();
        if (one->name != found.name || !is_at_home_in(*one, found)) continue;
        const unsigned wanted = is_global ? 0 : ed_localisations(*one);
        if (one->localised == wanted) return one.get();
        if (one->localised > wanted && !is_global) of_ended_call = one.get();
    }
    return of_ended_call;
}

// What the script of a document has defined.
void go_to_object(document& shown, const found_object& found, int line_in_it) {
    const temp_entry script{pock_share(shown.record()->script)};
    const bool is_space = ns_is_space(found.value.value);
    std::u32string path = is_space ? std::u32string() : utf32_from_utf16(found.name);
    const temp_entry outermost{outermost_space(is_space ? found.value.value : found.home.value, script.value, path)};
    ed_goto_definition(shown, path, line_in_it);
}

document* show_again(document& shown, const found_object& found, const window_options& options) {
    if (shown.locked == view_only::shows_a_value && !ed_is_shadowed(shown) && temp_entry{ed_value_of(shown)})
        ed_reload_window(shown);
    else
        ed_follow_value(shown);
    if (shown.name != found.name || !is_at_home_in(shown, found)) // a member
        go_to_object(shown, found, options.line);
    else if (options.line != 0)
        ed_goto_line(shown, options.line);
    if (options.awaited_by) shown.awaited_by = options.awaited_by;
    if (!options.takes_focus) return &shown;
    ed_bring_forward(shown);
    return &shown;
}

void finish_opening(document& opened, const window_options& options) {
    if (ed_show_window) ed_follow_while_waiting();
    opened.colours = colours_of(opened);
    opened.code.set_kind(opened.kind);
    const text_place home = opened.text.home;
    ed_set_cursor(opened.text, {std::min(home.line, opened.text.last_line()), home.column});
    ed_autoformat_column(opened);
    opened.text.can_grow = opened.locked == 0;
    if (ed_show_window) ed_show_window(opened, options.takes_focus);
    ed_show_cursor(opened.text, true);
    if (options.takes_focus) ed_switch_to_window(&opened);
}

void note_value_in_scope(document& opened, bool is_global) {
    std::optional<global_view> globals;
    if (is_global) globals.emplace();
    ed_note_value(opened);
}

// The space may have lost its name, or another one may have it by now.
bool has_full_name(const slot& space, bool is_global) {
    const std::u16string name = ns_full_name(ns_deref_space(space.value));
    found_object named;
    return find_object_in_scope(utf32_from_utf16(name), is_global, named) && ns_is_space(named.value.value) &&
           ns_deref_space(named.value.value) == ns_deref_space(space.value);
}

// A new function of a scripted space is written into its script.
document* open_as_new_member(const found_object& found, const window_options& options) {
    const std::u32string space = utf32_from_utf16(ns_full_name(ns_deref_space(found.home.value)));
    document* const shown = ed_open_space(space, options);
    if (shown && shown->locked == 0)
        ed_insert_new_item(*shown, shown->text.cursor.line, utf32_from_utf16(found.name), new_member::method);
    return shown;
}

void take_kind(document& shown, source_kind kind) {
    shown.kind = kind;
    shown.colours = colours_of(shown);
    shown.code.set_kind(kind);
    shown.outlined = 0; // other blocks count now
    ed_tell_faces(shown, [](document_face& face) { face.kind_changed(); });
}

document& new_window(const window_options& options) {
    document& opened = ed_add_window(window_role::edit);
    opened.text.home = {options.line, options.column};
    opened.editing = options.editing;
    opened.is_inside_a_tool = options.is_inside_a_tool;
    opened.awaited_by = options.awaited_by;
    if (options.read_only) opened.locked = view_only::on_request;
    return opened;
}

constexpr std::u32string_view extension_of_code = U".apl"; // .aplf, .apln …

std::u32string_view extension_of_code_in(std::u32string_view file) { // empty: it is another file
    const std::u32string_view name = os_leaf_of(file);
    const std::size_t at = name.find(extension_of_code);
    return at == name.npos ? std::u32string_view() : name.substr(at);
}

// "Dear reader" would be a function and its argument. Where code is expected it is that.
bool begins_with_prose(std::u32string_view file, const std::vector<std::u32string>& lines) {
    if (!extension_of_code_in(file).empty()) return false;
    constexpr char32_t plain_characters = 0x80;
    const auto is_plain = [](char32_t c) { // letters of any language, but no symbols of APL
        return c < plain_characters ? c != U'{' && c != U';' && c != U':' : uc_general_category(c) <= uc_category::Me;
    };
    return std::ranges::all_of(lines[0], is_plain) && !ed_header_name(lines[0]).empty();
}

// A file of source is a text until its first line says what it defines, or must be mended before it can.
std::optional<source_kind> kind_of_source(std::u32string_view file, std::u32string_view header) {
    const std::u32string_view extension = extension_of_code_in(file);
    if (extension.empty() || ed_may_precede_definition(header)) return {};
    if (const auto kind = ed_script_header_kind(header)) return kind;
    if (extension == U".aplf" || extension == U".aplo") return source_kind::function;
    if (header.starts_with(U'<')) return source_kind::several; // git's marks
    const bool holds_function = header.starts_with(U'∇') || ed_is_direct_function(header);
    if (holds_function && !ed_header_name(header).empty()) return source_kind::function;
    return {};
}

} // namespace

void ed_load_value(document& shown, const slot& value) {
    if (disp_has_lines(value.value)) {
        shown.kind = source_kind::function;
        shown.locked &= ~view_only::shows_a_value;
        return show_lines(shown, disp_function_lines(value.value));
    }
    if (ns_is_space(value.value))
        shown.kind = source_kind::name_space;
    else if (value->is_array())
        return load_array(shown, value);
    show_value(shown, value);
}

void ed_change_kind(document& shown, std::u32string_view name, source_kind kind) {
    found_object found;
    const std::u16string wanted = utf16_from_utf32(name);
    const bool is_free = wanted != shown.name && find_object(wanted, found) && !find_open_window(found, false);
    if (is_free) {
        shown.name = found.name;
        pock_install(shown.record()->home, found.home.value);
        shown.localised = ed_localisations(shown);
        shown.fingerprints.clear();
    }
    if (!is_free && kind == shown.kind) return;
    take_kind(shown, kind);
    if (shown.is_linked()) shown.in_file = shown.in_file.value_or(shown.unchanged);
    shown.unchanged = document::never;
}

void ed_follow_first_line(document& shown) {
    constexpr int followed_kinds = script_kinds | int(source_kind::function) | int(source_kind::text);
    if (shown.role != window_role::edit || !is_one_of(shown.kind, followed_kinds)) return;
    const text_lines& lines = shown.text.lines;
    int first = 0; // that says something
    while (first < lines.count() - 1 && ed_may_precede_definition(lines.text(first))) ++first;
    const std::u32string& header = lines.text(first);
    if (shown.kind == source_kind::text) {
        const auto kind = kind_of_source(src_file_of(shown), header);
        const bool is_below_comment = first > 0 && kind == source_kind::function;
        if (kind) take_kind(shown, is_below_comment ? source_kind::several : *kind);
    } else if (const auto kind = ed_script_header_kind(header)) {
        if (*kind != shown.kind) take_kind(shown, *kind);
    } else if (shown.kind != source_kind::function && shown.record()->script.empty() && !shown.is_linked() &&
               !ed_header_name(header).empty()) {
        take_kind(shown, source_kind::function);
    }
}

void ed_follow_definitions(document& shown) {
    ed_follow_first_line(shown);
    if (shown.role != window_role::edit || !is_one_of(shown.kind, code_kinds | int(source_kind::executable))) return;
    if (shown.kind == source_kind::function && !shown.is_linked()) return; // that is one, whatever stands in it
    const script_lines lines = texts_of_lines(shown.text.lines);
    const source_verdict verdict = src_classify_lines(lines);
    if (verdict.is != code_class::code) return;
    constexpr int single = int(source_kind::function) | int(source_kind::executable);
    const bool is_one = is_one_of(verdict.kind, single) || src_is_one_definition(lines);
    source_kind kind = is_one ? verdict.kind : source_kind::several;
    if (extension_of_code_in(src_file_of(shown)) == extension_of_code && src_runs_lines(lines)) {
        kind = source_kind::executable;
        shown.name.clear(); // it defines nothing by itself
    }
    if (kind != shown.kind) take_kind(shown, kind);
}

void ed_colour_as(document& shown, code_class what) {
    shown.colours = what;
    ed_tell_faces(shown, [](document_face& face) { face.kind_changed(); });
}

void ed_reload_window(document& shown) {
    const temp_entry value{ed_value_of(shown)};
    temp_entry script{pock_share(shown.record()->script)};
    if (script) {
        const bool has_script = value && src_reference_of(value.value); // or it has been defined anew without one
        if (has_script) {
            script.share(src_reference_of(value.value)->script);
            pock_install(shown.record()->script, script.value);
        }
        show_script(shown, script, text_of_script(shown, script, shown.kind == source_kind::function));
        if (shown.is_linked() && !shown.has_file && shown.locked == 0) shown.in_file = document::never;
        has_script ? ed_note_value(shown) : ed_leave_value(shown);
        return ed_load_markers(shown);
    }
    if (shown.is_linked()) {
        show_lines(shown, src_link_file(shown, src_file_of(shown)));
        return ed_leave_value(shown); // it may be older than the file
    }
    if (!value) return ed_message(&shown, U"Cannot undo all changes on object.");
    ed_load_value(shown, value);
    shown.text.can_grow = shown.locked == 0;
    take_kind(shown, shown.kind);
    ed_note_value(shown);
    ed_load_markers(shown);
}

document* ed_editor_of_call(const document& traced) {
    const document_home home(traced);
    found_object found;
    return find_object(traced.name, found) ? find_open_window(found, false) : nullptr;
}

document* ed_open_file(std::u32string_view file, const window_options& options) {
    const bool exists = os_status(src_full_path(file)).has_value();
    if (!exists && !src_ask_create_file(nullptr, file)) return nullptr;
    document& opened = new_window(options);
    try {
        pock_install(opened.record()->home, reg.root_space.as<space_record>()->reference);
        if (!exists) tf_write_utf8(file, {}, write_mode::create, {encoding_code::utf8});
        std::vector<std::u32string> lines = src_link_file(opened, file);
        const source_verdict verdict = begins_with_prose(file, lines) ? source_verdict{} : src_classify_lines(lines);
        show_lines(opened, std::move(lines));                       // there may be many
        const bool is_source = !extension_of_code_in(file).empty(); // also a script that defines nothing
        const bool is_markup = verdict.is == code_class::xml && !is_source;
        opened.kind = is_markup || verdict.is == code_class::code ? verdict.kind : source_kind::text;
        ed_follow_definitions(opened);
        opened.name = utf16_from_utf32(ed_declared_name(opened));
        finish_opening(opened, options);
        opened.colours = is_source && verdict.is != code_class::json ? code_class::code : verdict.is;
        ed_note_value(opened);
    } catch (...) {
        ed_remove_window(opened);
        throw;
    }
    return &opened;
}

document* ed_open_space(std::u32string_view name, const window_options& options) {
    document* const shown = ed_open_window(name, options);
    found_object found;
    const bool is_scripted = shown && !shown->record()->script.empty();
    if (is_scripted && find_object(utf16_from_utf32(name), found)) go_to_object(*shown, found, 0);
    return shown;
}

document* ed_open_window(std::u32string_view name, const window_options& options) {
    found_object found;
    if (!find_object_in_scope(name, options.is_global, found)) {
        const std::u16string space = utf16_from_utf32(name.substr(0, name.rfind(U'.')));
        if (sysfn_name_class(space) == 0) err_signal(err::domain, why::undefined_name, space);
        err_signal(err::domain, why::argument_must_be_symbol_name);
    }
    if (!found.value && options.new_kind == source_kind::function && script_of_space(found.home.value) &&
        has_full_name(found.home, options.is_global))
        return open_as_new_member(found, options);
    if (is_hidden(found.value.value)) {
        ed_message(nullptr, U"Can't Edit");
        return nullptr;
    }
    document* const shown = options.is_inside_a_tool ? nullptr : find_open_window(found, options.is_global);
    const bool is_mended_in_a_call = shown && shown->role == window_role::trace; // which doesn't close when it is fixed
    if (shown && !(is_mended_in_a_call && options.awaited_by)) return show_again(*shown, found, options);
    document& opened = new_window(options);
    try {
        opened.name = found.name;
        pock_install(opened.record()->home, found.home.value);
        if (found.value) bind_to_script(opened, found);
        opened.localised = options.is_global ? 0 : ed_localisations(opened);
        const bool has_its_text = !opened.record()->script.empty();
        if (!found.value)
            load_new_object(opened, options.new_kind);
        else if (!has_its_text)
            ed_load_value(opened, found.value);
        note_value_in_scope(opened, options.is_global);
        if (!ed_is_shadowed(opened)) ed_load_markers(opened);
        ed_mark_shadowed();
        finish_opening(opened, options);
    } catch (...) {
        ed_remove_window(opened);
        throw;
    }
    return &opened;
}

} // namespace zalvor
