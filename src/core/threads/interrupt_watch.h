// Ctrl+C while the interpreter's thread is in foreign code, which doesn't notice it. That code may wait for another
// thread, which waits for its turn to call APL: such requests are refused, so that the foreign code returns. Tested in
// objects_test.py.
#pragma once

namespace zalvor {

void sync_watch_interrupts();                    // once there may be such requests
inline void (*sync_end_dotnet_call)() = nullptr; // the call that the interpreter waits for; null without .NET

} // namespace zalvor
