#include "gui/objects/object_services.h"

#include "gui/docking/dock_store.h"
#include "gui/fonts/font_methods.h"
#include "gui/fonts/object_fonts.h"
#include "gui/methods/common_methods.h"
#include "gui/windows/placement.h"

namespace zalvor {

namespace {

void restore_layout(object_number object) {
    gui_place_as_saved(object);
    win_dock_restore_object_layout(object);
}

} // namespace

const object_services gui_services{.method = evt_common_method,
                                   .give_font = win_give_font,
                                   .font_set = win_set_fontobj,
                                   .font_changed = win_refresh_font_users,
                                   .font_value = win_font_value,
                                   .store_layout = win_dock_save_object_layout,
                                   .restore_layout = restore_layout};

} // namespace zalvor
