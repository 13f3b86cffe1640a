// Whole arrays between APL and other programs' objects.
#pragma once

#include "com/component.h"
#include "memory/regs.h"

namespace zalvor {

constexpr std::uint16_t com_any_items = 0xFFFF;        // in place of a type: the one that suits the array
std::uint16_t com_safearray_element_type(slot& value); // that suits the array; LIMIT ERROR: none does

com_variant com_array_to_safearray(slot& value, std::uint16_t of_items);  // `of_items`: their type, or com_any_items
held com_safearray_to_array(const zalvor_items* items, std::uint16_t as); // one reference; `as` is the items' type

// As zalvor_new_items does, and fast for many of them.
zalvor_items* com_new_items(std::uint16_t type, unsigned rank, const std::uint64_t* shape);

} // namespace zalvor
