/*
 * Keeps the value of KERNEL_SET as text, expanded by TEXT_OF_VALUE before # quotes it.
 */
#include "kernels/kern_set.h"

namespace zalvor::kernels::KERNEL_SET {

#define TEXT_OF(x) #x
#define TEXT_OF_VALUE(x) TEXT_OF(x)
extern const char* const set_name;
const char* const set_name = TEXT_OF_VALUE(KERNEL_SET);

} // namespace zalvor::kernels::KERNEL_SET
