// What a program that was made from a workspace carries beside its code. All but the workspace and the icon is text.
#pragma once

namespace zalvor::bound_section {

constexpr char workspace[] = ".zalvor.workspace"; // as )SAVE writes it
constexpr char options[] = ".zalvor.options";     // option bits of zalvor.h
constexpr char command_line[] = ".zalvor.command";
constexpr char engine[] = ".zalvor.engine";   // the folder of the interpreter's files, for where none lie beside it
constexpr char windows[] = ".zalvor.windows"; // fingerprint of the shared object that its forms need
constexpr char version[] = ".zalvor.version"; // lines such as FileVersion=1.0.0.0
constexpr char icon[] = ".zalvor.icon";
constexpr char build[] = ".zalvor.build"; // fingerprint of the interpreter that it holds, or that it was made by

} // namespace zalvor::bound_section
