/*
 * Draws one tool at a time from a description that the caller fills in, and keeps nothing between
 * calls. tool_paint splits off the arrow's part, draws the button's ground, then lays picture,
 * caption and focus frame over it. The picture size and the side of the captions must be those
 * that the tool_flow was worked out with, or the contents won't fit their buttons.
 */
#include "parts/strips/tool_painting.h"

#include "parts/etched_line.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int arrow_margin = 3, focus_margin = 2, separator_margin = 3;

void paint_separator(canvas& on, rect place, const tool_painting& how) { // among raised buttons it is only a gap
    if (!how.flat) return;
    const rect inner = place.shrunk(separator_margin);
    const point end = how.upright ? point{inner.right, inner.top} : point{inner.left, inner.bottom};
    gfx_draw_etched_line(on, inner.corner(), end);
}

void paint_caption(canvas& on, const painted_tool& one, rect area, alignment across, const tool_painting& how) {
    text_style style = how.captions;
    style.ink = os_system_colour(one.state.disabled ? system_colour::grey_text : system_colour::button_text);
    on.text(area, one.caption, style, {.across = across, .down = alignment::centre, .mnemonics = true});
}

void paint_contents(canvas& on, const painted_tool& one, rect area, const tool_painting& how) {
    const auto [padding, caption_gap, control_gap] = tool_usual_margins();
    const extent room = how.lines_up_captions || one.picture ? how.picture_size : extent{};
    const int gap = room.width > 0 ? caption_gap : 0;
    rect for_picture = area, for_caption = area;
    // A caption beside the picture may run on into the right-hand padding, which area has already
    // lost.
    if (how.captions_beside)
        for_caption = area.shrunk({.left = room.width + gap}).grown({.right = padding});
    else
        for_caption = area.shrunk({.top = room.height + gap});
    if (!one.caption.empty())
        for_picture = rect::at(area.corner(), how.captions_beside ? extent{room.width, area.height()}
                                                                  : extent{area.width(), room.height});
    // The difference of the two centres is the corner at which a picture smaller than its room
    // lies in the middle.
    if (one.picture) on.picture(for_picture.centre() - rect::of(one.picture->size()).centre(), one.picture);
    paint_caption(on, one, for_caption, how.captions_beside ? alignment::start : alignment::centre, how);
}

void paint_arrow(canvas& on, const painted_tool& one, look_part part) {
    look_state state = one.state;
    state.pressed |= one.is_open;
    // One unit wider to the left, so that it reaches under the edge of the face, which tool_paint
    // draws later. An open menu makes this part look pressed, but not the face.
    on.draw_part(part, one.arrow.grown({.left = 1}), state);
    on.draw_part(look_part::arrow_down, one.arrow.shrunk(arrow_margin), one.state);
}

} // namespace

void tool_paint(canvas& on, const painted_tool& one, const tool_painting& how) {
    if (one.kind == tool_kind::control) return;
    if (one.kind == tool_kind::separator) return paint_separator(on, one.place, how);
    const rect face = one.place.shrunk({.right = one.arrow.width()});
    const bool is_title = one.kind == tool_kind::menu_title;
    const look_part part = how.flat || is_title ? look_part::tool_button : look_part::push_button;
    if (!one.arrow.empty()) paint_arrow(on, one, part);
    on.draw_part(part, face, one.state);
    if (is_title) return paint_caption(on, one, face, alignment::centre, how);
    paint_contents(on, one, face.shrunk(tool_usual_margins().padding), how);
    if (one.state.focused) on.draw_part(look_part::focus_frame, face.shrunk(focus_margin));
}

image tool_greyed(const image& picture) {
    if (!picture) return nullptr;
    const image pale = os_make_image(picture->size(), colours::clear);
    for (int y = 0; y < picture->size().height; ++y)
        std::ranges::transform(picture->row(y), pale->row(y).begin(), [](colour pixel) {
            // The sum is an int, so it doesn't overflow a byte: 200, 100 and 60 make 360 and a
            // grey of 120. Below, an opacity of 255 becomes 102.
            const std::uint8_t grey = (pixel.red + pixel.green + pixel.blue) / 3;
            return colour{grey, grey, grey, std::uint8_t(pixel.opacity * 2 / 5)};
        });
    return pale;
}

} // namespace zalvor
