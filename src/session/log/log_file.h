// The log's file: the lines of earlier sessions. Other programs read and write it too.
#pragma once

#include "platform/files.h"
#include "session/log/session_log.h"

#include <string>

namespace zalvor {

std::string sess_log_file_name(); // empty when none is kept

using log_lines = std::vector<older_line>; // the newest last

// Reads a file a few lines at a time, so that nobody waits for a long one. Of a damaged file the user is told.
class log_file_reader {
  public:
    explicit log_file_reader(const std::string& path);      // one that cannot be read is as good as empty
    log_lines next_lines(int most, std::size_t most_bytes); // those above the ones that came before
    bool add_older_lines(session_log& log, int most);       // above those that are there; false: these were the last
    bool is_damaged() const { return is_damaged_; }
    bool is_whole(); // reads all of it

  private:
    std::optional<older_line> next(); // from the newest on
    bool fetch(std::uint64_t bytes);
    template <class T> bool take(T& value);

    open_file file_;
    std::string path_, buffer_;
    std::size_t at_ = 0; // in the buffer
    std::uint64_t unread_ = 0, lines_ = 0;
    bool has_types_ = true, is_damaged_ = false;
};

bool sess_read_log_file(session_log& log, const std::string& path); // in place of the lines there; false: it is no log

log_lines sess_lines_to_keep(const session_log& log, int first = 0); // without what the user is changing
bool sess_write_log_file(const log_lines& lines, const std::string& path);
void sess_tell_what_waits();                         // shows what was to be told before there was a window
void sess_log_file_is_lost(const std::string& path); // tells the user that it could not be written
bool sess_write_private_file(const std::string& path, const std::string& bytes);

// The log's menu. The file that was chosen last is proposed next.
std::string& sess_chosen_log_file();
void sess_save_log_file(); // in that file
void sess_save_log_file_as(const std::string& path);
void sess_open_log_file(const std::string& path);

// How many lines have come since the log was started or read from a file, without the newest, which is still open.
int sess_lines_since_start(const session_log& log);

} // namespace zalvor
