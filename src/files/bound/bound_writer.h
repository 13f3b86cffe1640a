// Makes a program of the active workspace: a ready-made one is copied, and gets what belongs to it as sections.
#pragma once

#include "files/bound/bound_options.h"

namespace zalvor {

// False: the reason is in the Status window, and an older program is still there. DOMAIN ERROR without a latent
// expression, since the program would have nothing to do.
bool bind_build(const bound_options& options);

// The shared object that a standalone program needs for its windows is written beside it, unless one lies there
// already.
enum class windows_half { missing, of_another_build, fits };
windows_half bind_windows_half(const bound_options& program); // which has been built

// dotnet/types/type_export.cpp: an assembly with the workspace in that file. False: see bind_build.
bool net_export_bound_file(const bound_options& options, const std::string& workspace);

// com/server/registering.cpp: others find the objects of the program in that file. False: see bind_build.
bool ole_register_out_of_process(const std::string& program);

} // namespace zalvor
