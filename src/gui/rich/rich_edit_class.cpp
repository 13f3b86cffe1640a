/*
 * Connects the properties, events and methods of an object to the rich text control in its window.
 * The control holds the live document; the object's record holds text and formats only until they
 * are put into the control, and gets the text back in store_rich_edit. Text comes in through
 * document_from and put_document, from a property or a file, and goes out through rtf_write, in
 * most cases after with_its_font has filled in what the document leaves open. The window has to
 * exist before rich_text_of can be used.
 */
#include "gui/rich/rich_edit_class.h"

#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/focus_events.h"
#include "gui/objects/object_files.h"
#include "gui/printing/printer_setup.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/rich/rich_looks.h"
#include "gui/rich/rich_printing.h"
#include "gui/rich/rtf_format.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

constexpr std::u32string_view extension = U".RTF";
constexpr prop::code formats[] = {prop::char_format, prop::word_format, prop::para_format};

rich_control& rich_text_of(object_number object) { return *os_control<rich_control>(gui_object_hwnd(object)); }

// RTF.

rich_document document_from(std::string_view rtf) {
    // Empty text stands for an empty document and is not given to the RTF reader, which answers
    // nothing for text that it can't read. As gui_complain does not return, there is a document to
    // move from below.
    std::optional<rich_document> read = rtf.empty() ? rich_document{} : rtf_read(rtf);
    if (!read) gui_complain(u"The text is not RTF, or is incomplete", u"");
    return std::move(*read);
}

rich_document document_from(held rtf) { return document_from(rtf ? rtf_bytes_of(pock_to_u32(rtf.get())) : ""); }

// An empty document reads back as empty text without any RTF around it, and document_from turns
// that into an empty document again.
held rtf_value(const rich_document& document) { return pock_from_bytes(document.empty() ? "" : rtf_write(document)); }

void put_document(object_number object, const rich_document& document) {
    const text_from_program scope;
    rich_text_of(object).set_document(document);
    // This has to follow set_document, so that a change noted while the control is filled is
    // dropped too.
    swin_forget_change(object);
}

// False means that there were no bytes to read, and the control keeps its text. Bytes that are not
// RTF signal an error from document_from, before the control is touched.
bool rtf_read_file(object_number object) {
    const std::optional<std::string> bytes = gui_file_contents(gui_find_object_file(object, extension));
    if (bytes) put_document(object, document_from(*bytes));
    return bytes.has_value();
}

bool rtf_write_file(object_number object) {
    const std::u32string name = gui_find_object_file(object, extension);
    // The object's font is written out by name and size, so the file does not depend on the object
    // when it is read elsewhere.
    return !name.empty() && gui_replace_file(name, rtf_write(rich_document_of(object)));
}

// What has no face or size of its own is in the object's font.
rich_document with_its_font(object_number object, rich_document document) {
    const font usual = win_font_or_usual(object);
    // Pixels of the screen become twips: an em of 16 at 96 dpi is 16 * 1440 / 96 = 240, or 12
    // points. Dividing first would lose the fraction, and here give 0.
    const int size = usual->metrics().em * twips::in_an_inch / os_screen_dpi();
    const auto complete = [&](text_look& look) {
        if (look.face.empty()) look.face = usual->plan().face;
        if (look.size == 0) look.size = size;
        // Bold and italic are only ever added: a bold object font makes each run bold, even one
        // that names its own face and size.
        look.bold |= usual->plan().weight >= font_plan::bold;
        look.italic |= usual->plan().italic;
    };
    for (rich_paragraph& paragraph : document.paragraphs) {
        // The look of a paragraph without runs is completed as well, since formats are read from
        // it when there is no text.
        complete(paragraph.bare_look);
        for (rich_run& run : paragraph.runs) complete(run.look);
    }
    return document;
}

// The control alone keeps these: the record has them only until they are given to it.

void take_stored(object_number object, prop::code code, slot& into) {
    temp_entry nothing;
    // The value is shared before the record is emptied, as the record may hold the last reference
    // to it.
    into.share(gui_stored(object, code));
    gui_store(object, code, nothing);
}

// With nothing stored this empties the control, so create_rich_edit asks for a stored value first.
void put_rtf_text(object_number object) {
    temp_entry rtf;
    take_stored(object, prop::rtf_text, rtf);
    put_document(object, document_from(rtf.value));
}

// Moves one stored format into the control. An empty or absent value changes nothing.
void put_format(object_number object, prop::code code, text_part part) {
    temp_entry value;
    take_stored(object, code, value);
    if (value.empty()) return;
    // Wraps a parsed format as a function for the control to call on its looks. The closure keeps
    // its own copy of the format, and the type of the look picks the overload of
    // rich_apply_format.
    const auto applying = [](auto format) { return [format](auto& look) { rich_apply_format(format, look); }; };
    // A word format reaches the whole words at the selection. When the part is all of the text it
    // stays so, and the format then works like a character format.
    if (code == prop::word_format && part == text_part::selection) part = text_part::words;
    if (code == prop::para_format)
        rich_text_of(object).change_paragraph_look(part, applying(gui_parse_para_format(value)));
    else
        rich_text_of(object).change_text_look(part, applying(gui_parse_char_format(value)));
}

// The class.

