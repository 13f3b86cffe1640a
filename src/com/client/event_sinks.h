// Events of other programs' objects. They are called on our sinks, and become events 600, 601 and so on of the
// OLEClient, in the order in which its types list them.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"
#include "gui/events/methods.h"

#include <vector>

namespace zalvor {

struct ole_sink; // what the other program holds; deaf once its client has gone

class ole_sinks { // of one client, in the order in which they were connected
  public:
    bool connect(object_number client, const tlib_interface& events); // true: it hears them now
    void connect_all(object_number client);
    bool disconnect(const tlib_interface& events); // false: nobody listened
    void disconnect_all();
    std::vector<std::u16string> names() const;

  private:
    std::vector<std::pair<com_object, ole_sink*>> connected_; // the source, and its sink, which is held
};

bool ole_sink_method(method_call& call); // OLEAddEventSink and its kin; false: it is another method

} // namespace zalvor
