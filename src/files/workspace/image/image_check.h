// An image as it was read is believed in nothing. Afterwards its blocks form a chain, each holds all that its walker
// visits, and each pointer leads to a block in use. All of it goes by the walk table, which knows where each kind of
// pocket has its pointers.
#pragma once

#include "files/workspace/image/image.h"

#include <vector>

namespace zalvor {

// The file's pointers to the `bytes` from saved_base on mean what lies from `offset` on in the image.
struct image_segment {
    word saved_base, bytes;
    word offset;
};

// Whether the references to each block are counted anew. If the counts are kept, no page is written to, unless the
// image lies at another address.
enum class counting { recount, keep };

// Relocates the image, and sets `intact` when its checksum is right. Refuses it as not a workspace.
void wsfile_check_image(heap_image& image, std::vector<image_segment> segments, counting counts);

// For a pocket whose layout is of an older version, and lacks some words. Null: it is walked through as usual.
walker wsfile_walker_for(const heap_image& image, const pocket* p);

} // namespace zalvor
