/*
 * Records drawing calls as metafile records instead of painting them. The recorder keeps origin,
 * clip and mix to itself and writes them out only when something is drawn; the writer below it
 * leaves out settings and objects that are already in force. Records lie in groups, one for each
 * stretch with the same clip, and closing a group undoes everything set in it. So each drawing
 * call first brings the group and its settings up to date, then puts its own record.
 */
#include "parts/metafiles/wmf_recorder.h"

#include "codes/err.h"
#include "parts/metafiles/wmf_records.h"
#include "parts/pictures/dib_formats.h"
#include "runtime/text/utf.h"

#include <cmath>
#include <map>
#include <numbers>
#include <utility>

namespace zalvor {

namespace {

using wmf::parameters, wmf::record;

// Guards the numbers that come from drawings, since writing a word keeps just its low 16 bits:
// 40000 would come back as -25536.
int narrow(std::int64_t number) {
    if (!std::in_range<std::int16_t>(number)) err_signal(err::limit);
    return int(number);
}

std::string packed(const image& picture) { // those who know nothing of opacity show white where it is clear
    if (!picture->translucent) return dib_to_packed({picture});
    return dib_to_packed(dib_changed({picture}, [](colour c, std::size_t) {
        return c.opacity > 0 ? c : colour{UINT8_MAX, UINT8_MAX, UINT8_MAX, 0};
    }));
}

bool is_all_clear(const image& picture) { return std::ranges::none_of(dib{picture}.all(), &colour::opacity); }

std::string pen_record(const pen& edge) {
    // The width is written as a point whose y is 0; the reader takes its x alone.
    return parameters{int(edge.style), narrow(edge.width), 0}.shade(edge.ink).as(record::make_pen);
}

std::string brush_record(const brush& inside) {
    // A tile that is clear all over would show as white where opacity is not understood, so it
    // becomes a hollow brush below.
    if (inside.tile && !is_all_clear(inside.tile))
        return parameters{wmf::tiled, 0}.bytes(packed(inside.tile)).as(record::make_tile);
    int style = inside.style == fill_style::solid ? wmf::solid : wmf::hatched;
    if (inside.tile || inside.style == fill_style::none) style = wmf::hollow;
    // Hatches are numbered from the horizontal one, which is written as 0; read_brush() adds the
    // offset again.
    const int hatch = style == wmf::hatched ? int(inside.style) - int(fill_style::horizontal) : 0;
    return parameters{style}.shade(inside.ink).word(hatch).as(record::make_brush);
}

std::string font_record(const typeface& face) {
    const font_plan& plan = face.plan();
    // The record has the height of a line or, as a negative number, that of the em square.
    const bool is_known_by_height = os_make_font(plan)->metrics().em == face.metrics().em;
    // At most 31 bytes of the name are kept, so the field of 32 ends with a zero.
    std::string name = utf8_from_utf32(plan.face).substr(0, wmf::face_bytes - 1);
    name.resize(wmf::face_bytes);
    const int rotation = narrow(plan.rotation);
    return parameters{is_known_by_height ? plan.height : -face.metrics().em, 0, rotation, rotation, plan.weight}
        .bytes({plan.italic, plan.underline, plan.struck_out, 0, 0, 0, 0, char(plan.fixed ? wmf::fixed_pitch : 0)})
        .bytes(name)
        .as(record::make_font);
}

// Writes settings and objects only when they change. They last for a group, which lies between a save and a restore.
class record_writer {
  public:
    void put(record kind, const parameters& with = {}) { records += with.as(kind); }

    void set(record kind, const parameters& to) {
        // The new value is stored and compared with the old one in one go. A kind not yet set in
        // this group has an empty entry, which differs from any parameters, and so gets written.
        if (std::exchange(settings[kind], to.plain()) != to.plain()) put(kind, to);
    }

    void select(record family, const std::string& making) {
        chosen& now = selected[family];
        if (now.making == making) return;
        // Finds the lowest place no selected object holds, which is the one a reader gives to the
        // next object made. The old object still counts, because it is discarded only after the
        // new one has replaced it. With a pen in 0 and a brush in 1, a new pen goes to 2 and frees
        // 0, and the next new brush goes to 0.
        int place = 0;
        while (std::ranges::count(selected, place, [](const auto& entry) { return entry.second.place; })) ++place;
        records += making;
        put(record::select, {place});
        if (now.place != chosen::nowhere) put(record::discard, {now.place});
        now = {making, place};
    }

    void begin_group() {
        end_group();
        put(record::save);
        in_group = true;
    }

    std::string finish() {
        end_group();
        return std::move(records);
    }
    bool has_begun() const { return in_group; }

