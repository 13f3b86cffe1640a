// Vector kernels know nothing of pockets. The sources of this folder are compiled once for each instruction set, with
// KERNEL_SET naming the namespace of that build; the table of the widest set that the processor has is used.
//
// Everything below that namespace stays free of inline functions from outside: the linker would keep one copy for all
// sets, and it might be the one that this processor cannot run.
#pragma once

#ifndef KERNEL_SET
#define KERNEL_SET baseline
#endif
