/*
 * Works out the colours, cursor, redraw mode and pictures of an object from its settings, hands
 * them to its window, and paints the children that have no window. A colour comes from the
 * object's own setting, else from its OCX site, else from a default chosen by class, edges and
 * ancestors. A property change enters at apply_look, while gui_dress_window applies colours,
 * redraw mode and cursor together. As defaults depend on ancestors, gui_redraw_edges recolours the
 * whole tree below an object. Painting runs from the first child to the last and the search under
 * the mouse runs backwards, so both agree on which child is uppermost.
 */
#include "gui/windows/object_look.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/metafiles/metafile_class.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/ambient_changes.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "parts/metafiles/wmf_player.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

using c = gui_class;
using s = system_colour;

constexpr class_set menu_parts{c::menu, c::menu_item, c::separator};

bool has_edges(object_number object) { return gui_get_edge_style(object) != gui_edge_style::none; }

// The page itself, or a Group on it, which would be a white spot there.
bool belongs_to_tab_page(object_number object) {
    // Groups are passed over however deeply they are nested, so a Group inside a Group on a page
    // still finds that page.
    const object_number pane =
        gui_find_ancestor(object, [](const gui_record& at) { return at.class_code != c::group; });
    return !gui_stored(pane, prop::tab_obj).empty();
}

// Tells whether the default background is the button face. Where it says false,
// gui_object_bg_colour falls back on gui_default_bg_colour, which can still name the button face
// for a push button.
bool gui_uses_face_colour(object_number object) {
    static constexpr class_set like_their_parents{c::button, c::label, c::track_bar, c::active_x_control,
                                                  c::ocx_control};
    // From here on object is the ancestor that decides, so the edge and settings tests below are
    // about it and not about the button or label that was asked for.
    object = gui_find_ancestor(object, [](const gui_record& at) { return !like_their_parents.has(at.class_code); });
    const gui_record& record = pock_object_record(object);
    switch (record.class_code) {
    case c::form:
    case c::property_page:
    case c::tool_bar:
    case c::status_bar: return has_edges(object);
    case c::spinner:
    case c::date_time_picker: return !record.settings.active;
    case c::button_edit:
    // A field that can't be typed into looks like the surface around it. apply_colours relies on
    // this when it gives a read-only field a brush.
    case c::edit: return record.settings.read_only || !record.settings.active;
    case c::sub_form:
        // Docked, a SubForm follows the rule of a Form, and its border style and tab page don't
        // count. Otherwise it is judged as a Group is.
        if (record.settings.docked) return has_edges(object); // as when it floats
        [[fallthrough]];
    case c::group: return belongs_to_tab_page(object) || gui_get_border_style(object) != gui_edge_style::none;
    case c::grid:
    case c::tool_control:
    case c::property_sheet:
    case c::cool_bar:
    case c::cool_band: return true;
    default: return false;
    }
}

// Both default colours ask this first, so a box of one of these styles has the same colour for its
// outline and its inside. For another style it gives nothing, and the ordinary defaults apply.
std::optional<system_colour> colour_of_box(const gui_record& record) {
    if (record.class_code != c::static_box) return {};
    switch (record.settings.style_code) {
    case gui_style::black_box: return s::window_text;
    case gui_style::gray_box:
    case gui_style::grey_box: return s::button_shadow;
    case gui_style::white_box: return s::window;
    default: return {};
    }
}

// The order matters: the box colour goes before like_buttons, which also has static_box in it. A
// Button or Group gets the button text colour only while it has edges; a flat one is drawn as
// window text.
system_colour gui_default_fg_colour(const gui_record& record) {
    constexpr class_set like_buttons{c::button, c::static_box, c::group, c::status_field, c::tab_btn};
    if (const auto box = colour_of_box(record)) return *box;
    if (menu_parts.has(record.class_code)) return s::menu_text;
    if (record.class_code == c::scroll) return s::scroll_bar;
    if (record.class_code == c::tip_field) return s::tip_text;
    return like_buttons.has(record.class_code) && has_edges(record.number) ? s::button_text : s::window_text;
}

system_colour gui_default_bg_colour(const gui_record& record) {
    if (const auto box = colour_of_box(record)) return *box;
    if (menu_parts.has(record.class_code)) return s::menu;
    switch (record.class_code) {
    case c::button: return record.settings.style_code == gui_style::push ? s::button_face : s::window;
    case c::scroll: return s::scroll_bar;
    case c::mdi_client: return s::workspace;
    case c::tip_field: return s::tip;
    default: return s::window;
    }
}

