// Arrays as the bytes that go to a web page.
#pragma once

#include "memory/regs.h"
#include "platform/windows/controls/browser.h"

namespace zalvor {

// Characters as UTF-8, integers from ¯128 to 255 as they are; DOMAIN ERROR for all else.
std::string html_data_bytes(slot& value);
std::string html_content_bytes(slot& value); // as html_data_bytes, with a byte-order mark before characters

// Of names, addresses and headers: characters below 256 are bytes, and a text with others is UTF-8.
std::string html_text_bytes(held text);

std::vector<url_rule> html_parse_intercepted_urls(const slot& matrix); // none for an empty slot

} // namespace zalvor
