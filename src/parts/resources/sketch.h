// Small pictures as lists of strokes on a grid of 16 by 16, so that they come out sharp in any size. The numbers are
// pairs (x, y) and name the middles of the grid's squares.
#pragma once

#include "platform/windows/drawing/bitmap.h"

#include <string_view>

namespace zalvor {

class sketch {
  public:
    using numbers = std::initializer_list<double>;

    // What is filled gets an outline in a darker shade.
    static sketch shape(colour fill, numbers corners) { return {{form::shape, fill, corners}}; }
    static sketch box(colour fill, double left, double top, double right, double bottom);
    static sketch disc(colour fill, double x, double y, double radius);
    static sketch line(colour ink, numbers points, double width = 1) { return {{form::line, ink, points, width}}; }
    static sketch letters(colour ink, std::u32string_view text, double x, double y, double height); // round that point

    sketch() = default;
    sketch operator+(const sketch& above) const;
    sketch moved(double x, double y) const;
    sketch shrunk(double part, double x, double y) const; // towards (0, 0), and then moved
    sketch mirrored() const;                              // left for right
    sketch transposed() const;

    image drawn(int size) const; // null without Qt

  private:
    enum class form { shape, disc, line, letters };
    struct stroke {
        form kind;
        colour ink;
        std::vector<double> points;
        double size = 0; // a radius, a width or a height
        std::u32string_view text = {};
    };
    std::vector<stroke> strokes;

    sketch(const stroke& only) : strokes{only} {}
    template <class Change> sketch changed(Change change) const;
};

} // namespace zalvor
