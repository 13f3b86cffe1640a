/*
 * Finds workspace files and remembers which one belongs to the active workspace. The search joins
 * folders, name and extensions into candidates and hands back the first that opens, with the file
 * already open. The memory is one static record, replaced as a whole when a file is noted.
 * Questions about a path compare it with that record in two ways: whether it is the same file, and
 * whether it still holds the same contents.
 */
#include "files/workspace/wspath.h"

#include "platform/folders.h"
#include "platform/process.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/evext.h"
#include "runtime/settings/settings.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// Where a name stands, whatever path leads there.
struct place {
    std::uint64_t volume, folder;
    std::string name;

    bool operator==(const place&) const = default;
};

// Links are resolved first; then the folder is identified by its numbers and the last part by its
// spelling. A path without a slash works too: rfind() gives npos, adding 1 makes 0, and the folder
// asked about is ".".
std::optional<place> place_of(const std::string& path) {
    const auto end = os_follow_links(path);
    if (!end) return {};
    const std::size_t name = end->rfind('/') + 1;
    const auto folder = os_status(end->substr(0, name) + '.');
    return folder ? std::optional<place>({folder->volume, folder->index, end->substr(name)}) : std::nullopt;
}

struct {
    std::string path;
    std::optional<place> where;
    std::optional<file_details> file;
    std::optional<workspace_content> content; // of the active workspace, if it has a file
} noted;

bool holds_what_was_noted(const std::string& path) {
    const open_file file(os_open(path, open_for::reading));
    return file && noted.content && noted.content->is_still(wsfile_content_of(file));
}

std::optional<found_workspace> open_candidate(std::u32string name) {
    std::string path = nf_system_path(name);
    const auto status = os_status(path);
    if (!status) return {};
    os_set_error(os_err::missing); // should it be no workspace file
    if (name.size() >= file_name_limit || status->kind != file_kind::regular) return {};
    open_file file(os_open(path, open_for::reading));
    if (!file) return {};
    return found_workspace{std::move(name), std::move(path), std::move(file)};
}

} // namespace

std::vector<std::u32string> wsfile_search_folders() {
    // Starting with one empty entry gives back() something to append to. "a;;b/" becomes "a", ""
    // and "b/", and in the end "a/" and "b/".
    std::vector<std::u32string> folders(1);
    for (const char32_t c : nf_apl_name(cfg_get_setting("WSPATH").value_or("."))) {
        if (c == U';')
            folders.emplace_back();
        else
            folders.back() += c;
    }
    std::erase(folders, U""); // a list that the user keeps ends in a semicolon
    if (folders.empty()) folders.push_back(U".");
    for (std::u32string& folder : folders)
        if (!folder.ends_with(U'/')) folder += U'/';
    return folders;
}

std::optional<found_workspace> wsfile_open_on_path(std::u32string_view name) {
    const bool has_folder = name.find_first_of(U"/\\:") != name.npos;
    const std::vector<std::u32string> folders = has_folder ? std::vector<std::u32string>(1) : wsfile_search_folders();
    // Extensions are the outer loop: a file with the first extension in the last folder wins over
    // one with the second extension in the first folder.
    for (const std::u32string& file : sysfn_try_extensions(sysfn_ws_extensions(), name))
        for (const std::u32string& folder : folders)
            if (auto found = open_candidate(folder + file)) return found;
    return {};
}

wsfile_reading::wsfile_reading(const found_workspace& found, image_use use) {
    if (wsfile_reads_hook) wsfile_reads_hook((use == image_use::copy ? U"Copying " : U"Loading ") + found.name);
}
wsfile_reading::~wsfile_reading() {
    if (wsfile_reads_hook) wsfile_reads_hook({});
}

std::string wsfile_saved_time(const std::string& path) {
    const auto status = os_status(path);
    return status ? os_time_text(status->written) : "\n";
}

// Call it after the file has been read or written, because its identity is taken from the disk at
// this moment.
void wsfile_note_file(const std::string& path, workspace_content content) {
    noted = {os_full_path(path).value_or(path), place_of(path), os_describe(path), std::move(content)};
    if (wsfile_noted_hook) wsfile_noted_hook(noted.path);
}

// Without contents, wsfile_others_have_saved() answers false and wsfile_is_ours() accepts no
// existing file, while wsfile_is_noted() goes on as before.
void wsfile_forget_file() { noted.content.reset(); }

bool wsfile_is_noted(const std::string& path) {
    const auto target = os_describe(path);
    if (!target) return false;
    // Numbers of files are used again, but not with the same time of creation.
    const bool is_same_file = noted.file && noted.file->same_file(*target) && noted.file->created == target->created;
    // The test of noted.where matters: two empty places would compare as equal.
    if (is_same_file || (noted.where && place_of(path) == noted.where)) return true;
    // A drive that was mounted anew gives other numbers. An older file with other contents is from before it was away.
    return noted.file && noted.path == os_full_path(path) &&
           (noted.file->written < target->written || holds_what_was_noted(path));
}

bool wsfile_others_have_saved(const std::string& path) {
    return noted.content && wsfile_is_noted(path) && !holds_what_was_noted(path);
}

bool wsfile_has_own_name(const std::string& path) {
    const auto target = os_status(path), own = os_status(nf_system_path(sysfn_wsid_text()));
    return target && own && own->same_file(*target);
}

// The contents are read last, after both cheaper questions about names have been answered with
// yes.
bool wsfile_is_ours(const std::string& path) {
    return !os_status(path) || (wsfile_has_own_name(path) && wsfile_is_noted(path) && holds_what_was_noted(path));
}

} // namespace zalvor
