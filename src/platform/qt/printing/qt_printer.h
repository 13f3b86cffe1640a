// Every job is drawn as a PDF file first, so that it can be given up; it goes to its file or its queue when it is
// whole.
#pragma once

#include "platform/qt/qt_values.h"

class QPrinter;

namespace zalvor::qt {

std::vector<std::u32string> printers();
std::optional<printer_facts> facts_of(const printer_address& printer);
page_metrics measure_page(const print_settings& settings);
std::unique_ptr<print_job> start_print_job(const print_settings& settings, std::u32string_view title);

// For the print dialog.
void set_up(QPrinter& printer, const print_settings& as);
print_settings settings_of(const QPrinter& printer, const print_settings& before);

} // namespace zalvor::qt
