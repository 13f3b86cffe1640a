#include "ide/documents/newer_values.h"

#include "codes/ide_notices.h"
#include "core/doors/callin.h"
#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/object_values.h"
#include "ide/documents/opening.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "session/text/line_values.h"

namespace zalvor {

namespace {

// A value of another kind refuses the text by itself.
bool can_be_replaced(held value, source_kind by) {
    if (by == source_kind::function) return disp_has_lines(value);
    if (is_one_of(by, script_kinds)) return ns_is_space(value) && src_reference_of(value);
    return !is_one_of(by, code_kinds) && value->is_array();
}

std::vector<std::u32string> lines_of(const document& shown, const slot& value) {
    if (disp_has_lines(value.value)) return disp_function_lines(value.value);
    if (ns_is_space(value.value)) return src_fixed_lines(temp_entry{pock_share(src_reference_of(value.value)->script)});
    if (!ed_is_text_array(value.value)) return {};
    if (ed_kind_of_array(value.value) != source_kind::markup) return ed_texts_from_value(value);
    return ed_split_text(pock_to_u32(value.get()), shown.separator);
}

std::optional<std::size_t> fingerprint_of(const document& shown, const slot& value) {
    if (!value || !can_be_replaced(value.value, shown.kind)) return {};
    constexpr std::size_t factor = 31;
    std::size_t sum = value->is_array() ? std::size_t(ed_kind_of_array(value.value)) : 0; // one text has several shapes
    for (const std::u32string& line : lines_of(shown, value)) sum = sum * factor + std::hash<std::u32string>()(line);
    return sum;
}

} // namespace

void ed_note_value(document& shown) { shown.fingerprint = fingerprint_of(shown, temp_entry{ed_value_of(shown)}); }

void ed_follow_value(document& shown) {
    const bool is_free = shown.role == window_role::edit && !shown.is_changed() && shown.locked == 0;
    if (!is_free || shown.is_linked() || ed_is_shadowed(shown)) return;
    const temp_entry value{ed_value_of(shown)};
    const source_reference* const source = value ? src_reference_of(value.value) : nullptr;
    if (source && shown.record()->script == source->script) return; // it may be long
    const auto now = fingerprint_of(shown, value);
    if (!now || now == shown.fingerprint) return;
    const bool stays_text =
        !value->is_array() || (ed_is_text_array(value.value) && ed_kind_of_array(value.value) == shown.kind);
    if (!stays_text) return ed_reload_window(shown); // the old lines would make another array
    if (source) pock_install(shown.record()->script, src_reference_of(value.value)->script);
    edited_text& text = shown.text;
    const bool was_edited = text.history.can_undo();
    {
        const edit_step step(text);
        ed_clear_selection_and_block(text);
        ed_replace_lines(text, {0, text.lines.count(), lines_of_texts(lines_of(shown, value))});
        ed_set_cursor(text, {std::min(text.cursor.line, text.last_line()), text.cursor.column});
    }
    if (!was_edited) text.history.clear(); // else it would count as a text of the user's
    shown.unchanged = text.state;
    shown.fingerprint = now;
    ed_load_markers(shown);
    ed_update_caption(shown);
}

void ed_follow_definitions() {
    static const notice_listener news(notice::name_fixed, [](unsigned) {
        const exec_context aside;
        for (const auto& one : ed_windows()) ed_follow_value(*one);
    });
}

bool ed_may_replace_value(const document& shown, std::u32string_view name) {
    if (shown.is_linked()) return true; // the question was about its file
    const std::u16string wanted = utf16_from_utf32(name);
    const auto now = fingerprint_of(shown, temp_entry{ed_value_of(shown, wanted)});
    if (!now || now == shown.fingerprint) return true;
    enum { yes, no };
    const bool is_newer = shown.fingerprint && wanted == shown.name;
    const message_box_plan plan{
        .title = U"Zalvor Tembor-64",
        .text = U'"' + std::u32string(name) +
                (is_newer ? U"\" has changed since this text was read." : U"\" is there already, with another text.") +
                U" Do you want to replace it?",
        .icon = box_icon::question,
        .buttons = {U"&Yes", U"&No"},
        .default_button = no,
        .escape_button = no};
    return ed_ask(&shown, plan, yes).button == yes;
}

} // namespace zalvor
