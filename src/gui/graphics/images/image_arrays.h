// Pictures as APL sees them: Bits with CMap, or CBits, and Mask. The arrays have passed their properties' checks.
#pragma once

#include "memory/regs.h"
#include "parts/pictures/dib.h"

namespace zalvor {

enum class top_byte : bool { transparency, opacity_if_any }; // of CBits: for a Bitmap, and for an Icon
dib img_dib_from_cbits(held cbits, top_byte meaning);
dib img_dib_from_bits(held bits, const std::vector<colour>& table, int least_depth);
extent img_extent_of(held matrix);
std::vector<colour> img_colour_table(held cmap);
std::vector<bool> img_mask_bits(held mask, extent of_picture); // LENGTH ERROR for another shape

// An empty matrix when the picture has no such thing.
held img_cbits_from_dib(const dib& picture);
held img_bits_from_dib(const dib& picture);
held img_cmap_from_dib(const dib& picture);
held img_get_mask(const masked_dib& icon);

held img_byte_vector(std::string_view bytes);
std::string img_bytes_of(held byte_vector);

} // namespace zalvor
