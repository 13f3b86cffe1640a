/*
 * Draws a likeness of a GUI object in a small child window and keeps it up to date.
 * win_create_preview stores the object's number in the data of the new window and hooks the
 * object's window; a paint message seen there invalidates the preview, whose own paint calls
 * win_draw_object_preview. That chooses by class: fonts, images and menus are drawn from their
 * data, objects without a window through the draw routine of their class, the others from a
 * snapshot. As a snapshot makes the object paint too, is_taking_picture stops the hook from
 * starting the round again.
 */
#include "ide/properties/object_preview.h"

#include "gui/fonts/font_class.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct preview_state {
    object_number object = 0;
    window_id drawn_by{}; // the object's own window
    layer_id watcher{};
};

bool is_taking_picture = false; // which draws the object, too

// The 256 characters stand in 16 lines of 16; first / 16 is the number of the line, so the one
// that starts at 48 is drawn at 3 * height.
void draw_characters(canvas& on, const font& face) {
    constexpr char32_t in_a_line = 16, all = 256;
    const text_style style{.face = face, .ink = os_system_colour(system_colour::window_text)};
    const int height = face ? face->metrics().height : os_usual_font()->metrics().height;
    for (char32_t first = 0; first < all; first += in_a_line) {
        std::u32string line;
        // Codes below the space become spaces, which keeps the other characters in their columns.
        for (char32_t c = first; c < first + in_a_line; ++c) line += c < U' ' ? U' ' : c;
        on.text({0, int(first / in_a_line) * height}, line, style);
    }
}

void draw_images(canvas& on, object_number list, extent room) {
    point next;
    for (int i = 0; const image picture = img_list_picture(list, i); ++i) {
        on.picture(next, picture);
        next.x += picture->size().width;
        // The width of the next picture is taken to be that of this one. With pictures 16 wide and
        // room for 40, the second ends at 32, a third would end at 48, and so a new row begins.
        // The first picture of a row is drawn even if it is wider than the room.
        if (next.x + picture->size().width <= room.width) continue;
        next = {0, next.y + picture->size().height};
        if (next.y >= room.height) return;
    }
}

// The entries of a Menu stand below each other, those of a MenuBar beside each other.
void draw_menu(canvas& on, object_number object) {
    constexpr int margin = 4;
    const menu model = menu_model_of(object);
    menu_fill(*model);
    const bool is_bar = gui_is(object, gui_class::menu_bar);
    point next{margin, margin};
    for (const menu_item& item : model->items) {
        const text_style style{.face = item.face ? item.face : os_usual_font(),
                               .ink = item.ink.value_or(os_system_colour(system_colour::menu_text))};
        std::u32string text = item.checked ? U"✓ " + item.text : item.text;
        if (item.separator) text = U"————";
        // The step to the next entry comes from this measure: in a bar the width plus 8, in a menu
        // the height plus 4. The check mark is part of the text by now and is measured with it.
        const extent size = style.face->measure(text);
        on.text(rect::at(next, size), text, style, {.mnemonics = true});
        (is_bar ? next.x : next.y) += margin + (is_bar ? size.width + margin : size.height);
    }
}

void draw_window(canvas& on, window_id window, extent room) {
    is_taking_picture = true;
    const image picture = os_snapshot(window);
    is_taking_picture = false;
    if (!picture) return;
    const extent own = picture->size();
    // The 1.0 keeps small windows from being enlarged. One of 400 by 200 in a room of 100 by 100
    // gets min(1, 0.25, 0.5) = 0.25 and is drawn as 100 by 50.
    const double shrink = std::min({1.0, double(room.width) / own.width, double(room.height) / own.height});
    on.picture(rect::of({int(own.width * shrink), int(own.height * shrink)}), picture, rect::of(own));
}

// What is drawn on its parent: lines, shapes, texts, fields of a status bar.
void draw_without_window(canvas& on, object_number object) {
    constexpr int margin = 10;
    const rect place = gfx_is_shape(object) ? gfx_object_box(object) : gui_object_pixel_rect(object);
    on.save();
    // Moves the object's corner to (10, 10), wherever it lies on its parent: for a corner at (200,
    // 50) the shift is (-190, -40).
    on.translate(point{margin, margin} - place.corner());
    gui_run_routine(object, &class_routines::draw, on);
    on.restore();
}

bool is_drawn_on_parent(const gui_record& record) {
    // A class without a draw routine of its own takes that of the nearest base that has one. An
    // object with a window is never drawn this way.
    const class_routines* of = record.window == window_id::none ? gui_routines_of(record.class_code) : nullptr;
    while (of && !of->draw) of = of->base;
    return of != nullptr;
}

void win_draw_object_preview(canvas& on, object_number object, extent room) {
    const gui_record* const record = pock_object_record_or_null(object);
    // The object may have gone since the preview was made; the preview then stays blank.
    if (!record) return;
    switch (record->class_code) {
    case gui_class::font: return draw_characters(on, win_font_of(object));
    case gui_class::image_list: return draw_images(on, object, room);
    case gui_class::menu_bar:
    case gui_class::menu: return draw_menu(on, object);
    case gui_class::bitmap:
    case gui_class::icon:
    case gui_class::metafile: return on.picture(point{}, gui_image_of(gui_object_space(object), room));
    case gui_class::cursor: return on.picture(point{}, gui_native<cursor>(object).picture);
    default:
        return is_drawn_on_parent(*record) ? draw_without_window(on, object) : draw_window(on, record->window, room);
    }
}

reply preview_procedure(message& m) {
    return m.handle(
        [&](msg::paint& paint) {
            win_draw_object_preview(paint.on, os_data<preview_state>(m.to).object, os_client_rect(m.to).size());
        },
        [&](msg::destroying&) {
            const preview_state& state = os_data<preview_state>(m.to);
            // The object's window can end before the preview does, and its hook with it. If it is
            // still there, the hook must go now, as it names the preview's window.
            if (os_is_window(state.drawn_by)) os_drop_procedure(state.drawn_by, state.watcher);
        });
}

} // namespace

bool win_can_preview(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record || object == root_object) return false;
    using enum gui_class;
    const gui_class of = record->class_code;
    // These classes match the cases of win_draw_object_preview; a class added there is needed here
    // too.
    return of == font || of == image_list || of == menu || of == menu_bar || of == bitmap || of == icon ||
           of == metafile || of == cursor || is_drawn_on_parent(*record) ||
           (record->window != window_id{} && os_window_kind(record->window) != window_kind::mailbox);
}

window_id win_create_preview(window_id parent, int id, object_number object) {
    const window_id preview =
        os_create_window({.kind = window_kind::plain, .parent = parent, .id = id, .visible = true}, preview_procedure);
    const window_id drawn_by = gui_object_hwnd(gui_window_object_of(object));
    preview_state& state = os_data<preview_state>(preview);
    state = {object, drawn_by};
    // With nothing to hook, the preview still draws itself when it is asked to paint, but does not
    // follow the object. The watcher stays unset, which is why the destroying handler tests
    // drawn_by first.
    if (!os_is_window(drawn_by)) return preview;
    state.watcher = os_push_procedure(drawn_by, [preview](message& m) {
        if (m.is<msg::paint>() && !is_taking_picture) os_invalidate(preview);
        return m.pass();
    });
    return preview;
}

} // namespace zalvor
