/*
 * Keeps a region's pieces disjoint and non-empty through every change, so that the queries can
 * look at one piece after another.
 */
#include "platform/windows/geometry.h"

namespace zalvor {

rect region::bounds() const {
    // An empty start adds nothing, since | passes over empty rectangles.
    rect all;
    for (const rect& piece : pieces) all = all | piece;
    return all;
}

bool region::contains(point p) const {
    return std::ranges::any_of(pieces, [&](rect piece) { return piece.contains(p); });
}

bool region::touches(rect area) const {
    return std::ranges::any_of(pieces, [&](rect piece) { return !(piece & area).empty(); });
}

void region::add(rect area) {
    if (area.empty() || std::ranges::any_of(pieces, [&](rect piece) { return piece.contains(area); })) return;
    // What is already covered is cut out first, or pieces would overlap: adding 5..15 to 0..10
    // leaves 0..5 and 5..15.
    remove(area);
    pieces.push_back(area);
}

void region::remove(rect area) {
    if (!touches(area)) return;
    std::vector<rect> rest;
    for (const rect& piece : pieces) {
        const rect hole = piece & area;
        if (hole.empty()) {
            rest.push_back(piece);
            continue;
        }
        // Above, left, right and below: hole 3..6 in a square 0..10 leaves {0,0,10,3}, {0,3,3,6},
        // {6,3,10,6} and {0,6,10,10}.
        for (const rect side :
             {rect{piece.left, piece.top, piece.right, hole.top}, rect{piece.left, hole.top, hole.left, hole.bottom},
              rect{hole.right, hole.top, piece.right, hole.bottom},
              rect{piece.left, hole.bottom, piece.right, piece.bottom}})
            if (!side.empty()) rest.push_back(side);
    }
    pieces = std::move(rest);
}

void region::keep(rect area) {
    for (rect& piece : pieces) piece = piece & area;
    std::erase_if(pieces, [](rect piece) { return piece.empty(); });
}

void region::move(point by) {
    for (rect& piece : pieces) piece = piece.moved(by);
}

} // namespace zalvor
