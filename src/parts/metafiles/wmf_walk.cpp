/*
 * Goes through records one after another, checks that each keeps to its length, and keeps the
 * state that a playing device would have: settings, saved states and the table of objects. Each
 * record is first tried as a drawing and, if it is none, as a setting. Drawings go to the visitor
 * with the state of that moment, while the survey gathers what the writers of files and enclosures
 * need. Without a visitor the walk only checks and measures.
 */
#include "parts/metafiles/wmf_walk.h"

#include "parts/pictures/dib_formats.h"
#include "runtime/text/utf.h"

#include <set>
#include <utility>
#include <variant>

namespace zalvor::wmf {

namespace {

using object = std::variant<std::monostate, pen, brush, font_plan>; // the first: one that we have no use for

std::u32string widened(std::string_view latin1) {
    std::u32string text;
    // The unsigned type keeps bytes above 127 from turning negative: E9 becomes U+00E9.
    for (const unsigned char c : latin1) text += c;
    return text;
}

pen read_pen(reader& in) {
    // Higher bits of the style are dropped, and a style past the known ones is taken as solid.
    constexpr int style_bits = 15;
    const int style = in.word() & style_bits, width = std::abs(in.x_and_y().x);
    return {in.shade(), width, style <= int(line_style::inside_frame) ? line_style(style) : line_style::solid};
}

brush read_brush(reader& in) {
    const int style = in.word();
    const colour ink = in.shade();
    // The sum is capped at the last hatch, so an unknown number cannot make a value outside the
    // enumeration.
    const int hatch = std::min(in.count() + int(fill_style::horizontal), int(fill_style::diagonal_cross));
    if (style == solid) return {ink, fill_style::solid};
    return {ink, style == hatched ? fill_style(hatch) : fill_style::none};
}

brush read_tile(reader& in) {
    in.two_words();
    // If the bitmap cannot be read the tile is empty, and the style makes the brush paint nothing.
    return {.style = fill_style::none, .tile = dib_from_packed(in.rest).pixels};
}

font_plan read_font(reader& in) {
    enum { italic, underline, struck_out, pitch = 7, flag_count };
    font_plan plan;
    plan.height = in.x_and_y().x;
    plan.rotation = in.x_and_y().x;
    plan.weight = in.word();
    // The name is taken from the rest without reading on, so a record may end before all 32 bytes
    // of it.
    const std::string_view flags = in.bytes(flag_count), name = in.rest.substr(0, face_bytes);
    // Without this return a short record would have the flags below read past their end.
    if (in.ran_out) return plan;
    plan.italic = flags[italic], plan.underline = flags[underline], plan.struck_out = flags[struck_out];
    plan.fixed = flags[pitch] & fixed_pitch;
    plan.face = utf32_from_utf8(name.substr(0, name.find('\0')));
    return plan;
}

rect read_corners(reader& in) {
    // Corners are stored backwards: bottom, right, top, left.
    const point far = in.y_and_x(), near = in.y_and_x();
    return {near.x, near.y, far.x, far.y};
}

rect read_size_and_corner(reader& in) {
    const point size = in.y_and_x();
    return rect::at(in.y_and_x(), {size.x, size.y});
}

std::vector<point> read_points(reader& in, std::size_t count) {
    std::vector<point> points;
    while (points.size() < count && !in.ran_out) points.push_back(in.x_and_y());
    return points;
}

drawing read_polygons(reader& in) {
    drawing made{record::polygons};
    std::size_t all = 0;
    // The lengths of all rings come first, then the points of all of them in one run.
    for (int count = in.count(); count > 0 && !in.ran_out; --count) all += made.rings.emplace_back(in.count());
    made.points = read_points(in, all);
    return made;
}

drawing read_picture(reader& in, record kind) { // we show all of it, whatever part is asked for
    const std::uint32_t mode = in.two_words();
    if (kind == record::picture) in.word();
    // The source rectangle is read just to get past it to the one on the canvas. What remains
    // after that is the bitmap.
    read_size_and_corner(in);
    const rect box = read_size_and_corner(in);
    return {.kind = record::picture, .box = box, .packed_dib = in.rest, .copy_mode = mode};
}

class walker {
  public:
    state now;

    // Gives nothing for a record that does not draw, without having read from it, so that
    // read_setting() finds its parameters untouched. A fill with another mode also gives nothing
    // and is then ignored there.
    std::optional<drawing> read_drawing(record kind, reader& in) {
        switch (kind) {
        case record::line_to: {
            // The line starts at the old position and leaves its end as the new one.
            const point from = std::exchange(now.position, in.y_and_x());
            return drawing{kind, {from, now.position}};
        }
        case record::polyline:
        case record::polygon: return drawing{kind, read_points(in, in.count())};
        case record::polygons: return read_polygons(in);
        case record::fill:
            if (in.two_words() != copy_mode::brush) return {};
            return drawing{.kind = kind, .box = read_size_and_corner(in)};
        case record::rectangle:
        case record::ellipse: return drawing{.kind = kind, .box = read_corners(in)};
        case record::round_rectangle: return drawing{.kind = kind, .points = {in.y_and_x()}, .box = read_corners(in)};
        case record::arc:
        case record::chord:
        case record::pie: {
            const point end = in.y_and_x(), start = in.y_and_x();
            // The record has the end before the start; they are turned round here, as the player
            // expects the start first.
            return drawing{.kind = kind, .points = {start, end}, .box = read_corners(in)};
        }
        case record::text: {
            const std::string_view narrow = in.bytes(in.count());
            return text_at(in.y_and_x(), narrow);
        }
        case record::placed_text: return read_placed_text(in);
        case record::picture:
        case record::copied_picture: return read_picture(in, kind);
        default: return {};
        }
    }

