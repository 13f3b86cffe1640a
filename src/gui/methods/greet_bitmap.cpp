/*
 * Shows or removes the start-up picture for a method call. The first item of the call decides
 * between the two, and the file comes from the second item or from a setting. Its bytes are
 * decoded to pixels, which go to the window; a file that gives no pixels changes nothing on the
 * screen.
 */
#include "gui/methods/greet_bitmap.h"

#include "codes/err.h"
#include "gui/events/event_message.h"
#include "gui/objects/object_files.h"
#include "parts/greeting.h"
#include "parts/pictures/dib_formats.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

std::u32string setting(const char* name) { return utf32_from_utf8(cfg_get_text(name)); }

// A bare name lies in the installation's folder. What cannot be read shows nothing.
image picture_in(std::u32string file) {
    // Only a forward slash makes it a path: with ZALVOR as /opt/z, "a.bmp" becomes "/opt/z/a.bmp".
    if (file.find(U'/') == file.npos) file = setting("ZALVOR") + U'/' + file;
    std::optional<std::string> bytes;
    if (err_guard([&] { bytes = gui_file_contents(file); }) || !bytes) return nullptr;
    const dib bitmap = dib_from_bmp(*bytes);
    // Bytes that give no bitmap as a BMP get a second try with the GDI+ decoder.
    return bitmap ? bitmap.pixels : img_gdip_bytes_to_dib(*bytes).pixels;
}

} // namespace

// Without a name, that of the setting GREET_BITMAP.
void evt_greet_bitmap(method_call& call) {
    constexpr word show_item = first_parameter_position + 1, file_item = show_item + 1;
    constexpr int running_as_service = 2;
    // A missing item counts as 0. This stands before the test for a service, so the picture can be
    // removed there too.
    if (!evt_message_int(call, show_item, 0)) return win_end_greeting();
    if (cfg_get_int("RunAsService", 0) >= running_as_service) return;
    std::u32string file = evt_message_text(call, file_item).value_or(U"");
    if (file.empty()) file = setting("GREET_BITMAP");
    if (const image picture = file.empty() || !os_can_make_windows() ? nullptr : picture_in(file))
        win_show_greeting(picture);
}

} // namespace zalvor
