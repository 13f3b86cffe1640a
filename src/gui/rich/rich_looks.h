// The looks of rich text as CharFormat, WordFormat and ParaFormat tell and change them.
#pragma once

#include "gui/properties/values/rich_formats.h"
#include "platform/windows/controls/rich_text.h"

namespace zalvor {

// Effects, such as bold, and the face are those that all of the text has. The rest is as at its start.
char_format rich_char_format_of(const rich_document& text);
para_format rich_para_format_of(const paragraph_look& look);

void rich_apply_format(const char_format& format, text_look& to);
void rich_apply_format(const para_format& format, paragraph_look& to);

} // namespace zalvor
