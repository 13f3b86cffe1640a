// Proves the heap: block chain, headers, and every reference count equal to the references there are.
#pragma once

namespace zalvor {

void ws_check_heaps(unsigned flags = 0); // a fault is a fatal internal error; 2: look into namespaces too
void ws_idle_collect(unsigned depth);

} // namespace zalvor
