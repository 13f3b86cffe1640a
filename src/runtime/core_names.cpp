/*
 * Chooses names for core files and stores changed texts beside them without replacing a file. A
 * name with one star stands for a numbered series, whose folder is searched for the newest and the
 * oldest member. The texts go to the first free name, found by trying to create or rename and
 * counting on when the name is taken.
 */
#include "runtime/core_names.h"

#include "platform/files.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "runtime/files/file_io.h"
#include "runtime/files/user_files.h"
#include "runtime/settings/settings.h"

#include <cerrno>
#include <charconv>
#include <cstdint>
#include <limits>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

const std::string usual_name = "dizoduv";

struct core_file {
    unsigned long number;
    std::int64_t written;
    std::string path;
};

struct new_file {
    open_file file;
    std::string path;
};

new_file beside(const std::string& core) {
    for (int number = 1;; ++number) {
        std::string path = fatal_texts_name(core, number);
        // Creating the file is itself the test whether the name is free, so two processes can't
        // get the same one. Any error but EEXIST ends the search with no file.
        const int file = os_open(path, open_for::new_file, owner_only);
        if (file >= 0 || errno != EEXIST) return {open_file(file), std::move(path)};
    }
}

} // namespace

// core*.dmp: the number after that of the newest file, skipping numbers in use. At the limit the oldest one goes.
std::string fatal_dizoduv_name() {
    const std::string name = cfg_get_setting("DIZODUVNAME").value_or(usual_name);
    // Without a slash, rfind gives npos, and adding 1 wraps to 0: the file name starts at the
    // front.
    const std::size_t star = name.find('*'), file = name.rfind('/') + 1;
    if (star == name.npos) return name.empty() ? usual_name : name;
    // A star in the folder part, or a second star, makes no series.
    if (star < file || name.find('*', star + 1) != name.npos) return usual_name;
    const std::string folder = name.substr(0, file), prefix = name.substr(file, star - file),
                      suffix = name.substr(star + 1);

    std::vector<core_file> series;
    for (const std::string& found : os_list_folder(folder.empty() ? "." : folder)) {
        // For core*.dmp, core12.dmp has 10 characters against 8 of prefix and suffix, which leaves
        // "12". core.dmp has nothing between them and is passed over.
        if (found.size() <= prefix.size() + suffix.size() || !found.starts_with(prefix) || !found.ends_with(suffix))
            continue;
        core_file core{0, 0, folder + found};
        const char* const end = found.data() + found.size() - suffix.size();
        const auto [stopped, error] = std::from_chars(found.data() + prefix.size(), end, core.number);
        const auto status = os_status(core.path);
        // The whole middle must be a number, so core1a.dmp is no member; neither is a folder or an
        // entry that has vanished since it was listed.
        if (error != std::errc() || stopped != end || !status || status->kind != file_kind::regular) continue;
        core.written = status->written;
        series.push_back(core);
    }

    const core_file *newest = nullptr, *oldest = nullptr;
    for (const core_file& core : series) {
        // Age goes by the time of writing, not by the number.
        if (!newest || core.written > newest->written) newest = &core;
        if (!oldest || core.written < oldest->written) oldest = &core;
    }
    const std::int32_t kept = cfg_get_int("MAXDIZODUVS", std::numeric_limits<std::int32_t>::max());
    // Makes room for the file to come: with a limit of 3 and three present, one goes. A limit
    // below 1 counts as 1, and one call deletes at most one file.
    if (oldest && series.size() >= static_cast<std::size_t>(kept < 1 ? 1 : kept)) os_delete_file(oldest->path);

    // After core12.dmp comes 13, or 14 if 13 exists.
    for (unsigned long number = newest ? newest->number + 1 : 1;; ++number) {
        const std::string path = folder + prefix + std::to_string(number) + suffix;
        if (!os_status(path)) return path;
    }
}

std::string fatal_texts_name(const std::string& core, int number) {
    return core + (number == 1 ? "" : '-' + std::to_string(number)) + ".texts";
}

std::string fatal_keep_texts(const std::string& from, const std::string& folder) {
    for (int number = 1;; ++number) {
        const std::string path = fatal_texts_name(folder + usual_name, number);
        if (os_rename(from, path, if_exists::fail)) return path;
        if (errno != EEXIST) return {};
    }
}

std::string fatal_write_texts(const std::string& core, std::string_view texts) {
    const std::string name = '/' + std::string(os_leaf_of(core));
    // Tries the core's own place first, then the user's folder, then the temporary one.
    for (const std::string& place : {core, rt_user_files_folder() + name, os_temporary_folder() + name}) {
        const new_file kept = beside(place);
        if (!kept.file) continue;
        if (nf_write_all(kept.file, texts.data(), texts.size()) == std::int64_t(texts.size())) return kept.path;
        // An incomplete file is removed before the next place is tried.
        os_delete_file(kept.path);
    }
    return {};
}

} // namespace zalvor
