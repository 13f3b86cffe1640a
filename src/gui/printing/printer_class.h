// The Printer. The first shape that is made in it opens a document, which Print sends and Abort drops.
#pragma once

#include "gui/objects/class_routines.h"
#include "gui/printing/printer_setup.h"
#include "gui/properties/values/print_forms.h"

namespace zalvor {

extern const class_routines printer_routines;

const print_settings& prn_settings_of(object_number printer);
std::optional<print_range> prn_range_of(object_number printer);
font prn_usual_font(object_number printer); // as large on paper as the usual one is on a screen

print_job& prn_begin_document(object_number printer); // the open one or a new one; LIMIT ERROR: none can be had
void prn_finish_job(print_job& job);                  // DOMAIN ERROR, with the reason

} // namespace zalvor
