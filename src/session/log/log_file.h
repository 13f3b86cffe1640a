// The log's file: the lines of earlier sessions. Other programs read and write it too.
#pragma once

#include "session/log/session_log.h"

#include <string>

namespace zalvor {

std::string sess_log_file_name(); // empty when none is kept

// False: it could not be done, and the user has been told.
bool sess_read_log_file(session_log& log, const std::string& path); // in place of the lines that are there
bool sess_write_log_file(const session_log& log, const std::string& path);

// Those that came after the log was started or read, the newest among them.
int sess_lines_since_start(const session_log& log);

} // namespace zalvor
