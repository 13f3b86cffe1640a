// Work on a component file as a whole: closing its holes, and giving it other properties. Each step moves one block and
// commits, so a journaled file is whole wherever the work is stopped. The caller holds the write lock.
#pragma once

#include "files/component/engine/cf_file.h"

namespace zalvor {

void cf_compact(cf_tie_record& f);
void cf_header_resize(cf_tie_record& f, bool extended); // extended: the long header, as journals and checksums need it
void cf_variant_apply(cf_tie_record& f, cf_properties wanted); // with the header and the checksums that they need

} // namespace zalvor
