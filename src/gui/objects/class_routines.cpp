/*
 * Turns a failed creation into a LIMIT ERROR. The form without a reason asks the platform what is
 * missing and hands that to the other, which appends it to the general message.
 */
#include "gui/objects/class_routines.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "core/errors/qem.h"
#include "platform/windows/companions.h"
#include "runtime/text/utf.h"

namespace zalvor {

void gui_creation_failed() { gui_creation_failed(os_missing_for_windows()); }

void gui_creation_failed(const std::string& reason) {
    if (reason.empty()) err_signal(err::limit, why::object_could_not_be_created);
    err_signal(err::limit, why::none,
               dmx_message_text(why::object_could_not_be_created, {}) + u": " + utf16_from_utf8(reason));
}

} // namespace zalvor
