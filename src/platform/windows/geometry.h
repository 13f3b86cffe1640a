// Places and sizes in pixels. The right and bottom edges of a rectangle lie outside it.
#pragma once

#include <algorithm>
#include <vector>

namespace zalvor {

struct point {
    int x = 0, y = 0;
    bool operator==(const point&) const = default;
    point operator+(point by) const { return {x + by.x, y + by.y}; }
    point operator-(point by) const { return {x - by.x, y - by.y}; }
    point operator-() const { return {-x, -y}; }
};

struct extent {
    int width = 0, height = 0;
    bool operator==(const extent&) const = default;
};

struct margins {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const margins&) const = default;
    static margins all(int width) { return {width, width, width, width}; }
    margins operator+(margins m) const { return {left + m.left, top + m.top, right + m.right, bottom + m.bottom}; }
};

// Half-open: {0, 0, 10, 5} is 10 wide and holds x from 0 to 9. Edges may be crossed; such a
// rectangle counts as empty.
struct rect {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const rect&) const = default;

    static rect at(point corner, extent size) {
        return {corner.x, corner.y, corner.x + size.width, corner.y + size.height};
    }
    static rect of(extent size) { return at({}, size); }

    int width() const { return right - left; }
    int height() const { return bottom - top; }
    extent size() const { return {width(), height()}; }
    point corner() const { return {left, top}; }
    // Halves are cut off: from left 0, a width of 5 gives 2.
    point centre() const { return {left + width() / 2, top + height() / 2}; }
    bool empty() const { return right <= left || bottom <= top; }
    bool contains(point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
    // Compares edges only, so an empty rectangle can count as contained; region::add tests for
    // emptiness first.
    bool contains(rect r) const { return r.left >= left && r.right <= right && r.top >= top && r.bottom <= bottom; }

    // Swaps the two axes, so a second call restores the rectangle.
    rect transposed() const { return {top, left, bottom, right}; }
    rect moved(point by) const { return at(corner() + by, size()); }
    // Not held at nothing, unlike shrunk: negative margins can make the edges cross.
    rect grown(margins m) const { return {left - m.left, top - m.top, right + m.right, bottom + m.bottom}; }
    rect grown(int by) const { return grown(margins::all(by)); }
    rect shrunk(margins m) const { // to nothing at most
        const int l = left + m.left, t = top + m.top;
        // The left and top edges win: 0..10 shrunk by 8 on both sides gives 8..8, not 8..2.
        return {l, t, std::max(l, right - m.right), std::max(t, bottom - m.bottom)};
    }
    rect shrunk(int by) const { return shrunk(margins::all(by)); }

    rect operator&(rect r) const { // what both cover
        const rect both{std::max(left, r.left), std::max(top, r.top), std::min(right, r.right),
                        std::min(bottom, r.bottom)};
        // Rectangles that lie apart would give crossed edges, so every empty result becomes the
        // same rect{}.
        return both.empty() ? rect{} : both;
    }
    rect operator|(rect r) const { // the least that covers both
        // An empty side is passed over, or rect{} would stretch the result to the origin. If both
        // are empty, the other one is returned.
        if (empty() || r.empty()) return empty() ? r : *this;
        return {std::min(left, r.left), std::min(top, r.top), std::max(right, r.right), std::max(bottom, r.bottom)};
    }
};

enum class direction { horizontal, vertical };

// Any set of pixels, as rectangles that do not overlap.
class region {
  public:
    region() = default;
    // Not explicit, so a rect can stand where a region is wanted. An empty area gives an empty
    // region.
    region(rect area) { add(area); }

    // The reference shows later changes to the region, so don't change it while walking through
    // the list.
    const std::vector<rect>& rects() const { return pieces; }
    bool empty() const { return pieces.empty(); }
    rect bounds() const;
    bool contains(point p) const;
    bool touches(rect area) const;

    void add(rect area);
    void remove(rect area);
    void keep(rect area); // and nothing outside it
    void move(point by);

  private:
    // No piece is empty and no two overlap; empty() and region::remove rely on it. Their order
    // means nothing.
    std::vector<rect> pieces;
};

} // namespace zalvor
