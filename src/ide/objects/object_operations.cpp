/*
 * Carries out what is asked for in explorer and finder. An action gets a name or an agreement
 * through a dialog, leaves the check and the work to object_transfers, shows a refusal or an error
 * in a box, and then posts a refresh to the watching windows. Every copy, move and rename here
 * goes through expl_copy_object, which checks, settles whether something may be replaced, and
 * transfers. The list of watchers is all that is kept from one call to the next.
 */
#include "ide/objects/object_operations.h"

#include "gui/events/activation.h"
#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/quad_ed.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr std::u32string_view get_namespace = U"Get Namespace";
// A destroyed window stays in here until the next refresh drops it. One that is added twice gets
// each message twice.
std::vector<window_id> watchers;

struct object_description {
    std::u32string text;
    image picture;
};
// The lookup runs inside expl_in_workspace, and text and picture are copied into `found`, so they
// can be used when that call is over.
std::optional<object_description> description_of(std::u16string_view name, name_scope scope) { // nothing: no value
    std::optional<object_description> found;
    expl_in_workspace(scope, [&] {
        symtab_entry* const entry = expl_existing_name(name);
        if (!entry) return;
        const int picture = expl_object_image(entry);
        const std::vector<image>& pictures = expl_object_images(true);
        // A negative picture number becomes a huge one as size_t, so this one comparison catches
        // it along with numbers past the end. Both give an empty image.
        found.emplace(expl_describe_object(entry),
                      std::size_t(picture) < pictures.size() ? pictures[picture] : image{});
    });
    return found;
}

// If nothing has the name yet, the answer is `replace` without a question, so callers may take it
// as leave to go on. A replacement that doesn't exist, as for a new namespace, is described by an
// empty text and picture.
replace_answer expl_confirm_replace(window_id owner, std::u16string_view existing, std::u16string_view with,
                                    name_scope scope) {
    const auto there = description_of(existing, scope);
    if (!there) return replace_answer::replace;
    const auto fresh = description_of(with, scope).value_or(object_description{});
    return ide_confirm_replace(owner, {.title = U"Replace an Object",
                                       .name = utf32_from_utf16(existing),
                                       .existing = there->text,
                                       .replacement = fresh.text,
                                       .existing_picture = there->picture,
                                       .replacement_picture = fresh.picture});
}

void tell(window_id owner, const refusal& why_not) {
    dlg_message_box(owner, {.caption = why_not.caption, .text = why_not.reason, .icon = box_icon::error});
}

// Several objects go together or not at all. Each that can't is named with its reason.
refusal refusal_of_any(const std::vector<object_transfer>& all) {
    // A single object keeps its own caption and reason, without its name in front.
    if (all.size() == 1) return expl_check_transfer(all.front());
    constexpr std::size_t most_lines = 10;
    refusal found;
    std::size_t refused = 0;
    for (const object_transfer& wanted : all) {
        const refusal why_not = expl_check_transfer(wanted);
        // Goes on counting after the tenth line but adds no more text: with 12 refused, ten are
        // named and an ellipsis follows. An object that can go isn't counted.
        if (!why_not || ++refused > most_lines) continue;
        // The box has room for one caption, so that of the first refusal stands for all.
        if (refused == 1) found.caption = why_not.caption;
        found.reason += (refused == 1 ? U"" : U"\n") + utf32_from_utf16(wanted.source) + U": " + why_not.reason;
    }
    if (refused > most_lines) found.reason += U"\n…";
    return found;
}

// Held by the caller and passed by reference, so that one "replace all" reaches the objects after
// it.
enum class replacing { asks, agreed };
// `goes_on` means that the next object may have its turn. It doesn't mean that this one was
// copied: a refused or skipped object gives it too.
enum class copy_end { goes_on, stops };

