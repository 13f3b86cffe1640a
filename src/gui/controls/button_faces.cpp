/*
 * Works out what a button looks like from its pictures, once as images for its own window and once
 * drawn straight into a cell. In both, BtnPix comes first and supplies the whole face; Picture is
 * drawn by draw_own_picture inside the button's area. Inactive buttons take their own BtnPix
 * image, while in a window a Picture is faded instead.
 */
#include "gui/controls/button_faces.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/windows/object_look.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// The inactive image wins over down. Null means that there is no BtnPix or no image behind the
// item, and callers then try something else.
image picture_for_state(object_number button, bool down) {
    enum { normal, pressed, inactive };
    const held three = gui_stored(button, prop::btn_pix);
    if (!three) return nullptr;
    if (!settings_of(button).active) return gui_image_of(three->items()[inactive]);
    return gui_image_of(three->items()[down ? pressed : normal]);
}

// It leaves the edge free, unless the button is just as large as it is.
void draw_own_picture(canvas& on, rect whole, object_number button) {
    const image picture = gui_image_of(gui_stored(button, prop::picture));
    ctl_draw_picture(on, button,
                     picture && picture->size() == whole.size() ? whole : whole.shrunk(os_metric(metric::edge)));
}

// Divides the opacity by three and leaves the colours alone, so clear pixels stay clear.
void fade(pixel_grid& picture) {
    constexpr int faintness = 3;
    for (int y = 0; y < picture.size().height; ++y)
        for (colour& pixel : picture.row(y)) pixel.opacity /= faintness;
}

void ctl_draw_cell_check(canvas& on, rect cell, const gui_settings& of, look_state state, std::u32string_view caption,
                         const text_style& ink) {
    constexpr int margin = 4;
    // In a cell 21 high, a mark of 13 starts (21 - 13) / 2 = 4 below the top. At the left, the
    // text begins 13 + 4 = 17 from the cell's edge.
    const int size = os_metric(metric::check_box_size), top = cell.top + (cell.height() - size) / 2;
    const bool at_right = of.align == gui_align::left; // Align says where the text stands
    const rect mark = rect::at({at_right ? cell.right - size : cell.left, top}, {size, size});
    on.draw_part(of.style_code == gui_style::radio ? look_part::radio_button : look_part::check_box, mark, state);
    on.text(cell.shrunk({at_right ? margin : size + margin, 0, 0, 0}), caption, ink,
            {.down = alignment::centre, .mnemonics = true});
}

} // namespace

bool ctl_button_has_picture(object_number button) {
    return gui_stored(button, prop::btn_pix) || gui_stored(button, prop::picture);
}

// With BtnPix, a button whose State is on has the pressed image for both faces. An empty face
// means that there is no picture to show.
button_face ctl_button_face(object_number button) {
    if (const image up = picture_for_state(button, settings_of(button).state))
        return {up, picture_for_state(button, true), true};
    if (!gui_stored(button, prop::picture)) return {};
    const rect whole = os_client_rect(gui_object_hwnd(button));
    // Made as large as the client area, so the face must be built again when the window's size
    // changes.
    const image face = os_make_image(whole.size(), colours::clear);
    if (!face) return {};
    draw_own_picture(*os_draw(face), whole, button);
    if (!settings_of(button).active) fade(*face);
    return {face};
}

// Whether the button is down comes from the caller's state and not from the record, while Active
// is still read from the record. A BtnPix without a usable image falls through to the drawn push
// button.
void ctl_draw_cell_button(canvas& on, rect cell, object_number button, look_state state, std::u32string_view caption,
                          const text_style& ink) {
    on.save();
    // Keeps large pictures and long captions out of the neighbouring cells; restore lifts it
    // again.
    on.clip(cell);
    if (const image whole = picture_for_state(button, state.checked)) {
        on.picture(cell.corner(), whole);
    } else if (settings_of(button).style_code == gui_style::push || ctl_button_has_picture(button)) {
        on.draw_part(look_part::push_button, cell, state);
        draw_own_picture(on, cell, button);
        on.text(cell, caption, ink, {alignment::centre, alignment::centre});
    } else {
        ctl_draw_cell_check(on, cell, settings_of(button), state, caption, ink);
    }
    on.restore();
}

} // namespace zalvor
