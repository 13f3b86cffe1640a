/*
 * Asks the backend for printers, their facts, page measures and print jobs. Without a backend each
 * answer is empty or null, so callers must check the job.
 */
#include "platform/windows/desktop/printer.h"

#include "platform/windows/window_record.h"

namespace zalvor {

std::vector<std::u32string> os_printers() {
    return the_backend() ? the_backend()->printers() : std::vector<std::u32string>();
}

printer_address os_printer_to_offer() {
    const std::vector<std::u32string> queues = os_printers();
    // The first queue is taken as it comes. Without any, printing goes to a PDF file, so there is
    // something to offer even without a backend.
    if (!queues.empty()) return {queues.front()};
    return {std::u32string(pdf_printer), std::u32string(usual_pdf_file)};
}

std::optional<printer_facts> os_printer_facts(const printer_address& printer) {
    return the_backend() ? the_backend()->facts_of(printer) : std::nullopt;
}

page_metrics os_page_metrics(const print_settings& settings) {
    return the_backend() ? the_backend()->measure_page(settings) : page_metrics{};
}

std::unique_ptr<print_job> os_start_print_job(const print_settings& settings, std::u32string_view title) {
    return the_backend() ? the_backend()->start_print_job(settings, title) : nullptr;
}

} // namespace zalvor