    void read_setting(record kind, reader& in) {
        switch (kind) {
        case record::save: return saved.push_back(now);
        case record::restore: return restore(in.word());
        case record::escape: return read_comment(in);
        case record::window_origin: now.origin = in.y_and_x(); return;
        case record::window_extent: now.span = in.y_and_x(); return;
        // The clip can only shrink here; a restore is what widens it.
        case record::clip: now.clip = now.clip ? *now.clip & read_corners(in) : read_corners(in); return;
        case record::ground_colour: now.ground = in.shade(); return;
        case record::ground_mode: now.is_opaque = in.word() != transparent; return;
        case record::mix: now.mix = raster_op(in.word()); return;
        case record::text_colour: now.ink = in.shade(); return;
        case record::text_align: now.text_align = in.word(); return;
        case record::move_to: now.position = in.y_and_x(); return;
        case record::make_pen: return enter(read_pen(in));
        case record::make_brush: return enter(read_brush(in));
        case record::make_tile: return enter(read_tile(in));
        case record::make_font: return enter(read_font(in));
        case record::make_palette:
        case record::make_old_tile:
        // An object of no use still takes a place, or the numbers of later objects would be off.
        case record::make_region: return enter({});
        case record::select: return select(in.count());
        case record::discard: return discard(in.count());
        default: return;
        }
    }

    void complete(survey& found) const {
        // Freed places are used again before the table grows, so its size is the largest number of
        // objects held at once.
        found.most_objects = objects.size();
        found.saves_left = saved.size();
        for (std::size_t place = 0; place < objects.size(); ++place)
            if (!free_places.contains(place)) found.objects_left.push_back(int(place));
    }

  private:
    std::vector<state> saved;
    std::vector<object> objects;
    std::set<std::size_t> free_places;
    std::optional<std::u32string> whole_text; // of the next text record

    void enter(object made) { // in the lowest place that is free
        if (free_places.empty()) return objects.push_back(std::move(made));
        // With 0 and 2 free out of three places, new objects go to 0, then 2, then 3. Select and
        // discard records count on this numbering.
        objects[free_places.extract(free_places.begin()).value()] = std::move(made);
    }

    void select(std::size_t place) {
        // Numbers beyond the table are ignored. The state gets a copy, so a later discard does not
        // change what is in use.
        if (place >= objects.size()) return;
        if (const pen* const edge = std::get_if<pen>(&objects[place])) now.edge = *edge;
        if (const brush* const inside = std::get_if<brush>(&objects[place])) now.inside = *inside;
        if (const font_plan* const face = std::get_if<font_plan>(&objects[place])) now.face = *face;
    }

    void discard(std::size_t place) {
        if (place >= objects.size()) return;
        objects[place] = {};
        free_places.insert(place);
    }

    void restore(int which) { // from 1, or backwards from the latest
        // With three states saved, -1 gives depth 2 and 1 gives depth 0. A 0, or going back
        // further than there are states, wraps to a huge number and is ignored by the next line.
        const std::size_t depth = which < 0 ? saved.size() + which : which - 1;
        if (depth >= saved.size()) return;
        now = saved[depth];
        // The restored state and all saved after it are dropped.
        saved.resize(depth);
    }

    void read_comment(reader& in) {
        // Reads in a copy, so that an escape of another kind or a short one does not make the walk
        // fail.
        if (reader ahead = in; ahead.word() == comment)
            if (const std::string_view text = ahead.bytes(ahead.count()); text.starts_with(whole_text_mark))
                whole_text = utf32_from_utf8(text.substr(whole_text_mark.size()));
    }

    drawing text_at(point at, std::string_view narrow) {
        return {.kind = record::text,
                .points = {now.text_align & align::at_position ? now.position : at},
                .text = std::exchange(whole_text, {}).value_or(widened(narrow))};
    }

    drawing read_placed_text(reader& in) {
        constexpr int opaque_or_clipped = 6;
        const point at = in.y_and_x();
        const std::size_t length = in.count();
        // The rectangle is there only if one of these two bits is set, and must be skipped to
        // reach the characters.
        if (in.word() & opaque_or_clipped) read_corners(in);
        return text_at(at, in.bytes(length));
    }
};

} // namespace

std::optional<survey> walk(std::string_view records, const std::function<void(const drawing&, const state&)>& visit) {
    survey found;
    walker on;
    for (reader all(records); !all.rest.empty();) {
        const std::size_t words = all.two_words();
        const record kind = record(all.count());
        // A length below 3 would wrap in the subtraction below.
        if (all.ran_out || words < head_words) return {};
        // Leaves before the length is added, so the survey's length does not include the end
        // record.
        if ((found.has_end = kind == record::end)) break;
        // The parameters get a reader of their own, so no record can read into the next.
        reader in(all.bytes((words - head_words) * word_bytes));
        const std::optional<drawing> drawn = on.read_drawing(kind, in);
        if (!drawn) on.read_setting(kind, in);
        // Fails if the record is longer than the bytes left, or too short for its parameters. This
        // comes before the visit, so the visitor does not see half-read drawings, though it has
        // already had those before.
        if (all.ran_out || in.ran_out) return {};
        if (drawn && visit) visit(*drawn, on.now);
        found.length += words * word_bytes;
        found.longest = std::max(found.longest, words);
        found.has_window |= kind == record::window_extent;
    }
    on.complete(found);
    return found;
}

} // namespace zalvor::wmf
