// What a page tells and asks, as events of its HTMLRenderer.
//
// A question travels behind the items of its event, in a record that APL code never sees. When the last event that
// has it goes, however that comes about, a question without an answer is refused: no page waits for ever.
#pragma once

#include "gui/events/methods.h"
#include "platform/windows/controls/browser.h"

namespace zalvor {

bool html_raise_event(object_number renderer, message& m); // false: it is none of a page's events

// The message that an event was made from, without its body; null when APL code made the event up.
template <class M> std::shared_ptr<const M> html_question_of(const method_call& call);

// The latest question for a certificate, if it is still open: a callback may answer it by calling the method.
std::shared_ptr<const msg::page_certificate_asked> html_open_certificate_question(object_number renderer);

} // namespace zalvor
