/*
 * Paints a form, with the forms inside it, into a picture of cells. scr_draw_region starts with
 * the whole picture as the clip, and each sub-form is drawn by the same method within the visible
 * part of its field. A field is filled first, then its contents are written and at last it is
 * highlighted, each step overwriting the one before. Fields are drawn in their order, so a later
 * one covers an earlier one where they overlap.
 */
#include "gui/screens/form/form_picture.h"

#include "gui/screens/form/field_dates.h"
#include "gui/screens/form/field_numbers.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

class form_painter {
    screen_picture& on_;
    const std::vector<lit_field>& lit_;

    // With more than one attribute the index must lie within them; otherwise it doesn't matter.
    static video colours_of(const form_field& field, std::size_t index) {
        if (field.attributes.empty()) return 0;
        return field.attributes.size() == 1 ? field.attributes.front() : field.attributes[index];
    }

    void fill(rect area, video colours) {
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x) on_.at({x, y}) = {U' ', colours};
    }

    // Of the contents at that place on the screen, so much as shows.
    void write_row(std::u32string_view text, point start, rect visible, auto&& colours) {
        // A scrolled row may start left of the field: with start at -2 and the visible part from
        // 0, the first character shown is the third.
        for (int x = std::max(start.x, visible.left); x < std::min(start.x + int(text.size()), visible.right); ++x) {
            const char32_t c = text[std::size_t(x - start.x)];
            on_.at({x, start.y}) = {c < U' ' ? U' ' : c, colours(std::size_t(x - start.x))};
        }
    }

    void draw_contents(const form_field& field, point origin, rect visible) {
        const extent size = field.contents();
        const int end = std::min(visible.bottom, origin.y + size.height);
        for (int y = std::max(visible.top, origin.y); y < end; ++y) {
            // Not negative, as y starts no higher than the origin. With the origin at -3, screen
            // row 0 shows row 3.
            const auto row = std::size_t(y - origin.y);
            if (field.has_items())
                write_row(scr_item_as_text(field, row), {origin.x, y}, visible,
                          [&](std::size_t) { return colours_of(field, row); });
            else
                write_row(field.lines[row], {origin.x, y}, visible, [&](std::size_t column) {
                    // Attributes of characters run row by row: at width 10, row 2 and column 3
                    // have number 23.
                    return colours_of(field, row * std::size_t(size.width) + column);
                });
        }
    }

    void light(const form_field& field, rect visible) {
        // Found by address, so the list must point to the very fields being drawn, not to copies.
        const auto found = std::ranges::find(lit_, &field, &lit_field::field);
        constexpr std::int32_t no_highlight = -1;
        // A highlight of -1 means none, while a field that gives none gets the usual colours,
        // number 0.
        if (found == lit_.end() || field.highlight == no_highlight) return;
        // The row is one of the screen, not of the contents. If it is scrolled out of sight,
        // nothing is left to light.
        if (field.is(behaviour::by_rows))
            visible = visible & rect{visible.left, found->row, visible.right, found->row + 1};
        for (int y = visible.top; y < visible.bottom; ++y)
            for (int x = visible.left; x < visible.right; ++x)
                on_.at({x, y}).colours = video(field.highlight.value_or(0));
    }

  public:
    form_painter(screen_picture& on, const std::vector<lit_field>& lit) : on_(on), lit_(lit) {}

    void draw(const screen_form& form, point origin, rect clip) {
        for (const form_field& field : form.fields) {
            // Areas are relative to their form, so they are moved to the screen before clipping.
            const rect visible = field.area.moved(origin) & clip;
            if (visible.empty()) continue;
            fill(visible, colours_of(field, 0));
            // The visible part becomes the clip of the inner form, which therefore can't paint
            // outside its field.
            if (field.inner)
                draw(*field.inner, origin + field.origin, visible);
            else
                draw_contents(field, origin + field.origin, visible);
            light(field, visible);
        }
    }
};

} // namespace

void scr_draw_region(screen_picture& on, const screen_form& form, const std::vector<lit_field>& lit) {
    form_painter(on, lit).draw(form, {}, rect::of(on.size()));
}

// The result is exactly as wide as the field, padded with blanks. A text or date that is too long
// becomes asterisks instead of being cut, as part of a date could pass for another.
std::u32string scr_item_as_text(const form_field& field, std::size_t row) {
    if (field.is_numeric()) return scr_draw_number(field, row, quad_pp());
    const auto width = std::size_t(field.area.width());
    const field_item& item = field.items[row];
    std::u32string text = item.is_text ? item.text : scr_format_date(item.number, scr_date_pattern(field.type));
    if (text.size() > width) return std::u32string(width, U'*');
    text.resize(width, U' ');
    return text;
}

} // namespace zalvor
