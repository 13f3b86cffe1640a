#include "gui/forms/form_class.h"

#include "gui/events/signalling.h"
#include "gui/objects/object_life.h"
#include "gui/windows/window_class.h"

namespace zalvor {

namespace {

reply swin_form_wndproc(object_number object, message& m) {
    return m.handle([&](msg::close_asked&) {
        if (!evt_signal_event({gui_event::close, object})) pock_close_object(object);
    });
}

void create(const creation& made) {
    gui_create_window(made.object, {.style = {.edge = border::none}, .top_level = true}, swin_form_wndproc);
}

} // namespace

const class_routines form_routines{.base = &window_routines, .create = create};

} // namespace zalvor
