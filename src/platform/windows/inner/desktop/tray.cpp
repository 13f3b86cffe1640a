/*
 * Makes a tray icon on a desktop display and gives null on others.
 */
#include "platform/windows/desktop/tray.h"

#include "platform/windows/window_record.h"

namespace zalvor {

std::unique_ptr<tray_icon> os_make_tray_icon(window_id told) {
    return os_display() == display::desktop ? the_backend()->make_tray_icon(told) : nullptr;
}

} // namespace zalvor
