// GIF files, which Qt reads but doesn't write.
#pragma once

#include "parts/pictures/dib.h"

namespace zalvor {

std::string dib_to_gif(const dib& picture); // opaque; beyond 256 colours it gets the nearest of a fixed table

} // namespace zalvor
