/*
 * Runs the printer object: it turns the object's properties into print settings and page metrics,
 * and owns the one document being printed. connect finds the printer and follow_properties reads
 * the settings, at creation and again after the setup box. prn_begin_document opens the document
 * when it is first asked for, and later calls return the same one. It then lasts until it is
 * printed, aborted or destroyed with the object, or until a change of settings ends the job.
 */
#include "gui/printing/printer_class.h"

#include "codes/messages/file_messages.h"
#include "core/errors/status_output.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/events/methods.h"
#include "gui/objects/object_names.h"
#include "gui/places/places.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "platform/windows/input.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// A change to one of these ends the job only if another sheet size or tray results; finish_printer
// compares them.
constexpr prop::code of_the_page[] = {prop::orientation, prop::paper_size, prop::paper_source};
constexpr prop::code of_the_job[] = {prop::copies, prop::collate, prop::color_mode, prop::resolution, prop::duplex};

// A null document means that none is open, and a null usual_font that it has yet to be made for
// the present settings.
struct printer_data {
    printer_facts facts;
    print_settings settings;
    page_metrics page;
    font usual_font;
    std::unique_ptr<print_job> document;
};

printer_data& data_of(object_number printer) { return gui_native<printer_data>(printer); }

void end_document(object_number printer) {
    // The document leaves the printer's data before it is finished, so even if reporting a fault
    // breaks off here, the next drawing starts a new document.
    if (const std::unique_ptr<print_job> document = std::move(data_of(printer).document)) prn_finish_job(*document);
}

// Sends the pages so far, since the next ones have other settings. Not into a file: there they stay one document, for a
// second one would take the place of the first.
void end_job(object_number printer) {
    if (data_of(printer).settings.printer.file.empty()) end_document(printer);
}

bool follow_properties(object_number printer) {
    printer_data& data = data_of(printer);
    // Needs data.facts, so connect stores the facts first. If the settings cannot be read, the
    // former settings, page and font all stay as they were.
    const std::optional<print_settings> settings = prn_read_settings(printer, data.facts);
    if (!settings) return false;
    data.settings = *settings;
    data.page = os_page_metrics(*settings);
    // The font is sized by the page's resolution, so prn_usual_font has to make it again.
    data.usual_font = nullptr;
    return true;
}

void connect(object_number printer, bool in_its_usual_colours = false) {
    const std::u32string name = gui_stored_text(printer, prop::p_name);
    // A name without a comma is only reported; the printer is still looked up by it.
    if (!name.empty() && name.find(U',') == name.npos)
        ide_status_printf(u"Invalid PName value: %ls", utf16_from_utf32(name));
    const std::optional<printer_facts> facts = prn_printer_names(name);
    if (!facts) gui_creation_failed();
    data_of(printer).facts = *facts;
    // Must be stored before follow_properties reads the settings, which are to include this colour
    // mode.
    if (in_its_usual_colours) pock_object_record(printer).settings.color_mode = facts->usual.in_colour;
    if (!follow_properties(printer)) gui_creation_failed();
}

// The printer's usual colour mode is taken only if there is a description and it leaves the colour
// mode out.
void create_printer(const creation& made) { connect(made.object, made.given && !made.given->given(prop::color_mode)); }

void destroy(object_number printer) {
    // Pages already drawn are still finished, not dropped as by the abort method. A fault goes to
    // the status output here, where prn_finish_job would call gui_complain.
    const std::unique_ptr<print_job> document = std::move(data_of(printer).document);
    if (const std::optional<std::u32string> fault = document ? document->finish() : std::nullopt)
        ide_status_printf(u"Cannot print: %ls", utf16_from_utf32(*fault));
}

// Properties.

void check_printer(const property_change& change) {
    const printer_facts& facts = data_of(change.object).facts;
    const held value = change.given.value(change.code);
    // An absent or empty value passes without a look at the printer's papers and trays.
    if (!value || gui_is_empty(value)) return;
    if (change.code == prop::paper_size) gui_require(prn_find_paper(facts, value).has_value());
    if (change.code == prop::paper_source) gui_require(prn_find_tray(facts, value).has_value());
}

bool apply_to_printer(const property_change& change) {
    // Coord alone is acted on here; the print settings wait for finish_printer, which takes all
    // the given properties together.
    if (change.code == prop::coord) gui_change_coord(change.object, change.before.coord);
    return true;
}

void finish_printer(object_number printer, const gui_desc& given) {
    const auto is_given = [&](prop::code code) { return given.given(code); };
    const bool is_new_job = std::ranges::any_of(of_the_job, is_given);
    if (!is_new_job && std::ranges::none_of(of_the_page, is_given)) return;
    // This has to be a copy, since follow_properties overwrites the settings in place.
    const print_settings before = data_of(printer).settings;
    follow_properties(printer);
    const print_settings& now = data_of(printer).settings; // a queue is told one paper for all pages of a job
    if (is_new_job || now.sheet.size != before.sheet.size || now.tray != before.tray) end_job(printer);
    // A document is still open here if the job was not ended or if it goes into a file; its later
    // pages take the new settings.
    if (const printer_data& data = data_of(printer); data.document) data.document->change_settings(data.settings);
}

