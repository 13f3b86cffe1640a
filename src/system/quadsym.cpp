#include "system/quadsym.h"

namespace zalvor {

void sysfn_expunge_symbol(symtab_entry* entry) {
    temp_entry keep{pock_share(entry)};   // its last other reference may be the value's
    entry->classify(name_class::undefined);
    held value = std::exchange(entry->value, held{});
    pock_release(value);
}

} // namespace zalvor