// A stock control looks best in its own colours.
void apply_colours(object_number object) {
    const gui_record& record = pock_object_record(object);
    const colours_of_window its_own(record.window); // while it lives, os_system_colour answers for that window
    // A plain window is painted here and needs definite colours. A stock control gets an empty
    // brush or text colour where nothing was set, which leaves the choice to it.
    const bool is_ours = os_window_kind(record.window) == window_kind::plain;
    std::optional<brush> ground;
    const bool is_locked_field =
        (record.class_code == c::edit || record.class_code == c::button_edit) && record.settings.read_only;
    // A locked field gets a brush even without a BCol, because its default background is then the
    // button face and not what the control would choose.
    if (is_ours || is_locked_field || gui_colour_of_spec(record.settings.bcol))
        ground = brush{gui_object_bg_colour(object)};
    // This comes last because it replaces the brush chosen above. A transparent object whose
    // window isn't see_through keeps that brush, in the colour that gui_object_bg_colour finds
    // behind it.
    if (record.settings.bcol.mode == colour_spec::no_colour && os_style(record.window).see_through)
        ground = brush::none();
    os_set_background(record.window, ground);
    os_set_text_colour(record.window,
                       is_ours ? gui_object_fg_colour(object) : gui_colour_of_spec(record.settings.fcol));
}

// The cursor is looked up again without checking that this object uses the changed one, which
// costs little. A repaint costs more, so it is asked for only if the Picture refers to the
// resource.
void look_resource_changed(object_number object, object_number resource) {
    if (gui_is(resource, c::cursor)) gui_apply_cursor(object);
    if (const held picture = gui_stored(object, prop::picture); picture && pock_value_refers_to(picture, resource))
        os_invalidate(gui_object_hwnd(object));
}

void apply_redraw(object_number object) {
    // A reference into the settings, so the value is tidied where it is stored. Setting 2 repaints
    // the whole tree once and is kept as 1; 0 stays 0 and freezes the window.
    std::int32_t& mode = pock_object_record(object).settings.redraw;
    // Must be tested before the mode is reduced to 0 or 1, or the wish to repaint everything would
    // be lost.
    if (mode > 1)
        for (const object_number below : gui_tree_of(object)) os_invalidate(gui_object_hwnd(below));
    mode = mode != 0;
    os_freeze(gui_object_hwnd(object), mode == 0);
}

// Returns true if the property was dealt with here. Cases that break off go on to the repaint at
// the end; those that return at once have done all that their property needs.
bool apply_look(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    case prop::f_col:
    case prop::b_col:
        apply_colours(object);
        // Controls on the object may take these colours as their ambient ones, so they have to
        // hear of the change as well.
        ocx_tell_controls_on(object, change.code == prop::f_col ? ambient::fore_colour : ambient::back_colour);
        break;
    // The picture is read from the property at each painting, so a repaint is enough.
    case prop::picture: break;
    case prop::cursor_obj: gui_apply_cursor(object); return true;
    case prop::edge_style: gui_redraw_edges(object); return true;
    case prop::redraw: apply_redraw(object); return true;
    default: return false;
    }
    os_invalidate(gui_object_hwnd(object));
    return true;
}

// Lays out the picture in the area, cut off at its borders. With an area of 100 by 60 and a
// picture of 40 by 20, the spare room is 60 by 40, so a centred picture starts at 30, 20 from the
// area's corner. A mode outside 0 to 3 draws nothing.
void img_draw_bitmap_styled(canvas& on, rect area, const image& picture, int mode) {
    enum { in_the_corner, tiled, stretched, centred };
    const rect inside = rect::of(area.size()), whole = rect::of(picture->size());
    const extent spare{inside.width() - whole.width(), inside.height() - whole.height()};
    on.save();
    // The origin moves to the area's corner before the clip is set, because inside and all
    // positions below are counted from there. The restore at the end undoes both for whoever draws
    // next.
    on.translate(area.corner());
    on.clip(inside);
    switch (mode) {
    case in_the_corner: on.picture({}, picture); break;
    case tiled: on.fill(inside, brush{.tile = picture}); break;
    case stretched: on.picture(inside, picture, whole); break;
    case centred: on.picture(rect::of(spare).centre(), picture); break;
    }
    on.restore();
}

