// Rich text as the bytes of RTF. What a rich_document cannot say is passed over: pictures, headers, footnotes, styles.
// The cells of a table become texts between tabs, a field its last result.
#pragma once

#include "platform/windows/controls/rich_text.h"

namespace zalvor {

std::optional<rich_document> rtf_read(std::string_view bytes); // nothing: it is no RTF, or cut, or forged
std::string rtf_write(const rich_document& document);
std::string rtf_bytes_of(std::u32string_view rtf); // with escapes for the characters that fit no byte

} // namespace zalvor
