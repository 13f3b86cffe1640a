// What went wrong in a call of another program's object: LastError of the OLEClient and of the Root, and the text that
// goes with the DOMAIN ERROR.
#pragma once

#include "com/component.h"
#include "gui/objects/object.h"

namespace zalvor {

struct com_fault : zalvor_fault { // its texts are cleared at the end of the scope
    com_fault() : zalvor_fault{} {}
    ~com_fault() { zalvor_clear_fault(this); }
    com_fault(const com_fault&) = delete;
};

// These give the text for the user. The first keeps the error with the object and with the Root.
std::u16string ocx_record_last_error(object_number object, std::int32_t status, const zalvor_fault& fault);
std::u16string ocx_record_failure(std::int32_t status); // nobody's: the Root's alone

// The object has described its members wrongly, and `fault` says how.
void ocx_record_wrong_types(object_number object, std::u16string_view fault);

held ocx_last_error_property(object_number object); // one reference

// The way back, for an error that APL code reports to another program by setting LastError: to 'E_FAIL', say, or to up
// to seven items (status description help-file help-context scode wcode source). The answer is the status.
std::int32_t ocx_exception_to_excepinfo(slot& value, zalvor_fault& into);
std::int32_t ocx_hresult_from_array(slot& value); // a status alone: its number, or its name such as 'E_FAIL'

} // namespace zalvor
