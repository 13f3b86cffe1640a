/*
 * Translates a printer's settings between three forms: the text that names a printer, the
 * properties stored with a Printer object, and the print_settings of its jobs. A name goes through
 * prn_printer_names to the facts of that printer; prn_read_settings then starts from the printer's
 * usual settings and lays the stored properties over them. prn_store_settings goes the other way
 * and takes its values from prn_setting_value. A printer, paper or tray that cannot be matched
 * comes back as an empty optional, so the caller decides on the error.
 */
#include "gui/printing/printer_setup.h"

#include "gui/classes/codes/print_codes.h"
#include "gui/properties/values/print_forms.h"
#include "gui/properties/values/value_makers.h"
#include "memory/values/items.h"
#include "runtime/text/name_text.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr char32_t comma = U',';
constexpr std::u32string_view spooler = U"CUPS"; // stands for the port of a queue, and for any driver

std::u32string port_of(const printer_address& printer) {
    return printer.file.empty() ? std::u32string(spooler) : printer.file;
}

// An empty start does not count as a beginning, so an entry without a name is not matched. The
// length test keeps the comparison within the text.
bool begins_with(std::u32string_view text, std::u32string_view start) {
    return !start.empty() && start.size() <= text.size() &&
           trans_compare_nocase(text.data(), start.data(), start.size()) == 0;
}

// The entry with the longest name that the given one begins with. Among A4 and A4 Small, "A4 Small" finds the second
// and "A4 Plus" the first.
template <class Entry, class Name>
std::optional<Entry> prn_caps_lookup(const std::vector<Entry>& entries, held given, Name name_of) {
    const std::u32string name = pock_to_u32(given.get());
    const auto fit = [&](const Entry& entry) {
        const std::u32string& own = std::invoke(name_of, entry);
        return begins_with(name, own) ? own.size() : 0;
    };
    // max_element yields an entry even when the fit is 0 for the whole vector, so the best one is
    // tested again. Of names with equal length the first wins.
    const auto best = std::ranges::max_element(entries, {}, fit);
    return best != entries.end() && fit(*best) > 0 ? std::optional(*best) : std::nullopt;
}

std::pair<int, int> pair_of(held value) { return {pock_item_int(value.get(), 0, 0), pock_item_int(value.get(), 1, 0)}; }

// The pair has the length before the width: 297 210 becomes width 210 and height 297. The paper
// gets no name, and by that prn_setting_value knows to show it as a pair again.
paper paper_of_size(held length_and_width) {
    const auto [length, width] = pair_of(length_and_width);
    return {.size = {width, length}};
}

extent resolution_of(held value, const printer_facts& facts) {
    if (!value->is_character()) return std::make_from_tuple<extent>(pair_of(value));
    // A word picks its place in the printer's vector of resolutions in proportion to its code:
    // high takes the last one, and among four a word with half of high's code takes index 2, as
    // 1.5 is rounded up.
    const double quality = double(resolution_words.parse(value)) / int(print_quality::high);
    return facts.resolutions[std::lround(quality * double(facts.resolutions.size() - 1))];
}

held size_value(const paper& sheet) { return gui_int_pair(sheet.size.height, sheet.size.width); }
held dpi_value(extent dpi) { return gui_int_pair(dpi.width, dpi.height); }

held papers_value(const std::vector<paper>& papers) {
    const auto entry = [](const paper& sheet) {
        return pock_strand([&] { return pock_from_u32str(sheet.name); }, [&] { return size_value(sheet); });
    };
    // With no papers, the empty result is still built from the entry of a blank paper, a name with
    // a size.
    if (papers.empty()) return gui_empty_of([&] { return entry({}); });
    return pock_vector_of(papers.size(), [&](word i) { return entry(papers[i]); });
}

} // namespace

std::u32string prn_name_of(const printer_address& printer) { return printer.name + comma + port_of(printer); }

held prn_print_list() {
    std::vector<std::u32string> names = os_printers();
    for (std::u32string& name : names) name = prn_name_of({name});
    return pock_from_texts(names);
}

std::optional<printer_facts> prn_printer_names(std::u32string_view name) {
    if (name.empty()) {
        const std::vector<std::u32string> queues = os_printers();
        return queues.empty() ? std::nullopt : os_printer_facts({queues.front()});
    }
    const std::size_t end = name.find(comma);
    if (end == name.npos) return {};
    std::u32string_view port = name.substr(end + 1);
    // Takes the driver out of a description, so that what prn_spec_of writes can be read back:
    // "PDF,CUPS,a.pdf" leaves the port "a.pdf". Other commas belong to the file's name:
    // "PDF,x,y.pdf" keeps "x,y.pdf".
    if (port.find(comma) == spooler.size() && port.starts_with(spooler))
        port.remove_prefix(spooler.size() + 1);                                 // the driver
    const bool is_file = name.substr(0, end) == pdf_printer && port != spooler; // a queue may have that name too
    return os_printer_facts({std::u32string(name.substr(0, end)), std::u32string(is_file ? port : U"")});
}