cursor_shape img_system_cursor(unsigned number) {
    using enum cursor_shape;
    // The number given in CursorObj is the index here, so the order must not change: 1 is wait and
    // 14 is hand. From 16 on the shape is inherited, and so it is for a negative number, which
    // becomes a huge one as unsigned.
    constexpr cursor_shape numbered[] = {arrow,     wait,         cross,       text,     size_all, size_rising,
                                         size_down, size_falling, size_across, up_arrow, arrow,    size_all,
                                         forbidden, busy_arrow,   hand,        arrow};
    return number < std::size(numbered) ? numbered[number] : inherited;
}

// A child with a window of its own is left to that window, both in painting and in the search
// under the mouse.
bool is_drawn(const gui_record& child) { return child.window == window_id::none && child.settings.visible; }

} // namespace

const class_routines look_routines{
    .base = &placed_routines, .resource_changed = look_resource_changed, .apply = apply_look};

colour gui_object_fg_colour(object_number object) {
    const gui_record& record = pock_object_record(object);
    const colours_of_window its_own(record.window);
    const object_number site = ocx_site_of(object);
    // An object on an OCX site without a colour of its own takes the site's, which may in turn
    // come from a site further out. Its class default is then not used.
    if (site && !gui_colour_of_spec(record.settings.fcol)) return gui_object_fg_colour(site);
    return gui_colour_of_spec(record.settings.fcol).value_or(os_system_colour(gui_default_fg_colour(record)));
}

colour gui_object_bg_colour(object_number object) {
    const gui_record& record = pock_object_record(object);
    const colours_of_window its_own(record.window);
    // A window that was made opaque stays so. When it is to be transparent, it takes the colour of what lies behind it.
    if (record.settings.bcol.mode == colour_spec::no_colour && gui_coord_parent(object) != root_object)
        return gui_object_bg_colour(gui_coord_parent(object));
    const object_number site = ocx_site_of(object);
    if (site && !gui_colour_of_spec(record.settings.bcol)) return gui_object_bg_colour(site);
    const system_colour usual = gui_uses_face_colour(object) ? s::button_face : gui_default_bg_colour(record);
    return gui_colour_of_spec(record.settings.bcol).value_or(os_system_colour(usual));
}

// An object that is gone, or a value above 255, counts as opaque. A value of 51 gives 0.2.
double gui_opacity_of(object_number object) {
    constexpr int opaque = 255;
    const gui_record* const record = pock_object_record_or_null(object);
    return !record || record->settings.alpha_blend > opaque ? 1
                                                            : double(record->settings.alpha_blend & opaque) / opaque;
}

alignment gui_alignment_of(gui_justify justify) {
    if (justify == gui_justify::right) return alignment::end;
    return justify == gui_justify::center || justify == gui_justify::centre ? alignment::centre : alignment::start;
}

image gui_image_of(held name_or_reference, std::optional<extent> size_of_metafile) {
    // Takes the first of a nested value, and must come before the lookups, which expect a single
    // name or reference.
    if (name_or_reference && name_or_reference->is_nested()) name_or_reference = name_or_reference->items()[0];
    // A Metafile is tried first since it has no pixels and is turned into a picture of the size
    // asked for, or of its natural size if none is given.
    if (const metafile_records drawn = gui_metafile_of(name_or_reference))
        return pane_metafile_picture(drawn, size_of_metafile.value_or(metafile_natural_size));
    const gui_record* const named =
        name_or_reference ? pock_object_record_or_null(pock_object_of_value(name_or_reference)) : nullptr;
    // A Bitmap or Icon that is being destroyed yields no picture, although its record can still be
    // found.
    const bool has_pixels = named && !named->dying && (named->class_code == c::bitmap || named->class_code == c::icon);
    return has_pixels ? img_grown_picture(named->number) : image{};
}

// An empty result means that nothing was set or that the named object is no living Cursor. A
// number picks a system shape, and other values are taken as the name of or reference to a Cursor.
cursor gui_object_cursor(object_number object) {
    const held value = gui_stored(object, prop::cursor_obj);
    if (value.empty()) return {};
    if (value->is_numeric()) return {img_system_cursor(pock_item_int(value.get(), 0, -1))};
    const object_number named = pock_object_of_value(value);
    return gui_is(named, c::cursor) && !pock_object_record(named).dying ? gui_native<cursor>(named) : cursor{};
}

