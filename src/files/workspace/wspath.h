// Where workspace files are: the search along WSPATH, and the file that the active workspace came from.
#pragma once

#include "files/workspace/image/image_file.h"

#include <string>
#include <vector>

namespace zalvor {

std::vector<std::u32string> wsfile_search_folders();

struct found_workspace {
    std::u32string name; // as the search spelled it
    std::string path;
    open_file file;
};
std::optional<found_workspace> wsfile_open_on_path(std::u32string_view name); // with each extension in turn

// Reading it may take long, so the session shows what it waits for while one of these lives.
class wsfile_reading {
  public:
    wsfile_reading(const found_workspace& found, image_use use);
    ~wsfile_reading();
    wsfile_reading(const wsfile_reading&) = delete;
};
inline void (*wsfile_reads_hook)(const std::u32string& what) = nullptr; // empty: it has been read

std::string wsfile_saved_time(const std::string& path); // "Sat Dec 26 12:00:00 2026" and a line end

// The active workspace has just been loaded from it or saved to it, and this is what it held then.
void wsfile_note_file(const std::string& path, workspace_content content);
inline void (*wsfile_noted_hook)(const std::string& path) = nullptr; // the session keeps a list of them
// The workspace is another one now, and no file holds it. The old file stays noted: a ⎕SAVE there makes it the file of
// the new workspace.
void wsfile_forget_file();

// Other paths may lead to a file, and its date may change: what counts is the file, and what it holds.
bool wsfile_is_noted(const std::string& path); // it leads to the noted file, or to one that has taken that one's name
bool wsfile_others_have_saved(const std::string& path); // likewise, but the file no longer holds what was noted
bool wsfile_has_own_name(const std::string& path);      // it leads to a file, and ⎕WSID names the same one
// Saving there destroys nobody's work: there is no file, or it is the noted one with the noted contents, and ⎕WSID
// names it.
bool wsfile_is_ours(const std::string& path);

} // namespace zalvor
