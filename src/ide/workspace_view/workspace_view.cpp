/*
 * Turns dotted names into namespaces and symbol table entries, and words the error boxes for
 * operations that can't go ahead. The lookups work from the current space: some move it segment by
 * segment, and those that only want an answer hold a `space_guard` meanwhile. The message helpers
 * return a bool that tells the caller whether to go on.
 */
#include "ide/workspace_view/workspace_view.h"

#include "core/threads/focus.h"
#include "parts/dialogs/message_boxes.h"
#include "runtime/text/utf.h"
#include "session/completion/candidate_search.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"

namespace zalvor {

split_name expl_split_last_segment(std::u16string_view name) {
    // The last dot counts: #.a.b gives #.a and b, while a trailing dot leaves `own` empty.
    const std::size_t dot = name.rfind(u'.');
    if (dot == name.npos) return {{}, std::u16string(name)};
    return {std::u16string(name.substr(0, dot)), std::u16string(name.substr(dot + 1))};
}

bool expl_switch_to_path(std::u16string_view path) {
    const std::vector<std::u16string> segments = ns_split_path(path);
    // Stops at the first segment that can't be entered, with the earlier ones already entered, so
    // a caller that must stay put needs a guard. An empty path has to be refused separately, as
    // all_of is true of nothing.
    return !segments.empty() && std::ranges::all_of(segments, ns_enter_segment);
}

symtab_entry* expl_existing_name(std::u16string_view name) {
    symtab_entry* const entry = ns_lookup_dotted(name);
    // An entry may exist without a value; that counts as no name.
    return entry && entry->classified() != name_class::undefined ? ns_resolve_alias(entry) : nullptr;
}

symtab_entry* expl_name_or_member(std::u16string_view name) {
    if (symtab_entry* const known = expl_existing_name(name)) return known;
    const std::vector<std::u16string> path = ns_split_path(name);
    // Checked before the lookup below, which may insert the name.
    if (path.empty() || !ns_is_name(path.back())) return nullptr;
    const space_guard back;
    // For a name without dots this loop does nothing, and the member is sought in the current
    // space.
    for (const std::u16string& segment : std::span(path).first(path.size() - 1))
        if (!sess_enter_segment(segment)) return nullptr;
    temp_entry own{pock_share(held(sym_lookup(path.back(), insert::yes)))};
    return gui_resolve_member(own) || net_resolve_name_via_using(own) ? own.value.as<symtab_entry>() : nullptr;
}

bool expl_is_space(std::u16string_view path) {
    const space_guard back;
    return expl_switch_to_path(path);
}

std::u16string expl_current_space() { return ns_full_name(reg.current_space.as<space_record>()); }

bool expl_is_busy() { return thr_focus_thread().state() != thread_state::suspended; }

bool expl_refuse_when_busy(std::u32string_view verb, window_id owner) {
    if (!expl_is_busy()) return false;
    expl_navigate_error_box(owner, U"Cannot " + std::u32string(verb) + U" when running code or printing.");
    return true;
}

void expl_navigate_error_box(window_id owner, std::u32string_view text) {
    dlg_message_box(owner, {.caption = U"Navigate Error", .text = std::u32string(text), .icon = box_icon::error});
}

void expl_operation_error_box(window_id owner, std::uint32_t error) {
    // Any number but ws_full gets the general text, even 0, so call this only after a failure.
    expl_navigate_error_box(owner, error == err::ws_full
                                       ? U"There is not enough free workspace to complete this operation.\n"
                                         U"Please free some workspace and retry."
                                       : U"An unexpected error occurred during this operation.");
}

bool expl_valid_symbol_name(window_id owner, std::u32string_view text) {
    if (ns_is_name(utf16_from_utf32(text))) return true;
    const std::u32string shown = text.empty() ? U"<empty>" : std::u32string(text);
    expl_navigate_error_box(owner, shown + U" is not a valid symbol name");
    return false;
}

} // namespace zalvor
