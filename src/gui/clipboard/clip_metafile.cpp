#include "gui/clipboard/clip_metafile.h"

#include "gui/fonts/font_specs.h"
#include "gui/properties/values/value_makers.h"
#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "parts/metafiles/wmf_walk.h"

#include <cmath>

namespace zalvor {

namespace {

using wmf::record;

held colour_value(colour c) {
    const std::int16_t parts[] = {c.red, c.green, c.blue};
    return pock_from_vector(element_type::int16, parts, std::size(parts));
}

held points_value(std::span<const point> points) {
    pocket* const matrix = pock_new_matrix(element_type::int16, points.size(), 2);
    std::int16_t* next = matrix->data<std::int16_t>();
    for (const point p : points) *next++ = std::int16_t(p.y), *next++ = std::int16_t(p.x);
    return matrix;
}

double angle_of(point ray, rect box) {
    const point from_corner = ray - box.corner();
    if (from_corner == point{}) return 0;
    if (from_corner.y == 0) return std::copysign(std::acos(0), from_corner.x);
    return std::atan(double(from_corner.x) / from_corner.y);
}

class definition {
  public:
    definition(std::string_view type, const wmf::state& now) : now(now) { add(pock_from_bytes(type)); }
    held finish() { return items.finish(); }

    void add(held owned) { items.push(owned); }
    void add(point p) { add(gui_int_pair(p.y, p.x)); }
    void add(rect box) { add(box.corner()), add(point{box.width(), box.height()}); }
    void add(std::string_view keyword, held owned) {
        temp_entry value{owned};
        add(pock_strand([=] { return pock_from_bytes(keyword); }, [&] { return value.give(); }));
    }

    void add_fill() {
        if (!now.inside || now.inside->style == fill_style::none) return;
        add("FSTYLE", pock_from_int(int(now.inside->style)));
        add("FILLCOL", colour_value(now.inside->ink));
    }

    bool add_pen() { // true: it is not solid
        if (!now.edge) return false;
        const bool is_solid = now.edge->style == line_style::solid;
        if (!is_solid) add("LSTYLE", pock_from_int(int(now.edge->style)));
        add("FCOL", colour_value(now.edge->ink));
        add("LWIDTH", pock_from_int(-now.edge->width)); // in the units of the points
        return !is_solid;
    }

    void add_ground() {
        if (now.is_opaque) add("BCOL", colour_value(now.ground));
    }

  private:
    const wmf::state& now;
    held_list items;
};

class converter {
  public:
    held finish() { return objects.empty() ? ctl_metafile_empty_picture() : objects.finish(); }

    void ctl_metafile_record(const wmf::drawing& what, const wmf::state& now) {
        switch (what.kind) {
        case record::line_to:
        case record::polyline:
        case record::polygon: return poly(what, now);
        case record::rectangle:
        case record::round_rectangle: return boxed("RECT", what, now);
        case record::ellipse:
        case record::arc:
        case record::pie: return boxed("ELLIPSE", what, now);
        case record::text: return text(what, now);
        default: return;
        }
    }

  private:
    held_list objects;

    static held ctl_metafile_object_name(word position) { return pock_from_bytes("c" + std::to_string(position)); }

    static held ctl_metafile_empty_picture() {
        const auto blank = [] { return pock_from_bytes(" "); };
        return gui_empty_of([&] { return pock_strand(blank, [&] { return gui_empty_of(blank); }); });
    }

    void ctl_metafile_new_object(definition& made) {
        objects.push(
            pock_strand([&] { return ctl_metafile_object_name(objects.size() + 1); }, [&] { return made.finish(); }));
    }

    void poly(const wmf::drawing& what, const wmf::state& now) {
        definition made("POLY", now);
        made.add(points_value(what.points));
        if (what.kind == record::polygon) made.add_fill();
        if (made.add_pen() && what.kind != record::line_to) made.add_ground();
        ctl_metafile_new_object(made);
    }

    void boxed(std::string_view type, const wmf::drawing& what, const wmf::state& now) {
        definition made(type, now);
        made.add(what.box);
        if (what.kind == record::round_rectangle) made.add(what.points[0]);
        if (what.kind == record::arc || what.kind == record::pie) {
            made.add("START", pock_from_float(angle_of(what.points[1], what.box)));
            made.add("END", pock_from_float(angle_of(what.points[0], what.box)));
        }
        made.add_fill();
        made.add_pen();
        ctl_metafile_new_object(made);
    }

    void ctl_metafile_font_object(const wmf::state& now) {
        const font_spec asked{*now.face};
        const temp_entry spec{win_font_spec_value(win_font_spec_from_handle({os_make_font(asked.plan), asked}))};
        definition made("FONT", now);
        for (word i = 0; i < spec->item_count(); ++i) made.add(pock_share(spec->items()[i]));
        ctl_metafile_new_object(made);
    }

    void text(const wmf::drawing& what, const wmf::state& now) {
        if (now.face) ctl_metafile_font_object(now);
        definition made("TEXT", now);
        made.add(pock_from_u32str(what.text));
        made.add(what.points[0]);
        if (now.face) made.add("FONT", ctl_metafile_object_name(objects.size()));
        made.add("FCOL", colour_value(now.ink));
        made.add_ground();
        ctl_metafile_new_object(made);
    }
};

} // namespace

held ctl_metafile_to_objects(std::string_view records) {
    converter all;
    wmf::walk(records, [&](const wmf::drawing& what, const wmf::state& now) {
        ws_meet_interrupt();
        all.ctl_metafile_record(what, now);
    });
    return all.finish();
}

} // namespace zalvor
