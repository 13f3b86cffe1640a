// What editors mark in their texts: all that a search would find, and each place of the name at the cursor, in
// whichever text or log the user is.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/controls/controls.h"
#include "session/coloured_line.h"
#include "session/text/text_search.h"

namespace zalvor {

bool ed_marks_found(const document& shown); // as the user wants it, where texts have colours
// `row` shows the part `columns` of a line. The place of a match counts from the start of the line.
void ed_mark_found(const document& shown, int line, text_range columns, coloured_line& row);
void ed_mark(coloured_line& row, text_range columns, text_match found, std::uint32_t how); // text_attribute

void ed_follow_name_at_cursor(); // once the user rests

} // namespace zalvor
