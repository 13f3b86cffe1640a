// Calls of members: the arguments on their way, the result and what was written back, and errors.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"
#include "gui/objects/object.h"

namespace zalvor {

struct com_member_desc {
    std::int32_t id;
    std::uint32_t how;      // zalvor_how
    const tlib_member* row; // null: nobody has described it, and it takes whatever it is given
};

// Which callbacks of events may run at once, so that whoever raises the event gets an answer: those that come while the
// session waits for events, all of them while an object is being called, none during a served call.
enum class com_callbacks { while_session_waits, at_once, later };
extern com_callbacks ocx_immediate_events;

struct com_outcome {
    bool succeeded;
    std::u16string text; // of the DOMAIN ERROR; may be empty
    [[noreturn]] void signal() const;
};

// The arguments are a nested vector, with an empty item for each that is left out, or the only one, a simple scalar.
// The result, if any, is in the slot: a vector if arguments were written back too.
struct ole_client;
com_outcome com_invoke_member(object_number client, const ole_client& of, const com_member_desc& member,
                              const slot& arguments, slot& result);

// What a method gets from its right argument: each item, or the whole, as ⎕WX and the method's parameters say.
held com_argument_list(const slot& given, const tlib_member* row); // one reference
held com_no_arguments();                                           // one reference

} // namespace zalvor
