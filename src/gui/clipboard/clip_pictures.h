// Pictures on the clipboard. Other programs get and give plain pixels; between ourselves a picture keeps its colour
// table.
#pragma once

#include "gui/properties/values/gui_desc.h"
#include "parts/pictures/dib.h"
#include "platform/windows/desktop/clipboard.h"

namespace zalvor {

inline const std::string palette_type = "application/x-zalvor-palette";

void clip_put_dib(clipboard_contents& to, const dib& picture);
void gui_write_clipboard_bits(clipboard_contents& to, const gui_desc& given); // Bits, CMap and CBits

held clip_get_bits();
held clip_get_cmap();
held clip_get_cbits();

} // namespace zalvor
