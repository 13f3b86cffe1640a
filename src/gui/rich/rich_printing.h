// Rich text on paper.
#pragma once

#include "gui/events/methods.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines rich_printer_routines; // of a Printer

// RTFPrintSetup [range [copies [collate]]], of a RichEdit or a Printer, asks the user how to print. It answers what
// RTFPrint takes, or '' if he cancels.
held rtf_print_setup(const method_call& call);

// RTFPrint [printer [range [copies [collate]]]]. The document of a Printer object stays open, on the last page.
void rtf_print(const method_call& call);

} // namespace zalvor
