// An interrupt that nobody meets, because the interpreter's thread is in .NET, ends the call there.
#pragma once

namespace zalvor {

void net_watch_interrupts(); // once .NET runs

} // namespace zalvor
