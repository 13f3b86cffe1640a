// Properties that every control has under numbers of their own, though its APL code hasn't declared them: its window,
// whether it is enabled, its colours.
#pragma once

#include "com/component.h"
#include "gui/objects/object.h"

namespace zalvor {

std::int32_t ocx_stock_property(object_number control, const zalvor_call& call); // an HRESULT

} // namespace zalvor
