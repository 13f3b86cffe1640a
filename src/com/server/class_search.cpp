// Looks for a class among those of this workspace, of programs that run, and of registered libraries and programs.
#include "com/component_search.h"
#include "com/link/program_threads.h"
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

using component_maker = decltype(zalvor_component);

// Libraries stay open: their functions may still be held. What can't be opened may be mended, and is tried again.
component_maker* maker_in(const std::string& file, std::string& fault) {
    static auto& libraries = *new std::map<std::string, os_library>;
    // The library is opened only if its path isn't in the map yet; otherwise the one opened before
    // is used.
    const auto library = libraries.try_emplace(file, file).first;
    const auto make = library->second ? library->second.find<component_maker>("zalvor_component") : nullptr;
    if (make) return make;
    fault = library->second ? file + " has no function zalvor_component" : library->second.failure();
    // Only after the fault has been copied, as the text comes from the library that goes away
    // here.
    libraries.erase(library);
    return nullptr;
}

} // namespace

com_found com_find_own_class(const std::string& name_or_id, gui_instance_mode mode) {
    const bool has_workspace = !reg.root_space.empty(); // else a program without the interpreter asks
    return has_workspace ? ole_find_class_object(name_or_id, mode) : com_found();
}

com_found com_find_class(const std::string& name_or_id, gui_instance_mode mode) {
    // A class of this workspace ends the search even if it gave no object. A running program ends
    // it only with one: its failure is reported only if the class isn't registered either.
    if (com_found own = com_find_own_class(name_or_id, mode); own.known) return own;
    com_found running = link_find_class(name_or_id, mode);
    if (running.object) return running;
    com_found nobody;
    const std::optional<registered_class> found = reg_find_class(name_or_id, &nobody.report);
    if (!found) return running.known ? std::move(running) : std::move(nobody);
    com_found answer{.known = true, .status = ZALVOR_CLASS_UNKNOWN, .class_id = found->id};
    const tlib_program& program = found->library->program;
    if (mode == gui_instance_mode::existing_only) return answer;
    // A command comes before a library if both are named, and its first word is the file to check.
    const std::string& file = program.command.empty() ? program.library : program.command.front();
    if (file.empty()) answer.report = found->library->path + " names neither a library nor a command";
    if (file.find('/') != file.npos) answer.report = reg_distrust(file);
    // So far a text in the report means a refusal, and an empty one lets the search go on.
    if (!answer.report.empty()) return answer;
    if (!program.command.empty()) return link_start_server(*found, mode);
    const auto make = maker_in(file, answer.report);
    if (!make) return answer;
    zalvor_object* made = nullptr;
    const std::string name = utf8_from_utf16(found->name);
    {
        // The component's code may take long or wait for another thread, so others may have the
        // turn meanwhile. The block ends before the object is wrapped, and this thread has its
        // turn back by then.
        const outside_turn its_code;
        answer.status = make(name.c_str(), &made);
    }
    answer.object = com_object(made);
    if (answer.status == ZALVOR_CLASS_UNKNOWN) answer.report = file + " has no class " + name;
    return answer;
}

} // namespace zalvor
