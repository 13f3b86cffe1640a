// The formats in which values go to other programs and come from them, for shared variables and the clipboard. Each is
// a reader and a writer of plain bytes outside the workspace. Both may allocate, and fail with an APL error; a reader
// believes nothing.
#pragma once

#include "data/text/text_buffer.h"
#include "memory/regs.h"

#include <span>

namespace zalvor {

struct clipboard_format_row {
    std::string_view name;
    held (*read)(std::string_view bytes);         // one reference for the caller
    void (*write)(slot& value, text_buffer& out); // appends; null: the format is only read
};

// In the order of preference: "Zalvor2011", "Wk3", "XlTable", "Xml Spreadsheet", "UnicodeText" (UTF-16), "Text" (8
// bits).
std::span<const clipboard_format_row> sv_formats();
const clipboard_format_row* sv_format_named(std::string_view name);             // null: there is none
inline const clipboard_format_row* sv_own_format() { return &sv_formats()[0]; } // the one that loses nothing

} // namespace zalvor
