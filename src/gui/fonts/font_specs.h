// Fonts as APL describes them: (PName Size Fixed Italic Underline Weight Rotate CharSet).
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/font.h"

namespace zalvor {

struct font_spec {
    static constexpr std::int32_t western = 0, any_charset = 1;
    bool operator==(const font_spec&) const = default;

    font_plan plan = {};                // its height may be in scaled pixels
    std::int32_t charset = any_charset; // only remembered: every font is Unicode
};

font_spec win_parse_font_spec(const slot& items); // of a nested vector that FontObj has accepted
held win_font_spec_value(const font_spec& spec);
held win_font_list();

// A font with the description that it was made from.
struct made_font {
    font face = {}; // null without Qt
    font_spec asked = {};
    int percent = 100; // what the height was scaled by
};
made_font win_create_font_handle(const font_spec& asked, object_number for_object);
font_spec win_font_spec_from_handle(const made_font& made); // as it came out

int win_font_percent(object_number object);
int win_unscaled_height(int pixels, int percent);

} // namespace zalvor
