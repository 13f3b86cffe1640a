#include "parts/greeting.h"

#include "codes/err.h"
#include "gui/objects/object_files.h"
#include "parts/pictures/dib_formats.h"
#include "platform/windows/canvas.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

window_id greeting = window_id::none;

std::u32string setting(const char* name) { return utf32_from_utf8(cfg_get_setting(name).value_or("")); }

image picture_in(std::u32string file) {
    if (file.find(U'/') == file.npos) file = setting("ZALVOR") + U'/' + file;
    std::optional<std::string> bytes;
    if (err_guard([&] { bytes = gui_file_contents(file); }) || !bytes) return nullptr;
    const dib bitmap = dib_from_bmp(*bytes);
    return bitmap ? bitmap.pixels : img_gdip_bytes_to_dib(*bytes).pixels;
}

} // namespace

void swin_greeting(bool show, std::optional<std::u32string> file) {
    constexpr int running_as_service = 2;
    if (!show) return os_destroy_window(std::exchange(greeting, window_id::none));
    if (os_is_window(greeting) || cfg_get_int("RunAsService", 0) >= running_as_service) return;
    if (!file || file->empty()) file = setting("GREET_BITMAP");
    const image picture = file->empty() || !os_can_make_windows() ? nullptr : picture_in(*file);
    if (!picture) return;
    const point corner = os_screens().front().area.centre() - rect::of(picture->size()).centre();
    greeting = os_create_window(
        {.kind = window_kind::plain, .place = rect::at(corner, picture->size()), .style = {.pop_up = true}},
        [picture](message& m) { return m.handle([&](msg::paint& paint) { paint.on.picture(point{}, picture); }); });
    os_show_window(greeting, false);
    os_update(greeting);
}

} // namespace zalvor
