/*
 * Saves the active workspace, or a part of it, by describing what the image shall contain and
 * handing that to the writer. A copy of the registers is trimmed to suit the kind of save, an
 * image plan is made from the copy and the space to leave out, and obstacles are looked for before
 * anything is written. The live registers aren't trimmed, so execution can go on afterwards. Steps
 * that change the workspace itself, such as clearing marks, have to come before the plan that is
 * finally written.
 */
#include "files/workspace/wssave.h"
#include "codes/messages/workspace_messages.h"

#include "codes/event.h"
#include "core/threads/sync.h"
#include "core/watch/monitor.h"
#include "files/workspace/obstacles.h"
#include "files/workspace/wspath.h"
#include "platform/folders.h"
#include "runtime/files/file_names.h"
#include "runtime/files/replacement.h"
#include "runtime/text/name_text.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

constexpr word clear_marks_on_save = 1; // in the compiler's control word

bool is_session_only(saving what) { return what == saving::only_session || what == saving::session_file; }

// The kinds with a case of their own tolerate the obstacles listed there; the rest tolerate none.
ws_obstacle::set obstacles_to(saving what) {
    using namespace ws_obstacle;
    switch (what) {
    case saving::names: return all_but(open_windows, session_on_stack, threads);
    case saving::with_session:
        return all_but(within_session, session_on_stack, root_from_session, session_from_root, session_from_error);
    case saving::only_session: return all_but(threads, root_from_session);
    default: return all;
    }
}

// A save of the session leaves out the root space, and a save of the workspace leaves out ⎕SE.
// Null means that both go into the image.
const space_record* left_out_of(saving what) {
    if (what == saving::with_session) return nullptr;
    return ns_deref_space(is_session_only(what) ? reg.root_space : *sysfn_sysvar_slot(sysvar::se));
}

void leave_out_execution(register_block& roots) {
    std::fill_n(&roots.code, register_count, slot{});
    for (held* root : {&roots.name_table, &roots.si_top, &roots.function, &roots.pending_function,
                       &roots.result_function, &roots.error_value, &roots.error_location, &roots.layout, &roots.threads,
                       &roots.definition, &roots.saved_line, &roots.pending_triggers, &roots.previous_space})
        *root = {};
    // The space, its table and its variables have to come from the same record, or names would be
    // looked up in one space and system variables in another.
    const auto root = reg.root_space.as<space_record>();
    roots.current_space = root;
    roots.current_table = root->table;
    roots.space_variables = root->variables;
}

register_block roots_of(saving what) {
    if (is_session_only(what)) return ws_session_roots();
    register_block roots = reg;
    if (what == saving::names) leave_out_execution(roots);
    std::ranges::fill(roots.window_tables, held{});
    roots.pending_destructors = roots.address_map = roots.segments = roots.com_served_spaces = {};
    if (what != saving::with_session) roots.session_variables = {};
    // A previous space inside the part that is left out would be a root pointing to something that
    // the image doesn't have.
    if (left_out_of(what) && ns_is_within(ns_deref_space(roots.previous_space), left_out_of(what)))
        roots.previous_space = {};
    // These modes and the statement offset live outside the registers, so they are put into the
    // copy by hand.
    exec_modes modes = exec.modes;
    modes.resume_after_load = what == saving::resumable;
    roots.session_flags = exec_pack_session_flags(modes);
    roots.statement_offset = exec.statement_offset;
    return roots;
}

// The conversion changes the live monitor data, so the destructor turns it back even when writing
// throws.
struct clocks_from_now {
    clocks_from_now() { si_monitor_convert(monitor_clocks::from_now); }
    ~clocks_from_now() { si_monitor_convert(monitor_clocks::of_this_process); }
};

} // namespace

save_report wsfile_save_request(saving what, const std::string& path, overwriting allowed) {
    const std::function<void()> spare_work_of_others = [&path, allowed] {
        if (wsfile_others_have_saved(path) || (allowed == overwriting::our_own && !wsfile_is_ours(path)))
            ws_refuse(why::workspace_was_saved_by_another_session);
    };
    const bool spares = allowed != overwriting::anything;
    // Before the work begins. wsfile_write_image() asks again at its end, since others may save meanwhile. Files that
    // aren't ours for another reason are refused only there, after a look whether they are workspaces at all.
    if (spares && wsfile_others_have_saved(path)) spare_work_of_others();
    exec_broadcast_ws_event(is_session_only(what) ? ws_event::saving_session : ws_event::saving);
    // It is made before roots_of() copies the registers and lasts until the function returns, so
    // the plan, the check and the writing work under the same view. Kinds that save the stack do
    // without it.
    std::optional<global_view> globals;
    if (what == saving::names || is_session_only(what)) globals.emplace();
    ws_drop_caches();
    sync_dismiss_idle_servers();

    std::optional<image_plan> plan(std::in_place, roots_of(what), left_out_of(what));
    cmd_ws_op_preconditions(obstacles_to(what), is_session_only(what) ? nullptr : &*plan);
    save_report report;
    // Marks are cleared after the check for obstacles, so a refusal there leaves them in place.
    // Clearing changes what the first plan described, hence the second one.
    if (reg.compiler_control & clear_marks_on_save) {
        report.cleared = sysfn_clear_stop_trace_monitor();
        plan.emplace(roots_of(what), left_out_of(what));
    }
    const clocks_from_now clocks;
    report.content = wsfile_write_image(
        path, *plan, what == saving::session_file ? file_kind_byte::session : file_kind_byte::workspace, allowed,
        saved_heap_base, spares ? spare_work_of_others : nullptr);
    // Any other file that ⎕SAVE writes is a copy: the workspace keeps its own.
    if (what != saving::session_file && (wsfile_has_own_name(path) || wsfile_is_noted(path)))
        wsfile_note_file(path, report.content);
    return report;
}

std::u32string wsfile_session_name(std::u32string_view name) {
    return std::u32string(name).append(text_extension_to_add(name, U".zse"));
}

// A damaged file under this very path is moved aside before the save. If that fails, the save is
// refused before anything is written.
void wsfile_save_session(std::u32string_view name) {
    const std::string path = nf_system_path(wsfile_session_name(name));
    const bool is_damaged = path == wsfile_damaged_session && os_status(path);
    const std::string kept = is_damaged ? set_damaged_aside(path) : "";
    if (is_damaged && kept.empty()) ws_refuse_for_system(why::workspace_file_not_created);
    try {
        wsfile_save_request(saving::session_file, path);
    } catch (...) {
        // The damaged file gets its name back after a failed save, unless something else stands
        // there by now. The path stays marked as damaged, so the next attempt sets the file aside
        // again.
        if (is_damaged) os_rename(kept, path, if_exists::fail);
        throw;
    }
    if (is_damaged) wsfile_damaged_session.clear();
}

} // namespace zalvor
