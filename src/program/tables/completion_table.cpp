// Where completion finds names that stand in no table of the workspace.
#include "dotnet/net_names.h"
#include "gui/making/object_members.h"
#include "session/completion/candidate_search.h"

namespace zalvor {

namespace {
constexpr name_source sources[] = {gui_member_names, net_completion_names};
}

const std::span<const name_source> completion_name_sources = sources;

} // namespace zalvor
