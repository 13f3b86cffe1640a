/*
 * Changes the properties of an object that already exists. ⎕WS, the setting of one property and
 * the replacement of all bindings take the same path: each builds a `changes` for the object, puts
 * the new values in its `desc` and calls `apply`. That goes over the given properties twice, first
 * to check them all, then to store each in the object's record and hand it to the routines of its
 * class. An error in the first pass therefore comes before any new value is stored, while one in
 * the second leaves the properties already applied as they are.
 */
#include "gui/making/object_set.h"

#include "codes/messages/object_messages.h"
#include "core/exec.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_queue.h"
#include "gui/making/object_create.h"
#include "gui/making/object_get.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_services.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/prop_list.h"
#include "gui/properties/setter.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

// What is chosen once, when the object is made: it is a NONCE ERROR to set the first kind, a DOMAIN ERROR the second.
// clang-format off
constexpr prop::code not_yet_changeable[] = {
    prop::type, prop::exclusive, prop::header, prop::last_page, prop::sys_menu, prop::max_button, prop::min_button,
    prop::help_button, prop::ok_button, prop::masked, prop::map_cols, prop::wants_return, prop::multi_column,
    prop::v_scroll, prop::h_scroll, prop::text_size, prop::paper_sizes, prop::paper_sources, prop::resolutions,
    prop::field_type, prop::locale, prop::bitmap_size, prop::instance_mode, prop::sort_items, prop::has_clear_button};
constexpr prop::code never_changeable[] = {
    prop::type_lib_file, prop::base_class, prop::constructor_args, prop::interfaces, prop::hot_spot, prop::has_apply,
    prop::has_help, prop::has_ticks, prop::moniker, prop::type_lib_id, prop::docked, prop::time_units, prop::length,
    prop::repeat, prop::start_pos, prop::mm_cur_pos, prop::mm_cur_pos_string, prop::zoom, prop::volume, prop::timers,
    prop::base, prop::as_child, prop::cef_version};
// clang-format on

bool is_among(prop::code code, std::span<const prop::code> codes) { return std::ranges::count(codes, code); }

using c = gui_class;
// Properties that some classes can change and others cannot: for a class outside the set the
// answer is a NONCE ERROR. So `align` can change in a date_time_picker, but is refused elsewhere
// unless its access bits let it through first.
constexpr struct {
    prop::code code;
    class_set classes;
} changeable_only_for[] = {
    {prop::style, {c::button, c::static_box, c::msg_box, c::icon, c::locator, c::status_field}},
    {prop::border, {c::static_box, c::tab_btn}},
    {prop::justify, c::label},
    {prop::align, c::date_time_picker},
    {prop::auto_arrange, c::list_view},
    {prop::wrap_labels, c::list_view},
    {prop::row_title_3d, c::grid},
    {prop::col_title_3d, c::grid},
    {prop::p_name, c::font},
};

// The order of the tests decides which error is seen. A property with both the style and the
// settable bit passes at once, whatever the tables say. One with the style bit alone gets a DOMAIN
// ERROR, unless it is in not_yet_changeable, which is looked at first and gives a NONCE ERROR.
void check_changeable(prop::code code, gui_class of) {
    const unsigned access = gui_class_props(code, of);
    if (access & access_bit::style && access & access_bit::settable) return;
    const auto refuse = [](err::number error) { err_signal(error, why::object_does_not_take_property); };
    if (is_among(code, not_yet_changeable)) refuse(err::nonce);
    if (is_among(code, never_changeable) || access & access_bit::style) refuse(err::domain);
    for (const auto& row : changeable_only_for)
        if (row.code == code && !row.classes.has(of)) refuse(err::nonce);
}

void gui_apply_changed_property(const property_change& change) {
    const auto [object, code] = std::pair(change.object, change.code);
    gui_settings& settings = pock_object_record(object).settings;
    const property_home home = gui_home_of(code, settings.class_code);
    // Kept for the catch below, since gui_store may replace it.
    temp_entry old_array{pock_share(gui_stored(object, code))};
    // The record takes the new value before the class routine runs, so whatever reads the record
    // during `apply` finds the new state.
    gui_copy_setting(code, change.given, settings);
    if (home == property_home::array) {
        temp_entry value{pock_share(change.given.value(code))};
        gui_store(object, code, value);
    } else if (code == prop::event || code == prop::all_events) {
        gui_set_bindings(object, change.given.bindings.value);
    }
    try {
        gui_first_answer(object, &class_routines::apply, change);
    } catch (...) {
        // The routine may have ended the object, and then its settings are no longer there to
        // restore.
        if (gui_is_live(object)) gui_copy_setting(code, change.before, settings);
        gui_store(object, code, old_array);
        throw;
    }
    // These effects reach beyond the object's own record, so they wait until the class has
    // accepted the value. A negative tab index counts as 0, the first place.
    if (code == prop::tab_index) gui_insert_child_at(object, unsigned(std::max(0, change.given.tab_index)));
    if (code == prop::font_obj) gui_services.font_set(object);
    if (code == prop::active) gui_set_active(object);
    if (code == prop::visible) gui_set_visible(object);
    if (code == prop::event || code == prop::all_events) evt_wake_waiters();
}

