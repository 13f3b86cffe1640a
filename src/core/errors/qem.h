// The two vocabularies of errors: names by error number, diagnostic texts by message number.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace zalvor {

std::u16string sysfn_error_message(std::uint32_t number); // "DOMAIN ERROR"

struct message_place {
    std::uint32_t category, index;
}; // index within the category, from 1
message_place dmx_message_place(std::uint32_t message);
std::u16string_view dmx_category_name(std::uint32_t category);
held dmx_catalogue_listing(); // category, its name, index and format text of every message
std::u16string dmx_message_text(std::uint32_t message, std::u16string_view arguments); // see err_arguments
std::u16string dmx_message_text(message_place place);                                  // of one without arguments

action sysfn_quad_em();

} // namespace zalvor
