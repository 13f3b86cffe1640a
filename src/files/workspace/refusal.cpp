#include "files/workspace/refusal.h"

#include "codes/messages/workspace_messages.h"
#include "core/threads/scheduler.h"
#include "core/threads/sync.h"
#include "files/component/quadxt.h"
#include "files/workspace/image/image_plan.h"
#include "memory/values/fsup.h"
#include "runtime/native_ties.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

constexpr struct {
    why::number reason;
    const char16_t* text;
} texts[] = {
    {why::windows_are_open, u"Cannot perform operation with trace/edit windows open."},
    {why::variables_are_shared, u"Cannot perform operation with variables shared."},
    {why::session_namespace_has_external_connection,
     u"Cannot perform operation with connection to external object in session namespace."},
    {why::in_session_namespace, u"Cannot perform operation from within session namespace."},
    {why::state_indicator_contains_session_namespace,
     u"Cannot perform operation with session namespace in the state indicator."},
    {why::ole_clients_are_attached, u"Cannot perform operation with OLE clients attached."},
    {why::threads_are_running, u"Cannot perform operation with threads running."},
    {why::mapped_files_are_present, u"Cannot perform operation with mapped files present."},
    {why::root_is_referenced_by_session_namespace,
     u"Cannot perform operation when # is referenced by session namespace.%ls"},
    {why::session_namespace_is_referenced_by_root,
     u"Cannot perform operation when session namespace is referenced by #.%ls"},
    {why::external_calls_are_active,
     u"Cannot perform operation with calls to or from external functions or certain callbacks."},
    {why::there_are_pendent_compiled_functions, u"Cannot perform operation with pendent compiled functions."},
    {why::external_workspace_is_present, u"Cannot perform operation with external workspace."},
    {why::workspace_file_exists, u"Can't save over non-workspace."},
    {why::file_exists_and_is_no_workspace, u"You would overwrite a file which is not a WS or a SESSION."},
    {why::workspace_file_not_created, u"Can't save - file could not be created."},
    {why::open_file_limit_has_been_reached, u"Can't save - limit of open files already reached"},
    {why::workspace_write_failed, u"Can't save - write failed (disk full?)."},
    {why::workspace_not_found, u"ws not found."},
    {why::file_is_no_workspace, u" is not a ws."},
    {why::workspace_too_large, u"ws too large."},
    {why::session_object_shares_variable,
     u"Can't load with connection to shared or external variable in session object."},
    {why::insufficient_resources, u"insufficient resources."},
    {why::workspace_is_of_later_version, u"this WS requires a later version of the interpreter."},
    {why::dm_references_session_namespace, u"Can't save whilst ⎕DM contains references to session namespace"},
    {why::external_workspace_already_exists, u"External workspace must not already exist."},
    {why::workspace_load_failed, u"Workspace cannot be loaded"},
    {why::workspace_predates_version_11_0, u"Cannot load workspaces that are earlier than version 11.0"},
    {why::workspace_references_externalised_data, u"Workspace references externalised data"},
    {why::workspace_stack_is_of_old_version,
     u"This version %d.x workspace contains an unsupported execution stack. In order\n"
     u"to load it, first remove the stack using )XLOAD, )RESET and )SAVE using a\n"
     u"suitable earlier version of the interpreter. If you have none, please contact support."},
};

const char16_t* text_of(std::uint32_t message) {
    const auto row = std::ranges::find(texts, message, [](const auto& r) { return r.reason; });
    return row == std::end(texts) ? nullptr : row->text;
}

constexpr why::number obstacle_messages[ws_obstacle::count] = {
    why::windows_are_open,
    why::external_workspace_is_present,
    why::variables_are_shared,
    why::session_namespace_has_external_connection,
    why::in_session_namespace,
    why::state_indicator_contains_session_namespace,
    why::ole_clients_are_attached,
    why::threads_are_running,
    why::mapped_files_are_present,
    why::root_is_referenced_by_session_namespace,
    why::session_namespace_is_referenced_by_root,
    why::dm_references_session_namespace,
    why::external_calls_are_active,
    why::there_are_pendent_compiled_functions,
    why::workspace_references_externalised_data,
};

space_record* session_space() { return ns_deref_space(*sysfn_sysvar_slot(sysvar::se)); }
bool in_session(held space) { return ns_is_within(ns_deref_space(space), session_space()); }