  private:
    struct chosen {
        static constexpr int nowhere = -1;
        std::string making;
        int place = nowhere;
    };
    std::string records;
    // What this group has set so far, as parameter bytes.
    std::map<record, std::string> settings;
    std::map<record, chosen> selected;
    bool in_group = false;

    void end_group() {
        // The restore comes first, as it deselects the group's objects, which can then be
        // discarded. Both maps are emptied, so that the next group writes all it needs afresh.
        if (std::exchange(in_group, false)) put(record::restore, {wmf::latest_save});
        for (const auto& [family, object] : selected) put(record::discard, {object.place});
        selected.clear();
        settings.clear();
    }
};

class recorder final : public canvas {
  public:
    std::string finish() { return out.finish(); }

    void save() override { saved.push_back(now); }
    // Needs a save() before it. Neither of the two writes a record: a changed clip shows itself at
    // the next drawing.
    void restore() override { now = saved.back(), saved.pop_back(); }
    void translate(point by) override { now.origin = now.origin + by; }
    void mix(raster_op how) override {
        now.mix = how >= raster_op::black && how <= raster_op::white ? how : raster_op::copy;
    }
    void clip(const region& to) override {
        // Of a region only its bounds are kept. They are moved by the origin at once, so later
        // translations do not shift the clip.
        const rect area = to.bounds().moved(now.origin);
        now.clip = now.clip ? *now.clip & area : area;
    }

    void fill(rect area, const brush& with) override {
        take(pen::none(), with);
        if (!area.empty()) out.put(record::fill, size_and_corner(parameters().two_words(wmf::copy_mode::brush), area));
    }

    void polyline(std::span<const point> points, const pen& with) override {
        take(with, brush::none());
        // A record holds at most 32767 points. Neighbouring pieces share a point so that the line
        // has no gap: of 40000 points the first piece takes 0 to 32766, and the second starts
        // again at 32766 with 7234 points.
        for (; points.size() > INT16_MAX; points = points.subspan(INT16_MAX - 1))
            out.put(record::polyline, listed(points.first(INT16_MAX)));
        if (points.size() > 1) out.put(record::polyline, listed(points));
    }

    void polygon(std::span<const point> points, const pen& edge, const brush& inside) override {
        take(edge, inside);
        if (!points.empty()) out.put(record::polygon, listed(points));
    }

    void rectangle(rect area, const pen& edge, const brush& inside, extent radii) override {
        take(edge, inside);
        if (radii == extent{}) return out.put(record::rectangle, corners({}, area.moved(now.origin)));
        // The record wants the full height and width of the corner ellipse, hence twice the radii.
        out.put(record::round_rectangle,
                corners({narrow(2 * radii.height), narrow(2 * radii.width)}, area.moved(now.origin)));
    }

    void ellipse(rect area, const pen& edge, const brush& inside) override {
        take(edge, inside);
        out.put(record::ellipse, corners({}, area.moved(now.origin)));
    }

    void arc(rect area, double from, double sweep, arc_ends ends, const pen& edge, const brush& inside) override {
        // They stand in the order of the values of arc_ends, which serve as the index below.
        constexpr record kinds[] = {record::arc, record::chord, record::pie};
        constexpr double half_turn = 180;
        if (area.empty()) return;
        area = area.moved(now.origin);
        // A backward sweep becomes a forward one from its other end: 90 with -30 turns into 60
        // with 30.
        if (sweep < 0) from += std::exchange(sweep, -sweep);
        const point start = ray(area, from), end = ray(area, from + sweep);
        if (start == end && sweep < half_turn) return; // it would count as a whole turn
        take(edge, inside);
        out.put(kinds[int(ends)], corners({end.y, end.x, start.y, start.x}, area));
    }

    void text(point corner, std::u32string_view line, const text_style& style) override {
        const font face = style.face ? style.face : os_usual_font();
        if (!face || line.empty()) return;
        take_clip_and_ground(style.ground);
        // Describing a font means making one for comparison, so the description is kept until the
        // face changes.
        if (std::exchange(latest_font, face) != face) latest_font_record = font_record(*face);
        out.select(record::make_font, latest_font_record);
        out.set(record::text_colour, parameters().shade(style.ink));
        std::string latin1;
        for (const char32_t c : line) latin1 += c <= UINT8_MAX ? char(c) : '?';
        // The comment must come right before its text record, since the walker gives it to the
        // next text it meets. Other programs show the 8-bit line, with question marks for what
        // does not fit.
        if (std::ranges::max(line) > UINT8_MAX) {
            const std::string whole = std::string(wmf::whole_text_mark) + utf8_from_utf32(line);
            out.put(record::escape, parameters{wmf::comment, narrow(whole.size())}.bytes(whole));
        }
        corner = corner + now.origin;
        out.put(record::text,
                parameters{narrow(line.size())}.bytes(latin1).word(narrow(corner.y)).word(narrow(corner.x)));
    }

