// Event messages: the object, the event, and what the event has to tell. A window only stores numbers in the event's
// item; the message is made of them when somebody asks, in the origin and from the view of the current space.
#pragma once

#include "gui/events/event_queue.h"

namespace zalvor {

enum message_position : word { object_position, event_position, first_parameter_position };

held evt_build_event_message(const slot& item); // one reference for the caller; the item keeps it too

object_number evt_value_to_object(held name_or_space); // an empty name: that of the current space. 0: none

enum class object_as : bool { name, reference };
held evt_object_item(object_number object, object_as form); // an empty text for none

} // namespace zalvor
