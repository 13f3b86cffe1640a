// What a thread is doing, as lines of text: for the windows of the debugger and the report of a crash. No thread is
// switched to for it, and nothing is allocated in the workspace.
#pragma once

#include "core/functions/siwalk.h"

#include <string>
#include <vector>

namespace zalvor {

struct apl_thread;

enum class level_names { plain, qualified }; // f or #.space.f

std::u16string sirep_level_name(const si_level& level, level_names names);

// f[3]* r←÷x: the star stands behind a suspended level.
std::u32string sirep_level_line(const si_level& level, level_names names);

std::vector<std::u32string> sirep_thread_levels(const apl_thread& thread, level_names names); // the latest first
std::u32string sirep_thread_location(const apl_thread& thread); // the latest, with the star in front; or "(no stack)"
std::vector<std::u32string> sirep_all_threads();                // each with its name before its levels

} // namespace zalvor
