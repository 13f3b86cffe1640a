// Images from other machines and of older formats. Here their words get our width and order, and their type words our
// meaning; the rest follows when their values are moved into the workspace, which builds tables and variables anew.
#pragma once

#include "files/workspace/image/image_check.h"

namespace zalvor {

void wsfile_swap_image(heap_image& image);

// `narrow` holds that many bytes of 32-bit words. Each block becomes a segment of its own.
heap_image wsfile_widen_image(const heap_image& narrow, word bytes, bool swap, std::vector<image_segment>& segments);

std::uint16_t wsfix_format_meant(std::uint16_t written); // some files of format 0x1210 say 0x1300
bool wsfix_format_is_known(std::uint16_t format);
void wsfix_upgrade(heap_image& image); // after it has been checked

} // namespace zalvor
