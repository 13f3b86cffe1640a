// A metafile as the shapes that would draw it: pairs of a name and the right argument of ⎕WC.
#pragma once

#include "memory/regs.h"

#include <string_view>

namespace zalvor {

held ctl_metafile_to_objects(std::string_view records);

} // namespace zalvor
