#include "gui/screens/sm_class.h"

#include "gui/common/window_class.h"
#include "gui/objects/object_tree.h"
#include "gui/screens/cell_window.h"
#include "gui/screens/form_screen.h"

namespace zalvor {

namespace {

// The latest object that was made shows the screen; the others are empty.
class object_display : public cell_window {
    window_id window() override { return gui_object_hwnd(object); }
    void fill(extent pixels) { // as its parent lays it out
        const extent cells = cells_within(pixels);
        fit({std::max(1, cells.width), std::clamp(cells.height, 1, most_screen_rows)});
    }

  public:
    object_number object = 0;
    void hide() override { show(screen_picture(size_), {}); }
    void adopt(object_number sm) {
        object = sm;
        fill(os_client_rect(window()).size());
    }
    reply take(message& m) {
        if (const auto* const sized = m.as<msg::sized>()) {
            fill(sized->to);
            scr_sm_changed();
        }
        return serve(m);
    }
} sm_display;

form_display* display_of_object() { return sm_display.object ? &sm_display : nullptr; }

reply sm_procedure(object_number object, message& m) {
    return object == sm_display.object ? sm_display.take(m) : m.pass();
}

// A form keeps Tab, Enter and more for itself. While ⎕SR reads the screen, they belong to the screen.
reply all_keys(message& m) { return m.is<msg::key_down>() ? sm_display.serve(m) : m.pass(); }

void create_sm(const creation& made) {
    os_push_procedure(gui_create_window(made.object, {}, sm_procedure), all_keys);
    sm_display.adopt(made.object);
    scr_object_display = display_of_object;
    scr_sm_changed();
}

void destroy_sm(object_number object) {
    if (object != sm_display.object) return;
    sm_display.object = 0;
    scr_display_closed();
}

} // namespace

const class_routines sm_routines{.base = &window_routines, .create = create_sm, .destroy = destroy_sm};

object_number scr_hosting_form() {
    object_number around = sm_display.object;
    while (around != 0 && !gui_is(around, gui_class::form)) around = pock_object_record(around).parent;
    return around;
}

} // namespace zalvor
