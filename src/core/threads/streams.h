// Reading and writing pipes, terminals and devices. While their other end takes its time, other threads run, and
// windows and other programs are served.
#pragma once

#include "core/exec.h"
#include "platform/files.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace zalvor {

struct nf_tie_record;

bool thr_leads_to_stream(std::u32string_view name);

// Read all that comes until the other end closes the stream, and of a tie no more than `most` bytes. Then `finish` gets
// the bytes, and gives the answer.
using use_of_bytes = std::function<action(std::string_view bytes)>;
action thr_read_stream(std::u32string_view name, use_of_bytes finish);
action thr_read_tied_stream(nf_tie_record& tie, std::size_t most, use_of_bytes finish);
std::int64_t thr_tied_size(const nf_tie_record& tie); // of a stream: what has come already

// A stream can't go back to an earlier position. So who has read ahead of a tied one gives the rest back, and whoever
// reads on takes that first; of the session's input that may be the session itself.
void thr_give_back(nf_tie_record& tie, std::string_view bytes);
std::string thr_take_unread(nf_tie_record& tie, std::size_t most);

// Threads that write to one stream do so one after the other, each to its end. If `to` is empty the stream is opened by
// its name, as soon as somebody reads there.
action thr_write_stream(std::u32string_view name, open_file to, std::string bytes, std::function<action()> finish);
action thr_write_tied_stream(nf_tie_record& tie, std::string bytes, std::function<action(nf_tie_record& tie)> finish);

// To be called before somebody writes to a stream without these routines: writes what threads have begun to write
// there. False: the user has interrupted that. Negative seconds: no limit.
bool thr_finish_writing(int to, double seconds = -1);

// Opens the pipe with that name for writing, as soon as somebody reads there. `finish` gets an empty file if it can't
// be opened at all.
action thr_await_reader(std::u32string_view name, std::function<action(open_file pipe)> finish);

} // namespace zalvor
