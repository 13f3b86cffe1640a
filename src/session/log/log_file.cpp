/*
 * Reads and writes the log's file: a header, then the lines from the newest to the oldest, each
 * with a type, a length and its characters. So a log_file_reader can hand over the latest lines
 * first and leave older ones for later calls. Before a write, a file that cannot be read to its
 * end is set aside. The functions of the menu share one chosen path, which saving writes to and
 * opening replaces.
 */
#include "session/log/log_file.h"

#include "memory/pocket.h"
#include "platform/folders.h"
#include "platform/windows/desktop/dialog.h"
#include "runtime/files/file_io.h"
#include "runtime/files/replacement.h"
#include "runtime/files/user_files.h"
#include "runtime/settings/settings.h"
#include "runtime/start_notes.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/log/kept_session.h"
#include "session/log/line_reader.h"
#include "session/streams/session_stream.h"

#include <cstdio>
#include <cstring>

namespace zalvor {

namespace {

// The newest line comes first. All numbers have their low bytes first.
struct file_header {
    std::uint16_t mark = 0x07AA, version = 2;
    std::uint32_t kind = 164;
    std::uint32_t lines = 0;
};
// The type stands in the lowest and in the highest byte: 3 would give 0x03000003.
constexpr std::uint32_t type_of_text(element_type type) { return std::uint32_t(type) | std::uint32_t(type) << 24; }
// A mask for the lowest four bits. It cuts off the flags in bits 8 and 9 and the second copy of
// the type.
constexpr unsigned type_bits = 15;
constexpr std::uint32_t was_typed = 1 << 8, goes_on = 1 << 9; // beside the type; other readers pass over them

bool show(const std::string& complaint) {
    return sess_ask_faces({.title = product_name, .text = utf32_from_utf8(complaint), .icon = box_icon::error})
        .has_value();
}

void complain(const char* task, const std::string& path, const std::string& reason) {
    const std::string text = std::string("Failed to complete ") + task + " of log file \"" + path + "\".\n" + reason;
    if (!show(text)) rt_tell_without_session(text); // the file is read before there is a window, and written after
}

// 0 means a type that is not text, which next() accepts only for an empty line.
std::size_t character_size(element_type type) {
    switch (type) {
    case element_type::wchar8: return 1;
    case element_type::wchar16: return 2;
    case element_type::wchar32: return 4;
    default: return 0;
    }
}

// The bytes may start anywhere in the buffer, so they are copied into aligned storage first. Each
// unit is widened by itself: a UTF-16 surrogate pair stays two characters.
template <class Char> std::u32string text_of(std::string_view bytes) {
    std::vector<Char> characters(bytes.size() / sizeof(Char));
    std::ranges::copy(bytes, reinterpret_cast<char*>(characters.data()));
    return {characters.begin(), characters.end()};
}

} // namespace

bool sess_write_private_file(const std::string& path, const std::string& bytes) {
    // file_replacement keeps the permissions of the file that is there. So if there is none, one is made first.
    constexpr unsigned for_the_user_alone = 0600;
    const bool is_new = bool(open_file(os_open(path, open_for::new_file, for_the_user_alone)));
    if (is_new) os_set_error(0);
    file_replacement file;
    if (file.begin(path) && nf_write_all(file.file(), bytes.data(), bytes.size()) == std::int64_t(bytes.size()) &&
        file.commit())
        return true;
    // Kept before the deletion, which may set another error; sess_log_file_is_lost reports this
    // one. Only a file that was made here is deleted.
    const int why = os_error();
    if (is_new) os_delete_file(path);
    os_set_error(why);
    return false;
}

std::string sess_log_file_name() {
    if (cfg_get_int("LOG_FILE_INUSE", 1) == 0) return {};
    if (const auto named = cfg_get_setting("LOG_FILE"); named && !named->empty()) return *named;
    const std::string folder = rt_user_files_folder();
    // Without a folder the name stays empty, which stands for no file, and does not become one in
    // the root.
    return folder.empty() ? folder : folder + "/default.zlf";
}

// What the file says of itself is believed only as far as the file reaches.
bool log_file_reader::fetch(std::uint64_t bytes) {
    // Refused before the buffer grows: with 10 bytes left in it and none unread, a call for 12
    // ends here, however large a length the file claims.
    if (bytes > buffer_.size() - at_ + unread_) return false;
    if (bytes <= buffer_.size() - at_) return true;
    constexpr std::uint64_t usual = 1 << 16;
    // Drops what has been used, so a view into the buffer holds only until the next fetch.
    buffer_.erase(0, std::exchange(at_, 0));
    const std::size_t had = buffer_.size();
    buffer_.resize(std::size_t(had + std::min(unread_, std::max(usual, bytes))));
    const std::int64_t came = nf_read_all(file_, buffer_.data() + had, buffer_.size() - had);
    buffer_.resize(had + std::size_t(std::max<std::int64_t>(0, came)));
    // After a failed or empty read nothing counts as unread, and later calls do not try again.
    unread_ = came > 0 ? unread_ - std::uint64_t(came) : 0;
    return bytes <= buffer_.size();
}

template <class T> bool log_file_reader::take(T& value) {
    if (!fetch(sizeof value)) return false;
    std::memcpy(&value, buffer_.data() + at_, sizeof value);
    at_ += sizeof value;
    return true;
}

log_file_reader::log_file_reader(const std::string& path) : file_(os_open(path, open_for::reading)), path_(path) {
    file_header header;
    // A file that does not open or is empty has no lines and is not damaged. One too short for a
    // header is.
    if (!file_) return;
    unread_ = std::uint64_t(std::max<std::int64_t>(0, nf_size(file_)));
    if (unread_ == 0) return;
    is_damaged_ = !take(header) || header.kind != file_header{}.kind;
    if (is_damaged_) return;
    lines_ = header.lines;
    // Files before version 2 have no type beside each line; next() then takes the characters as
    // wchar32.
    has_types_ = header.version >= 2;
}

// Damage shows only when a line cannot be had, so all are read. This uses the reader up.
bool log_file_reader::is_whole() {
    while (next()) {
    }
    return !is_damaged_;
}

std::optional<older_line> log_file_reader::next() {
    if (lines_ == 0) return {};
    std::uint32_t type = std::uint32_t(element_type::wchar32);
    std::uint64_t length = 0;
    const bool is_known = (!has_types_ || take(type)) && take(length);
    const std::size_t size = character_size(element_type(type & type_bits));
    // The limit on length keeps the product within 64 bits: at most 4294967295 * 4. The fetch must
    // come before the view below, as it may move the buffer.
    if (!is_known || (length != 0 && (size == 0 || length > UINT32_MAX || !fetch(length * size)))) {
        is_damaged_ = true;
        lines_ = 0;
        return {};
    }
    const std::string_view characters(buffer_.data() + at_, std::size_t(length) * size);
    at_ += characters.size();
    --lines_;
    older_line line{.was_typed = bool(type & was_typed), .goes_on = bool(type & goes_on)};
    // Unsigned, so that byte 0xE9 becomes U+00E9; a signed char would be widened to 0xFFFFFFE9.
    if (size == 1)
        line.text = text_of<std::uint8_t>(characters);
    else
        line.text = size == 2 ? text_of<char16_t>(characters) : text_of<char32_t>(characters);
    return line;
}

log_lines log_file_reader::next_lines(int most, std::size_t most_bytes) {
    log_lines lines;
    std::size_t bytes = 0;
    while (int(lines.size()) < most) {
        std::optional<older_line> line = next();
        if (!line) break;
        bytes += sess_size_of(line->text);
        // The first line that does not fit ends the reading for good; otherwise a shorter, older
        // one could follow in a later call and leave a gap. With 100 bytes allowed, lines of 60
        // and 50 give only the first.
        if (bytes > most_bytes) lines_ = 0;
        if (bytes > most_bytes) break;
        lines.push_back(std::move(*line));
    }
    std::ranges::reverse(lines);
    // Told once, when the reading has ended; the lines before the damage are still handed over.
    if (lines_ == 0 && std::exchange(is_damaged_, false))
        complain("read", path_, "Before it is written, it is kept as a .damaged one.");
    return lines;
}

bool log_file_reader::add_older_lines(session_log& log, int most) {
    // The smaller of the two is subtracted, so a log that is over its limit gives 0 and does not
    // wrap round.
    sess_add_older_lines(log, next_lines(most, log.most_bytes - std::min(log.most_bytes, log.bytes)));
    return lines_ > 0;
}

bool sess_read_log_file(session_log& log, const std::string& path) {
    log_file_reader file(path);
    const bool is_log = !file.is_damaged();
    // Cleared only after the header has been found right, so another kind of file leaves the log
    // as it was. Damage further down still gives true.
    if (is_log) sess_clear_log(log);
    file.add_older_lines(log, INT32_MAX); // if it is no log, this only tells the user so
    return is_log;
}

log_lines sess_lines_to_keep(const session_log& log, int first) {
    log_lines lines;
    for (int line = first; line <= log.head(); ++line) {
        const auto old = log.old_texts.find(&log.text.lines[line]);
        lines.push_back({old == log.old_texts.end() ? log.text.lines.text(line) : old->second,
                         bool(log.text.lines[line].marks & log_mark::typed), sess_goes_on_group(log, line)});
    }
    // A last line that is empty or all spaces is the one still open for input, and is not kept.
    const bool has_place_for_next = !lines.empty() && lines.back().text.find_first_not_of(U' ') == std::u32string::npos;
    if (has_place_for_next) lines.pop_back();
    return lines;
}

namespace {

// Somebody may still find in there what we cannot read.
bool keep_damaged_file(const std::string& path) {
    // A missing or empty file counts as whole. If a damaged one cannot be set aside, the write
    // does not take place.
    if (log_file_reader(path).is_whole()) return true;
    return !set_damaged_aside(path).empty();
}

} // namespace

bool sess_write_log_file(const log_lines& lines, const std::string& path) {
    if (path.empty()) return true;
    if (!keep_damaged_file(path)) return false;
    const file_header header{.lines = std::uint32_t(lines.size())};
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    const auto put = [&](const auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        put(type_of_text(element_type::wchar32) | (line->was_typed ? was_typed : 0) | (line->goes_on ? goes_on : 0));
        // The length counts characters, not bytes. "abc" takes 4 + 8 + 12 = 24 bytes, and the
        // whole file with its header of 12 has 36.
        put(std::uint64_t(line->text.size()));
        bytes.append(reinterpret_cast<const char*>(line->text.data()), line->text.size() * sizeof(char32_t));
    }
    return sess_write_private_file(path, bytes);
}

void sess_tell_what_waits() {
    for (std::string text = rt_take_untold(); !text.empty(); text = rt_take_untold()) show(text);
}

void sess_log_file_is_lost(const std::string& path) {
    // Takes the system's latest error, so this must be called right after the failed write.
    const std::string error = " (Error:" + std::to_string(os_error()) + ")";
    complain("write", path, "Probably because the file cannot be accessed." + error);
}

std::string& sess_chosen_log_file() {
    // The settings are asked at the first call only; after that the path changes through the
    // reference.
    static std::string chosen = sess_log_file_name();
    return chosen;
}

void sess_save_log_file() {
    if (sess_save_log_now(sess_chosen_log_file())) return;
    // The new file takes the place of the old one, so older lines that are still to come must be
    // read first or they would be lost.
    sess_read_whole_log();
    const session_log* const log = sess_log();
    if (log && !sess_write_log_file(sess_lines_to_keep(*log), sess_chosen_log_file()))
        sess_log_file_is_lost(sess_chosen_log_file());
}

void sess_save_log_file_as(const std::string& path) {
    sess_chosen_log_file() = path;
    sess_save_log_file();
}

void sess_open_log_file(const std::string& path) {
    if (!sess_leave_log()) return;
    // If the file is no log, the chosen path stays, and the next save goes where it went before.
    if (sess_log() && !sess_read_log_file(*sess_log(), path)) return;
    sess_has_opened_log(path);
    sess_chosen_log_file() = path;
    if (sess_log()) sess_ask_again();
}

int sess_lines_since_start(const session_log& log) {
    // With the newest line at 10 and the mark at 7, the answer is 3. Without a mark all lines
    // above the newest count.
    for (int line = log.head(); line >= 0; --line)
        if (log.text.lines[line].marks & log_mark::first_of_session) return log.head() - line;
    return log.head();
}

} // namespace zalvor
