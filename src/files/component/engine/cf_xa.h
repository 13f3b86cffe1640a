// The file of an external variable. In place of an index it holds one array as a tree: a large nested array is a node
// with its shape and the offsets of its items, anything else a component without a number. The caller holds the lock.
#pragma once

#include "files/component/engine/cf_file.h"
#include "memory/regs.h"

#include <functional>

namespace zalvor {

inline bool cf_is_external(const cf_tie_record& f) { return !cf_variant_decode(f.header.variant); }

void cf_xa_read(cf_tie_record& f, slot& value); // VALUE ERROR when nothing is stored

// The old value goes once the new one is there. `before` is what the file holds, or empty: the items that the two have
// in common stay where they lie, and only the paths to the others are written.
void cf_xa_write(cf_tie_record& f, slot& value, const slot& before, const cf_stamp& stamp);

using cf_xa_visitor = std::function<void(file_offset block, std::uint64_t size, bool leaf)>;
void cf_xa_walk(cf_tie_record& f, file_offset root, const cf_xa_visitor& visit);

} // namespace zalvor
