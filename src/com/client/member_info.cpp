/*
 * Answers questions about the members of an object from its type descriptions, and makes a new
 * OLEClient for another interface of the same object. The information methods take one name or a
 * vector of names, look each up among events, methods, properties or enumerations as the method
 * asks, and format what they find as a signature. For servers, the lookup goes to the functions
 * that were declared for export. OLEQueryInterface instead asks the live object, and then gives
 * the new client the description of the interface if there is one.
 */
#include "com/client/member_info.h"

#include "codes/err.h"
#include "com/client/bare_interface.h"
#include "com/client/ole_client_class.h"
#include "com/ole_objects.h"
#include "com/types/export_lists.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_lookup.h"
#include "com/types/tlib_texts.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr word name_item = 3;

// Has the form of a result type followed by a description, so that a caller who asks for several
// names gets an entry for the unknown ones too and not an error.
held unknown_member() { // neither the object's own nor described
    return pock_strand([] { return pock_from_wstr(u"VT_UNDEFINED"); }, [] { return pock_empty_text(); });
}

// If several event interfaces have the name, the first in the library's order answers.
const tlib_member* event_named(const tlib_library& library, std::u16string_view name) {
    for (const tlib_interface& events : library.events)
        if (const tlib_found found = tlib_lookup_member(events, name)) return found.method;
    return nullptr;
}

held exported_method_info(object_number server, const std::u16string& name) {
    const std::vector<declared_export> declared = export_declarations(server);
    const declared_export* const one = export_find(declared, export_kind::function, name);
    return one ? tlib_member_signature(one->member, signature_form::method) : unknown_member();
}

// Events are sought in the client's whole library, but methods and properties only in its
// interface. A name found there as the wrong kind, say a property when GetMethodInfo asks, counts
// as unknown.
held member_info(const ole_client& client, gui_event::number asked, const std::u16string& name) {
    if (asked == gui_event::get_event_info) {
        const tlib_member* const event = client.types ? event_named(*client.types, name) : nullptr;
        return event ? tlib_member_signature(*event, signature_form::method) : unknown_member();
    }
    if (!client.interface) return unknown_member();
    const tlib_found found = tlib_lookup_member(*client.interface, name);
    if (asked == gui_event::get_method_info)
        return found.method ? tlib_member_signature(*found.method, signature_form::method) : unknown_member();
    // The first row that exists describes the property. One with both get and put is told by its
    // get; one that can only be set is told by its put.
    for (const tlib_member* const row : {found.property, found.get, found.put, found.object_put})
        if (row) return tlib_member_signature(*row, signature_form::property);
    return unknown_member();
}

// Letter case is ignored. An unknown name is a DOMAIN ERROR here, unlike in member_info;
// err_signal doesn't return, so nothing follows it.
held type_info(const ole_client& client, const std::u16string& name) {
    if (client.types)
        for (const tlib_enum& one : client.types->enums)
            if (rt_wcsicmp(one.name, name) == 0) return tlib_enum_constants(one);
    err_signal(err::domain);
}

// For one name its answer, for a vector of names a vector of them.
template <class Answer> held for_each_name(const slot& names, Answer answer) {
    const auto text_of = [](held name) {
        if (!name->is_array() || !name->is_character()) err_signal(err::domain);
        return pock_to_u16(name.get());
    };
    // A simple text is a single name and its answer comes back bare. A nested vector of two names
    // gives two answers in the same order, and one of a single name gives a vector of one. Numbers
    // go to text_of as well, which refuses them.
    if (!names->is_array() || !names->is_nested()) return answer(text_of(names.value));
    return pock_vector_of(names->item_count(), [&](word i) { return answer(text_of(names->items()[i])); });
}

// Interfaces that the object describes, by name or id, those that every object has, and any other by its id.
held ole_query_interface(const ole_client& client, const std::u16string& text) {
    const com_object object = client.object;
    // `described` points into this library, so the reference must last as long as that pointer is
    // used.
    const tlib_library_ref types = client.types;
    const tlib_interface* const described = types ? tlib_find_interface(*types, text) : nullptr;
    // A text that names no described interface, or one whose description has no id, is passed to
    // the object as an id itself. The two standard names below override either outcome.
    std::string id = described && !described->id.empty() ? described->id : utf8_from_utf16(text);
    if (text == u"IDispatch") id = ZALVOR_ID_DISPATCH;
    if (text == u"IUnknown") id = ZALVOR_ID_UNKNOWN;
    void* found = nullptr;
    if (!object || object->query(object.get(), id.c_str(), &found) < 0 || !found) err_signal(err::domain);

    const auto has_place = [](const tlib_member& member) { return member.place >= 0; };
    // Decides whether the pointer can be called as an ordinary object. It can if it is the object
    // itself, if one of the two standard interfaces was asked for, or if no described method has a
    // place (0 or more). If even one method has a place, the pointer is wrapped as a bare
    // interface, and so is one that nothing describes.
    const bool is_object = found == object.get() || id == ZALVOR_ID_DISPATCH || id == ZALVOR_ID_UNKNOWN ||
                           (described && std::ranges::none_of(described->methods, has_place));
    const com_object view = is_object ? com_object(static_cast<zalvor_object*>(found)) : com_new_bare_interface(found);
    temp_entry space{com_dispatch_to_array(view.get())};
    if (described && !is_object) {
        // The bare interface gets its members from the library of the object it came from. Both
        // browsed fields must be set before read_types, which takes the description from them and
        // then doesn't ask the object.
        ole_client& made = *ole_client_of(space.value);
        made.browsed = types;
        made.browsed_interface = described->name;
        made.read_types(pock_object_handle_of(space.value));
    }
    return space.give();
}

} // namespace

// For servers, a call without names is left to others by answering false, whereas the OLEClient's
// version below claims it.
bool ocx_info_method(method_call& call) {
    temp_entry names;
    if (call.number != gui_event::get_method_info || !evt_message_item(call, name_item, names)) return false;
    return call.answer(
        for_each_name(names, [&](const std::u16string& name) { return exported_method_info(call.object, name); }));
}

bool ocx_info_method(method_call& call, const ole_client& client) {
    switch (call.number) {
    case gui_event::get_property_info:
    case gui_event::get_event_info:
    case gui_event::get_method_info:
    case gui_event::get_type_info: {
        temp_entry names;
        // True without an answer: the method is ours, but there is no name to tell about. An empty
        // text for OLEQueryInterface is treated in the same way.
        if (!evt_message_item(call, name_item, names)) return true;
        return call.answer(for_each_name(names, [&](const std::u16string& name) {
            return call.number == gui_event::get_type_info ? type_info(client, name)
                                                           : member_info(client, call.number, name);
        }));
    }
    case gui_event::ole_query_interface: {
        const std::u16string text = utf16_from_utf32(evt_message_text(call, name_item).value_or(U""));
        return text.empty() || call.answer(ole_query_interface(client, text));
    }
    default: return false;
    }
}

} // namespace zalvor
