/*
 * Finds a library of type descriptions, by file or among the registered ones, and makes the
 * session and, where asked, an OLEClient go by it. ole_browse_method takes the texts from the
 * message, ole_browse chooses and loads the library, and ole_attach_typelib hands it to the
 * client. The Root gets the same method through com_root_routines, along with properties that are
 * answered from the registered libraries.
 */
#include "com/client/browsing.h"

#include "com/client/last_error.h"
#include "com/client/ole_client_class.h"
#include "com/types/component_files.h"
#include "com/types/library_methods.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_texts.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/forms/root_class.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// A name alone may also be that of a registered library's file.
tlib_library_ref read_library(const std::string& file) {
    // A slash or a file that os_status finds makes the name count as given, so a file in reach
    // wins over a registered one of the same name.
    const bool is_registered = file.find('/') == file.npos && !os_status(file);
    return reg_read_file(is_registered ? reg_components_folder() + "/" + file : file);
}

// The first registered library with the interface decides; an empty reference means that none has
// it.
tlib_library_ref tlib_registered_library_of(std::u16string_view interface) {
    for (const tlib_library_ref& one : reg_libraries())
        if (tlib_find_interface(*one, interface)) return one;
    return {};
}

std::u16string class_of(object_number client) {
    // The class id goes before the class name, and a property that is empty or not text is passed
    // over.
    for (const prop::code code : {prop::class_id, prop::class_name})
        if (const held value = gui_stored(client, code); value && value->is_character() && value->item_count())
            return pock_to_u16(value.get());
    return {};
}

// Where the library doesn't describe the object, it keeps what it says of itself.
void ole_attach_typelib(object_number object, const tlib_library_ref& library, const std::u16string& interface) {
    const std::u16string wanted = interface.empty() ? class_of(object) : interface;
    // A library without the wanted interface leaves the client as it was, though ole_browse has
    // loaded it and still answers 1.
    if (!tlib_find_interface(*library, wanted)) return;
    ole_client& client = gui_native<ole_client>(object);
    client.browsed = library;
    client.browsed_interface = wanted;
    // read_types is given nothing but the object's number, so the library and the interface must
    // be in the client before it runs.
    client.read_types(object);
    ole_clear_members(object);
}

bool ole_browse(object_number object, const std::u16string& interface, const std::string& file) {
    const bool attaches = gui_is(object, gui_class::ole_client);
    tlib_library_ref library;
    if (!file.empty())
        library = read_library(file);
    else if (attaches && !interface.empty())
        library = tlib_registered_library_of(interface);
    // Without a file, only an OLEClient with a named interface gets past this line; the Root must
    // name a file.
    if (!library) return false;
    // The reference returned here, not the one just read, is what the client keeps.
    library = tlib_find_or_load(library);
    if (attaches) ole_attach_typelib(object, library, interface);
    return true;
}

held com_root_property(const property_request& request) {
    if (request.code == prop::ole_controls) return tlib_pairs_value({}); // controls are made by APL code alone
    if (request.code == prop::last_error) return ocx_last_error_property(request.object);
    if (request.code != prop::ole_servers) return {};
    name_pairs classes;
    for (const tlib_library_ref& library : reg_libraries())
        for (const tlib_coclass& one : library->classes) classes.emplace_back(one.name, utf16_from_utf8(one.id));
    return tlib_pairs_value(classes);
}

} // namespace

bool ole_browse_method(method_call& call) {
    constexpr word interface_item = 3, file_item = 4;
    if (call.number != gui_event::browse) return false;
    // An item missing from the message counts as empty text, which ole_browse takes as "not
    // given".
    const auto text = [&](word item) { return evt_message_text(call, item).value_or(U""); };
    return call.answer(
        pock_bool(ole_browse(call.object, utf16_from_utf32(text(interface_item)), utf8_from_utf32(text(file_item)))));
}

const class_routines com_root_routines{
    .base = &root_routines,
    .get = com_root_property,
    .method = [](method_call& call) { return tlib_method(call) || ole_browse_method(call); },
};

} // namespace zalvor