void gui_apply_cursor(object_number object) {
    if (object == root_object)
        os_set_overriding_cursor(gui_object_cursor(object));
    else
        os_set_cursor(gui_object_hwnd(object), gui_object_cursor(object));
}

void gui_dress_window(object_number object) {
    apply_colours(object);
    // Acts only on a value that differs from the one in fresh settings, so an ordinary window is
    // spared the extra call.
    if (pock_object_record(object).settings.redraw != gui_settings().redraw) apply_redraw(object);
    if (gui_stored(object, prop::cursor_obj)) gui_apply_cursor(object);
}

void gui_show_cursor_at(object_number object, point mouse) {
    // Kept with the window's object: the child whose cursor is showing, or 0 for the object's own.
    struct cursor_owner {
        object_number child = 0;
    };
    // A child without a CursorObj fails the test, so one lying beneath it can still supply the
    // cursor.
    const object_number child =
        gui_drawn_child_at(object, mouse, [](object_number n) { return bool(gui_stored(n, prop::cursor_obj)); });
    // The system is called only when the owner changes. Moving from child 7 to bare ground swaps 7
    // for 0 and brings back the object's own cursor; further moves over bare ground do nothing.
    if (std::exchange(gui_native<cursor_owner>(object).child, child) != child)
        os_set_cursor(gui_object_hwnd(object), gui_object_cursor(child ? child : object));
}

void gui_redraw_edges(object_number object) {
    // An object's border is painted on its parent by gfx_paint_object, so the parent has to be
    // repainted too.
    os_invalidate(gui_object_hwnd(gui_parent_handle(object)));
    for (const object_number below : gui_tree_of(object)) {
        const window_id window = gui_object_hwnd(below);
        // The two equal sizes say that nothing was resized; the shape only has to work out its
        // place again.
        if (gfx_is_shape(below)) gui_run_routine(below, &class_routines::parent_resized, extent{}, extent{});
        if (window == window_id::none) continue;
        apply_colours(below);
        os_invalidate(window);
        // The frame may take more or less room with other edges. gui_change_frame puts the client
        // area back where it was.
        if (gui_is_placed_by_client_area(below)) gui_change_frame(below, [=] { os_frame_changed(window); });
    }
}

void ctl_draw_picture(canvas& on, object_number object, rect area) {
    // A Metafile is played to fill the area and takes no notice of picture_mode, which counts only
    // for pictures made of pixels.
    if (const metafile_records drawn = gui_metafile_of(gui_stored(object, prop::picture)))
        return gfx_play_metafile_in_rect(on, *drawn, area);
    if (const image picture = gui_image_of(gui_stored(object, prop::picture)))
        img_draw_bitmap_styled(on, area, picture, pock_object_record(object).settings.picture_mode);
}

void gfx_paint_background_picture(object_number object, canvas& on) {
    if (gui_stored(object, prop::picture)) ctl_draw_picture(on, object, gui_get_rect(object));
}

void gfx_paint_object(object_number object, canvas& on, const region& area) {
    for (const object_number child : gui_children(object)) {
        const gui_record* const record = pock_object_record_or_null(child);
        if (!record || !record->settings.visible || record->dying) continue;
        // A child window paints its own inside, but its border lies outside it on this canvas, so
        // it is drawn here before windows are passed over below.
        if (record->kind == record_kind::window || record->class_code == c::status_field)
            gfx_draw_child_border(on, child);
        const bool paints_its_shapes = gui_is(object, c::grid); // between its cells and their texts
        // Only shapes are left out when they miss the area to be painted; other drawn children are
        // run each time.
        if (gfx_is_shape(child) && (paints_its_shapes || !area.touches(gfx_object_box(child)))) continue;
        if (is_drawn(*record)) gui_run_routine(child, &class_routines::draw, on);
    }
}

// Starts at the last child, which is painted last and so lies on top. The cheap visibility check
// and the caller's test come before the child's own hit routine.
object_number gui_drawn_child_at(object_number parent, point at, const std::function<bool(object_number)>& test) {
    for (const gui_record* child = pock_object_record_or_null(gui_last_child(parent)); child;
         child = pock_object_record_or_null(child->prev_sibling))
        if (const point_query query{child->number, at};
            is_drawn(*child) && test(child->number) && gui_first_answer(child->number, &class_routines::hit, query))
            return child->number;
    return 0;
}

} // namespace zalvor
