/*
 * Works out a place for each tool from measured sizes. The constructor's steps need each other's
 * results in turn: the largest picture, the shared button size, the thickness of a line, and then
 * the places, set one behind another from the running corner next. Sizes are taken as the user
 * sees them, and flat() swaps the axes of an upright strip, so that wrapping needs only one form.
 * append() adds a tool afterwards if no shared size would have to grow.
 */
#include "parts/strips/tool_flow.h"

#include "parts/scaling.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int margin = 1, separator_length = 8, arrow_width = 14, title_padding = 8;

// Relies on the order of tool_kind: the kinds up to drop_down are the buttons.
bool is_button(const tool_size& one) { return one.kind <= tool_kind::drop_down; }
extent largest(extent a, extent b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

} // namespace

tool_margins tool_usual_margins() {
    constexpr int padding = 5, caption_gap = 3, control_gap = 2;
    return {win_dpi_scale_always(padding), win_dpi_scale_always(caption_gap), win_dpi_scale_always(control_gap)};
}

rect tool_control_rect(rect place, extent wanted) {
    const int height = std::min(wanted.height, place.height());
    return rect::at(place.corner() + point{tool_usual_margins().control_gap, (place.height() - height) / 2},
                    {wanted.width, height});
}

tool_flow::tool_flow(const tool_flow_plan& plan, std::span<const tool_size> tools) : plan(plan) {
    for (const tool_size& one : tools)
        if (is_button(one)) picture = largest(picture, one.contents);
    const int contents = std::max(os_metric(metric::small_icon_size), plan.text_height);
    const int least = contents + 2 * tool_usual_margins().padding;
    button = {least, least};
    for (const tool_size& one : tools)
        if (is_button(one) && one.shown) button = largest(button, own_size(one));
    line = flat(rect::of(button)).height();
    for (const tool_size& one : tools) line = std::max(line, line_for(one));
    length_ = 2 * margin;
    next = {margin, margin + plan.before};
    for (const tool_size& one : tools) put(one);
}

int tool_flow::thickness() const { return next.y + line + margin; }

bool tool_flow::append(const tool_size& one) {
    const bool fits =
        !is_button(one) || (largest(picture, one.contents) == picture && largest(button, own_size(one)) == button);
    if (!fits || line_for(one) > line) return false;
    put(one);
    return true;
}

extent tool_flow::own_size(const tool_size& one) const {
    const auto [padding, caption_gap, control_gap] = tool_usual_margins();
    const extent text = one.caption;
    const extent room = plan.lines_up_captions || one.contents.width > 0 ? picture : extent{0, picture.height};
    const int gap = text.width > 0 && room.width > 0 ? caption_gap : 0;
    // The side left at 0 is filled in by largest() below. A picture of 16 by 16 and a caption of
    // 40 by 15 with a gap of 3 give 59 by 16 side by side, or 40 by 34 one below the other, before
    // the padding.
    const extent together =
        plan.captions_beside ? extent{room.width + gap + text.width, 0} : extent{0, room.height + gap + text.height};
    const extent contents = largest(largest(text, room), together);
    return {contents.width + 2 * padding, contents.height + 2 * padding};
}

extent tool_flow::size_of(const tool_size& one) const {
    if (one.kind == tool_kind::control)
        return {one.contents.width + 2 * tool_usual_margins().control_gap, button.height};
    if (one.kind == tool_kind::menu_title)
        return {one.caption.width + 2 * win_dpi_scale_always(title_padding), button.height};
    const int width = plan.captions_beside && !plan.upright ? own_size(one).width : button.width;
    const bool is_split = one.kind == tool_kind::drop_down && plan.splits_arrows;
    return {width + (is_split ? win_dpi_scale_always(arrow_width) : 0), button.height};
}

int tool_flow::line_for(const tool_size& one) const {
    // In a flat strip each shown tool is as high as a button; in an upright one the widths count,
    // so a wide control thickens the line.
    return one.kind == tool_kind::separator || !one.shown ? 0 : flat(rect::of(size_of(one))).height();
}

void tool_flow::put(const tool_size& one) {
    tool_place& its = places_.emplace_back();
    // A hidden tool still has its empty entry, so that positions here match those of the tools.
    if (!one.shown) return;
    const bool separates = one.kind == tool_kind::separator;
    const int length = separates ? win_dpi_scale_always(separator_length) : flat(rect::of(size_of(one))).width();
    // The first tool of a line stays there even if it is too long. At length 100 with buttons 26
    // long, three begin at 1, 27 and 53; the fourth would end at 105 and so begins the next line.
    if (plan.wraps && !separates && next.x > margin && next.x + length > plan.length) next = {margin, next.y + line};
    its.place = flat(rect::at(next, {length, line}));
    if (one.kind == tool_kind::drop_down && plan.splits_arrows)
        its.arrow = its.place.shrunk({.left = its.place.width() - win_dpi_scale_always(arrow_width)});
    next.x += length;
    length_ += length;
}

} // namespace zalvor
