// The keys that the user has chosen for characters: they type them into whatever has the focus.
#pragma once

namespace zalvor {

struct queued_message;

bool evt_type_chosen_character(queued_message& taken); // a message filter, which lets all messages pass

} // namespace zalvor
