// Names of core files: dizoduv, another one that the user has chosen, or a numbered series of which only so many are
// kept. And of the files for texts that the user had changed: none that an earlier session left is replaced, since he
// may not have looked at it yet.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

std::string fatal_dizoduv_name(); // from the settings DIZODUVNAME and MAXDIZODUVS

std::string fatal_texts_name(const std::string& core, int number);                // 1: "core.texts", 2: "core-2.texts"
std::string fatal_keep_texts(const std::string& from, const std::string& folder); // moves them; empty: it can't
// Beside the core, or where the user's files are. The file's name; empty: they can't be written.
std::string fatal_write_texts(const std::string& core, std::string_view texts);

} // namespace zalvor