copy_end expl_copy_object(window_id owner, const object_transfer& wanted, replacing& how) {
    if (const refusal why_not = expl_check_transfer(wanted)) {
        tell(owner, why_not);
        return copy_end::goes_on;
    }
    if (how == replacing::asks) {
        const replace_answer answer = expl_confirm_replace(owner, wanted.destination, wanted.source, wanted.scope);
        if (answer == replace_answer::cancel) return copy_end::stops;
        if (answer == replace_answer::skip) return copy_end::goes_on;
        if (answer == replace_answer::replace_all) how = replacing::agreed;
    }
    const std::uint32_t error = expl_transfer(wanted);
    if (error != 0) expl_operation_error_box(owner, error);
    // An error in the transfer ends the whole batch, whereas a refusal above passes over one
    // object.
    return error == 0 ? copy_end::goes_on : copy_end::stops;
}

// Joins without any check: "#.a" and "x" give "#.a.x".
std::u16string with_parent(std::u16string_view space, std::u16string_view name) {
    return (std::u16string(space) + u'.').append(name);
}

// A name that doesn't begin at a root counts from the base.
std::optional<std::u16string> expl_ask_namespace(window_id owner, std::u32string prompt, std::u16string_view base,
                                                 std::u16string_view first) {
    text_request asked{.caption = std::u32string(get_namespace),
                       .prompt = std::move(prompt),
                       .text = utf32_from_utf16(first),
                       .apl = true};
    // No value means that the dialog was cancelled.
    if (!ide_text_dialog(owner, asked)) return {};
    const std::u16string typed = utf16_from_utf32(asked.text);
    // With the base "#.a", "b" becomes "#.a.b", while "#.b" stays as typed.
    return typed.starts_with(u'#') || typed.starts_with(u'⎕') ? typed : with_parent(base, typed);
}

// The box is shown after expl_in_workspace has returned. As `is_there` starts as false, a lookup
// that breaks off ends in the same message.
bool is_space_or_tells(window_id owner, std::u16string_view path, name_scope scope) {
    bool is_there = false;
    expl_in_workspace(scope, [&] { is_there = expl_is_space(path); });
    if (!is_there)
        tell(owner, {std::u32string(get_namespace),
                     U"The object " + utf32_from_utf16(path) + U" either does not exist or is not a namespace"});
    return is_there;
}

name_scope scope_of(window_id pane) { return objlist_of(pane).scope; }

} // namespace

bool expl_copy_names_to_namespace(window_id owner, const std::vector<std::u16string>& names, std::u16string_view space,
                                  bool moves, name_scope scope) {
    // The destinations are all worked out first, each from the last segment of its source: #.a.x
    // into #.b becomes #.b.x.
    std::vector<object_transfer> all;
    for (const std::u16string& name : names)
        all.push_back({name, with_parent(space, expl_split_last_segment(name).own), moves, scope});
    // Nothing has changed at this point, so no refresh is needed.
    if (const refusal why_not = refusal_of_any(all)) {
        tell(owner, why_not);
        return false;
    }
    // One variable for the whole batch, so "replace all" holds until its end.
    replacing how = replacing::asks;
    for (const object_transfer& wanted : all) {
        if (expl_copy_object(owner, wanted, how) == copy_end::stops) {
            // Objects copied before the stop stay copied, so the windows must look again although
            // the result is false.
            expl_refresh_all();
            return false;
        }
    }
    expl_refresh_all();
    ide_flush_pending_gui_updates(); // a copied form shows at once
    return true;
}

void expl_copy_within(window_id owner, const std::vector<std::u16string>& names, name_scope scope) {
    for (const std::u16string& name : names) {
        const split_name from = expl_split_last_segment(name);
        text_request asked{
            .caption = U"Copy Object", .prompt = U"name for copy:", .text = utf32_from_utf16(from.own), .apl = true};
        // Cancelling leaves the loop, not the function: copies made for earlier names still need
        // the refresh below.
        if (!ide_text_dialog(owner, asked)) break;
        if (!expl_valid_symbol_name(owner, asked.text)) continue;
        // Set anew for each name, so "replace all" doesn't carry over to the next one. The result
        // of the copy is ignored, and the next name is asked for in any case.
        replacing how = replacing::asks;
        expl_copy_object(owner, {name, with_parent(from.parent, utf16_from_utf32(asked.text)), false, scope}, how);
    }
    expl_refresh_all();
}

