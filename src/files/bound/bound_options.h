// How the active workspace is made a program. The choices of the latest build stay in the workspace, and are saved with
// it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

enum class bound_kind {
    activex_control,
    in_process_server,     // built like an out_of_process_server
    library,               // an assembly of .NET
    native_exe,            // it needs the interpreter's library
    out_of_process_server, // so does this, which other programs start to have its objects
    standalone_exe,        // the interpreter is in it
};
std::optional<bound_kind> bind_kind_from_name(std::u32string_view name); // in any case
bool bind_can_build(bound_kind kind);
bool bind_serves_objects(bound_kind kind);

namespace bound_flag {                           // they become option bits of the program that runs, see zalvor.h
constexpr std::uint32_t runtime = 0x8;           // nobody is to type lines: an error ends the program
constexpr std::uint32_t has_key_file = 0x100000; // an assembly is signed
} // namespace bound_flag

struct version_row { // what the program tells about itself
    std::u32string name, value;
    bool operator==(const version_row&) const = default;
};
std::vector<version_row> bind_usual_version(bound_kind kind = bound_kind::native_exe);

struct bound_options {
    std::u32string target; // the file
    bound_kind kind = bound_kind::native_exe;
    std::uint32_t flags = bound_flag::runtime;
    std::u32string command_line = {}; // in place of the arguments that the user gives to the interpreter
    std::u32string icon = {};         // a file
    std::vector<version_row> version = bind_usual_version();
    std::u32string key_file = {};
};
std::optional<bound_options> bind_latest_options(); // of the build before
bound_options bind_options_get();                   // or else what suits the workspace
void bind_keep_options(const bound_options& options);
void bind_release(); // forgets them

} // namespace zalvor
