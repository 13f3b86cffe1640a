// The frame of a field that has buttons at one end. They lie outside its client area, so the field itself needn't know
// of them; but the mouse comes over them as it does over the field.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/window.h"

namespace zalvor {

class field_frame {
  public:
    static constexpr window_style style{.edge = border::none}; // for its window

    field_frame(object_number field, int buttons_width, bool buttons_at_left);

    rect buttons() const; // in the client's coordinates, like the canvas that they are drawn on
    bool is_press_on_buttons(message& m) const;
    void serve(message& m, const std::function<void(canvas&)>& draw_buttons) const; // it is still to be passed

  private:
    object_number field;
    window_id window;
    int width;
    bool at_left;

    bool has_border() const;
    margins widths() const;
    void paint(msg::paint_frame& frame, const std::function<void(canvas&)>& draw_buttons) const;
};

int ctl_field_arrow_width();
void ctl_field_frame_changed(object_number field);

} // namespace zalvor
