// Why a workspace cannot be saved, loaded, copied or cleared. A refusal is a DOMAIN ERROR with one of these messages:
// system functions let it pass, commands show its text in their own words.
#pragma once

#include "codes/err.h"
#include "codes/messages/workspace_messages.h"

namespace zalvor {

[[noreturn]] inline void ws_refuse(why::number reason, std::u16string detail = {},
                                   source_place where = source_place::here()) {
    err_signal(reason == why::insufficient_resources ? err::limit : err::domain, reason, std::move(detail), 0, where);
}
inline void ws_require(bool sound, source_place where = source_place::here()) {
    if (!sound) ws_refuse(why::file_is_no_workspace, {}, where);
}
[[noreturn]] void ws_refuse_for_system(why::number reason,
                                       source_place where = source_place::here()); // os_error() told
bool ws_is_refusal(const apl_error& error);
std::u16string wsfile_message_text(const apl_error& refusal); // with the way to a forbidden reference, if there is one

// What may stand in the way, in the order in which it is looked for.
namespace ws_obstacle {
enum row : unsigned {
    open_windows,
    external_workspace,
    shared_variables,
    session_connected,
    within_session,
    session_on_stack,
    ole_clients,
    threads,
    mapped_files,
    root_from_session,
    session_from_root,
    session_from_error,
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
