#include "ide/documents/document_colours.h"

#include "gui/classes/class_lists.h"
#include "gui/objects/object.h"
#include "runtime/text/utf.h"

namespace zalvor {

document_colours::document_colours(document& shown) : shown_(shown) {
    ed_add_face(shown, *this);
    const gui_record* const object = pock_object_record_or_null(pock_object_handle_of(shown.record()->home));
    if (!object || object->class_code == gui_class::root) return;
    for (const std::u16string& name : gui_prop_names(object->class_code))
        members_[utf32_from_utf16(name)] = colour_code::object_property;
    for (const std::u16string& name : evt_method_names(object->class_code))
        members_[utf32_from_utf16(name)] = colour_code::object_method;
    for (const std::u16string& name : evt_event_names(object->class_code))
        members_[U"on" + utf32_from_utf16(name)] = colour_code::object_event;
    shown.code.member_code = [this](std::u32string_view name) {
        const auto member = members_.find(name);
        return member == members_.end() ? colour_code::name : member->second;
    };
}

document_colours::~document_colours() {
    if (!is_open_) return;
    shown_.code.member_code = {};
    ed_remove_face(shown_, *this);
}

void document_colours::lines_changed(line_range was, int now) {
    markup_holds_ = false;
    if (std::size_t(was.end()) > markup_.size()) return;
    const auto first = markup_.begin() + was.first;
    markup_.insert(markup_.erase(first, first + was.count), now, {}); // until it is read again
}

void document_colours::kind_changed() {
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
    const bool is_short = shown_.text.lines.count() <= lines_read_at_once;
    if (!markup_holds_ && (is_short || markup_.empty())) read_markup();
    return &markup_[line];
}

bool document_colours::settle() {
    if (shown_.colours == code_class::plain) return false;
    if (shown_.colours == code_class::code) return shown_.code.pair_keywords().count > 0;
    if (markup_holds_) return false;
    read_markup();
    return true;
}

} // namespace zalvor
