// The set of kernels for AVX-512 is that for AVX2 with some rows replaced.
#pragma once

#include "kernels/kern_table.h"

namespace zalvor::kernels {

void kern_widen(kernel_table& rows, const kernel_table& of_avx2); // only on a processor that has it

} // namespace zalvor::kernels
