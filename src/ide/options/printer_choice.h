// On which printer, with which font and on what paper texts are printed.
#pragma once

#include "platform/windows/desktop/printer.h"
#include "platform/windows/drawing/font.h"

namespace zalvor {

std::vector<std::u32string>
sprn_printers(); // no name for the default one, the queues, and the one that writes a PDF file

// The printer of the options with its settings. A PDF file is asked for its name. Nothing: the user has left the box.
std::optional<print_settings> sprn_chosen_printer(const std::u32string& title);
void sprn_set_up_printer(window_id owner, const std::u32string& printer); // the user chooses paper and the like

font sprn_font(int dpi);

} // namespace zalvor
