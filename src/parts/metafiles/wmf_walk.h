// Walks the records of a metafile, and tells of each thing that they draw. Records that we don't know are passed over.
#pragma once

#include "parts/metafiles/wmf_records.h"
#include "platform/windows/drawing/canvas.h"

#include <functional>

namespace zalvor::wmf {

struct state {          // in the metafile's own units
    point origin, span; // of the window that is stretched over the place where it is shown
    std::optional<rect> clip;
    std::optional<pen> edge; // these three once they have been selected
    std::optional<brush> inside;
    std::optional<font_plan> face;
    colour ink = colours::black, ground = colours::white;
    bool is_opaque = true;
    raster_op mix = raster_op::copy;
    int text_align = align::top_left;
    point position;

    std::optional<colour> gaps() const { return is_opaque ? std::optional(ground) : std::nullopt; }
};

struct drawing {
    record kind;                    // for all texts `text`, for all pictures `picture`
    std::vector<point> points = {}; // an arc has its two rays, a text its place, a round rectangle its corners' size
    std::vector<std::size_t> rings = {}; // how many points each of several polygons has
    rect box = {};
    std::u32string text = {};
    std::string_view packed_dib = {};
    std::uint32_t copy_mode = copy_mode::plain;
};

struct survey {
    std::size_t length = 0;                       // in bytes, without the end record
    std::size_t longest = 0;                      // of the records, in words
    std::size_t most_objects = 0, saves_left = 0; // pens, fonts … at a time; states saved, never restored
    std::vector<int> objects_left;                // places of the objects that no record discards
    bool has_window = false, has_end = false;
};

// Nothing: a record is cut, or too short for its kind.
std::optional<survey> walk(std::string_view records,
                           const std::function<void(const drawing&, const state&)>& visit = {});

} // namespace zalvor::wmf
