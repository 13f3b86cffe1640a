// A user who interrupts his line doesn't mean the call that is just being served for another program: his line hears of
// it behind the call. But a call that takes long keeps him from his prompt, and ends, too.
#pragma once

namespace zalvor {

bool link_hold_interrupts(bool on); // whether they were held before; the next that looks meets one that has waited
void link_hold_pending_interrupt();

} // namespace zalvor
