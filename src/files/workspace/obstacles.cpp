/*
 * Looks for what forbids saving, loading or clearing a workspace, and refuses with an error at the
 * first obstacle found. The caller passes a set of bits, one for each row, and the row also picks
 * the message from a table in the same order. References between # and ⎕SE are followed through an
 * image_plan, so that the message can tell the way to them. The other rows are yes-or-no tests of
 * the registers, the stack, the threads or the plan, or tests that other layers have put into a
 * shared table.
 */
#include "files/workspace/obstacles.h"

#include "core/threads/scheduler.h"
#include "core/threads/sync.h"
#include "files/component/quadxt.h"
#include "files/workspace/image/image_plan.h"
#include "memory/values/fsup.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// In the order of ws_obstacle::row.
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

// Goes from the top frame down and stops at the first that passes, so an empty stack gives false.
bool any_frame(bool (*test)(si_frame*)) {
    for (si_frame* f = si_top(); f; f = f->below())
        if (test(f)) return true;
    return false;
}

// The frame's class decides which cast is valid, so it is tested before `space` is read. Frames of
// other classes count only if they are entry::space.
bool belongs_to_session(si_frame* f) {
    if (f->frame_class() == frame_kind::context) return in_session(static_cast<context_frame*>(f)->space);
    if (f->frame_class() == frame_kind::locals) return in_session(static_cast<local_frame*>(f)->space);
    return f->is(entry::space) && in_session(static_cast<space_frame*>(f)->space);
}

bool is_compiled_call(si_frame* f) { return f->is(entry::compiled); }

std::u16string reached_via(const std::vector<const space_record*>& path) {
    std::u16string text = u"\nReached via:\n";
    for (std::size_t i = 0; i < path.size(); ++i) {
        // With B inside A, and C somewhere else, the path A, B, C reads A.B...C: one dot leads to
        // a child, three to a namespace that is only referred to.
        if (i > 0) text += ns_deref_space(path[i]->parent) == path[i - 1] ? u"." : u"...";
        text += ns_own_name(path[i]);
    }
    return text;
}

// Refuses if anything that the roots reach refers to `other` or to a namespace in it. `own` and `other` are # and ⎕SE,
// or ⎕SE and #. The message tells the way from `own` to the reference.
void refuse_crossing(why::number reason, const register_block& roots, const space_record* own,
                     const space_record* other) {
    if (const auto path = image_plan(roots, other).crossing(own)) ws_refuse(reason, reached_via(*path));
}

// Changes a copy, so that the two registers cleared here keep their values in `reg` and in the
// plan.
register_block saved_roots(const image_plan* plan) {
    register_block roots = plan ? plan->roots() : reg;
    // Where these lead to ⎕SE they are no obstacle: saving without ⎕SE leaves them out.
    roots.session_variables = roots.previous_space = {};
    return roots;
}

// Narrower than saved_roots: what only the remaining registers reach is left out here, and
// look_for finds it under session_from_error.
register_block without_errors(const register_block& saved) {
    register_block roots = ws_name_roots();
    roots.si_top = saved.si_top;
    roots.global_value = saved.global_value;
    return roots;
}

// Null until a layer sets its test, so a row that has neither a test here nor a case in holds()
// doesn't hold.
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
    if (!plan || plan->crossing(root)) { // else nothing that is to be saved refers to ⎕SE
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
               (p->subtype() == indirect::external_variable || p->subtype() == indirect::shared_variable);
    });
}

void ws_set_obstacle_test(ws_obstacle::row row, bool (*test)()) { tests_of_others[row] = test; }

// Bits from `count` upwards are ignored, so `all` may have every bit set. Rows are taken upwards:
// given session_connected and root_from_session (bits 3 and 9, together 520), the connection is
// reported if both hold.
void cmd_ws_op_preconditions(ws_obstacle::set tested, const image_plan* plan) {
    for (unsigned row = 0; row < ws_obstacle::count; ++row)
        if (tested >> row & 1) look_for(ws_obstacle::row(row), plan);
}

} // namespace zalvor
