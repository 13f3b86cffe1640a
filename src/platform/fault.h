// For tests of what a kill or a full disk leaves behind. Every step that changes a file (write, resize, sync, rename)
// is counted, and the environment variable ZALVOR_FAULT names the one that goes wrong:
//   stop:N  the process is killed before step N      tear:N  likewise, but a write gets half of its bytes out
//   fail:N  step N fails: no space left              full:N  step N and all later ones fail
//   watch:N the process suspends itself before step N and each later one, for the test to look at its files
// Step N says "ZALVOR_FAULT write" (or resize, sync, rename) on standard error, so a test knows that it was reached.
#pragma once

namespace zalvor {

enum class disk_step { write, resize, sync, rename };
enum class fault { none, fail, tear }; // after `tear` the caller writes a part and calls os_fault_stop

bool os_faults_wanted();
fault os_fault_at(disk_step step);
[[noreturn]] void os_fault_stop();

} // namespace zalvor
