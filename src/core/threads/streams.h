// Pipes, terminals and devices, whose other end may take its time. Threads, windows and other programs have theirs
// meanwhile.
#pragma once

#include "core/exec.h"
#include "platform/files.h"

#include <functional>
#include <string>
#include <string_view>

namespace zalvor {

bool thr_leads_to_stream(std::u32string_view name);

// All that comes until the other end has had enough.
action thr_read_stream(std::u32string_view name, std::function<action(std::string_view bytes)> finish);

// Where nothing is open yet, it is opened by its name, as soon as somebody reads there.
action thr_write_stream(std::u32string_view name, open_file to, std::string bytes, std::function<action()> finish);

} // namespace zalvor
