/*
 * Builds the caption and the status bar fields afresh from the document on each call and keeps
 * nothing between calls. The caption prefers the name found in the text, falls back on that of the
 * object, then adds the file and the thread. The status fields on kind, saving and shape look up
 * the object's value instead, so they speak of what is stored and not of what is being typed.
 */
#include "ide/documents/look/document_captions.h"

#include "arrays/dfs.h"
#include "core/functions/fnattr.h"
#include "core/threads/queries.h"
#include "data/source/source_links.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/object_values.h"
#include "ide/source/declared_names.h"
#include "ide/workspace_view/name_facts.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

// Empty for thread 0, and also when thr_find no longer knows the thread.
std::u32string thread_suffix(const document& shown) {
    const apl_thread* const opener = shown.thread == 0 ? nullptr : thr_find(shown.thread);
    return opener ? U" (" + utf32_from_utf16(thr_label(*opener)) + U")" : std::u32string();
}

// Names in the root need no path.
std::u32string qualified(const document& shown, std::u32string name) {
    // Only the leading "#." is cut: with the path "#.a" the name f becomes "a.f", with "#" alone
    // it is just "f".
    constexpr std::u32string_view root = U"#.";
    const std::u32string path = utf32_from_utf16(ns_full_name(ns_deref_space(shown.record()->home)));
    name = path + U"." + name;
    return name.starts_with(root) ? name.substr(root.size()) : name;
}

// A function in the space of a script that is not in the script itself, and so would be lost with the space.
bool stands_beside_script(const document& shown, const slot& value) {
    // A function that has no value yet does not count, nor does one with a source reference.
    if (shown.kind != source_kind::function || !value || src_reference_of(value.value)) return false;
    const space_record* const home = ns_deref_space(shown.record()->home);
    return home && home->class_info && oo_info(home)->source;
}

} // namespace

std::u32string ed_declared_name(const document& shown) {
    if (shown.kind == source_kind::function) return ed_header_name(shown.text.lines.text(0));
    if (!is_one_of(shown.kind, script_kinds)) return utf32_from_utf16(shown.name);
    const int lines = shown.text.lines.count();
    // The search stops at the last line even if that is no header; the name is then empty and
    // ed_caption takes the object's own.
    int first = 0; // comments and blank lines may stand before the definition
    while (first + 1 < lines && ed_script_header_name(shown.text.lines.text(first)).empty()) ++first;
    return ed_script_header_name(shown.text.lines.text(first));
}

std::u32string ed_caption(const document& shown) {
    std::u32string name = ed_declared_name(shown);
    if (name.empty()) name = utf32_from_utf16(shown.name);
    if (name.empty() && shown.role == window_role::trace) name = U"{}"; // as the stack calls it
    // Scripts and functions show both name and file; for other kinds that have a file, the file
    // stands in place of the name.
    const std::u32string file = src_file_of(shown);
    if (file.empty()) return qualified(shown, name) + thread_suffix(shown);
    if (!is_one_of(shown.kind, script_kinds | int(source_kind::function))) return file + thread_suffix(shown);
    return qualified(shown, name) + U" in " + file + thread_suffix(shown);
}

std::u32string ed_status_kind_text(const document& shown) {
    // Shown only while the cursor is still where the wrapped search left it; the next move brings
    // the usual text back.
    if (shown.wrapped_to == shown.text.cursor) return U"  Search wrapped";
    std::u32string text = U" ";
    const temp_entry value{ed_value_of(shown)};
    const bool is_text_of_file = src_is_text_of_file(shown);
    if (!value && !is_text_of_file && shown.role == window_role::edit) text += U"New ";
    if (shown.role == window_role::edit && stands_beside_script(shown, value)) text += U"Unscripted ";
    // Modified wins over Readonly, so the two never appear together. A locked function signature
    // is not called read-only.
    if (shown.is_changed())
        text += U"Modified ";
    else if (shown.locked != 0 && shown.kind != source_kind::function_signature)
        text += U"Readonly ";
    text += ed_kind_row(is_text_of_file ? source_kind::source_file : shown.kind).name;
    if (shown.colours == code_class::json) text += U" ( coloured as JSON )";
    if (shown.colours == code_class::xml) text += U" ( coloured as XML )";
    return text;
}

std::u32string ed_status_saved_by_text(const document& shown) {
    // The order matters: user is worked out from value, which must be initialised first.
    const temp_entry value{ed_value_of(shown)}, user{io_function_saved_by(value.value)};
    const std::u32string when = objlist_date_text(io_function_saved_time(value.value).value_or(0)),
                         who = user && user->is_character() ? pock_to_u32(user.get()) : std::u32string();
    if (who.empty() && when.empty()) return {};
    return U" Last saved by: " + who + (when.empty() ? U"" : U": " + when);
}

std::u32string ed_status_position_text(const document& shown) {
    // Lines count from 0, so the last line of a text of 10 shows as 9/10.
    const text_place at = shown.text.cursor;
    return U" Pos: " + utf32_digits(at.line) + U"/" + utf32_digits(shown.text.lines.count()) + U"," +
           utf32_digits(at.column);
}

std::u32string ed_status_shape_text(const document& shown, unsigned parts) {
    const temp_entry value{ed_value_of(shown)};
    // The shape is that of the stored value, which a changed text may no longer match, so the
    // field stays empty until then.
    if (shown.is_changed() || !value.is_pocket() || !value->is_array()) return {};
    // For a 3 by 4 array of depth 1, all four parts give "Shape: 3x4 (Depth: 1)", while shape and
    // depth without their labels give " 3x4 (1)".
    std::u32string text = parts & shape_part::label ? U"Shape: " : U" ";
    if (parts & shape_part::shape) {
        // A scalar has no axes, so the loop below would add nothing for it.
        if (value->rank() == 0) text += U"(scalar)1";
        for (unsigned axis = 0; axis < value->rank(); ++axis)
            text.append(axis > 0, U'x') += utf32_digits(value->shape()[axis]);
    }
    if (parts & shape_part::depth) {
        text += U" (";
        if (parts & shape_part::depth_label) text += U"Depth: ";
        text += utf32_digits(int(prim_depth(value.value))) + U")";
    }
    return text;
}

} // namespace zalvor
