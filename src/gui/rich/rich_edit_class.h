// RichEdit: text in several fonts and colours, with formats for paragraphs, as RTF and in files.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/controls/rich_text.h"

namespace zalvor {

extern const class_routines rich_edit_routines;

rich_document rich_document_of(object_number object, text_part part = text_part::all); // every face and size is named

} // namespace zalvor
