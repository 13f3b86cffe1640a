/*
 * Collects what is to be printed, with its colours and the facts for the headings, from the
 * session log, an open document or a named object in the workspace. Log and document are edited
 * texts and go the same way: span_of finds the first and last place, and take_lines copies what
 * lies between. An object has no such text, so read_value makes its lines from the value.
 */
#include "ide/printing/printed_text.h"

#include "ide/documents/edit_kinds.h"
#include "ide/documents/look/document_colours.h"
#include "ide/workspace_view/name_facts.h"
#include "ide/workspace_view/workspace_view.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/windows/controls/controls.h"
#include "runtime/text/utf.h"
#include "session/colouring/source_check.h"
#include "session/display/disp.h"
#include "session/display/source_text.h"
#include "session/log/log_colours.h"
#include "session/log/session_log.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// The selected part of a line; the first and the last one are cut at its columns.
printed_line part_of(const std::u32string& line, const std::vector<colour_code>* codes, text_range part) {
    // Both ends are kept within the line, and the end not before the start: columns 5 to 9 of
    // "abc" become 3 to 3, an empty part. An end of INT32_MAX so means the rest of the line.
    const std::size_t from = std::min(std::size_t(part.from), line.size()),
                      to = std::clamp(std::size_t(part.to), from, line.size());
    printed_line printed{line.substr(from, to - from)};
    // Codes that don't reach to the end of the part are left out altogether, so `codes` is either
    // empty or as long as the text.
    if (codes && codes->size() >= to)
        printed.codes.assign(codes->begin() + std::ptrdiff_t(from), codes->begin() + std::ptrdiff_t(to));
    return printed;
}

// `codes_of` gives a pointer to the codes of a line, or null. They are copied before the next line
// is asked for. When first and last are on the same line, both cuts apply to it.
template <class Codes>
void take_lines(printed_text& into, const edited_text& text, text_place first, text_place last, Codes codes_of) {
    for (int line = first.line; line <= last.line; ++line) {
        const text_range part{line == first.line ? first.column : 0, line == last.line ? last.column : INT32_MAX};
        into.lines.push_back(part_of(text.lines.text(line), codes_of(line), part));
    }
}

struct printed_span {
    text_place first, last;
};
printed_span span_of(const edited_text& text, printed_part part) {
    // An empty selection falls through to the whole text.
    if (part == printed_part::selection && !text.selection.empty()) return {text.selection.from(), text.selection.to()};
    int first = 0;
    if (part == printed_part::this_session)
        for (first = text.last_line(); first > 0; --first)
            if (text.lines[first].marks & log_mark::first_of_session) break;
    return {{first, 0}, {text.last_line(), INT32_MAX}};
}

// The formatted result is one run of characters, cut by the length of its last axis: a 2 by 5
// result has 10 characters and gives lines from 0 and 5. A scalar counts as one column. A width of
// zero gives no lines, and the test for it also keeps the loop from standing still. The shared
// registers are overwritten on the way.
std::vector<std::u32string> formatted(held value) { // as the session shows it
    reg.right.share(value);
    disp_format_array(disp_mode::format);
    const pocket* const text = reg.result.get();
    const std::u32string all = pock_to_u32(text);
    const std::size_t width = text->rank() == 0 ? 1 : text->shape()[text->rank() - 1];
    std::vector<std::u32string> lines;
    for (std::size_t at = 0; width > 0 && at < all.size(); at += width) lines.push_back(all.substr(at, width));
    return lines;
}

// False when there is nothing to print: the value is neither a function nor an array, or its
// formatted form has no lines.
bool read_value(printed_text& into, const temp_entry& value) {
    std::vector<std::u32string> lines;
    coloured_source codes;
    if (is_tfn(value.value) || is_dfn(value.value)) {
        lines = disp_function_lines(value.value);
        codes = sess_colour_lines(lines, source_kind::function);
        into.kind = printed_kind::function;
    } else if (value.value.is_pocket() && value->is_array()) {
        lines = formatted(value.value);
        into.kind = printed_kind::variable;
        into.first_number = quad_io();
    }
    // For a variable there are no codes at all, so its lines get empty ones.
    for (std::size_t i = 0; i < lines.size(); ++i)
        into.lines.push_back(
            {std::move(lines[i]), i < codes.size() ? std::move(codes[i]) : std::vector<colour_code>{}});
    return !into.lines.empty();
}

} // namespace

printed_text sprn_log_text(printed_part part) {
    session_log& log = *sess_log();
    printed_text printed{.kind = printed_kind::log,
                         .name = U"Session Log",
                         .space = utf32_from_utf16(expl_current_space()),
                         .author = utf32_from_utf8(os_user_name()),
                         .rest = colour_class::session};
    // Columns count as well as lines, so a selection in the log can begin and end in the middle of
    // a line.
    const auto [first, last] = span_of(log.text, part);
    take_lines(printed, log.text, first, last, [&](int line) { return sess_colours_in_log(log, line); });
    return printed;
}

printed_text sprn_document_text(document& shown, printed_part part) {
    const bool is_code = is_one_of(shown.kind, code_kinds);
    printed_text printed{.kind = is_code ? printed_kind::function : printed_kind::variable,
                         .name = utf32_from_utf16(shown.name),
                         .first_number = is_code ? 0 : int(quad_io())};
    {
        // The space and the entry are looked up while this lives, so that the name is sought where
        // the document belongs. The block ends it before the text is read.
        const document_home home(shown);
        printed.space = utf32_from_utf16(expl_current_space());
        // A document whose name has no entry is printed without author and time.
        if (symtab_entry* const entry = expl_existing_name(shown.name)) {
            printed.author = expl_saved_by(entry);
            printed.fixed_at = expl_saved_time(entry);
        }
    }
    document_colours colours(shown);
    colours.settle();
    const auto [first, last] = span_of(shown.text, part);
    printed.first_number += first.line;
    take_lines(printed, shown.text, first, last, [&](int line) { return colours.codes(line); });
    return printed;
}

// Nothing if the name doesn't exist or its value has no lines. The lookup and the reading both
// happen inside the call to expl_in_workspace, which reports back through `is_read`.
std::optional<printed_text> sprn_object_text(std::u16string_view name) {
    const split_name parts = expl_split_last_segment(name);
    printed_text printed{.name = utf32_from_utf16(parts.own), .space = utf32_from_utf16(parts.parent)};
    bool is_read = false;
    expl_in_workspace(name_scope::local, [&] {
        symtab_entry* const entry = expl_existing_name(name);
        if (!entry) return;
        printed.author = expl_saved_by(entry);
        printed.fixed_at = expl_saved_time(entry);
        // A name given without its space belongs to the current one, which can be asked for only
        // in here.
        if (printed.space.empty()) printed.space = utf32_from_utf16(expl_current_space());
        is_read = read_value(printed, temp_entry{pock_share(entry->value)});
    });
    return is_read ? std::optional(std::move(printed)) : std::nullopt;
}

} // namespace zalvor
