#include "com/client/member_info.h"

#include "codes/err.h"
#include "com/client/ole_client_class.h"
#include "com/client/ole_objects.h"
#include "com/types/tlib_lookup.h"
#include "com/types/tlib_texts.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr word name_item = 3;

held unknown_member() { // neither the object's own nor described
    return pock_strand([] { return pock_from_wstr(u"VT_UNDEFINED"); }, [] { return pock_empty_text(); });
}

const tlib_member* event_named(const tlib_library& library, std::u16string_view name) {
    for (const tlib_interface& events : library.events)
        if (const tlib_found found = tlib_lookup_member(events, name)) return found.method;
    return nullptr;
}

held member_info(const ole_client& client, gui_event::number asked, const std::u16string& name) {
    if (!client.types || !client.interface) return unknown_member();
    if (asked == gui_event::get_event_info) {
        const tlib_member* const event = event_named(*client.types, name);
        return event ? tlib_member_signature(*event, signature_form::method) : unknown_member();
    }
    const tlib_found found = tlib_lookup_member(*client.interface, name);
    if (asked == gui_event::get_method_info)
        return found.method ? tlib_member_signature(*found.method, signature_form::method) : unknown_member();
    for (const tlib_member* const row : {found.property, found.get, found.put, found.object_put})
        if (row) return tlib_member_signature(*row, signature_form::property);
    return unknown_member();
}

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
    if (!names->is_array() || !names->is_nested()) return answer(text_of(names.value));
    return pock_vector_of(names->item_count(), [&](word i) { return answer(text_of(names->items()[i])); });
}

// Interfaces that the object describes, by name or id, and those that every object has.
held ole_query_interface(const ole_client& client, const std::string& text) {
    std::string id = text;
    if (text == "IDispatch") id = ZALVOR_ID_DISPATCH;
    if (text == "IUnknown") id = ZALVOR_ID_UNKNOWN;
    if (client.types)
        for (const tlib_interface& one : client.types->interfaces)
            if (utf8_from_utf16(one.name) == text && !one.id.empty()) id = one.id;
    const com_object object = client.object;
    void* found = nullptr;
    if (!object || object->query(object.get(), id.c_str(), &found) < 0 || !found) err_signal(err::domain);
    const com_object view(static_cast<zalvor_object*>(found));
    return com_dispatch_to_array(view.get());
}

} // namespace

bool ocx_info_method(method_call& call) {
    const ole_client& client = gui_native<ole_client>(call.object);
    switch (call.number) {
    case gui_event::get_property_info:
    case gui_event::get_event_info:
    case gui_event::get_method_info:
    case gui_event::get_type_info: {
        temp_entry names;
        if (!evt_message_item(call, name_item, names)) return true;
        return call.answer(for_each_name(names, [&](const std::u16string& name) {
            return call.number == gui_event::get_type_info ? type_info(client, name)
                                                           : member_info(client, call.number, name);
        }));
    }
    case gui_event::ole_query_interface: {
        const std::string text = utf8_from_utf32(evt_message_text(call, name_item).value_or(U""));
        return text.empty() || call.answer(ole_query_interface(client, text));
    }
    default: return false;
    }
}

} // namespace zalvor
