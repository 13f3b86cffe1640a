// Replacing the workspace: by a file's, or by a clear one. ⎕SE and the session's system variables live on. What is
// refused leaves everything as it was. No temp_entry may be alive, and no native caller may wait.
#pragma once

#include "codes/action.h"
#include "files/workspace/image/image_file.h"
#include "files/workspace/wspath.h"

namespace zalvor {

void wsfile_clear_workspace();

enum class after_load { run, stay_quiet }; // run: the statement that saved it goes on, or else its ⎕LX runs

struct load_report {
    bool resumes;
    bool bytecode_discarded;
    bool is_summed; // the checksums in the file cover all of it
};
// The statement or ⎕LX runs when the session loop goes on, and not in here.
load_report wsfile_load(partner_source& source, after_load then);
load_report wsfile_load(const found_workspace& found, after_load then); // and names the workspace after the file

void wsfile_load_session(const std::string& path); // ⎕SE of a session file takes the place of ours
// The user's own session file, as the session starts. If it can't be read he is told, and the next save there first
// puts it aside.
void wsfile_load_own_session(std::string path);
void wsfile_load_session_at_start(); // SESSION_FILE; a terminal has none

} // namespace zalvor
