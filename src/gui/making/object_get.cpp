/*
 * Answers requests for property values and lists child objects. A request is turned into a
 * property code that the object's class can read, and gui_get_property then asks the class
 * routines, the font service for a text size, and the record, in that order. A namespace without
 * an object takes a shorter path that knows its type and the lists of its class. ⎕WG and ⎕WN take
 * their arguments from the registers: the space or the class filter in reg.left, the requests or
 * the space to list in reg.right.
 */
#include "gui/making/object_get.h"

#include "codes/messages/object_messages.h"
#include "gui/classes/class_lists.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/making/object_life.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_services.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/bindings.h"
#include "gui/properties/setter.h"
#include "gui/properties/values/value_makers.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

held list_of_class(prop::code code, gui_class of) { // empty for any other property
    switch (code) {
    case prop::method_list: return gui_method_list(of);
    case prop::child_list: return gui_child_list(of);
    case prop::event_list: return gui_event_list(of);
    case prop::prop_list: return gui_prop_list(of);
    default: return {};
    }
}

// The caller gets a valid code or an error, so the result can be used without a test. A name that
// is not character data gives DOMAIN ERROR before any lookup.
prop::code readable_code(held name, gui_class of) {
    if (!name->is_character()) err_signal(err::domain);
    const std::optional<prop::code> code = gui_find_property_arg(name, of, access_bit::readable, if_unknown::signal);
    if (!code) err_signal(err::domain);
    return *code;
}

// A name, or a name with arguments.
held answer_request(object_number object, const slot& request) {
    const gui_class of = pock_object_record(object).class_code;
    if (!request->is_nested()) return gui_get_property(object, readable_code(request.value, of));
    // This check comes before items()[0] is read as the property name.
    if (request->item_count() == 0) err_signal(err::domain);
    const prop::code code = readable_code(request->items()[0], of);
    // Just these three properties take arguments. For a request of three items, item 0 is the
    // name, and items 1 and 2 become a vector of two arguments.
    if (code != prop::event && code != prop::event_struct && code != prop::text_size) err_signal(err::domain);
    const auto argument = [&](word i) { return pock_share(request->items()[i + 1]); };
    return gui_get_property(object, code, temp_entry{pock_vector_of(request->item_count() - 1, argument)});
}

// The order of the tests matters: a space flagged both as instance and as class is told as an
// Instance.
std::u16string_view type_of_namespace(const space_record* space) {
    if (space->flags & space_flag::is_instance) return u"Instance";
    if (space->flags & space_flag::is_class) return u"Class";
    return space->flags & space_flag::is_interface ? u"Interface" : u"Namespace";
}

// Without an object there is no record to ask, so the answer is either the type or one of the four
// class lists. Another property gives DOMAIN ERROR, even if its name is a readable one. One bad
// name fails the whole request, as the vector is then never finished.
held gui_wg_namespace(const slot& space, const slot& requests) {
    return pock_vector_of(requests->item_count(), [&](word i) {
        const held name = requests->items()[i];
        if (name->is_character() && name->rank() > 1) err_signal(err::rank);
        const prop::code code = readable_code(name, gui_class::name_space);
        if (code == prop::type) return pock_from_wstr(type_of_namespace(space.value.as<space_record>()));
        const held list = list_of_class(code, gui_class::name_space);
        if (!list) err_signal(err::domain);
        return list;
    });
}

bool stands_alone(const pocket* requests) { // the one request is a measurement
    const held first = requests->items()[0];
    // The name is looked up for the class Form, whatever the object is. That does no harm to the
    // check of the real class, because ⎕WG calls this after answer_request has accepted the name.
    return requests->item_count() == 1 && first->is_nested() &&
           gui_find_property_arg(first->items()[0], gui_class::form, access_bit::readable) == prop::text_size;
}

// An empty result means that no filter was given. A name that is given but unknown is an error,
// with the name in its text, and does not count as no filter.
std::optional<gui_class> class_filter() {
    if (reg.left.empty()) return {};
    if (!reg.left->is_character()) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    const std::u16string name = pock_to_u16(reg.left.get());
    const std::optional<gui_class> found = gui_find_class(name);
    if (!found) err_signal(err::domain, why::gui_text_in_two_parts, err_arguments({u"Invalid object type: ", name}));
    return found;
}

held space_to_list() {
    try {
        if (!reg.right->is_character() && !ns_is_space(reg.right.value)) err_signal(err::domain);
        return gui_resolve_space(reg.right.value);
    } catch (const apl_error& error) {
        // A space that cannot be found is a fault of the argument here, so VALUE ERROR becomes
        // DOMAIN ERROR with the same message and text. Other errors pass unchanged.
        if (error.number == err::value) err_signal(err::domain, error.message, error.text);
        throw;
    }
}

// An empty vector still has a prototype. This one is a cell that stands for no namespace, so that
// an empty list of references differs from an empty list of names.
held no_references() {
    return gui_empty_of([] { return exec_new_cell<prototype_cell>(indirect::no_namespace); });
}

