#include "ide/properties/object_preview.h"

#include "gui/fonts/font_class.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/style_words.h"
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

void draw_characters(canvas& on, const font& face) {
    constexpr char32_t in_a_line = 16, all = 256;
    const text_style style{.face = face, .ink = os_system_colour(system_colour::window_text)};
    const int height = face ? face->metrics().height : os_usual_font()->metrics().height;
    for (char32_t first = 0; first < all; first += in_a_line) {
        std::u32string line;
        for (char32_t c = first; c < first + in_a_line; ++c) line += c < U' ' ? U' ' : c;
        on.text({0, int(first / in_a_line) * height}, line, style);
    }
}

void draw_images(canvas& on, object_number list, extent room) {
    point next;
    for (int i = 0; const image picture = img_list_picture(list, i); ++i) {
        on.picture(next, picture);
        next.x += picture->size().width;
        if (next.x + picture->size().width <= room.width) continue;
        next = {0, next.y + picture->size().height};
        if (next.y >= room.height) return;
    }
}

void draw_menu(canvas& on, object_number menu) {
    constexpr int margin = 4;
    const text_style style{.face = os_usual_font(), .ink = os_system_colour(system_colour::menu_text)};
    point next{margin, margin};
    for (const object_number item : gui_children(menu)) {
        const bool is_checked = win_style_flag(settings_of(item), prop::checked);
        const std::u32string caption =
            gui_is(item, gui_class::separator) ? std::u32string(U"————") : gui_stored_text(item, prop::caption);
        on.text({next.x, next.y, INT16_MAX, next.y + style.face->metrics().height},
                (is_checked ? U"✓ " : U"") + caption, style, {.mnemonics = true});
        next.y += style.face->metrics().height + margin;
    }
}

void draw_window(canvas& on, window_id window, extent room) {
    is_taking_picture = true;
    const image picture = os_snapshot(window);
    is_taking_picture = false;
    if (!picture) return;
    const extent own = picture->size();
    const double shrink = std::min({1.0, double(room.width) / own.width, double(room.height) / own.height});
    on.picture(rect::of({int(own.width * shrink), int(own.height * shrink)}), picture, rect::of(own));
}

void win_draw_object_preview(canvas& on, object_number object, extent room) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record) return;
    switch (record->class_code) {
    case gui_class::font: return draw_characters(on, win_font_of(object));
    case gui_class::image_list: return draw_images(on, object, room);
    case gui_class::menu: return draw_menu(on, object);
    case gui_class::bitmap:
    case gui_class::icon:
    case gui_class::metafile: return on.picture(point{}, gui_image_of(gui_object_space(object), room));
    case gui_class::cursor: return on.picture(point{}, gui_native<cursor>(object).picture);
    default: return draw_window(on, record->window, room);
    }
}

reply preview_procedure(message& m) {
    return m.handle(
        [&](msg::paint& paint) {
            win_draw_object_preview(paint.on, os_data<preview_state>(m.to).object, os_client_rect(m.to).size());
        },
        [&](msg::destroying&) {
            const preview_state& state = os_data<preview_state>(m.to);
            if (os_is_window(state.drawn_by)) os_drop_procedure(state.drawn_by, state.watcher);
        });
}

} // namespace

bool win_can_preview(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record || object == root_object) return false;
    using enum gui_class;
    const gui_class of = record->class_code;
    return of == font || of == image_list || of == menu || of == bitmap || of == icon || of == metafile ||
           of == cursor || (record->window != window_id{} && os_window_kind(record->window) != window_kind::mailbox);
}

window_id win_create_preview(window_id parent, int id, object_number object) {
    const window_id preview =
        os_create_window({.kind = window_kind::plain, .parent = parent, .id = id, .visible = true}, preview_procedure);
    const window_id drawn_by = gui_object_hwnd(object);
    preview_state& state = os_data<preview_state>(preview);
    state = {object, drawn_by};
    if (!os_is_window(drawn_by)) return preview;
    state.watcher = os_push_procedure(drawn_by, [preview](message& m) {
        if (m.is<msg::paint>() && !is_taking_picture) os_invalidate(preview);
        return m.pass();
    });
    return preview;
}

} // namespace zalvor