bool any_frame(bool (*test)(si_frame*)) {
    for (si_frame* f = si_top(); f; f = f->below())
        if (test(f)) return true;
    return false;
}

bool belongs_to_session(si_frame* f) {
    if (f->frame_class() == frame_kind::context) return in_session(static_cast<context_frame*>(f)->space);
    if (f->frame_class() == frame_kind::locals) return in_session(static_cast<local_frame*>(f)->space);
    return f->whole_type() == frame_type(frame_kind::other, entry::space) &&
           in_session(static_cast<space_frame*>(f)->space);
}

bool is_compiled_call(si_frame* f) { return f->whole_type() == frame_type(frame_kind::other, entry::compiled); }

std::u16string reached_via(const std::vector<const space_record*>& path) {
    std::u16string text = u"\nReached via:\n";
    for (std::size_t i = 0; i < path.size(); ++i) {
        if (i > 0) text += ns_deref_space(path[i]->parent) == path[i - 1] ? u"." : u"...";
        text += ns_own_name(path[i]);
    }
    return text;
}

// A reference from what the roots reach into the other of the two trees of namespaces.
void refuse_crossing(why::number reason, const register_block& roots, const space_record* own,
                     const space_record* other) {
    if (const auto path = image_plan(roots, other).crossing(own)) ws_refuse(reason, reached_via(*path));
}

register_block saved_roots(const image_plan* plan) {
    register_block roots = plan ? plan->roots() : reg;
    roots.session_variables = roots.previous_space = {};
    return roots;
}

register_block without_errors(const register_block& saved) {
    register_block roots = ws_name_roots();
    roots.si_top = saved.si_top;
    roots.global_value = saved.global_value;
    return roots;
}

bool (*tests_of_others[ws_obstacle::count])();

bool holds(ws_obstacle::row row, const image_plan* plan) {
    using namespace ws_obstacle;
    switch (row) {
    case session_connected: return ws_session_is_connected();
    case within_session: return in_session(reg.current_space);
    case session_on_stack: return any_frame(belongs_to_session);
    case threads: return thr_count() > 1;
    case mapped_files: return plan ? plan->reaches_mapped_file() : image_plan(reg, nullptr).reaches_mapped_file();
    case native_calls: return sync_cant_messages({}, false);
    case compiled_calls: return any_frame(is_compiled_call);
    default: return tests_of_others[row] && tests_of_others[row]();
    }
}

void look_for(ws_obstacle::row row, const image_plan* plan) {
    const why::number reason = obstacle_messages[row];
    const auto root = reg.root_space.as<space_record>();
    if (row == ws_obstacle::root_from_session) refuse_crossing(reason, ws_session_roots(), session_space(), root);
    if (!plan || plan->crossing(root)) {
        if (row == ws_obstacle::session_from_root)
            refuse_crossing(reason, without_errors(saved_roots(plan)), root, session_space());
        if (row == ws_obstacle::session_from_error) refuse_crossing(reason, saved_roots(plan), root, session_space());
    }
    if (holds(row, plan)) ws_refuse(reason);
}

} // namespace

bool ws_session_is_connected() {
    image_plan session(ws_session_roots(), reg.root_space.as<space_record>());
    return std::ranges::any_of(session.pockets(), [](held p) {
        return exec_is_cell(p) &&
               (p->subtype() == external_variable_subtype || p->subtype() == shared_variable_subtype);
    });
}

void ws_set_obstacle_test(ws_obstacle::row row, bool (*test)()) { tests_of_others[row] = test; }

void ws_refuse_for_system(why::number reason, source_place where) {
    err_signal(err::domain, reason, {}, nf_os_error_extra(), where);
}

bool ws_is_refusal(const apl_error& error) { return text_of(error.message) != nullptr; }

std::u16string wsfile_message_text(const apl_error& refusal) {
    const std::u16string text = rt_qprintf(text_of(refusal.message), refusal.text);
    const int cause = int(refusal.extra >> 32);
    return cause == 0 ? text : text + u' ' + utf16_from_utf8(os_error_text(cause)) + u'.';
}

void cmd_ws_op_preconditions(ws_obstacle::set tested, const image_plan* plan) {
    for (unsigned row = 0; row < ws_obstacle::count; ++row)
        if (tested >> row & 1) look_for(ws_obstacle::row(row), plan);
}

} // namespace zalvor
