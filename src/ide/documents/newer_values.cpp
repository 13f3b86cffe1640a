#include "ide/documents/newer_values.h"

#include "codes/ide_notices.h"
#include "core/doors/callin.h"
#include "core/functions/function.h"
#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/object_values.h"
#include "ide/documents/opening.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/display/source_text.h"
#include "session/text/line_values.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

// Whether a text of this kind can take the value's place. If not, such as a function's text where a variable is, fixing
// fails anyway, and the user need not be asked.
bool can_be_replaced(held value, source_kind by) {
    const bool is_scripted = ns_is_space(value) && src_reference_of(value);
    if (by == source_kind::function) return disp_has_lines(value);
    if (by == source_kind::several) return is_scripted || disp_has_lines(value);
    return is_one_of(by, script_kinds) ? is_scripted : value->is_array();
}

std::vector<std::u32string> lines_of(const document& shown, const slot& value) {
    if (disp_has_lines(value.value)) return disp_function_lines(value.value);
    if (ns_is_space(value.value)) return src_fixed_lines(temp_entry{pock_share(src_reference_of(value.value)->script)});
    if (!ed_is_text_array(value.value)) return {};
    if (ed_kind_of_array(value.value) != source_kind::markup) return ed_texts_from_value(value);
    return ed_split_text(pock_to_u32(value.get()), shown.separator);
}

std::optional<std::size_t> fingerprint_of(const document& shown, const slot& value, source_kind by) {
    if (!value || !can_be_replaced(value.value, by)) return {};
    constexpr std::size_t factor = 31;
    std::size_t sum = value->is_array() ? std::size_t(ed_kind_of_array(value.value)) : 0; // one text has several shapes
    for (const std::u32string& line : lines_of(shown, value)) sum = sum * factor + std::hash<std::u32string>()(line);
    return sum;
}

// Of several values. What one script has defined has one text.
class fingerprints {
    const document& shown_;
    temp_entry script_;
    std::optional<std::size_t> of_script_;

  public:
    explicit fingerprints(const document& shown) : shown_(shown) {}

    std::optional<std::size_t> of(const slot& value) {
        const source_reference* const source = ns_is_space(value.value) ? src_reference_of(value.value) : nullptr;
        if (!source) return fingerprint_of(shown_, value, shown_.kind);
        if (script_.value != source->script) {
            script_.share(source->script);
            of_script_ = fingerprint_of(shown_, value, shown_.kind);
        }
        return of_script_;
    }
};

// No text can be made of these, and to hold them would let objects live on.
bool reaches_objects(held array) {
    std::vector<held> open{array};
    while (!open.empty()) {
        const held next = open.back();
        open.pop_back();
        if (!next.is_pocket()) continue;
        if (!next->is_array()) return true;
        if (next->is_nested()) open.insert(open.end(), next->items(), next->items() + next->item_count());
    }
    return false;
}

// What a document holds of the value that it shows. Whoever changes a value has to copy what is held elsewhere, too, so
// this is another pocket as soon as the text is another one; and nobody who assigns needs to tell documents of it.
held part_to_hold(held value) {
    if (!value.is_pocket()) return {};
    if (const source_reference* const source = src_reference_of(value)) return source->script;
    if (const held code = tfn_code(value)) return code;
    return value->is_array() && !reaches_objects(value) ? value : held{};
}

// Direct functions that one line has brought share its code.
word place_in_part(held value) { return is_dfn(value) ? value.as<dfn_frame>()->body : 0; }

bool is_seen(const document& shown, held value) {
    const document_record* const record = shown.record();
    return record->seen == part_to_hold(value) && record->seen_at == place_in_part(value);
}

void note_seen(document& shown, held value) {
    shown.record()->seen_at = place_in_part(value);
    pock_install(shown.record()->seen, part_to_hold(value));
}

// Whether the value has come from the file that the text is linked to.
bool is_of_same_file(const document& shown, held value) {
    const file_link* const link = src_link_of(value);
    return link && src_full_path(pock_to_u32(link->name.get())) == src_full_path(src_file_of(shown));
}

// Whether the value has come from a later state of that file: others have written it since the text was read.
bool is_read_later(const document& shown, held value) {
    const file_link *const from = src_link_of(value), *const own = shown.record()->file.as<file_link>();
    return from->written > own->written && !from->checksum.is_same(own->checksum);
}

