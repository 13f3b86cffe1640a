// Native files: any file, tied by a negative number and read or written as bytes. The table of ties is in
// runtime/files/native_ties.h.
#pragma once

#include "codes/action.h"

#include <cstdint>
#include <string>
#include <vector>

namespace zalvor {

action sysfn_ntie(), sysfn_ncreate(), sysfn_nuntie(), sysfn_nerase(), sysfn_nrename(), sysfn_nsize(), sysfn_nresize();
action sysfn_nnames(), sysfn_nnums();
action sysfn_nread(), sysfn_nappend(), sysfn_nreplace(), sysfn_nlock(), sysfn_nxlate();

// The items of the right argument; the first is a tie number.
enum class zero_tie { refused, allowed };
std::vector<std::int64_t> nf_tie_argument(std::size_t fewest, std::size_t most, zero_tie zero = zero_tie::refused);

} // namespace zalvor
