// What stands in the way of saving, loading or clearing a workspace.
#pragma once

#include "files/workspace/refusal.h"

namespace zalvor {

// In the order in which it is looked for.
namespace ws_obstacle {
enum row : unsigned {
    open_windows,
    external_workspace,
    shared_variables,
    session_connected,
    within_session,   // the current namespace is in ⎕SE
    session_on_stack, // code that runs in ⎕SE has not ended
    ole_clients,
    threads,
    mapped_files,
    root_from_session,  // something in ⎕SE refers to #, or to a namespace in it
    session_from_root,  // something in # refers to ⎕SE, or to a namespace in it
    session_from_error, // what is kept of the latest error refers to ⎕SE
    native_calls,
    compiled_calls,
    externalised_data,
    count,
};
using set = unsigned;
template <class... Row> constexpr set these(Row... rows) { return ((1u << rows) | ...); }
template <class... Row> constexpr set all_but(Row... rows) { return ~these(rows...); }
constexpr set all = ~0u;
} // namespace ws_obstacle

bool ws_session_is_connected(); // ⎕SE holds a variable whose tie would go with the workspace
void ws_set_obstacle_test(ws_obstacle::row row, bool (*test)()); // for a layer that brings an obstacle of its own

// Refuses for the first that holds. The plan, if there is one, is of what is about to be saved without ⎕SE.
class image_plan;
void cmd_ws_op_preconditions(ws_obstacle::set tested, const image_plan* plan = nullptr);

} // namespace zalvor
