#include "com/link/component_search.h"

#include "com/link/server_start.h"
#include "com/link/serving.h"
#include "com/server/ole_server_class.h"
#include "com/types/component_files.h"
#include "com/types/trusted_files.h"
#include "memory/regs.h"
#include "platform/programs/library.h"
#include "runtime/text/utf.h"

#include <map>

namespace zalvor {

namespace {

// Libraries stay open: their functions may still be held.
const os_library& opened(const std::string& file) {
    static auto& libraries = *new std::map<std::string, os_library>;
    return libraries.try_emplace(file, file).first->second;
}

} // namespace

com_found com_find_class(const std::string& name_or_id, gui_instance_mode mode) {
    const bool has_workspace = !reg.root_space.empty(); // else a program without the interpreter asks
    if (com_found own = has_workspace ? ole_find_class_object(name_or_id, mode) : com_found(); own.known) return own;
    if (com_found running = link_find_class(name_or_id, mode); running.known) return running;
    com_found nobody;
    const std::optional<registered_class> found = reg_find_class(name_or_id, &nobody.report);
    if (!found) return nobody;
    com_found answer{.known = true, .status = ZALVOR_CLASS_UNKNOWN, .class_id = found->id};
    const tlib_program& program = found->library->program;
    if (mode == gui_instance_mode::existing_only) return answer;
    const std::string& file = program.command.empty() ? program.library : program.command.front();
    if (file.find('/') != file.npos) answer.report = reg_distrust(file);
    if (file.empty() || !answer.report.empty()) return answer;
    if (!program.command.empty()) return link_start_server(*found, mode);
    const auto make = opened(program.library).find<decltype(zalvor_component)>("zalvor_component");
    if (!make) return answer;
    zalvor_object* made = nullptr;
    answer.status = make(utf8_from_utf16(found->name).c_str(), &made);
    answer.object = com_object(made);
    return answer;
}

} // namespace zalvor
