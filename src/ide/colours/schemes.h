// The colours of the session's texts. A scheme has a foreground, a background and a style for each class of text; users
// make their own in the settings store. Three sets of colours are in force at a time: that of editor, tracer and tools,
// that of the session, and that of the printer.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "session/coloured_line.h"

#include <array>
#include <functional>
#include <optional>
#include <string>

namespace zalvor {

struct class_colours {
    colour ink = colours::black, ground = colours::white;
    std::uint32_t style = 0; // text_attribute::bold, italic
    bool operator==(const class_colours&) const = default;
};

class colour_set {
  public:
    const class_colours& operator[](colour_class of) const { return all[std::size_t(of)]; }
    class_colours& operator[](colour_class of) { return all[std::size_t(of)]; }
    bool operator==(const colour_set&) const = default;

  private:
    std::array<class_colours, 256> all = {};
};

enum class colours_for { editor, session, printing };
const colour_set& ide_colours(colours_for use); // never without colours, whatever the settings say

// Which texts are coloured at all.
namespace colouring {
enum : std::int32_t { editor = 1, session_input = 2, tracer = 4, only_current_line = 8 };
}
std::int32_t ide_colour_settings();

// Reads all that from the settings again, or follows a desktop that has become light or dark, and tells the observers:
// they paint their texts anew.
void ide_colours_apply();
void ide_observe_colours(std::function<void()> changed); // for good

// A scheme by name: the user's, or else a built-in one. Nothing: there is none, or it cannot be read.
std::optional<colour_set> ide_scheme_load(const std::u32string& name);
bool ide_scheme_save(const std::u32string& name, const colour_set& colours);
bool ide_scheme_delete(const std::u32string& name);
std::vector<std::u32string> ide_scheme_names();     // in alphabetical order
bool ide_scheme_is_own(const std::u32string& name); // the user has made it, perhaps in place of a built-in one

// While somebody looks at a scheme: in place of the chosen one, everywhere. Nothing: back to that.
void ide_preview_scheme(const std::optional<colour_set>& shown);

} // namespace zalvor
