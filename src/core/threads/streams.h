// Pipes, terminals and devices, whose other end may take its time. Threads, windows and other programs have theirs
// meanwhile.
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

// All that comes until the other end has had enough. Of a tie no more is read than so many bytes.
using use_of_bytes = std::function<action(std::string_view bytes)>;
action thr_read_stream(std::u32string_view name, use_of_bytes finish);
action thr_read_tied_stream(const nf_tie_record& tie, std::size_t most, use_of_bytes finish);
std::int64_t thr_tied_size(const nf_tie_record& tie); // of a stream: what has come already

// Threads that write to one stream do so one after the other, each to its end. Where nothing is open yet, it is opened
// by its name, as soon as somebody reads there.
action thr_write_stream(std::u32string_view name, open_file to, std::string bytes, std::function<action()> finish);
action thr_write_tied_stream(nf_tie_record& tie, std::string bytes, std::function<action(nf_tie_record& tie)> finish);

// For whoever writes to a stream without them, and can't wait as a thread does: what they have begun goes first. False:
// the user has interrupted that. Negative seconds: no limit.
bool thr_finish_writing(int to, double seconds = -1);

// A pipe with a name as soon as somebody reads it. Nothing: it can't be opened for other reasons.
action thr_await_reader(std::u32string_view name, std::function<action(open_file pipe)> finish);

} // namespace zalvor
