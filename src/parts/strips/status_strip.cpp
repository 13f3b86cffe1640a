/*
 * Shows a row of short texts in a plain child window and tells the parent which of them was
 * pressed. The window's own data holds the parts and their rectangles as two lists in the same
 * order. Creating the strip, resizing it or changing a text that sets its part's width works the
 * rectangles out anew; painting, tips and presses only read them. The functions that take an id
 * change nothing, or return an empty value, if they find no strip or no such part.
 */
#include "parts/strips/status_strip.h"

#include "parts/etched_line.h"
#include "parts/scaling.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int padding = 6, padding_above = 3;
constexpr colour red_on_light = colour::hex(0xC01C28), red_on_dark = colour::hex(0xFF7B72);

struct status_strip {
    std::vector<status_part> parts;
    std::vector<rect> places;
};

// A part with columns keeps its width whatever its text is, while one without them shrinks to
// nothing when its text measures 0. With 12 columns, digits 7 wide and a padding that scales to 6,
// the result is 84 + 2 + 12 = 98.
int width_of(const status_part& part, const typeface& face) {
    const int text = part.columns > 0 ? part.columns * face.width(U"0") : face.width(part.text);
    constexpr int spare = 2; // advances are fractions, and a text that is cut shows it
    return text == 0 ? 0 : text + spare + 2 * win_dpi_scale_always(padding);
}

void lay_out_fields(window_id window) {
    status_strip& strip = os_data<status_strip>(window);
    const rect all = os_client_rect(window);
    const font face = os_text_style(window).face;
    // Without a stretching part, middle is the number of parts: the first loop below then does
    // nothing, and the second places them all from the left.
    const auto stretching = std::ranges::find(strip.parts, true, &status_part::stretches);
    const std::size_t middle = stretching - strip.parts.begin();
    strip.places.assign(strip.parts.size(), {});
    rect room = all;
    for (std::size_t i = strip.parts.size(); i-- > middle + 1;) {
        // In a room from 0 to 300, a part 60 wide gets 240 to 300, and the room left over ends at
        // 240. A part wider than the room would begin left of it, so the intersection cuts it, and
        // max keeps the room from turning inside out.
        strip.places[i] = room.shrunk({.left = room.width() - width_of(strip.parts[i], *face)}) & room;
        room.right = std::max(room.left, room.right - width_of(strip.parts[i], *face));
    }
    for (std::size_t i = 0; i < middle; ++i) {
        strip.places[i] = rect::at(room.corner(), {width_of(strip.parts[i], *face), room.height()}) & room;
        room.left = std::min(room.right, room.left + width_of(strip.parts[i], *face));
    }
    if (middle < strip.parts.size()) strip.places[middle] = room;
    os_invalidate(window);
}

colour warning_ink() {
    // The three channels are summed, so the limit is 384: a ground of 240, 240, 240 makes 720 and
    // takes the darker red, one of 32, 32, 32 makes 96 and takes the lighter.
    constexpr int half_light = 3 * 128;
    const colour ground = os_system_colour(system_colour::button_face);
    return ground.red + ground.green + ground.blue > half_light ? red_on_light : red_on_dark;
}

void paint(window_id window, canvas& on) {
    const status_strip& strip = os_data<status_strip>(window);
    const text_style usual = os_text_style(window);
    const rect all = os_client_rect(window);
    gfx_draw_etched_line(on, {}, {all.right, 0});
    for (std::size_t i = 0; i < strip.parts.size(); ++i) {
        text_style style = usual;
        if (strip.parts[i].stands_out) style.ink = warning_ink();
        const int beside = win_dpi_scale_always(padding);
        on.text(strip.places[i].shrunk({beside, etched_line_width, beside, 0}), strip.parts[i].text, style,
                {.down = alignment::centre, .one_line = true, .ellipsis = true});
    }
}

const status_part* part_at(window_id window, point at) {
    const status_strip& strip = os_data<status_strip>(window);
    const auto found = std::ranges::find_if(strip.places, [=](rect place) { return place.contains(at); });
    return found == strip.places.end() ? nullptr : &strip.parts[found - strip.places.begin()];
}

reply status_strip_procedure(message& m) {
    const window_id window = m.to;
    return m.handle([&](msg::paint& wanted) { paint(window, wanted.on); }, [&](msg::sized&) { lay_out_fields(window); },
                    [&](msg::mouse_move& move) {
                        const status_part* const part = part_at(window, move.at);
                        os_set_tip(window, part ? part->tip : U"");
                    },
                    [&](msg::mouse_down& press) {
                        // The press goes on unchanged, so its position still counts from the
                        // strip's corner, not the parent's.
                        if (const status_part* const part = part_at(window, press.at))
                            os_send(os_parent(window), strip_msg::status_pressed{window, part->id, press});
                    });
}

} // namespace

window_id strip_create_status(window_id parent, std::vector<status_part> parts) {
    const window_id strip =
        os_create_window({.kind = window_kind::plain, .parent = parent, .visible = true}, status_strip_procedure);
    if (strip == window_id::none) return strip;
    os_data<status_strip>(strip).parts = std::move(parts);
    lay_out_fields(strip);
    return strip;
}

int strip_status_height(window_id strip) {
    if (!os_is_window(strip)) return 0;
    return os_text_style(strip).face->metrics().height + 2 * win_dpi_scale_always(padding_above) + etched_line_width;
}

void strip_set_status(window_id window, int id, std::u32string_view text, bool stands_out) {
    status_strip* const strip = os_find_data<status_strip>(window);
    if (!strip) return;
    const auto part = std::ranges::find(strip->parts, id, &status_part::id);
    if (part == strip->parts.end() || (part->text == text && part->stands_out == stands_out)) return;
    part->text = text;
    part->stands_out = stands_out;
    // Only a part that is as wide as its text can move its neighbours. For the others the
    // rectangles stay right, and painting one of them again is enough.
    if (part->columns == 0 && !part->stretches) return lay_out_fields(window);
    os_invalidate(window, strip->places[part - strip->parts.begin()]);
}

std::u32string strip_status(window_id window, int id) {
    const status_strip* const strip = os_find_data<status_strip>(window);
    if (!strip) return {};
    const auto part = std::ranges::find(strip->parts, id, &status_part::id);
    return part == strip->parts.end() ? std::u32string() : part->text;
}

rect strip_status_rect(window_id window, int id) {
    const status_strip* const strip = os_find_data<status_strip>(window);
    if (!strip) return {};
    const auto part = std::ranges::find(strip->parts, id, &status_part::id);
    return part == strip->parts.end() ? rect{} : strip->places[part - strip->parts.begin()];
}

} // namespace zalvor
