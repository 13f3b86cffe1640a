// What a screen reader finds of the text that a surface shows, and what it is told of changes.
#pragma once

#include <string_view>

namespace zalvor::qt {

class surface;

void offer_spoken_texts();                 // once, as Qt starts
void tell_reader_of_caret(surface& shown); // it may have moved, or the selection
void tell_reader_of_print(surface& shown, std::u32string_view latest);

} // namespace zalvor::qt
