// Printers by their names, and a Printer's properties as the settings of its jobs. A name is "queue,port", where the
// port means nothing, or "PDF,file".
#pragma once

#include "gui/objects/object.h"
#include "gui/properties/values/gui_desc.h"
#include "platform/windows/desktop/printer.h"

namespace zalvor {

std::u32string prn_name_of(const printer_address& printer);
held prn_print_list();

// Of the printer that a name or a description "name,driver,port" stands for; an empty one is the default printer.
std::optional<printer_facts> prn_printer_names(std::u32string_view name);
std::optional<print_settings> prn_dc_from_spec(std::u32string_view description); // its usual ones
std::u32string prn_spec_of(const print_settings& settings);

int prn_page_width_twips(); // of the default printer

// Nothing: the printer has no such paper or tray.
std::optional<paper> prn_find_paper(const printer_facts& printer, held name_or_size);
std::optional<std::u32string> prn_find_tray(const printer_facts& printer, held name);

std::optional<print_settings> prn_read_settings(object_number printer, const printer_facts& facts);
void prn_store_settings(object_number printer, const print_settings& settings); // all but the resolution

held prn_setting_value(prop::code code, const print_settings& settings); // empty for any other property
held prn_capability_value(prop::code code, const printer_facts& facts);  // empty for any other property

} // namespace zalvor
