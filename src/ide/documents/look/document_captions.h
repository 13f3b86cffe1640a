// What windows say about a document: their caption, and the fields of the status bar.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

std::u32string ed_caption(const document& shown); // "ns.f in /home/me/f.apln (Tid:3)"

// The name that the text gives to what it defines; of other texts that of the object.
std::u32string ed_declared_name(const document& shown);

std::u32string ed_status_kind_text(const document& shown);     // " Modified Function"
std::u32string ed_status_saved_by_text(const document& shown); // " Last saved by: me"
std::u32string ed_status_position_text(const document& shown);

namespace shape_part {
constexpr unsigned shape = 1, label = 2, depth = 4, depth_label = 8;
}
std::u32string ed_status_shape_text(const document& shown, unsigned parts); // "Shape: 3x4 (Depth: 1)"

} // namespace zalvor