    void picture(rect to, const image& from, rect part) override {
        // The part is copied out first, so the record holds no more pixels than it shows and its
        // source corner is 0, 0.
        const image shown = os_copy_image(from, part);
        if (!shown || to.empty() || is_all_clear(shown)) return;
        // No mix is written, for the picture record carries a copy mode of its own.
        take_clip_and_ground({});
        const parameters source =
            parameters().two_words(wmf::copy_mode::plain).word(0).word(part.height()).word(part.width()).two_words(0);
        out.put(record::picture, size_and_corner(source, to).bytes(packed(shown)));
    }

    // What has no record becomes a picture.
    void text(rect area, std::u32string_view text, const text_style& style, text_layout layout) override {
        as_picture(area, [&](canvas& on) { on.text(area, text, style, layout); });
    }
    void cells(point corner, std::u32string_view line, int cell_width, const text_style& style) override {
        // Every character gets a text record of its own, which holds the cells' spacing whatever
        // the font's widths are.
        for (std::size_t i = 0; i < line.size(); ++i)
            text(corner + point{int(i) * cell_width, 0}, line.substr(i, 1), style);
    }
    void draw_part(look_part which, rect area, look_state state) override {
        as_picture(area, [&](canvas& on) { on.draw_part(which, area, state); });
    }

  private:
    struct situation {
        point origin;
        std::optional<rect> clip;
        raster_op mix = raster_op::copy;
    } now;
    std::vector<situation> saved;
    record_writer out;
    std::optional<rect> clip_of_group;
    font latest_font;
    std::string latest_font_record;

    void take_clip_and_ground(std::optional<colour> ground) {
        // A clip record can only narrow the clip, so any change, even to a wider one, starts a new
        // group: its restore lifts the old clip first.
        if (!out.has_begun() || clip_of_group != now.clip) {
            out.begin_group();
            if ((clip_of_group = now.clip)) out.put(record::clip, corners({}, *now.clip));
        }
        out.set(record::ground_mode, {ground ? wmf::opaque : wmf::transparent});
        if (ground) out.set(record::ground_colour, parameters().shade(*ground));
    }

    void take(const pen& edge, const brush& inside) {
        // This must come first, because a new group forgets all settings and selected objects.
        take_clip_and_ground(inside.ground ? inside.ground : edge.ground);
        out.set(record::mix, {int(now.mix)});
        out.select(record::make_pen, pen_record(edge));
        out.select(record::make_brush, brush_record(inside));
    }

    static parameters corners(parameters start, rect area) {
        return start.word(narrow(area.bottom)).word(narrow(area.right)).word(narrow(area.top)).word(narrow(area.left));
    }

    parameters size_and_corner(parameters start, rect area) const {
        const point corner = area.corner() + now.origin;
        // The rectangle is just a carrier here: its right and bottom hold the width and height. An
        // area of 30 by 40 at (10, 20) is written as 40, 30, 20, 10.
        return corners(std::move(start), {corner.x, corner.y, area.width(), area.height()});
    }

    parameters listed(std::span<const point> points) const {
        parameters all{narrow(points.size())};
        for (const point p : points) all.word(narrow(p.x + now.origin.x)).word(narrow(p.y + now.origin.y));
        return all;
    }

    // A point in that direction from the centre: the farther, the more exact.
    static point ray(rect area, double degrees) {
        const double angle = degrees * std::numbers::pi / 180;
        const double x = (area.left + area.right) / 2.0, y = (area.top + area.bottom) / 2.0;
        // The room left to the 16-bit limit from the centre's larger coordinate. For a box of 100
        // by 50 at 0, 0 the centre is (50, 25), the room 32716 and the reach 327.16, so 0 degrees
        // gives the point (32766, 25).
        const double room = INT16_MAX - 1 - std::max(std::abs(x), std::abs(y));
        const double reach = room / std::max(area.width(), area.height());
        return {narrow(std::lround(x + reach * area.width() * std::cos(angle))),
                narrow(std::lround(y - reach * area.height() * std::sin(angle)))};
    }

    void as_picture(rect area, const std::function<void(canvas&)>& draw) {
        const image pixels = os_make_image(area.size(), colours::clear);
        // The canvas is moved so that the area's corner falls on the image's first pixel, and the
        // callback can draw with its usual coordinates.
        if (const std::unique_ptr<canvas> on = os_draw(pixels)) on->translate(-area.corner()), draw(*on);
        // The name is qualified because the picture() declared in this class hides the inherited
        // form that takes a corner.
        canvas::picture(area.corner(), pixels);
    }
};

} // namespace

std::string wmf_record(const std::function<void(canvas&)>& draw) {
    recorder on;
    draw(on);
    return on.finish();
}

} // namespace zalvor
