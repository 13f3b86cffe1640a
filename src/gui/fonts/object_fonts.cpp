/*
 * Finds which font an object is drawn with and passes changes on. An object takes its font from
 * the nearest FontObj above it, which either names a Font or describes one; a description is
 * turned into a font when first needed and kept with its owner. Changes to FontObj go through
 * win_set_fontobj, changes to a Font through win_refresh_font_users, and both end in
 * win_apply_font.
 */
#include "gui/fonts/object_fonts.h"

#include "codes/err.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/font_class.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/printing/printer_class.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

using c = gui_class;
constexpr class_set not_inheriting{c::menu_bar, c::menu,     c::tool_bar,     c::status_bar, c::tip_field,
                                   c::session,  c::cool_bar, c::tool_control, c::printer};
constexpr class_set surfaces{c::printer, c::bitmap, c::metafile};

// The object whose FontObj decides; 0: none.
object_number win_applicable_font_object(object_number object) {
    // The search ends at a FontObj or at a class that does not inherit. A menu bar without a
    // FontObj therefore gives 0, even in a form that has one, while its own FontObj would count.
    const object_number last = gui_find_ancestor(object, [](const gui_record& at) {
        return gui_stored(at.number, prop::font_obj) || not_inheriting.has(at.class_code);
    });
    return last && gui_stored(last, prop::font_obj) ? last : 0;
}

// A nested value is a description; a simple one names a Font.
bool has_description(object_number object) {
    const held value = gui_stored(object, prop::font_obj);
    return value && value->is_nested();
}

object_number win_named_font_object(object_number owner) {
    return owner && !has_description(owner) ? pock_object_of_value(gui_stored(owner, prop::font_obj)) : 0;
}

// A description becomes a font at its first use.
const made_font& win_realise_fontobj(object_number owner) {
    const font_spec asked = win_parse_font_spec(temp_entry{pock_share(gui_stored(owner, prop::font_obj))});
    made_font& made = gui_native<made_font>(owner);
    // The font is remade only when there is none or the description differs. A change in scaling
    // alone is not noticed here.
    if (!made.face || made.asked != asked) made = win_create_font_handle(asked, owner);
    return made;
}

} // namespace

font win_object_font(object_number object) {
    const object_number owner = win_applicable_font_object(object);
    if (!owner) return nullptr;
    return has_description(owner) ? win_realise_fontobj(owner).face : win_font_of(win_named_font_object(owner));
}

// A Bitmap or Metafile nearer than a Printer ends the search, so what is drawn there gets the
// screen's usual font and not the printer's.
font win_font_or_usual(object_number object) {
    if (const font own = win_object_font(object)) return own;
    if (!os_usual_font()) err_signal(err::limit);
    const object_number printer =
        gui_find_ancestor(object, [](const gui_record& at) { return surfaces.has(at.class_code); });
    return gui_is(printer, c::printer) ? prn_usual_font(printer) : os_usual_font();
}

void win_give_font(object_number made) {
    if (win_object_font(made)) win_apply_font(made);
}

void win_apply_font(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record || record->dying || object == root_object) return;
    if (record->kind == record_kind::window) {
        os_set_font(record->window, win_object_font(object));
        os_invalidate(record->window);
    }
    // Objects without a window of their own come here too, as they may draw with the font.
    gui_run_base_first(gui_routines_of(record->class_code), &class_routines::font_changed, object);
}

void win_set_fontobj(object_number object) {
    const object_number owner = win_applicable_font_object(object);
    // Dropping the font makes win_realise_fontobj build it anew, even from an equal description.
    if (has_description(object)) gui_native<made_font>(object) = {}; // Coord may be another by now
    // Objects that have a nearer FontObj, or do not inherit, are passed over. After FontObj was
    // removed, the owner is the next one above, or 0, and those that now depend on it get its
    // font.
    for (const object_number below : gui_tree_of(object))
        if (win_applicable_font_object(below) == owner) win_apply_font(below);
}

// Every object is tried, since one that inherits the Font does not name it itself.
void win_refresh_font_users(object_number font_object) {
    for (const object_number object : gui_all_objects())
        if (win_named_font_object(win_applicable_font_object(object)) == font_object) win_apply_font(object);
}

held win_get_fontobj(object_number object) {
    return has_description(object) ? win_font_spec_value(win_font_spec_from_handle(win_realise_fontobj(object)))
                                   : held{};
}

} // namespace zalvor