// The names that a text defines, with the lines that do so. One that defines a single thing does it under this name.
std::map<std::u16string, line_range> names_in(document& shown, const std::u16string& single) {
    if (shown.kind != source_kind::several) return {{single, {0, shown.text.lines.count()}}};
    std::map<std::u16string, line_range> names;
    int next = 0; // line that stands in none of them
    for (const outline_block& block : ed_outline(shown)) {
        if (block.name.empty() || block.kind() == control::section || block.first_line() < next) continue;
        next = block.last_line() + 1;
        names[utf16_from_utf32(block.name)] = {block.first_line(), next - block.first_line()};
    }
    return names;
}

std::u32string without_layout(std::u32string line) {
    std::erase_if(line, [](char32_t c) { return c == U' ' || c == U'\t' || c == U'∇'; });
    return line;
}

// Whether the value of a name is what these lines of the text define.
bool is_defined_so(const document& shown, line_range lines, const slot& value) {
    if (const source_reference* const source = src_reference_of(value.value))
        return source->script == shown.record()->script || is_of_same_file(shown, value.value);
    if (!disp_has_lines(value.value)) return false;
    std::u32string text, now;
    for (int line = lines.first; line < lines.end(); ++line) text += without_layout(shown.text.lines.text(line));
    for (const std::u32string& line : lines_of(shown, value)) now += without_layout(line);
    return text == now;
}

// Whether the value is for this text: it has come from the text's file, or from another one since that file has gone. A
// text without a file takes any value.
bool is_of_its_file(const document& shown, held value) {
    if (!shown.is_linked() || is_of_same_file(shown, value)) return true;
    return src_link_of(value) && !tf_file_checksum(src_file_of(shown));
}

// While a text is being fixed, its name may get the old value back.
bool may_follow(const document& shown) {
    constexpr unsigned may_be_locked = view_only::shows_a_value | view_only::on_request;
    return shown.role == window_role::edit && !shown.is_being_fixed && !(shown.locked & ~may_be_locked) &&
           !ed_is_shadowed(shown);
}

bool has_lines_of(const document& shown, const std::vector<std::u32string>& lines) {
    if (std::size_t(shown.text.lines.count()) != lines.size()) return false;
    for (int line = 0; line < shown.text.lines.count(); ++line)
        if (shown.text.lines.text(line) != lines[std::size_t(line)]) return false;
    return true;
}

// Its file has gone, and the value has come with the same text from another one.
bool has_moved(const document& shown, const slot& value) {
    if (!shown.is_linked() || shown.has_file || shown.text.state != shown.unchanged) return false;
    return src_link_of(value.value) &&
           has_lines_of(shown, src_fixed_lines(temp_entry{pock_share(src_reference_of(value.value)->script)}));
}

void take_script(document& shown, const slot& value) {
    const temp_entry script{pock_share(src_reference_of(value.value)->script)};
    pock_install(shown.record()->script, script.value);
    if (src_link_of(value.value)) pock_install(shown.record()->file, script.value.as<script_record>()->source);
}

// In one step, however often the value changes before the user does something.
void replace_text(document& shown, const std::vector<std::u32string>& lines) {
    edited_text& text = shown.text;
    const text_place cursor = text.cursor;
    if (shown.followed == text.state && text.history.can_undo()) ed_undo_redo(text, false);
    const bool was_edited = text.history.can_undo();
    {
        const edit_step step(text);
        ed_clear_selection_and_block(text);
        ed_replace_lines(text, {0, text.lines.count(), lines_of_texts(lines)});
        ed_set_cursor(text, {std::min(cursor.line, text.last_line()), cursor.column});
    }
    if (!was_edited) text.history.clear(); // else it would count as a text of the user's
    shown.unchanged = shown.followed = text.state;
    shown.in_file.reset();
}

// The new value can't be edited as a text of the old kind, such as numbers where a text was. So the document is loaded
// again in the kind that the value needs.
void show_anew(document& shown) {
    const int top = shown.text.view.top, left = shown.text.view.left;
    ed_reload_window(shown);
    ed_scroll_to(shown.text, top, left);
}