held get_of_printer(const property_request& request) {
    constexpr int two_colours = 2, unscaled = 100;
    const printer_data& data = data_of(request.object);
    const held stored = gui_stored(request.object, request.code);
    const bool is_word = stored && stored->is_character() && !gui_is_empty(stored);
    // Returns no value for a PName stored as text; an empty one goes on to the settings below.
    if (request.code == prop::p_name && is_word) return {};
    // Parsing the word and naming it again answers with the spelling in resolution_words, however
    // the program wrote it.
    if (request.code == prop::resolution && is_word)
        return pock_from_wstr(resolution_words.name_of(resolution_words.parse(stored)));
    if (request.code == prop::handle) return pock_from_int(request.object);
    if (request.code == prop::dev_caps)
        return gfx_devcaps(data.page.dots, data.page.millimetres, data.settings.in_colour ? true_colour : two_colours,
                           unscaled);
    // The settings in force come first, and the printer's capabilities answer only for what those
    // do not cover.
    const held setting = prn_setting_value(request.code, data.settings);
    return setting ? setting : prn_capability_value(request.code, data.facts);
}

// Methods.

void run_setup(object_number printer) {
    // Noted before the box takes the focus, and given back even if the user cancels.
    const window_id focus = os_focus();
    const std::optional<print_choice> choice =
        gui_ask_user(printer, [=](window_id owner) { return os_print_box(owner, {prn_settings_of(printer)}); });
    if (focus != window_id::none) os_set_focus(focus);
    // The printer may have been deleted while the box was open, so its data must not be touched
    // before this test.
    if (!choice || !gui_is_live(printer)) return;
    print_settings chosen = choice->settings;
    // With the same printer a document going into a file stays open. Another printer or file ends
    // it in any case, since an open document cannot move there.
    chosen.printer == data_of(printer).settings.printer ? end_job(printer) : end_document(printer);
    // A sheet that is not among the chosen printer's papers loses its name before it is stored. If
    // no facts can be had, the name stays.
    if (const auto facts = os_printer_facts(chosen.printer); facts && !std::ranges::count(facts->papers, chosen.sheet))
        chosen.sheet.name.clear();
    prn_store_settings(printer, chosen);
    // Looks the printer up afresh from the properties just stored, so it must follow
    // prn_store_settings.
    connect(printer);
    if (const printer_data& data = data_of(printer); data.document) data.document->change_settings(data.settings);
}

bool printer_method(method_call& call) {
    std::unique_ptr<print_job>& document = data_of(call.object).document;
    switch (call.number) {
    case gui_event::print: end_document(call.object); break;
    case gui_event::setup: run_setup(call.object); break;
    // Drops the document without calling finish(), unlike the print method.
    case gui_event::abort: document.reset(); break;
    case gui_event::new_page:
        // Without an open document this does nothing, so a new page at the very start does not
        // open one.
        if (document) document->page(), document->end_page(); // also one on which nothing was drawn
        break;
    default: return false;
    }
    call.outcome = 0;
    return true;
}

} // namespace

const class_routines printer_routines{.create = create_printer,
                                      .check = check_printer,
                                      .finish = finish_printer,
                                      .destroy = destroy,
                                      .get = get_of_printer,
                                      .apply = apply_to_printer,
                                      .method = printer_method,
                                      .surface = [](const object_number& printer) { // 100 percent is the last dot
                                          // A page 2400 dots wide gets the length 2399, so 100 in
                                          // Prop falls on dot 2399, the last when counting from 0.
                                          return std::optional(
                                              rect::of(data_of(printer).page.dots).shrunk({0, 0, 1, 1}));
                                      }};

const print_settings& prn_settings_of(object_number printer) { return data_of(printer).settings; }

// Without a stored range the answer is nullopt, so the caller can tell this from a range that was
// given.
std::optional<print_range> prn_range_of(object_number printer) {
    const temp_entry range{pock_share(gui_stored(printer, prop::print_range))};
    return range ? std::optional(evt_parse_print_range(range)) : std::nullopt;
}

font prn_usual_font(object_number printer) {
    printer_data& data = data_of(printer);
    // Scales the em height of the screen's usual font to the page: 13 pixels at 96 to the inch
    // become about 81 dots at 600. The minus sign asks Windows for an em height, not a cell
    // height. Without a usual font on the screen the result stays null, and the next call tries
    // again.
    if (!data.usual_font && os_usual_font())
        data.usual_font =
            os_make_font({.height = -os_usual_font()->metrics().em * data.page.dpi.height / os_screen_dpi()});
    return data.usual_font;
}

// The reference holds only while this document is open; printing, aborting or a change of settings
// may destroy it, so ask again for each use.
print_job& prn_begin_document(object_number printer) {
    printer_data& data = data_of(printer);
    if (!data.document)
        data.document = os_start_print_job(data.settings, utf32_from_utf16(pock_object_space_name(printer)));
    if (!data.document) err_signal(err::limit, why::native_file_not_opened);
    return *data.document;
}

void prn_finish_job(print_job& job) {
    if (const std::optional<std::u32string> fault = job.finish())
        gui_complain(u"Cannot print: ", utf16_from_utf32(*fault));
}

} // namespace zalvor
