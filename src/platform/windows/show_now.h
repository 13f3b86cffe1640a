// For whoever is about to compute for long, when windows are served no more: the desktop shows first what they are.
#pragma once

namespace zalvor {

void os_show_now();             // paints what is invalid in any window
void os_show_before_blocking(); // for each step of long work: paints now and then, and waits until new windows show

} // namespace zalvor
