// )PROPS, )METHODS and )EVENTS: the members of the current space's object.
#include "gui/classes/class_lists.h"
#include "gui/objects/object.h"
#include "session/commands/command.h"

namespace zalvor {
namespace {

// Lists the properties, methods or events that the class of the current namespace's object has.
// The class is looked up afresh for each command, and a namespace without an object is treated as
// if it were the Root.
gui_class current_class() {
    const gui_record* const record = pock_object_record_or_null(pock_object_handle_of(reg.current_space));
    return record ? record->class_code : gui_class::root;
}

} // namespace

after_command cmd_props(std::u32string_view text) { return cmd_list_sorted(gui_prop_names(current_class()), text); }
after_command cmd_methods(std::u32string_view text) { return cmd_list_sorted(evt_method_names(current_class()), text); }
after_command cmd_events(std::u32string_view text) { return cmd_list_sorted(evt_event_names(current_class()), text); }

} // namespace zalvor
