// The beginning of a program that was made from a workspace, and needs the interpreter's library: from its own folder,
// or else from where it lay when the program was made. The library finds the workspace by itself.
#include "files/bound/bound_sections.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/programs/elf_sections.h"
#include "program/keep_buffers.h"
#include "zalvor.h"

#include <cstdio>
#include <dlfcn.h>

namespace {

using namespace zalvor;

void* open_library(const std::string& program, const std::string& engine_folder) {
    constexpr char name[] = "libzalvor.so";
    for (const std::string& neighbour : {program, engine_folder}) {
        const std::string path = os_folder_of(neighbour) + name;
        if (!path.starts_with('/')) continue; // whoever chose the current folder is not to choose the library
        if (void* const library = dlopen(path.c_str(), RTLD_NOW | RTLD_GLOBAL)) return library;
    }
    return nullptr;
}

} // namespace

int main(int argc, char** argv) {
    keep_buffers();
    const std::string program = os_program_path();
    const open_file own = os_open_own_program();
    if (!own) {
        std::fprintf(stderr, "%s cannot read its own file: %s\n", program.c_str(), os_error_text(os_error()).c_str());
        return 1;
    }
    const std::string engine_folder = os_read_program_section(own, bound_section::engine);
    void* const library = open_library(program, engine_folder);
    const auto initialize =
        reinterpret_cast<decltype(&Zalvor_Initialize)>(library ? dlsym(library, "Zalvor_Initialize") : nullptr);
    const auto run = reinterpret_cast<decltype(&Zalvor_RunLX)>(library ? dlsym(library, "Zalvor_RunLX") : nullptr);
    if (!initialize || !run) {
        std::fprintf(stderr, "%s needs libzalvor.so, beside it or in %s: %s\n", program.c_str(), engine_folder.c_str(),
                     dlerror());
        return 1;
    }
    if (!initialize(argc, argv, ZALVOR_CONSOLE)) return 1;
    run();
}
