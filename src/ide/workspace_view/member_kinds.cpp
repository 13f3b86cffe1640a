/*
 * Words the kind of a symbol table entry, going first by its name class and then by the value
 * behind it: the function's selector, the cell's subtype or the object's handle. An empty text
 * means that nothing here applies, and expl_fact's description then falls back to describing the
 * value.
 */
#include "ide/workspace_view/member_kinds.h"

#include "core/doors/external.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

namespace {

// A nonzero handle means that the type's name is asked for over the bridge; otherwise the class
// code in the object's record gives it.
std::u16string type_of(object_number object) {
    const word handle = net_object_number(object);
    if (!handle) return std::u16string(gui_class_name(pock_object_record(object).class_code));
    net_message request, answer;
    net_call(clr_operation::type_name, request.object(handle), answer);
    return answer.next_text();
}

std::u16string net_object_title(object_number object) { // "Form: Orders"
    const std::u16string caption = utf16_from_utf32(gui_stored_text(object, prop::caption)), type = type_of(object);
    return caption.empty() ? type : type + u": " + caption;
}

std::u16string kind_of_method(held function) {
    const external_function* const external = exec_external_function(function);
    // A function that isn't external has no kind to tell.
    if (!external) return {};
    return external->selector() == external_kind::gui_method ? u"Internal Method" : u"External Method";
}

std::u16string kind_of_property(held cell, std::u16string_view name) {
    if (!exec_is_cell(cell)) return {};
    switch (cell->subtype()) {
    case indirect::gui_property: return u"Internal Property";
    case indirect::gui_event: return u"Event Handler";
    case indirect::com_constant:
    case indirect::com_enum:
    case indirect::com_property:
    // These four subtypes don't tell handlers from properties, so the name decides, with case:
    // "onClick" is an event handler, "Caption" an external property.
    case indirect::net_member: return name.starts_with(u"on") ? u"Event Handler" : u"External Property";
    default: return {};
    }
}

} // namespace

std::u16string net_member_kind_text(const symtab_entry* entry) {
    switch (entry->classified()) {
    case name_class::method: return kind_of_method(entry->value);
    case name_class::property: return kind_of_property(entry->value, entry->text());
    case name_class::type_path_space: return u"Class Template";
    case name_class::space: {
        // A plain namespace has no object handle, so it gets no title.
        const object_number object = pock_object_handle_of(entry->value);
        return object ? net_object_title(object) : u"";
    }
    default: return {};
    }
}

} // namespace zalvor
