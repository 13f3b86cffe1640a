// What the program that we are brings with it, if it was made from a workspace.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace zalvor {

struct bound_program {
    bool has_workspace = false;
    std::uint32_t options = 0;      // option bits of zalvor.h
    std::string command_line, icon; // the latter is the contents of a file
    std::string engine_folder;      // ends with a slash; where the interpreter's files were when it was made
    std::string windows;            // rt_build_id of the libzalvor-qt.so that its forms need
};
const bound_program& bind_own_program();
std::vector<std::string> bind_words_of(const std::string& line); // blanks separate them, unless in double quotes
std::string bind_engine_folder();                                // where the interpreter's files are now
std::string bind_companion_folder();               // engine_folder; empty when its libzalvor-qt.so is of another build
bool bind_companion_fits(const std::string& path); // false: a libzalvor-qt.so of another build than this program needs

// What the interpreter is to take for its own arguments: settings among those that the user gives or, if the program
// has a command line, what that says and each word after an -apl. The program sees all that the user has given.
std::vector<std::string> bind_interpreter_arguments(int argc, char** argv);

bool bind_load_bound_ws(); // its latent expression runs when the session begins. False: there is none

} // namespace zalvor
