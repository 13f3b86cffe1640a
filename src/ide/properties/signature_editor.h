// The editor of a member's signature, on a page of Object Properties: the list of its parameters, and fields for the
// chosen one.
#pragma once

#include "ide/properties/signature_table.h"
#include "platform/windows/message.h"

namespace zalvor {

// Which types its lists offer: those of objects that programs give to each other, or any that the user types.
enum class signature_types : bool { of_objects, of_net };

namespace signature_msg { // to its parent
struct changed {};        // by the user
} // namespace signature_msg

window_id olepop_create(window_id page, int id, signature_types offered);
void olepop_fill(window_id editor, signature_kind kind, std::vector<signature_row> rows);
const std::vector<signature_row>& olepop_rows(window_id editor);

} // namespace zalvor
