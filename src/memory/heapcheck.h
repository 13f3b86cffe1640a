// Proves the heap: block chain, headers, and every reference count equal to the references there are.
#pragma once

namespace zalvor {

// with_spaces: the links of namespaces are checked, too, and a reference whose namespace has gone is a fault.
enum class heap_check { blocks, with_spaces };
void ws_check_heaps(heap_check how = heap_check::blocks); // a fault is a fatal internal error
// Sweeps away references whose namespace has gone. `depth` counts the sweeps, from 0 on: what five leave is a fault.
void ws_idle_collect(unsigned depth);

} // namespace zalvor
