// What the user changes in a form, written into ⎕SM at once: programs and other threads see it there.
#pragma once

#include "gui/screens/form/form_fields.h"

namespace zalvor {

void scr_store_contents(const field_path& field, const form_field& now, int row); // that row of them has changed
void scr_store_origin(const field_path& field, const form_field& now);            // it has scrolled

} // namespace zalvor
