// The value that a document stands for: that of a name in its home, or of a system variable.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

std::optional<unsigned> ed_system_variable(std::u16string_view name); // its code
held ed_value_of(const document& shown);                              // as it is now; one reference, or empty
held ed_value_of(const document& shown, std::u16string_view name);    // of another name in the same home
source_kind ed_kind_of_array(held value);
bool ed_is_text_array(held value); // it can be edited: a character vector or matrix, or a vector of such vectors

// Whether what is fixed there can be found again. When the home has been erased or replaced since, another space that
// has its name now becomes the document's.
bool ed_has_home(document& shown);

} // namespace zalvor
