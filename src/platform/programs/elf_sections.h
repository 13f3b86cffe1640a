// Named sections of a finished program, which hold what belongs to it and is no code. They can be added without a
// compiler, and the usual tools know them: strip leaves them alone, and readelf -p NAME shows their texts.
#pragma once

#include "platform/files.h"

#include <span>
#include <string>
#include <vector>

namespace zalvor {

struct program_section {
    std::string name;
    std::uint64_t at, size; // in the file
};
open_file os_open_own_program();                            // the one that runs, whatever its path leads to by now
std::vector<program_section> os_program_sections(int file); // none: it is no program of this machine

// The whole contents of a section, which must fit into memory. Empty: there is none of that name.
std::string os_read_program_section(int file, std::string_view name);

struct section_to_add {
    std::string name, contents = {};
    int file = -1; // its contents, in place of those above
};
// Adds sections, or replaces those of the same names. The file must be open for both ways; os_error() tells of a
// failure.
bool os_add_program_sections(int file, std::span<const section_to_add> added);

} // namespace zalvor
