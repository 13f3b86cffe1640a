/*
 * Finds the object for an OLEClient from its stored ClassID or ClassName, in the way its instance
 * mode allows. On success the ClassID in the form that the search reports is stored with the
 * client, and the object is returned. Otherwise a chain of checks picks the most telling error; it
 * runs from a class that could not be found to one that was found but gave no object, and its
 * order matters.
 */
#include "com/client/ole_binding.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "com/client/last_error.h"
#include "com/component_search.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// A property that isn't set, or that holds something other than characters, counts as empty.
std::string text_of(object_number client, prop::code code) {
    const held value = gui_stored(client, code);
    return value && value->is_array() && value->is_character() ? pock_to_utf8(value.get()) : "";
}

bool is_id(const std::string& text) { // {00020400-0000-0000-C000-000000000046}
    constexpr std::string_view form = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";
    // The sizes are compared first because std::equal reads as many characters of `text` as `form`
    // has.
    return text.size() == form.size() && std::equal(form.begin(), form.end(), text.begin(), [](char wanted, char c) {
               return wanted == 'x' ? std::isxdigit(static_cast<unsigned char>(c)) != 0 : wanted == c;
           });
}

} // namespace

com_object ole_bind_client(object_number client) {
    // Objects can't be looked up by their Moniker, so none is ever found.
    if (!text_of(client, prop::moniker).empty()) err_signal(err::domain, why::server_has_no_running_instance);
    const std::string id = text_of(client, prop::class_id), name = text_of(client, prop::class_name);
    const bool has_id = is_id(id);
    // A well-formed ClassID goes before the name, and a malformed one is ignored if there is a
    // name to use. Only with neither does this fail, and the message depends on whether a ClassID
    // was given at all.
    if (!has_id && name.empty())
        err_signal(err::domain, id.empty() ? why::cannot_resolve_name_to_clsid : why::clsid_is_not_in_valid_format);

    const gui_instance_mode mode = settings_of(client).instance_mode;
    com_found found = com_find_class(has_id ? id : name, mode);
    if (found.object) {
        // Stored even if the client was found by name, so that later lookups by ClassID, such as
        // the one for the help file, have it.
        temp_entry canonical{pock_from_utf8(found.class_id)};
        gui_store(client, prop::class_id, canonical);
        return std::move(found.object);
    }
    // The user may have interrupted the wait for a program that has the class.
    ws_meet_interrupt();
    if (!found.known && !found.report.empty()) // it is about a file that was passed over, which may have the class
        err_signal(err::domain, why::ole_text_alone,
                   u"Cannot resolve name to a CLSID: " + utf16_from_utf8(found.report));
    // An unknown name ends here. An unknown but well-formed id goes on, to be told below that it
    // has no class factory, or that no instance is running if only existing ones are allowed.
    if (!found.known && !has_id) err_signal(err::domain, why::cannot_resolve_name_to_clsid);
    if (mode == gui_instance_mode::existing_only) err_signal(err::domain, why::server_has_no_running_instance);
    // Failures up to here leave LastError alone; from here on the Root's tells the status.
    ocx_record_failure(found.known ? found.status : ZALVOR_CLASS_UNKNOWN);
    if (!found.known) err_signal(err::domain, why::server_has_no_class_factory);
    if (!found.report.empty()) err_signal(err::domain, why::ole_text_alone, utf16_from_utf8(found.report));
    if (found.status == ZALVOR_CLASS_UNKNOWN) err_signal(err::domain, why::server_has_no_class_factory);
    // What is left is a known class with no report and another status: the one case of a LIMIT
    // ERROR.
    err_signal(err::limit, why::ole_object_not_created);
}

} // namespace zalvor
