// Proves the heap: block chain, headers, and every reference count equal to the references there are.
#pragma once

namespace zalvor {

void ws_check_heaps(unsigned flags);   // a fault is a fatal internal error
void ws_idle_collect(unsigned depth);

} // namespace zalvor
