/*
 * Finds the colours of each line and the first error in a line of code. Code gets its colours from
 * the document's own code member; JSON and XML get them from markup read from the whole text and
 * kept here, one entry for each line. An edit only keeps those entries in step and marks them
 * stale, and settle() reads them again later, so that typing in a long text does not wait for a
 * full read.
 */
#include "ide/documents/look/document_colours.h"

#include "gui/classes/class_lists.h"
#include "gui/objects/object.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr struct {
    colour_code code;
    std::u32string_view message;
} faults[] = {
    {colour_code::unclosed_text, U"A quote is not closed"},
    {colour_code::bad_space, U"There is no such space"},
    {colour_code::bad_special_name, U"This name means nothing here"},
    {colour_code::bad_system_name, U"There is no such system name"},
    {colour_code::bad_keyword, U"There is no such keyword"},
    {colour_code::bad_character, U"APL has no such character"},
    {colour_code::error, U"A bracket has no partner"},
};

std::u32string_view message_for(colour_code code) { // empty: it is no error
    for (const auto& row : faults)
        if (row.code == code) return row.message;
    // Codes from first_unmatched upwards share this message, unless the table above has one for
    // them.
    return code >= colour_code::first_unmatched ? U"A keyword or brace has no partner" : U"";
}

} // namespace

document_colours::document_colours(document& shown) : shown_(shown) {
    ed_add_face(shown, *this);
    const gui_record* const object = pock_object_record_or_null(pock_object_handle_of(shown.record()->home));
    // Without such an object member_code stays unset and members_ empty.
    if (!object || object->class_code == gui_class::root) return;
    // Later lists overwrite earlier ones: a name that is both property and method is coloured as a
    // method. Events are entered with "on" in front.
    for (const std::u16string& name : gui_prop_names(object->class_code))
        members_[utf32_from_utf16(name)] = colour_code::object_property;
    for (const std::u16string& name : evt_method_names(object->class_code))
        members_[utf32_from_utf16(name)] = colour_code::object_method;
    for (const std::u16string& name : evt_event_names(object->class_code))
        members_[U"on" + utf32_from_utf16(name)] = colour_code::object_event;
    // The function holds this, so the destructor has to take it out of the document again.
    shown.code.member_code = [this](std::u32string_view name) {
        const auto member = members_.find(name);
        return member == members_.end() ? colour_code::name : member->second;
    };
}

document_colours::~document_colours() {
    // After closed() the document is not touched any more.
    if (!is_open_) return;
    shown_.code.member_code = {};
    ed_remove_face(shown_, *this);
}

void document_colours::lines_changed(line_range was, int now) {
    markup_holds_ = false;
    // Markup that does not reach this far, such as markup never read, has no entries to move.
    if (std::size_t(was.end()) > markup_.size()) return;
    const auto first = markup_.begin() + was.first;
    // Three lines that become one lose three entries and gain one blank one, so later lines still
    // find theirs by index.
    markup_.insert(markup_.erase(first, first + was.count), now, {}); // until it is read again
}

void document_colours::kind_changed() {
    // Empty markup makes codes() read at once, even in a long text.
    markup_.clear();
    markup_holds_ = false;
}

void document_colours::read_markup() {
    const text_lines& lines = shown_.text.lines;
    markup_ = shown_.colours == code_class::json ? json_colour_markup(lines) : json_xml_colour_markup(lines);
    markup_holds_ = true;
}

const std::vector<colour_code>* document_colours::codes(int line) {
    constexpr int lines_read_at_once = 2000;
    if (shown_.colours == code_class::plain) return nullptr;
    if (shown_.colours == code_class::code) return &shown_.code.codes(line);
    // Up to 2000 lines, stale markup is read again on the spot; a longer text shows its old
    // colours until settle(), except when it has none yet.
    const bool is_short = shown_.text.lines.count() <= lines_read_at_once;
    if (!markup_holds_ && (is_short || markup_.empty())) read_markup();
    return &markup_[line];
}

bool document_colours::settle() {
    if (shown_.colours == code_class::plain) return false;
    // For code, the work left over is pairing keywords; a count above 0 means that lines changed
    // colour.
    if (shown_.colours == code_class::code) return shown_.code.pair_keywords().count > 0;
    if (markup_holds_) return false;
    read_markup();
    return true;
}

std::optional<line_fault> ed_fault_in(document& shown, int line) {
    if (!is_one_of(shown.kind, code_kinds)) return {};
    const std::vector<colour_code>& codes = shown.code.codes(line);
    // Codes stand one to a character, so the index of the first faulty one is its column.
    const auto at = std::ranges::find_if(codes, [](colour_code code) { return !message_for(code).empty(); });
    if (at == codes.end()) return {};
    return line_fault{int(at - codes.begin()), message_for(*at)};
}

} // namespace zalvor
