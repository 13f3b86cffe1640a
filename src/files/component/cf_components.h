// Components by their numbers. The caller holds the lock, and commits.
#pragma once

#include "files/component/engine/cf_file.h"
#include "memory/regs.h"

namespace zalvor {

file_offset cf_component_block(cf_tie_record& f, std::int64_t number); // FILE INDEX ERROR when there is none
std::uint32_t cf_append(cf_tie_record& f, slot& value);                // answers its number
std::uint32_t cf_append_block(cf_tie_record& f, file_offset block);    // likewise, for one that is written already

} // namespace zalvor
