// The codes by which ⎕DR, native files and other services name element types.
#pragma once

#include "codes/action.h"
#include "memory/values/acc.h"
#include "runtime/text/translate.h"

#include <optional>

namespace zalvor {

constexpr int dr_translated_text = 82; // bytes that stand for places in ⎕AV; no element type of arrays

int nf_dr_code_of(held value); // 326 for anything but a simple array; as it is stored
std::optional<element_type> nf_dr_eltype(std::int64_t code);
element_type nf_dr_required_eltype(std::int64_t code); // DOMAIN ERROR for a code that names none

// Into the smallest type, but a lone 0 or 1 becomes no bit: ⎕DR 1 is 83, and ⎕DR 1 0 is 11.
void nf_dr_squeeze(slot& s);
void nf_dr_require_finite(element_type type, const void* items, word count); // bits from elsewhere; DOMAIN ERROR
void nf_av_to_unicode(slot& bytes, const nf_translation& translation);

action sysfn_data_representation();
action ibeam_stored_representation();

} // namespace zalvor
