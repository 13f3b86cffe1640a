// Fonts are counted values. They need Qt, but no display. Wherever one is given, null stands for the usual font.
#pragma once

#include "platform/windows/geometry.h"

#include <memory>
#include <string>

namespace zalvor {

struct font_plan {
    static constexpr int normal = 400, bold = 700;
    bool operator==(const font_plan&) const = default;

    std::u32string face = {}; // empty or unknown: one is chosen
    int height = 0;           // of a line, in pixels; negative: of the em square; 0: the usual one
    int weight = normal;      // 0 to 1000
    bool italic = false, underline = false, struck_out = false;
    bool fixed = false; // in pitch; it guides the choice of a face
    int rotation = 0;   // tenths of a degree, anticlockwise
};

struct font_metrics {
    int height, ascent, descent;
    int em, line_gap;
    int average_width, greatest_width;
};

constexpr int accent_overhang = 1; // pixels by which the dots of Ü may lie above its line

enum class alignment { start, centre, end };

// How a text lies in a rectangle.
struct text_layout {
    alignment across = alignment::start, down = alignment::start;
    bool wrap = false;      // at blanks
    bool one_line = false;  // line breaks count as blanks
    bool mnemonics = false; // & underlines the next character
    bool ellipsis = false;  // one line that is too long ends in …
};

class typeface {
  public:
    virtual ~typeface() = default;
    virtual const font_plan& plan() const = 0; // as it came out: the face that was chosen, the true height
    virtual const font_metrics& metrics() const = 0;
    virtual int width(std::u32string_view line) const = 0;
    virtual extent measure(std::u32string_view text, text_layout layout = {}, int wrap_width = 0) const = 0;
    virtual bool has(char32_t character) const = 0;
};
using font = std::shared_ptr<const typeface>;

// These give null, or nothing, only without Qt.
font os_make_font(const font_plan& plan);
font os_usual_font();                            // the desktop's
std::vector<font_plan> os_font_faces();          // one for each family
bool os_add_font_file(std::u32string_view path); // its faces are there for this process

} // namespace zalvor