// What has come from a file has the file's text: the object's own lines may be but a part, or be written otherwise.
void follow_text(document& shown, const slot& value) {
    const bool is_script = is_one_of(shown.kind, script_kinds);
    const bool has_lines = value->is_array()
                               ? ed_is_text_array(value.value) && ed_kind_of_array(value.value) == shown.kind
                               : can_be_replaced(value.value, shown.kind);
    if (!has_lines) {
        if (!is_script && !ns_is_space(value.value) && !shown.fingerprints.empty()) show_anew(shown);
        return;
    }
    if (src_reference_of(value.value)) take_script(shown, value);
    if (src_link_of(value.value)) {
        const auto lines = src_fixed_lines(temp_entry{pock_share(shown.record()->script)});
        if (!lines.empty() && !has_lines_of(shown, lines)) replace_text(shown, lines);
        if (!src_is_in_file(shown)) shown.in_file = document::never;
    } else {
        const auto known = shown.fingerprints.find(shown.name);
        const auto now = fingerprint_of(shown, value, shown.kind);
        if (known == shown.fingerprints.end() || now != known->second) replace_text(shown, lines_of(shown, value));
    }
    ed_update_caption(shown);
}

} // namespace

namespace {

// When others delete a text's file the text counts as changed, since it may stand nowhere else. It doesn't if the file
// was missing already when the text was opened: then the text has come from the workspace.
void follow_file(document& shown) {
    if (!shown.is_linked() || shown.role != window_role::edit || shown.locked != 0 || shown.is_being_fixed) return;
    const std::u32string file = src_file_of(shown);
    const bool is_there = os_status(src_full_path(file)).has_value();
    if (std::exchange(shown.has_file, is_there) == is_there) return;
    if (!is_there)
        shown.in_file = document::never;
    else if (const auto now = tf_file_checksum(file);
             now && now->is_same(shown.record()->file.as<file_link>()->checksum) && src_is_in_file(shown))
        shown.in_file = shown.text.state;
    ed_update_caption(shown);
}

void note_values(document& shown, bool are_all_its_own) {
    shown.fingerprints.clear();
    fingerprints present(shown);
    for (const auto& [name, lines] : names_in(shown, shown.name)) {
        const temp_entry value{ed_value_of(shown, name)};
        const auto print = present.of(value);
        if (print && (are_all_its_own || is_defined_so(shown, lines, value))) shown.fingerprints[name] = *print;
    }
    note_seen(shown, temp_entry{ed_value_of(shown)}.value);
}

// Another text of the same file was fixed, but not written to the file. So its values aren't those that this text would
// define: a fingerprint that fits no value makes ed_may_replace_values ask before they are replaced.
void expect_other_values(document& shown, document& fixed) {
    constexpr std::size_t of_no_text = 0;
    for (const auto& [name, lines] : names_in(fixed, fixed.name)) shown.fingerprints.try_emplace(name, of_no_text);
}

bool is_in_view(const document& shown) {
    return std::ranges::none_of(shown.faces, [](document_face* face) { return face->puts_off_news(); });
}

} // namespace

void ed_note_value(document& shown) {
    const bool is_read_from_value = !shown.is_linked() || !shown.record()->script.empty(); // else from a file alone
    note_values(shown, is_read_from_value && shown.kind != source_kind::several);
}
void ed_note_fixed_values(document& shown) { note_values(shown, true); }
void ed_leave_value(document& shown) { note_seen(shown, temp_entry{ed_value_of(shown)}.value); }

void ed_follow_value(document& shown) {
    if (may_follow(shown)) {
        const temp_entry value{ed_value_of(shown)};
        const bool is_another = value && !is_seen(shown, value.value), has_changes = shown.is_changed();
        if (is_another && (has_changes ? has_moved(shown, value) : is_of_its_file(shown, value.value))) {
            follow_text(shown, value);
            ed_note_value(shown);
            ed_load_markers(shown);
        } else if (is_another && !has_changes) {
            note_seen(shown, value.value);
        }
    }
    follow_file(shown);
    if (shown.marks_seen != sysfn_marks_version() && !ed_is_shadowed(shown)) ed_load_markers(shown);
}

void ed_follow_values() {
    for (const auto& one : ed_windows()) {
        if (!is_in_view(*one)) continue;
        try {
            ed_follow_value(*one);
        } catch (const apl_error& error) {
            if (!err_is_interrupt(error.number)) ed_leave_value(*one); // one too large for a text is told of once
            throw;
        }
    }
}

// What can't be shown is no error of a program that waits: the next prompt looks again, and tells of it.
void ed_follow_values_meanwhile() {
    const exec_context aside;
    for (const auto& one : ed_windows())
        if (is_in_view(*one)) err_guard([&] { ed_follow_value(*one); });
}

