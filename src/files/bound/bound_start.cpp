/*
 * Finds out whether the running program carries a workspace and serves what its sections say. The
 * sections are read once, at the first call of bind_own_program; the questions about folders, the
 * companion file and the arguments are answered from that copy. Much depends on whether the
 * interpreter's library and the program are the same file, for then the library's own path does
 * not tell where the interpreter's other files are. Only the workspace itself is read later, by
 * bind_load_bound_ws, which opens the program again.
 */
#include "files/bound/bound_start.h"

#include "files/bound/bound_sections.h"
#include "files/workspace/wsload.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/programs/elf_sections.h"
#include "platform/windows/companions.h"
#include "runtime/build_id.h"
#include "runtime/exits.h"

#include <algorithm>
#include <cstdlib>

namespace zalvor {

namespace {

bound_program read_own_program() {
    const open_file program = os_open_own_program();
    const bool is_whole = os_library_path() == os_program_path(); // the interpreter is in it, and maybe a workspace
    // With the library in a file of its own, a program that cannot be opened merely counts as one
    // without a workspace.
    if (!program && is_whole) rt_startup_failure({"its own file cannot be read: " + os_error_text(os_error())});
    bound_program own;
    own.has_workspace = program && std::ranges::count(os_program_sections(program), bound_section::workspace,
                                                      &program_section::name) != 0;
    // From here on the other members keep their defaults: options 0 and empty texts.
    if (!own.has_workspace) return own;
    const auto text = [&](const char* name) { return os_read_program_section(program, name); };
    // The writer puts the bits down as a decimal number. strtoul gives 0 for text without digits.
    own.options = std::uint32_t(std::strtoul(text(bound_section::options).c_str(), nullptr, 10));
    own.command_line = text(bound_section::command_line);
    own.icon = text(bound_section::icon);
    own.engine_folder = text(bound_section::engine);
    own.windows = text(bound_section::windows);
    return own;
}

bool is_whole_program() { return bind_own_program().has_workspace && os_library_path() == os_program_path(); }

} // namespace

// Quotes are dropped, and they join what touches them: a "b c" d gives three words, and x"y z"
// gives the one word xy z. A pair of quotes with nothing between them makes an empty word, and a
// quote that is never closed runs to the end of the line.
std::vector<std::string> bind_words_of(const std::string& line) {
    std::vector<std::string> words;
    bool quoted = false, in_word = false;
    for (const char c : line) {
        const bool separates = (c == ' ' || c == '\t') && !quoted;
        if (!separates && !in_word) words.emplace_back();
        in_word = !separates;
        if (c == '"')
            quoted = !quoted;
        else if (in_word)
            words.back() += c;
    }
    return words;
}

const bound_program& bind_own_program() {
    static const bound_program own = read_own_program();
    return own;
}

// The system may have been renewed since: halves of two versions would not understand each other.
std::string bind_companion_folder() {
    const bound_program& own = bind_own_program();
    const std::string now = std::to_string(rt_build_id(own.engine_folder + qt_companion));
    // Both sides are build ids as decimal text. The empty result tells the caller not to look in
    // that folder.
    return own.has_workspace && now == own.windows ? own.engine_folder : "";
}

// One that has the interpreter in it may find another build's file beside it.
bool bind_companion_fits(const std::string& path) {
    // Only a whole program asked about a file with the companion's name compares build ids; every
    // other question gets true.
    return !is_whole_program() || !path.ends_with(qt_companion) ||
           std::to_string(rt_build_id(path)) == bind_own_program().windows;
}

std::string bind_engine_folder() {
    return is_whole_program() ? bind_own_program().engine_folder : os_folder_of(os_library_path());
}

std::vector<std::string> bind_interpreter_arguments(int argc, char** argv) {
    const std::string& written = bind_own_program().command_line;
    // The program's own name stays first. The minimum covers an argc of 0, where there is no name
    // to take.
    std::vector<std::string> taken(argv, argv + std::min(argc, 1));
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        if (written.empty() && argument.find('=') != argument.npos) taken.push_back(argument);
        // The word after -apl is consumed with it, and a last -apl with nothing behind it is
        // passed over. With the command line A=1, the user's words x -apl B=2 y=3 give B=2 and
        // then A=1 after the program's name.
        if (!written.empty() && argument == "-apl" && i + 1 < argc) taken.emplace_back(argv[++i]);
    }
    std::ranges::move(bind_words_of(written), std::back_inserter(taken));
    return taken;
}

bool bind_load_bound_ws() {
    if (!bind_own_program().has_workspace) return false;
    const open_file program = os_open_own_program();
    const std::vector<program_section> sections = os_program_sections(program);
    const auto workspace = std::ranges::find(sections, bound_section::workspace, &program_section::name);
    if (workspace == sections.end()) return false;
    // The workspace is read in place, from its offset and size within the program, so the program
    // must stay open until the load is done.
    wsfile_source source(program, workspace->at, workspace->size);
    wsfile_load(source, after_load::run);
    return true;
}

} // namespace zalvor