std::optional<print_settings> prn_dc_from_spec(std::u32string_view description) {
    const std::optional<printer_facts> facts = prn_printer_names(description);
    return facts ? std::optional(facts->usual) : std::nullopt;
}

// A queue has the spooler's name for both driver and port, as in "Office,CUPS,CUPS".
std::u32string prn_spec_of(const print_settings& settings) {
    return settings.printer.name + comma + std::u32string(spooler) + comma + port_of(settings.printer);
}

int prn_page_width_twips() {
    constexpr double twips_in_a_millimetre = 1440 / 25.4;
    constexpr int seven_inches = 10080;
    // Both statics are set in the first call, so a later change of the default printer does not
    // alter the width. Paper 210 mm wide gives 11906 twips; without a printer it is 7 times 1440.
    static const std::optional<print_settings> usual = prn_dc_from_spec({});
    static const int width =
        usual ? int(std::lround(os_page_metrics(*usual).millimetres.width * twips_in_a_millimetre)) : seven_inches;
    return width;
}

std::optional<paper> prn_find_paper(const printer_facts& printer, held name_or_size) {
    if (name_or_size->is_character()) return prn_caps_lookup(printer.papers, name_or_size, &paper::name);
    // A size has to match one of the printer's papers exactly, but the result carries the size
    // alone, without that paper's name.
    const paper wanted = paper_of_size(name_or_size);
    return std::ranges::count(printer.papers, wanted.size, &paper::size) ? std::optional(wanted) : std::nullopt;
}

std::optional<std::u32string> prn_find_tray(const printer_facts& printer, held name) {
    return prn_caps_lookup(printer.trays, name, std::identity());
}

std::optional<print_settings> prn_read_settings(object_number printer, const printer_facts& facts) {
    // A property that is stored but empty counts as not given and leaves the printer's usual
    // setting in place.
    const auto given = [=](prop::code code) {
        const held value = gui_stored(printer, code);
        return value && value->item_count() > 0 ? value : held{};
    };
    const gui_settings& recorded = pock_object_record(printer).settings;
    print_settings settings = facts.usual;
    settings.copies = recorded.copies;
    settings.collate = recorded.collate;
    settings.in_colour = recorded.color_mode;
    if (const held value = given(prop::orientation)) settings.landscape = orientation_words.parse(value);
    if (const held value = given(prop::duplex)) settings.duplex = sides(duplex_words.parse(value));
    if (const held value = given(prop::resolution)) settings.dpi = resolution_of(value, facts);
    if (const held value = given(prop::paper_size)) {
        // A name must be found among the printer's papers, or there are no settings at all; a pair
        // of numbers is taken as it stands, without a look at what the printer lists.
        const std::optional<paper> sheet = value->is_character() ? prn_find_paper(facts, value) : paper_of_size(value);
        if (!sheet) return {};
        settings.sheet = *sheet;
    }
    if (const held value = given(prop::paper_source)) {
        const std::optional<std::u32string> tray = prn_find_tray(facts, value);
        if (!tray) return {};
        settings.tray = *tray;
    }
    return settings;
}

void prn_store_settings(object_number printer, const print_settings& settings) {
    gui_settings& recorded = pock_object_record(printer).settings;
    recorded.copies = settings.copies;
    recorded.collate = settings.collate;
    recorded.color_mode = settings.in_colour;
    // These go through prn_setting_value, so the stored values have the same form as the ones that
    // are shown, and prn_read_settings can parse them again.
    for (const prop::code code :
         {prop::p_name, prop::orientation, prop::duplex, prop::paper_size, prop::paper_source}) {
        temp_entry value{prn_setting_value(code, settings)};
        gui_store(printer, code, value);
    }
}

held prn_setting_value(prop::code code, const print_settings& settings) {
    const paper& sheet = settings.sheet;
    switch (code) {
    case prop::p_name: return pock_from_u32str(prn_name_of(settings.printer));
    case prop::orientation: return pock_from_wstr(orientation_words.name_of(settings.landscape));
    case prop::duplex: return pock_from_wstr(duplex_words.name_of(int(settings.duplex)));
    case prop::paper_size: return sheet.name.empty() ? size_value(sheet) : pock_from_u32str(sheet.name);
    case prop::paper_source: return pock_from_u32str(settings.tray);
    case prop::resolution: return dpi_value(settings.dpi);
    default: return {};
    }
}

held prn_capability_value(prop::code code, const printer_facts& facts) {
    switch (code) {
    case prop::paper_sizes: return papers_value(facts.papers);
    case prop::paper_sources: return pock_from_texts(facts.trays);
    case prop::resolutions:
        return pock_vector_of(facts.resolutions.size(), [&](word i) { return dpi_value(facts.resolutions[i]); });
    default: return {};
    }
}

} // namespace zalvor
