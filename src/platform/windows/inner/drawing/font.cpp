/*
 * Passes font requests to the backend and gives an empty or false answer when there is none.
 */
#include "platform/windows/drawing/font.h"

#include "platform/windows/window_record.h"

namespace zalvor {

font os_make_font(const font_plan& plan) { return the_backend() ? the_backend()->make_font(plan) : nullptr; }

font os_usual_font() {
    // Made at the first call and then kept, so later calls get that same result.
    static const font& usual = *new font(os_make_font({}));
    return usual;
}

std::vector<font_plan> os_font_faces() {
    return the_backend() ? the_backend()->font_faces() : std::vector<font_plan>{};
}

bool os_add_font_file(std::u32string_view path) { return the_backend() && the_backend()->add_font_file(path); }

} // namespace zalvor
