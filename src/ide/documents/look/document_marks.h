// Stops, traces and monitors: the marks of a function's lines, shown and set beside its text.
#pragma once

#include "ide/documents/document.h"

#include <span>

namespace zalvor {

void ed_load_markers(document& shown);  // of the object, as it is now; those that the user has set here stay
void ed_store_markers(document& shown); // into the object

// `marks` are made of line_mark. In the tracer the function gets them at once, in the editor when it is fixed.
void ed_set_line_markers(document& shown, int line, std::uint8_t marks);
void ed_set_markers(document& shown, std::span<const std::uint8_t> marks); // of all lines, from the first
void ed_clear_markers(document& shown);

// How many calls on the stack have given the name a value of their own.
unsigned ed_localisations(const document& of);
bool ed_is_shadowed(const document& shown);    // more or fewer than when it was opened: the name means something else
bool ed_call_has_ended(const document& shown); // fewer: the call to which the text's object was local is over
void ed_mark_shadowed(); // texts whose name belongs to an inner call now can't be changed until that call ends

} // namespace zalvor
