// While a call of another program is served, an interrupt by the user is held back: he means his own line, which is
// interrupted when the call has ended. But a call that takes long keeps him from his prompt, so it is interrupted, too.
#pragma once

namespace zalvor {

bool link_hold_interrupts(bool on); // answers whether they were held before; `false` lets one go that was held back
void link_hold_pending_interrupt(); // one that had come before the call

} // namespace zalvor
