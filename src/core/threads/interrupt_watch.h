// An interrupt that nobody meets, because the interpreter's thread is in code of others, ends what that may wait for:
// the requests of other threads. Tested in objects_test.py.
#pragma once

namespace zalvor {

void sync_watch_interrupts(); // once there may be such requests
inline void (*sync_end_dotnet_call)() = nullptr;

} // namespace zalvor