reply rich_edit_procedure(object_number object, message& m) {
    return m.handle(
        [&](msg::key_down& press) { return text_is_break_key(press) ? text_type_break(object, m, press) : m.pass(); },
        [&](msg::text_changed&) {
            // Only changes that do not come from the program putting text count as changes to the
            // object.
            if (!text_is_being_put()) swin_note_change(object);
        },
        [&](msg::locked_text_touched&) { evt_signal_event({gui_event::protected_text, object}); },
        [&](msg::rtf_wanted& wanted) { wanted.rtf = rtf_write(with_its_font(object, wanted.of)); },
        [&](msg::rtf_offered& offered) { offered.read = rtf_read(offered.rtf); });
}

void prepare_rich_edit(gui_desc& desc) {
    // The document is thrown away: parsing it here makes bad RTF signal its error before there is
    // a window. It is parsed again when it is put into the control.
    document_from(desc.value(prop::rtf_text));
    if (!desc.given(prop::page_width)) desc.page_width = prn_page_width_twips();
}

void create_rich_edit(const creation& made) {
    const object_number object = made.object;
    const gui_settings& of = settings_of(object);
    gui_create_window(object, {.kind = window_kind::rich_edit}, rich_edit_procedure);
    rich_text_of(object).set_options(
        {.horizontal_bar = text_bar_for(of.hscroll), .vertical_bar = text_bar_for(of.vscroll)});
    rich_text_of(object).set_page_width(of.page_width);
    rich_text_of(object).call_while_filling([] { ws_meet_interrupt(); });
    // Putting RTF into the control ends in swin_forget_change, so the flag is kept aside here and
    // set again once the text is in.
    const bool was_changed = of.changed;
    // Stored RTF comes first, then the object's file, which is tried only if made.given is set,
    // and last the plain text.
    if (gui_stored(object, prop::rtf_text))
        put_rtf_text(object);
    else if (!made.given || !rtf_read_file(object))
        text_put(object, gui_stored_text(object, prop::text));
    pock_object_record(object).settings.changed = was_changed;
}

void rich_edit_realised(const creation& made) {
    const bool has_selection = !gui_stored(made.object, prop::sel_text).empty();
    // The selection has to be in place before the formats, which go to it. Without one they go to
    // the whole text, in the order of the table, so a word format overrides a character format
    // there.
    if (has_selection) text_set_seltext(made.object, rich_text_of(made.object));
    for (const prop::code code : formats)
        put_format(made.object, code, has_selection ? text_part::selection : text_part::all);
}

void check_rich_edit(const property_change& change) {
    text_check_field(change);
    // Parsed for its error alone, so that bad RTF is refused while the control still has its old
    // text.
    if (change.code == prop::rtf_text) document_from(change.given.value(change.code));
}

void store_rich_edit(object_number object) {
    // Taken straight from the control and not through rich_document_of, which would write the
    // object's present font into the text and fix it there.
    temp_entry rtf{pock_from_bytes(rtf_write(rich_text_of(object).document()))};
    gui_store(object, prop::rtf_text, rtf);
    text_keep(object, prop::sel_text);
}

held get_of_rich_edit(const property_request& request) {
    const object_number object = request.object;
    const auto char_format_of = [=](text_part part) {
        return gui_char_format_value(rich_char_format_of(rich_document_of(object, part)));
    };
    switch (request.code) {
    case prop::text: return text_get_text_value(object);
    case prop::sel_text: return text_get_seltext(rich_text_of(object));
    case prop::rtf_text: return rtf_value(rich_document_of(object));
    case prop::char_format: return char_format_of(text_part::selection);
    case prop::word_format: return char_format_of(text_part::words);
    // Paragraphs of the selection may differ; the first one alone is reported.
    case prop::para_format:
        return gui_para_format_value(
            rich_para_format_of(rich_text_of(object).document(text_part::selection).paragraphs.front().look));
    default: return {};
    }
}

bool apply_to_rich_edit(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    case prop::text: text_set_text_value(object, gui_stored_text(object, prop::text)); return true;
    // New text comes before the selection, so that a selection given in the same change is made in
    // the new text and not in the old.
    case prop::rtf_text: put_rtf_text(object); [[fallthrough]];
    case prop::sel_text:
        if (change.given.given(prop::sel_text)) text_set_seltext(object, rich_text_of(object));
        return true;
    case prop::char_format:
    case prop::word_format:
    case prop::para_format: put_format(object, change.code, text_part::selection); return true;
    case prop::page_width: rich_text_of(object).set_page_width(settings_of(object).page_width); return true;
    default: return false;
    }
}

bool rich_edit_method(method_call& call) {
    switch (call.number) {
    case gui_event::rtf_print_setup: return call.answer(rtf_print_setup(call));
    case gui_event::rtf_print: rtf_print(call); return true;
    case gui_event::file_read: return call.answer(pock_from_int(rtf_read_file(call.object)));
    case gui_event::file_write: return call.answer(pock_from_int(rtf_write_file(call.object)));
    default: return false;
    }
}

} // namespace

rich_document rich_document_of(object_number object, text_part part) {
    return with_its_font(object, rich_text_of(object).document(part));
}

const class_routines rich_edit_routines{.base = &window_routines,
                                        .prepare = prepare_rich_edit,
                                        .create = create_rich_edit,
                                        .realised = rich_edit_realised,
                                        .check = check_rich_edit,
                                        .store = store_rich_edit,
                                        .get = get_of_rich_edit,
                                        .apply = apply_to_rich_edit,
                                        .method = rich_edit_method};

} // namespace zalvor
