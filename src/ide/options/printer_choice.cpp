/*
 * Finds the printer that the options name, together with its settings and font. address_of turns
 * the stored name into an address, and settings_of adds the paper and the like: those the user
 * last set up for this printer, or else the printer's usual ones. sprn_set_up_printer is what
 * fills `set_up`, and later calls of sprn_chosen_printer profit from it.
 */
#include "ide/options/printer_choice.h"

#include "gui/events/box_waiting.h"
#include "ide/session/session_window.h"
#include "parts/dialogs/stock_boxes.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

// Holds one printer only: setting up another replaces it.
std::optional<print_settings> set_up; // the latest, while the process runs

std::u32string setting(std::string_view name) { return utf32_from_utf8(cfg_get_text(name)); }

printer_address address_of(const std::u32string& name) {
    if (name.empty()) return os_printer_to_offer();
    const std::vector<std::u32string> queues = os_printers();
    const bool is_queue = std::ranges::find(queues, name) != queues.end();
    // A name that is not among the queues ends up at the PDF printer. The file in its address is
    // what makes sprn_chosen_printer ask for a name.
    return is_queue ? printer_address{name}
                    : printer_address{std::u32string(pdf_printer), std::u32string(usual_pdf_file)};
}

std::optional<print_settings> settings_of(const printer_address& printer) {
    if (set_up && set_up->printer.name == printer.name) {
        print_settings kept = *set_up;
        // The names agree, but the file may differ, so the address asked for now replaces the kept
        // one.
        kept.printer = printer;
        return kept;
    }
    const std::optional<printer_facts> facts = os_printer_facts(printer);
    return facts ? std::optional(facts->usual) : std::nullopt;
}

std::optional<std::u32string> ask_for_file(std::u32string name) {
    // A slash would be taken for a folder: a title "a/b" is offered as "a_b.pdf".
    std::ranges::replace(name, U'/', U'_');
    const file_box_plan plan{.purpose = file_purpose::save,
                             .title = U"Print to a PDF File",
                             .name = name + U".pdf",
                             .filters = {{U"PDF (*.pdf)", U"*.pdf"}},
                             .ask_before_replacing = true};
    const auto chosen = gui_ask_user(root_object, [&](window_id) { return os_file_box(swin_session_frame(), plan); });
    return chosen && !chosen->paths.empty() ? std::optional(chosen->paths.front()) : std::nullopt;
}

} // namespace

std::vector<std::u32string> sprn_printers() {
    std::vector<std::u32string> printers = os_printers();
    // Added only if no queue has that name already, so it is not listed twice.
    if (std::ranges::find(printers, pdf_printer) == printers.end()) printers.emplace_back(pdf_printer);
    printers.insert(printers.begin(), U"");
    return printers;
}

std::optional<print_settings> sprn_chosen_printer(const std::u32string& title) {
    printer_address printer = address_of(setting("Printing\\PrinterField"));
    if (!printer.file.empty()) {
        const std::optional<std::u32string> file = ask_for_file(title);
        if (!file) return {};
        printer.file = *file;
    }
    return settings_of(printer);
}

void sprn_set_up_printer(window_id owner, const std::u32string& printer) {
    const std::optional<print_settings> before = settings_of(address_of(printer));
    if (!before) return;
    const auto chosen = dlg_answer_of(os_print_box(owner, {.settings = *before}));
    if (chosen) set_up = chosen->settings;
}

font sprn_font(int dpi) {
    constexpr int points_to_the_inch = 72, usual_points = 10;
    const std::u32string face = setting("Printing\\FontName");
    const int points = std::max(1, cfg_get_int("Printing\\FontSize", usual_points));
    // Ten points at 96 dpi give -10 * 96 / 72 = -13, cut off towards zero.
    return os_make_font({.face = face.empty() ? U"DejaVu Sans Mono" : face,
                         .height = -points * dpi / points_to_the_inch,
                         .fixed = true});
}

} // namespace zalvor