void ed_follow_file_of(document& written) {
    if (!written.is_linked()) return;
    const std::string file = src_full_path(src_file_of(written));
    if (!os_status(file)) return; // others have deleted it, and nothing was written
    const std::vector<std::u32string> lines = texts_of_lines(written.text.lines);
    for (const auto& one : ed_windows()) {
        if (one.get() == &written || !one->is_linked() || src_full_path(src_file_of(*one)) != file) continue;
        if (!written.is_in_file()) {
            if (written.text.state == written.unchanged) expect_other_values(*one, written);
            continue;
        }
        const bool has_them = has_lines_of(*one, lines), had_changes = one->is_changed();
        if (had_changes) one->in_file = has_them ? one->text.state : document::never; // also when that is undone
        if (one->is_changed() || !may_follow(*one)) continue;
        pock_install(one->record()->file, written.record()->file);
        one->fingerprints = written.fingerprints; // with the lines it gets what they are known to have defined
        if (has_them && !had_changes) continue;
        if (!has_them) replace_text(*one, lines);
        ed_leave_value(*one);
        ed_update_caption(*one);
    }
}

// A few times a second while a program runs, and rarer where that takes long: each time a text is read as a whole.
void ed_follow_while_waiting() {
    constexpr unsigned any_work = notice::threads | notice::name_fixed;
    static bool will_look = false;
    static double work = 0; // seconds
    static const window_id clock = os_create_window({}, [](message& m) {
        return m.handle([&](msg::timer& it) {
            os_kill_timer(m.to, it.id);
            will_look = false;
            const double start = rt_elapsed_ms();
            ed_follow_values_meanwhile();
            work = (rt_elapsed_ms() - start) / 1000;
        });
    });
    static notice_listener news(0, [](unsigned) {
        if (ed_windows().empty()) return news.want(0);
        constexpr double least_pause = 0.2, pauses_for_work = 10;
        const double pause = std::max(least_pause, pauses_for_work * work);
        if (!std::exchange(will_look, true)) os_set_timer(clock, 1, pause);
    });
    news.want(any_work);
}

namespace {

bool ask_to_replace(const document& shown, std::u32string_view what, bool is_newer, bool are_several) {
    enum { yes, no };
    std::u32string text = U'"' + std::u32string(what) + U'"';
    if (are_several)
        text += U" and others have other texts by now. Do you want to replace them?";
    else
        text += std::u32string(is_newer ? U" has changed since this text was read."
                                        : U" is there already, with another text.") +
                U" Do you want to replace it?";
    const message_box_plan plan{.title = product_title,
                                .text = text,
                                .icon = box_icon::question,
                                .buttons = {U"&Yes", U"&No"},
                                .default_button = no,
                                .escape_button = no};
    return ed_ask(&shown, plan, yes).button == yes;
}

// Names in a namespace that no script has made. They are lost when a script defines the namespace anew.
bool has_names_of_no_script(held value) {
    if (!ns_is_space(value) || src_reference_of(value)) return false;
    bool any = false;
    sym_each_defined(ns_deref_space(value)->table, [&any](const symtab_entry*) { any = true; });
    return any;
}

} // namespace

bool ed_may_replace_values(document& shown) {
    std::vector<std::u16string> others; // than those that the text was read from
    fingerprints present(shown);
    for (const auto& [name, lines] : names_in(shown, utf16_from_utf32(ed_declared_name(shown)))) {
        const temp_entry value{ed_value_of(shown, name)};
        const auto now = present.of(value);
        const auto known = shown.fingerprints.find(name);
        if (!now && is_one_of(shown.kind, kinds_with_variables) && has_names_of_no_script(value.value))
            others.push_back(name);
        if (!now) continue;
        // A text that had to be mended first didn't say what it defines.
        const bool is_its_own = known != shown.fingerprints.end()
                                    ? *now == known->second
                                    : is_of_same_file(shown, value.value) && !is_read_later(shown, value.value);
        if (!is_its_own) others.push_back(name);
    }
    if (others.empty()) return true;
    const bool is_newer = shown.fingerprints.contains(others[0]);
    return ask_to_replace(shown, utf32_from_utf16(others[0]), is_newer, others.size() > 1);
}

bool ed_may_replace_variable(const document& shown, std::u32string_view name) {
    const temp_entry value{ed_value_of(shown, utf16_from_utf32(name))};
    return !fingerprint_of(shown, value, source_kind::markup) || ask_to_replace(shown, name, false, false);
}

} // namespace zalvor
