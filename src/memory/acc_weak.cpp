#include "core/fsup.h"

namespace zalvor {

// Until the executor knows how to fetch values that live elsewhere: cells stay cells.
[[gnu::weak]] void exec_resolve_cell(slot&, word, word) {}

} // namespace zalvor
