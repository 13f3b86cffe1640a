/*
 * Lays out the text of a RichEdit page by page, to count its pages or to draw them, and lets the
 * user choose how to print. Both public routines read range, copies and collation through
 * evt_fill_print_dialog, which may first lay out the whole text to find its highest page. Printing
 * then starts a new layout from page 1 with the settings that came out. The job belongs to a
 * Printer object or is begun and finished within the call.
 */
#include "gui/rich/rich_printing.h"

#include "core/errors/status_output.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/objects/object_names.h"
#include "gui/printing/printer_class.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "gui/rich/rich_edit_class.h"
#include "gui/rich/rich_layout.h"
#include "memory/heap/memory1.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr word first_parameter = 3;
constexpr int most_pages = UINT16_MAX - 1;

// The text of a RichEdit, page after page.
class pages {
  public:
    // Members are made in the order of their declaration, and setter takes document, so document
    // must stay declared first. The page_width of the RichEdit can narrow the frame but not widen
    // it past the paper.
    pages(object_number rich_edit, text_part part, const page_metrics& paper)
        : document(rich_document_of(rich_edit, part)), setter(document, paper.dpi.height), frame(rect::of(paper.dots)) {
        const int width = twips::to_pixels(pock_object_record(rich_edit).settings.page_width, paper.dpi.width);
        if (width > 0) frame.right = std::min(frame.right, width);
    }

    bool at_end() const { return document.empty() || setter.at_end(); }
    // Without a canvas the page is laid out but not drawn, which still moves the setter on to the
    // next page.
    void turn(canvas* printed_on = nullptr) {
        ws_meet_interrupt();
        setter.set_page(frame, printed_on);
    }

  private:
    const rich_document document;
    typesetter setter;
    rect frame;
};

// An empty text has 0 pages; one of more than 65534 is refused.
int rtf_page_count(object_number rich_edit, const print_settings& settings) {
    int count = 0;
    for (pages text(rich_edit, text_part::all, os_page_metrics(settings)); !text.at_end(); text.turn())
        gui_require(++count <= most_pages);
    return count;
}

print_settings settings_of_printer(object_number printer, std::u32string_view description = {}) {
    const std::optional<print_settings> found = printer ? prn_settings_of(printer) : prn_dc_from_spec(description);
    if (!found && description.empty()) ide_status_printf(u"No printers installed.");
    gui_require(found.has_value());
    return *found;
}

print_settings settings_to_offer(object_number printer) {
    if (printer) return prn_settings_of(printer);
    const std::optional<printer_facts> facts = os_printer_facts(os_printer_to_offer());
    gui_require(facts.has_value());
    return facts->usual;
}

// What the method leaves open is as the Printer has it, if there is one.
print_choice evt_fill_print_dialog(const method_call& call, word range_item, object_number printer,
                                   print_settings settings) {
    print_range range = (printer ? prn_range_of(printer) : std::nullopt).value_or(print_range{});
    if (temp_entry given; evt_message_item(call, range_item, given) && !gui_is_empty(given.value))
        range = evt_parse_print_range(given);
    const int copies = evt_message_strict_int(call, range_item + 1, settings.copies);
    // An absent optional is less than any value, so a range with a first page but no last is
    // refused, like one that runs backwards.
    gui_require(copies >= 0 && (!range.first || range.first <= range.last));
    settings.copies = std::max(1, copies);
    settings.collate = evt_message_strict_int(call, range_item + 2, settings.collate) > 0;

    // The pages counted are those of the RichEdit named in the range, or else of the object
    // called. If the range names a Printer instead, its paper decides where they break.
    const object_number counted = gui_is(range.counted_by, gui_class::rich_edit) ? range.counted_by : call.object;
    if (!range.highest && gui_is(counted, gui_class::rich_edit))
        range.highest = rtf_page_count(
            counted, gui_is(range.counted_by, gui_class::printer) ? prn_settings_of(range.counted_by) : settings);
    // With no range and a RichEdit of 12 pages this gives 1 to 12 of 12. An empty RichEdit counts
    // 0 pages, which becomes 1 to 1 of 1.
    const int first = std::max(1, range.first.value_or(1));
    const int last = std::max(first, range.last.value_or(range.highest.value_or(first)));
    return {settings, range.span, first, last, std::max(1, range.highest.value_or(last))};
}

void print_pages(object_number rich_edit, const print_choice& wanted, print_job& job) {
    const bool is_numbered = wanted.span == print_span::pages;
    const int first = is_numbered ? wanted.first_page : 1, last = is_numbered ? wanted.last_page : INT32_MAX;
    pages text(rich_edit, wanted.span == print_span::selection ? text_part::selection : text_part::all,
               os_page_metrics(wanted.settings));
    // Pages before the first wanted are laid out undrawn, since a page starts where the one before
    // it ended. For 3 to 5, pages 1 and 2 get no canvas, end_page comes before 4 and 5, and page 5
    // stays open for the caller.
    for (int page = 1; page <= last && !text.at_end(); ++page) {
        if (page > first) job.end_page();
        text.turn(page >= first ? &job.page() : nullptr);
    }
}

} // namespace

const class_routines rich_printer_routines{.base = &printer_routines, .method = [](method_call& call) {
                                               return call.number == gui_event::rtf_print_setup &&
                                                      call.answer(rtf_print_setup(call));
                                           }};

held rtf_print_setup(const method_call& call) {
    const object_number printer = gui_is(call.object, gui_class::printer) ? call.object : 0;
    const print_choice first = evt_fill_print_dialog(call, first_parameter, printer, settings_to_offer(printer));
    const auto chosen = gui_ask_user(call.object, [&](window_id owner) { return os_print_box(owner, first); });
    if (!chosen) return pock_empty_text();
    const print_range range{chosen->span, chosen->first_page, chosen->last_page, first.highest_page};
    // The order must stay that in which rtf_print reads its parameters: printer, range, copies,
    // collation.
    return pock_strand([&] { return pock_from_u32str(prn_spec_of(chosen->settings)); },
                       [&] { return evt_print_range_value(range); },
                       [&] { return pock_from_int(chosen->settings.copies); },
                       [&] { return pock_from_int(chosen->settings.collate); });
}

void rtf_print(const method_call& call) {
    const object_number named = evt_message_item_object(call, first_parameter);
    const object_number printer = gui_is(named, gui_class::printer) ? named : 0;
    const std::optional<std::u32string> description = evt_message_text(call, first_parameter);
    temp_entry given;
    // A first parameter that is neither a Printer nor a text must be absent or empty, so that
    // nothing else is taken to mean the usual printer.
    gui_require(printer || description || !evt_message_item(call, first_parameter, given) || gui_is_empty(given.value));
    const print_choice wanted = evt_fill_print_dialog(call, first_parameter + 1, printer,
                                                      settings_of_printer(printer, description.value_or(U"")));
    if (printer) return print_pages(call.object, wanted, prn_begin_document(printer));
    const auto job = os_start_print_job(wanted.settings, utf32_from_utf16(pock_object_space_name(call.object)));
    gui_require(job != nullptr);
    print_pages(call.object, wanted, *job);
    prn_finish_job(*job);
}

} // namespace zalvor
