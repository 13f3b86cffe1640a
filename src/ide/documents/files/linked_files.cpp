/*
 * Reads files into documents and writes them back, by a link record that holds the file's name,
 * encoding, line ending and the checksum of what was last read or written. That checksum tells
 * whether others have changed the file. Saving gives the document a link of its own before it
 * writes, and the old one again on failure. A save that precedes a fix goes through file_on_trial,
 * which remembers the old bytes, link and states for putting them back; src_save_check asks the
 * user and then starts such a save.
 */
#include "ide/documents/files/linked_files.h"

#include "core/errors/error_words.h"
#include "data/source/source_links.h"
#include "data/source/source_parts.h"
#include "data/text/textfile.h"
#include "gui/events/box_waiting.h"
#include "gui/input/hints.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/text_at_work.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "session/text/line_values.h"

namespace zalvor {

namespace {

file_link* link_of(const document& shown) { return shown.record()->file.as<file_link>(); }

void tell_failure(const document& shown, const apl_error& error) { // whose words name the file
    ed_tell_failure(shown,
                    U"There was an error (\"" + utf32_from_utf16(dmx_words_of(error)) + U"\") with the specified file",
                    U"Nothing has been written. The text itself is safe.");
}

void tell_success(std::u32string_view what, std::u32string_view file) {
    gui_show_session_hint(std::u32string(what) + U'"' + std::u32string(file) + U'"');
}

file_style style_of(const document& shown) {
    const file_link* const link = link_of(shown);
    file_style style{.encoding = tf_parse_encoding(link->encoding), .ending = line_ending::lf}; // as others here do
    // A link that says no more than the usual ending gets a line feed; a greater value stands for
    // an ending of its own and is kept.
    if (const line_ending ending = line_ending(link->line_ending); ending > line_ending::usual) style.ending = ending;
    return style;
}

std::optional<std::string> bytes_now(std::u32string_view name) {
    const ws_uninterrupted whole;
    return tf_file_bytes(name);
}

// An error comes back as a value. The checksum is set once the lines have been written, so after a
// failure the link still has that of the old contents.
std::optional<apl_error> write_text(document& shown, std::u32string_view name, translated_breaks breaks) {
    const text_lines& lines = shown.text.lines; // maybe more than the workspace has room for
    const auto text_of = [&lines](std::size_t line) -> std::u32string_view { return lines.text(int(line)); };
    return dmx_guard([&] {
        file_style style = style_of(shown);
        style.breaks = breaks;
        const text_written written = tf_replace_lines(name, std::size_t(lines.count()), text_of, style);
        link_of(shown)->checksum = written.checksum;
    });
}

bool has_changed_on_disk(const document& shown, const std::optional<text_checksum>& now) { // nothing: it has gone
    return now && !now->is_same(link_of(shown)->checksum);
}

void link_to_new_file(document& shown, std::u32string_view name) {
    // The link is filled before it is swapped in, so an error on the way leaves the document with
    // its old one.
    temp_entry link{oo_new_record<file_link>()}, text{pock_from_u32str(name)};
    temp_entry encoding{tf_encoding_name({encoding_code::utf8})};
    link.value.as<file_link>()->name = text.give();
    link.value.as<file_link>()->encoding = encoding.give();
    link.value.as<file_link>()->line_ending = word(line_ending::lf);
    std::swap(shown.record()->file, link.value);
}

// A line feed ends a line and begins none: "a" with two line feeds gives "a" and an empty line,
// with one it gives "a" alone. An empty text still gives one empty line.
std::vector<std::u32string> lines_in(std::string_view text) {
    std::vector<std::u32string> lines;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        lines.push_back(utf32_from_utf8(rest.substr(0, end)));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    if (lines.empty()) lines.emplace_back();
    return lines;
}

std::u32string choose_file(const document& shown, const file_box_plan& plan) {
    const user_has_text meanwhile;
    std::optional<std::u32string> chosen;
    ed_tell_faces(shown, [&](document_face& face) {
        if (!chosen) chosen = face.choose_file(plan);
    });
    // The first face that answers is enough. Nothing chosen while there are faces means that the
    // user wants no file; without faces the question is asked from the session.
    if (chosen || !shown.faces.empty()) return chosen.value_or(std::u32string());
    const auto choice = gui_ask_user(root_object, [&](window_id owner) { return os_file_box(owner, plan); });
    return choice && !choice->paths.empty() ? choice->paths.front() : std::u32string(); // its window is yet to open
}

// Under another name in its first line a definition is a new one, and takes the place of the old in the file. Who takes
// some out knows it.
std::vector<std::u32string> names_lost_by(const document& shown) {
    text_buffer text;
    if (err_guard([&] { tf_read_utf8(src_file_of(shown), {}, text); })) return {};
    auto names = src_names_defined(lines_in(text.view()));
    const auto now = src_names_defined(texts_of_lines(shown.text.lines));
    // If the file defines A and B, a text with A and C loses B. A text with A alone has fewer
    // names than the file, so none is reported.
    if (now.size() < names.size()) return {};
    std::erase_if(names, [&now](const std::u32string& name) { return std::ranges::find(now, name) != now.end(); });
    return names;
}

} // namespace

// Texts may be larger than the workspace, so they are read past it.
std::vector<std::u32string> src_link_file(document& shown, std::u32string_view name) {
    text_buffer text;
    // The file is read before the link is swapped, so a file that can't be read leaves the
    // document linked as it was.
    temp_entry link{src_new_link(name, tf_read_utf8(name, {}, text))};
    std::swap(shown.record()->file, link.value);
    shown.has_file = true;
    tell_success(U"Read content from ", name);
    return lines_in(text.view());
}

bool src_is_text_of_file(const document& shown) {
    const bool has_workspace = rt_switches.opens != first_window::editor;
    return shown.is_linked() && !(has_workspace && is_one_of(shown.kind, code_kinds));
}

bool src_is_in_file(const document& shown) {
    text_buffer text;
    // It stays false if reading fails, and the answer is then the same as for a file with an
    // unknown checksum: the text counts as being in the file.
    bool is_known = false; // others may have written to it, or deleted it
    err_guard(
        [&] { is_known = tf_read_utf8(src_file_of(shown), {}, text).checksum.is_same(link_of(shown)->checksum); });
    return !is_known || lines_in(text.view()) == texts_of_lines(shown.text.lines);
}

std::u32string src_file_of(const document& shown) {
    return shown.is_linked() ? pock_to_u32(link_of(shown)->name.get()) : std::u32string();
}

bool src_save_window_file(document& shown, std::u32string_view new_name) {
    const temp_entry old_link{pock_share(shown.record()->file)}; // values fixed from the old contents share it
    const std::u32string name = new_name.empty() ? src_file_of(shown) : std::u32string(new_name);
    if (new_name.empty()) {
        const ws_reserve room; // a text can also be saved from a full workspace
        temp_entry own{pock_share(old_link.value)};
        // The document needs a record of its own here, for the encoding and the checksum are
        // changed in it below, and values that share the old one must keep theirs.
        pock_unshare(own);
        std::swap(shown.record()->file, own.value);
    } else {
        link_to_new_file(shown, name);
    }
    // Its lines keep their ends in their own file, but take none from another that they replace.
    const auto breaks = new_name.empty() ? translated_breaks::none : translated_breaks::all;
    std::optional<apl_error> error = write_text(shown, name, breaks);
    const bool has_other_characters = error && error->number == err::translation;
    if (has_other_characters && src_ask_encode_utf8(&shown, name)) {
        // The link gets the new encoding before the second try, because write_text takes the
        // encoding from there. If that try fails, too, the old link comes back with the old
        // encoding.
        temp_entry encoding{tf_encoding_name({encoding_code::utf8})};
        std::swap(link_of(shown)->encoding, encoding.value);
        error = write_text(shown, name, breaks);
    } else if (has_other_characters) {
        pock_install(shown.record()->file, old_link.value);
        return false; // the user has said so
    }
    if (!error) {
        shown.in_file = shown.text.state;
        // For code in a workspace, writing the file is half the work: the text still counts as
        // changed until it is fixed.
        if (src_is_text_of_file(shown)) shown.unchanged = shown.text.state;
        ed_update_caption(shown);
        tell_success(U"Wrote text to ", name);
        return true;
    }
    pock_install(shown.record()->file, old_link.value);
    tell_failure(shown, *error);
    return false;
}

bool src_save_window(document& shown) {
    if (!shown.is_linked()) return src_window_save_as(shown);
    const std::u32string name = src_file_of(shown);
    // A file that has gone gives no checksum and so no question; it is written anew.
    if (has_changed_on_disk(shown, tf_file_checksum(name)) && !src_ask_overwrite(&shown, name)) return false;
    return src_save_window_file(shown);
}

std::u32string src_choose_file(const document& shown) {
    return choose_file(shown, {.title = U"Open source file", .name = src_file_of(shown), .must_exist = true});
}

bool src_window_save_as(document& shown) {
    const file_box_plan plan{.purpose = file_purpose::save,
                             .title = U"Save source file",
                             .name = shown.is_linked() ? src_file_of(shown)
                                                       : std::u32string(shown.name.begin(), shown.name.end()),
                             .ask_before_replacing = true};
    const std::u32string chosen = choose_file(shown, plan);
    return !chosen.empty() && src_save_window_file(shown, chosen);
}

bool file_on_trial::write(document& shown) {
    const std::u32string name = src_file_of(shown);
    // This and the old bytes must be had before the write, after which the file exists in either
    // case.
    const bool is_new = !os_status(src_full_path(name));
    before_ = bytes_now(name);
    in_file_ = shown.in_file;
    unchanged_ = shown.unchanged;
    // Saving puts another record into the document, so this one keeps the old encoding and
    // checksum.
    link_.share(shown.record()->file);
    if (!src_save_window_file(shown)) return false;
    if (before_ || is_new) name_ = name; // what can't be read can't be put back
    tried_ = link_of(shown)->checksum;
    return true;
}

bool file_on_trial::write_again(document& shown) {
    const std::u32string name = src_file_of(shown);
    const auto now = bytes_now(name);
    // After put_back the file should hold the old bytes again, or be gone if it was new. Other
    // contents come from somebody else, and the user decides about them.
    if (now && now != before_ && !src_ask_overwrite(&shown, name)) return false;
    // The question may have taken long enough for the document to be closed, so it is looked up
    // before the reference is used.
    return ed_window_by_id(id_) && write(shown);
}

bool file_on_trial::put_back() {
    if (name_.empty()) return false;
    // The name is emptied first, so a second call, such as the destructor's, finds nothing to do.
    const std::u32string name = std::exchange(name_, {});
    const ws_uninterrupted whole;
    document* const shown = ed_window_by_id(id_);
    const auto now = tf_file_checksum(name);
    // A file with another checksum than that of our write is left alone, but the document still
    // gets its old link and states back.
    const bool is_ours = now && now->is_same(tried_); // others may have written meanwhile
    const auto error = dmx_guard([&] {
        if (is_ours && before_) // as utf8 the old bytes go out unchanged, whatever the file's encoding is
            tf_write_utf8(name, *before_, write_mode::overwrite, {encoding_code::utf8});
        else if (is_ours)
            os_delete_file(os_follow_links(src_full_path(name)).value_or(""));
    });
    if (error && shown)
        ed_tell_failure(*shown, U"There was an error (\"" + utf32_from_utf16(dmx_words_of(*error)) + U"\")",
                        U"The file has the new text, though that is not fixed.");
    // After an error the document keeps the new link and states, since the file has the new text.
    if (error || !shown) return true;
    if (is_ours && before_) tell_success(U"Put the old text back into ", name);
    pock_install(shown->record()->file, link_.value);
    shown->in_file = in_file_;
    shown->unchanged = unchanged_;
    ed_update_caption(*shown);
    return true;
}

int src_save_check(document& shown, file_on_trial& file, const std::function<bool(int choice)>& is_meant) {
    constexpr int texts = int(source_kind::character_array) | int(source_kind::mixed_array) | int(source_kind::text) |
                          int(source_kind::markup) | int(source_kind::executable);
    save_question asked{.file = src_file_of(shown), .may_fix = !is_one_of(shown.kind, texts)};
    {
        // The name is looked up in the document's own space. It can take the text as a variable if
        // it is unused, undefined or a variable already.
        const document_home home(shown);
        const symtab_entry* const entry = sym_lookup(shown.name, insert::no);
        asked.may_be_variable =
            !entry || entry->classified() == name_class::undefined || entry->classified() == name_class::variable;
    }
    for (;;) {
        const auto before = tf_file_checksum(asked.file);
        asked.has_changed = has_changed_on_disk(shown, before);
        asked.has_gone = !asked.file.empty() && !before;
        if (asked.may_fix) asked.loses = names_lost_by(shown);
        const int choice = src_ask_save_choice(shown, asked);
        // The callback may ask more, and the document may be closed by then; after a false nothing
        // here touches it any more.
        if (!is_meant(choice)) return save_choice::cancels;
        if (!(choice & save_choice::writes)) return choice;
        const auto now = tf_file_checksum(asked.file);
        // A file that was absent before the question and exists now has changed, too, and the user
        // is asked again with the new facts. One that has vanished meanwhile is simply written.
        if (now && !(before && now->is_same(*before))) continue; // others wrote to it while the user was asked
        if (file.write(shown)) return choice;
        // Where the file's folder is elsewhere, the text is still fixed. The user has heard that there is no file.
        const bool still_fixes = !before && choice & save_choice::fixes;
        // Writing and fixing together are 0x300; without the writing 0x200 is left, and the caller
        // goes on to fix the text.
        return still_fixes ? choice & ~save_choice::writes : save_choice::cancels;
    }
}

} // namespace zalvor
