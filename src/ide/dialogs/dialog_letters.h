// The letters that lead to the items of a dialog: those that are marked with &, and free ones for all others.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

void dlg_mark_letters(const std::vector<std::u32string*>& captions);
std::u32string dlg_plain_caption(std::u32string_view text); // one that shows as it is, with its own & signs

} // namespace zalvor