// The result has two items, the picture and its mode. A picture that is an object is given as its
// namespace. The slot is emptied by give(), so the caller must not use it afterwards.
held with_picture_mode(slot& picture, const gui_record& of) {
    if (ns_is_space(picture.value)) picture.share(ns_deref_space(picture.value));
    return pock_strand([&] { return picture.give(); }, [&] { return pock_from_int(of.settings.picture_mode); });
}

} // namespace

// The first switch handles values that are worked out and not stored as such. What it does not
// answer goes on to the second switch, which looks where the class keeps the property.
held gui_recorded_value(object_number object, prop::code code) {
    const gui_record& record = pock_object_record(object);
    switch (code) {
    case prop::type: return pock_from_wstr(gui_class_name(record.class_code));
    case prop::event: return gui_event_property(temp_entry{pock_share(gui_bindings(object))});
    case prop::all_events: return gui_event_property(temp_entry{pock_share(gui_bindings(object))});
    case prop::handle: return pock_from_u64(word(record.window));
    case prop::font_list:
    case prop::font_obj:
        // If the font service has no value, the break leads on to the search by home below and not
        // to an empty result.
        if (const held value = gui_services.font_value({object, code, temp_entry()})) return value;
        break;
    case prop::apl_version: return gui_apl_version();
    default: break;
    }
    switch (gui_home_of(code, record.class_code)) {
    case property_home::settings: return gui_setting_value(code, record.settings);
    case property_home::array: {
        temp_entry value{pock_share(gui_stored(object, code))};
        gui_show_kept(code, record.class_code, value);
        // An Image gives its stored picture alone. Other classes give it together with the picture
        // mode from their settings.
        if (code == prop::picture && record.class_code != gui_class::image) return with_picture_mode(value, record);
        return value.give();
    }
    // A property that is no list of the class either gives an empty result, which gui_get_property
    // reports as NONCE ERROR.
    default: return list_of_class(code, record.class_code);
    }
}

// The sources are tried in a fixed order, and each later one is asked just when the value is still
// empty. The tab index is the exception, as it replaces whatever the class answered.
held gui_get_property(object_number object, prop::code code, const slot& arguments) {
    // The code for all events is kept out of the translation, so it reaches the class and the
    // record as it was given.
    if (code != prop::all_events) code = gui_modern_property(code);
    const property_request request{object, code, arguments};
    temp_entry value{gui_first_answer(object, &class_routines::get, request)};
    // The position counts from 0 and the program counts from ⎕IO: the first child has position 0
    // and gives 1 when ⎕IO is 1.
    if (code == prop::tab_index) value.set(pock_from_int(int(gui_position_of(object)) + quad_io()));
    if (!value && code == prop::text_size) value.set(gui_services.font_value(request));
    if (!value) value.set(gui_recorded_value(object, code));
    if (!value) err_signal(err::nonce);
    if (ns_is_space(value.value)) value.share(ns_deref_space(value.value));
    if (value->is_nested() && value->item_count() > 0) pock_simplify(value);
    return value.give();
}

held gui_wg_values(object_number object, const slot& requests) {
    return pock_vector_of(requests->item_count(),
                          [&](word i) { return answer_request(object, temp_entry{pock_share(requests->items()[i])}); });
}

action gui_sysfn_wg() {
    if (!reg.right->is_array()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const bool lone_name = reg.right->is_character();
    // A lone name is wrapped as a vector of one request, so that both forms take the same path.
    // The wrapping is undone at the end, where the first item is given alone.
    if (lone_name) reg.right.set(pock_strand([] { return pock_share(reg.right.value); }));
    if (!reg.right->is_nested()) err_signal(err::domain);

    const temp_entry space{pock_share(gui_resolve_space(reg.left.value))};
    const object_number object = pock_object_handle_of(space.value);
    // A handle of 0 means that the space is a plain namespace.
    temp_entry values{object ? gui_wg_values(object, reg.right) : gui_wg_namespace(space, reg.right)};
    if (lone_name || stands_alone(reg.right.get())) return give(pock_share(values->items()[0]));
    if (values->item_count() > 0) pock_simplify(values);
    return give(values.give());
}

action gui_sysfn_wn() {
    // Lost objects are freed before the children are read, so they do not turn up in the list.
    gui_free_lost_objects();
    const std::optional<gui_class> wanted = class_filter();
    // The form of the argument decides the form of the result: a reference gives references, a
    // name gives names. Children without a name of their own appear among the references but are
    // left out of the names.
    const bool as_references = ns_is_space(reg.right.value);
    const temp_entry holder{pock_share(space_to_list())};
    held_list found;
    for (const object_number child : gui_children(pock_space_object_handle(holder.value))) {
        const space_record* const space = pock_object_space(child);
        // The object tree and the tree of namespaces need not agree, so a child counts just when
        // its namespace lies directly in the one asked for. This also skips children that have no
        // namespace.
        if (!space || ns_deref_space(space->parent) != holder.get() || (wanted && !gui_is(child, *wanted))) continue;
        if (as_references)
            found.push_shared(space);
        else if (space->own_name)
            found.push(pock_from_wstr(gui_relative_name(child)));
    }
    return give(as_references && found.empty() ? no_references() : found.finish());
}

} // namespace zalvor
