// The half of a shared variable that its partner drives: what each frame that arrives does to the record and is
// answered with. Nothing here waits; what access control doesn't allow yet is kept in the record. The frames stand in
// docs/formats.md, our own half in sharedvar.cpp.
#pragma once

#include "remote/shared/sv_record.h"

namespace zalvor {

void sv_serve_partners(); // from now on

std::string sv_encode(const clipboard_format_row& format, held value);
void sv_send_value(sv_record& variable, const dde_frame& frame);                // data or a poke
dde_frame sv_data_frame(const sv_record& variable, sv_slot wanted, held value); // `wanted`: the format and the flags
void sv_tell_access(const sv_record& variable); // our access control, if the partner knows of such
void sv_run_deferred(sv_record& variable);      // as far as state and access control allow it now

} // namespace zalvor
