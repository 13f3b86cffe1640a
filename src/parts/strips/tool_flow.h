// Where the tools of a strip lie: one behind another, in lines of one thickness, as arithmetic alone. An upright strip
// is worked out as if it lay flat.
#pragma once

#include "platform/windows/geometry.h"

#include <span>
#include <vector>

namespace zalvor {

enum class tool_kind { push, check, radio, drop_down, separator, menu_title, control };

struct tool_size {
    tool_kind kind;
    bool shown = true;
    extent caption = {};  // empty: it has none
    extent contents = {}; // a button's picture, or the control itself
};

struct tool_place {
    rect place = {}; // empty while it is hidden
    rect arrow = {}; // the part of it that drops a menu down, if it is split
};

struct tool_flow_plan {
    int length = 0; // of the strip: where it wraps
    int text_height = 0;
    int before = 0; // room above the first line
    bool upright = false, wraps = false;
    bool captions_beside = false;  // the pictures, not below them
    bool splits_arrows = true;     // off the drop-down buttons
    bool lines_up_captions = true; // one without a picture keeps room for it
};

class tool_flow {
  public:
    tool_flow(const tool_flow_plan& plan, std::span<const tool_size> tools);

    const std::vector<tool_place>& places() const { return places_; } // of all, in their order
    extent picture_size() const { return picture; }                   // the room that each button keeps for one
    int thickness() const;
    int length() const { return length_; } // that all would take in one line

    bool append(const tool_size& one); // false: the others would have to change

  private:
    tool_flow_plan plan;
    std::vector<tool_place> places_;
    extent picture, button; // all buttons have one size, save those whose captions stand beside their pictures
    int line = 0, length_ = 0;
    point next;

    rect flat(rect area) const { return plan.upright ? area.transposed() : area; }
    extent own_size(const tool_size& one) const;
    extent size_of(const tool_size& one) const;
    int line_for(const tool_size& one) const;
    void put(const tool_size& one);
};

// Round a button's contents; between its picture and caption; round a control.
struct tool_margins {
    int padding, caption_gap, control_gap;
};
tool_margins tool_usual_margins();

rect tool_control_rect(rect place, extent wanted); // of a control, in the room that it got

} // namespace zalvor
