// For whoever is about to compute for long, when windows are served no more: the desktop shows first what they are.
#pragma once

namespace zalvor {

void os_show_now();             // paints what is invalid in any window
void os_show_before_blocking(); // and waits until the desktop shows new ones, for whoever can't call os_show_meanwhile

} // namespace zalvor
