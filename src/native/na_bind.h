// ⎕NA: a name comes to stand for a function of a shared library.
//
// The workspace holds only the declaration and a key. Address, program and library are the process's and are found by
// that key; an association whose key finds nothing, as after a load, binds itself again when it is called.
#pragma once

#include "core/doors/external.h"
#include "native/na_binding.h"

namespace zalvor {

action na_associate();
std::shared_ptr<const na_binding> na_binding_of(const na_assoc* association);
action na_list_libraries();

} // namespace zalvor