// The changes to one object, from their parsing to their end.
class changes {
  public:
    explicit changes(const gui_record& record)
        : desc(record.class_code, gui_parent_handle(record.number), record.number), object_(record.number),
          before_(record.settings) {
        // gui_apply_changed_property replaces the whole set of bindings with the one in `desc`, so
        // `desc` starts from those the object has now.
        desc.bindings.share(gui_bindings(object_));
    }

    void apply() const {
        const class_routines* const routines = gui_routines_of(before_.class_code);
        each_given([&](const property_change& change) {
            check_changeable(change.code, before_.class_code);
            gui_run_base_first(routines, &class_routines::check, change);
        });
        // A separate pass, so that a bad value in the last property is found before the first one
        // is applied.
        each_given(gui_apply_changed_property);
        if (gui_is_live(object_)) gui_run_base_first(routines, &class_routines::finish, object_, desc);
    }

    gui_desc desc;

  private:
    const object_number object_;
    // A copy, not a reference: the record is overwritten while the changes are applied, and both
    // the class routines and the undoing need the former values.
    const gui_settings before_;

    // Goes by code, not by the order in which the caller gave the properties, and takes a property
    // given twice once, with the value `desc` ended up with. Whether the object is live is asked
    // again before each step, because an earlier step may have ended it.
    template <class Step> void each_given(Step step) const {
        for (unsigned code = 0; code < prop::code_limit; ++code)
            if (desc.given(prop::code(code)) && gui_is_live(object_))
                step(property_change{object_, prop::code(code), desc, before_});
    }
};

// Takes the name from the head of each (name value) pair and reads all the values together. With
// `flat` there was one bare pair, so its value is returned by itself, not in a list of one.
held gui_ws_old_values(object_number object, const slot& items, bool flat) {
    const temp_entry names{pock_vector_of(items->item_count(), [&](word i) {
        const held item = items->items()[i];
        if (!item->is_nested()) err_signal(err::domain);
        return pock_share(item->items()[0]);
    })};
    temp_entry values{gui_wg_values(object, names)};
    if (flat) return pock_share(values->items()[0]);
    if (values->item_count() > 0) pock_simplify(values);
    return values.give();
}

} // namespace

void gui_give_reason(apl_error& error, std::u16string_view name, const slot& value) {
    const bool is_of_value = error.number == err::domain || error.number == err::length || error.number == err::rank;
    // An error that already has a message keeps it, as that one is more specific.
    if (error.message != 0 || !is_of_value) return;
    error.message = why::gui_text_in_two_parts;
    // For Caption the first part is "Invalid Caption value"; the second shows the value after a
    // colon.
    error.text =
        err_arguments({std::u16string(u"Invalid ").append(name) + u" value", gui_shown_text(value.value, u": ")});
}

void gui_set_one_property(object_number object, prop::code code, slot& value) {
    const gui_record& record = pock_object_record(object);
    // all_events has no access bits of its own here: it is judged, and named in errors, as
    // `event`.
    if (!(gui_class_props(code == prop::all_events ? prop::event : code, record.class_code) & access_bit::givable)) {
        if (is_among(code, not_yet_changeable)) err_signal(err::nonce, why::object_does_not_take_property);
        gui_complain(gui_property_name(code), gui_is_read_only);
    }
    changes one(record);
    try {
        gui_set_property(one.desc, code, value);
    } catch (apl_error& error) {
        // Only errors from reading the value get this reason; those from `apply` below pass
        // unchanged.
        gui_give_reason(error, gui_property_name(code == prop::all_events ? prop::event : code), value);
        throw;
    }
    one.apply();
}

void gui_change_bindings(object_number object, slot& list) {
    changes one(pock_object_record(object));
    one.desc.bindings.take(list);
    // Without the mark `each_given` would pass over the new bindings.
    one.desc.mark_given(prop::event);
    one.apply();
}

action gui_sysfn_ws() {
    if (reg.right->is_array() && reg.right->rank() > 1) err_signal(err::rank);
    if (!reg.right->is_nested()) gui_complain(u"A property needs a name and a value", {});
    // 'Caption' 'Hello' is flat, since its first item is a simple vector; ('Caption'
    // 'Hello')('Active' 0) is not. The flat pair is wrapped into a list of one, so that the code
    // below deals with lists only.
    const bool flat = reg.right->item_count() > 0 && !reg.right->items()[0]->is_nested();
    if (flat) reg.right.set(pock_strand([] { return pock_share(reg.right.value); }));

    const temp_entry space{pock_share(gui_resolve_space(reg.left.value))};
    const gui_record& record = pock_object_record(pock_object_handle_of(space.value));
    // Must be read before `apply` overwrites them, and is skipped when no result is wanted.
    temp_entry old{exec.modes.result_expected ? gui_ws_old_values(record.number, reg.right, flat) : held{}};
    changes all(pock_object_record(record.number));
    gui_apply_prop_list(all.desc, reg.right);
    all.apply();
    return give(old.give());
}

} // namespace zalvor
