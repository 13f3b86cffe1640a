/*
 * Carries out saving, loading, clearing and copying for a running program, and sets two switches.
 * ⎕SAVE and ⎕LOAD first return only an action; `wsfile_run_action` then finds their arguments
 * still in `reg`, checks what stands in the way and does the work. For both, the arguments are
 * read into native variables and the registers released before the heap is saved or replaced. ⎕CY
 * replaces no heap and does its work in place.
 */
#include "files/workspace/wsfns.h"

#include "classes/script/fix_script.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/workspace_messages.h"
#include "core/exec.h"
#include "core/quadsym.h"
#include "data/source/source_links.h"
#include "files/component/cf_access.h"
#include "files/workspace/obstacles.h"
#include "files/workspace/wscopy.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wspath.h"
#include "files/workspace/wssave.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/files/file_names.h"
#include "runtime/files/native_ties.h"
#include "runtime/settings/evext.h"
#include "session/commands/command.h"
#include "session/editor/lineedit.h"
#include "session/io.h"

namespace zalvor {

namespace {

// Lives in the process and not in the workspace, so loading or clearing leaves it as it is.
bool continue_on_request = false;

std::u32string name_argument() {
    if (!reg.right.is_pocket() || !reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    return pock_to_u32(reg.right.get());
}

// Lets go of the call's function, arguments and result, so that none of them is saved with the
// workspace or left pointing into a heap that is replaced. Whatever is still needed must be in
// native variables by then.
void end_call() {
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    reg.result.release();
}

// Without a left argument the stack is saved. Values are judged before shape: 2 2 is a domain
// error, 1 0 a length error, and so is an empty vector.
bool with_stack() {
    if (reg.left.empty()) return true;
    pock_require_array(reg.left);
    const std::vector<std::int64_t> items = pock_ints(reg.left);
    if (std::ranges::any_of(items, [](std::int64_t i) { return i != 0 && i != 1; })) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    if (items.size() != 1) err_signal(err::length);
    return items[0];
}

action sysfn_save() {
    if (cf_any_held()) err_signal(err::hold);
    const std::u32string name = sysfn_with_default_extension(sysfn_ws_extensions(), name_argument());
    if (name.size() >= file_name_limit) err_signal(err::limit, why::file_name_is_too_long);
    const saving what = with_stack() ? saving::resumable : saving::names;
    end_call();
    try {
        wsfile_save_request(what, nf_system_path(name));
    } catch (const apl_error& error) {
        // Of a file whose kind is unknown, 0 ⎕SAVE says only that it exists.
        if (what != saving::resumable || error.message != why::workspace_file_exists) throw;
        ws_refuse(why::file_exists_and_is_no_workspace);
    }
    if (exec.modes.result_expected) reg.result.set(pock_bool_one());
    return action::act_check_result;
}

action wsfile_load_by_name() {
    const std::u32string name = name_argument();
    if (name.size() >= file_name_limit) err_signal(err::domain);
    // This first opening only spares the user the question about open editors when there is
    // nothing to load.
    if (wsfile_open_on_path(name) && !ed_may_leave_workspace(way_out::other_workspace)) err_signal(err::interrupt);
    const auto found = wsfile_open_on_path(name); // anew: leaving may have saved to that very file
    if (!found) err_signal(err::domain, why::workspace_load_failed, {}, nf_os_error_extra());
    end_call();
    wsfile_load(*found, after_load::run);
    return action::act_return_to_session;
}

// An empty optional means all names. A simple array may be a matrix, a nested one at most a vector
// of character scalars and vectors.
std::optional<std::vector<std::u16string>> names_to_copy() {
    if (reg.left.empty()) return {};
    pock_require_array(reg.left);
    const auto is_text = [](held item, unsigned rank) {
        if (!item->is_character()) err_signal(err::domain);
        if (item->rank() > rank) err_signal(err::rank);
    };
    if (!reg.left->is_nested()) is_text(reg.left.value, 2);
    if (reg.left->is_nested() && reg.left->rank() > 1) err_signal(err::rank);
    if (reg.left->is_nested())
        for (const held item : pock_span<held>(reg.left.get())) is_text(item, 1);
    // The names take the place of the workspace's name in the right argument, so the caller must
    // have read that name first.
    reg.right.take(reg.left);
    return sysfn_names_argument();
}

} // namespace

action io_quad_save() { return action::act_save_ws; }
action io_quad_load() {
    if (!oo_fixing_class()) return action::act_sysfn_load;
    io_write(U"Cannot load workspace when fixing a class\n");
    err_signal(err::domain);
}

action wsfile_run_action(action what) {
    if (what == action::act_save_ws) return sysfn_save();
    using namespace ws_obstacle;
    if (what == action::act_clear_ws) {
        const global_view globals;
        cmd_ws_op_preconditions(these(session_connected, root_from_session, native_calls, externalised_data));
    } else
        cmd_ws_op_preconditions(these(native_calls));
    io_flush();
    if (what == action::act_sysfn_load) return wsfile_load_by_name();
    // What comes this far clears the workspace. Loading asks the same question itself, once the
    // file is found.
    if (!ed_may_leave_workspace(way_out::other_workspace)) err_signal(err::interrupt);
    wsfile_clear_workspace();
    return action::act_return_to_session;
}

action sysfn_cy() {
    const std::u32string name = name_argument();
    const auto names = names_to_copy();
    const auto found = wsfile_open_on_path(name);
    if (!found) ws_refuse(why::workspace_not_found);
    wsfile_source source(found->file);
    const wsfile_reading shown(*found, image_use::copy);
    const heap_image image = wsfile_read_image(source, image_use::copy);
    held_list links;
    // Gathered before the copy, so that the links that come with it can be told from those that
    // were here.
    src_gather_file_links(links);
    // The first complaint signals and ends the call: for a name that isn't found, before anything
    // has come; for a refused one, after the others have been copied.
    wsfile_copy(image, names, protection::special_names,
                [](why::number reason, std::u16string_view) { ws_refuse(reason); });
    src_find_files_beside(found->path, links);
    if (!exec.modes.result_expected) return action::act_none;
    reg.result.set(pock_new(element_type::nested, 1, 0));
    reg.result->items()[0] = pock_empty_text();
    return action::act_none;
}

action ibeam_compiler_switch() {
    // The argument is checked before the exchange takes place, so a wrong one leaves the switch
    // alone.
    const word before =
        std::exchange(reg.compiler_control, pock_require_numeric_singleton(reg.right.value, 0, 1, why::none));
    return give(pock_from_u64(before));
}

action cmd_continue_switch() {
    pock_require_array(reg.right, why::invalid_right_argument);
    if (reg.right->rank() != 0) err_signal(err::rank, why::invalid_right_argument);
    const bool wanted = pock_require_numeric_singleton(reg.right.value, 0, 1, why::invalid_right_argument);
    const bool before = std::exchange(continue_on_request, wanted);
    return exec.modes.result_expected ? give(pock_bool(before)) : action::act_none;
}

void wsfile_continue_exit() {
    le_keep_open_definition();
    if (!continue_on_request) return;
    // The session is ending, and an interrupt must not break off the save.
    ws_interrupts_armed = false;
    cmd_save_unasked();
}

} // namespace zalvor
