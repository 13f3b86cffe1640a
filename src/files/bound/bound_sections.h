// What a program that was made from a workspace carries beside its code. All but the workspace and the icon is text.
#pragma once

#include "runtime/build_id.h"

namespace zalvor::bound_section {

constexpr char workspace[] = ".zalvor.workspace"; // as )SAVE writes it
constexpr char options[] = ".zalvor.options";     // option bits of zalvor.h
constexpr char command_line[] = ".zalvor.command";
constexpr char engine[] = ".zalvor.engine";   // the folder of the interpreter's files, for where none lie beside it
constexpr char windows[] = ".zalvor.windows"; // fingerprint of the shared object that its forms need
constexpr char version[] = ".zalvor.version"; // lines such as FileVersion=1.0.0.0
constexpr char icon[] = ".zalvor.icon";
constexpr const char* build = build_id_section;

} // namespace zalvor::bound_section
