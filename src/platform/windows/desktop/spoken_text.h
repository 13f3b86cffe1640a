// A text that we draw ourselves, for whoever has the screen read aloud or in Braille. It is asked only by a screen
// reader: without one, showing and changing a text costs nothing more.
#pragma once

#include "platform/text_place.h"
#include "platform/windows/message.h"

#include <memory>

namespace zalvor {

enum class spoken_kind { edited, printed }; // a reader speaks by itself what is printed

// A place is the number of characters before it. The end of a line counts as one.
class spoken_text {
  public:
    virtual ~spoken_text() = default;
    virtual spoken_kind kind() const = 0;
    virtual int length() const = 0;
    virtual std::u32string part(text_range places) const = 0;
    virtual text_range line_around(int place) const = 0; // with its end
    virtual int caret() const = 0;
    virtual text_range selection() const = 0;
    virtual rect cell(int place) const = 0; // in the client area
    virtual int place_at(point in_client) const = 0;
};

namespace msg {
struct selection_asked {
    text_range wanted; // empty: only the caret goes there
};
} // namespace msg

void os_set_spoken_text(window_id plain, std::shared_ptr<const spoken_text> text);
bool os_has_reader();                                             // somebody has the screen read
void os_speak_printed(window_id plain, std::u32string_view text); // just added at the end of the window's text

} // namespace zalvor