void expl_copy_to_namespace(window_id pane, bool moves) {
    // The names are taken before the dialog opens, so what is selected afterwards makes no
    // difference.
    const std::vector<std::u16string> names = objlist_selected_names(pane);
    const auto space = expl_ask_namespace(pane, U"Namespace to copy objects into:", u"#", {});
    if (space && is_space_or_tells(pane, *space, scope_of(pane)))
        expl_copy_names_to_namespace(pane, names, *space, moves, scope_of(pane));
}

// A rename is a move to another name under the same parent, with the same checks and the same
// question about replacing.
void expl_rename_item(window_id pane, int row, std::u32string_view to) {
    const std::u16string name = objlist_of(pane).full_name(row);
    const split_name from = expl_split_last_segment(name);
    // An unchanged name ends here quietly. Passed on, it would be refused as a copy of an object
    // to itself.
    if (utf16_from_utf32(to) == from.own || !expl_valid_symbol_name(pane, to)) return;
    const std::u16string renamed = with_parent(from.parent, utf16_from_utf32(to));
    replacing how = replacing::asks;
    expl_copy_object(pane, {name, renamed, true, scope_of(pane)}, how);
    // The pane is given the new name before the refresh is posted, whatever came of the move.
    objlist_await(pane, renamed);
    expl_refresh_all();
}

void expl_delete_objects(window_id owner, const std::vector<std::u16string>& names, name_scope scope) {
    if (names.empty()) return;
    const box_question question{.caption = U"Delete Items",
                                .text = U"Are you sure you want to delete these items",
                                .buttons = box_buttons::yes_no,
                                .icon = box_icon::question};
    // The owner can be destroyed while the box is open. Then nothing is erased, even after a yes.
    if (dlg_message_box(owner, question) != box_result::yes || !os_is_window(owner)) return;
    if (const std::uint32_t error = expl_erase(names, scope)) expl_operation_error_box(owner, error);
    expl_refresh_all();
}

void expl_new_namespace(window_id pane, std::u16string_view in) {
    const auto path = expl_ask_namespace(pane, U"New Namespace name:", in, {});
    if (!path) return;
    // Asks only if the path is already taken. Skip and cancel both leave things as they are.
    const replace_answer answer = expl_confirm_replace(pane, *path, {}, scope_of(pane));
    if (answer != replace_answer::replace && answer != replace_answer::replace_all) return;
    if (const std::uint32_t error = expl_make_space(*path, scope_of(pane))) expl_operation_error_box(pane, error);
    expl_refresh_all();
}

// `from` is both the text first shown and the base for a name without a root. The path comes back
// only if it leads to a namespace.
std::optional<std::u16string> expl_go_to_namespace(window_id owner, std::u16string_view from, name_scope scope) {
    auto path = expl_ask_namespace(owner, U"Namespace to go to:", from, from);
    if (path && !is_space_or_tells(owner, *path, scope)) path.reset();
    return path;
}

void expl_edit_object(std::u16string_view name, name_scope scope) {
    const exec_context aside;
    // An error while the editor opens ends at the guard and doesn't reach the caller.
    err_guard([&] { ed_open_window(utf32_from_utf16(name), {.is_global = scope == name_scope::global}); });
}

void expl_watch_changes(window_id tool) { watchers.push_back(tool); }

void expl_refresh_all() {
    // Has to come before the loop, so that no message is posted to a window that is gone.
    std::erase_if(watchers, [](window_id tool) { return !os_is_window(tool); });
    for (const window_id tool : watchers) os_post(tool, expl_msg::workspace_changed{});
}

} // namespace zalvor
