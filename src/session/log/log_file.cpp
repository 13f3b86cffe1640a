#include "session/log/log_file.h"

#include "memory/pocket.h"
#include "platform/windows/desktop/dialog.h"
#include "runtime/file_io.h"
#include "runtime/replacement.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/user_files.h"
#include "session/streams/session_stream.h"

#include <cstring>

namespace zalvor {

namespace {

// The newest line comes first. All numbers have their low bytes first.
struct file_header {
    std::uint16_t mark = 0x07AA, version = 2;
    std::uint32_t kind = 164;
    std::uint32_t lines = 0;
};
constexpr std::uint32_t type_of_text(element_type type) { return std::uint32_t(type) | std::uint32_t(type) << 24; }
constexpr unsigned type_bits = 15;

bool complain(const char* task, const std::string& path, const char* reason) {
    const std::string text = std::string("Failed to complete ") + task + " of log file \"" + path + "\".\n" + reason +
                             " (Error:" + std::to_string(os_error()) + ")\n";
    sess_ask_faces({.title = U"Zalvor APL", .text = utf32_from_utf8(text), .icon = box_icon::error});
    return false;
}

template <class T> bool take(std::string_view& bytes, T& value) {
    if (bytes.size() < sizeof value) return false;
    std::memcpy(&value, bytes.data(), sizeof value);
    bytes.remove_prefix(sizeof value);
    return true;
}

template <class Char> std::u32string text_of(std::string_view bytes) {
    std::vector<Char> characters(bytes.size() / sizeof(Char));
    std::memcpy(characters.data(), bytes.data(), bytes.size());
    return {characters.begin(), characters.end()};
}

std::size_t character_size(element_type type) {
    switch (type) {
    case element_type::wchar8: return 1;
    case element_type::wchar16: return 2;
    case element_type::wchar32: return 4;
    default: return 0;
    }
}

// False: what is left of the file holds no line.
bool take_line(std::string_view& bytes, bool has_type, std::u32string& line) {
    std::uint32_t type = std::uint32_t(element_type::wchar32);
    std::uint64_t length;
    if ((has_type && !take(bytes, type)) || !take(bytes, length)) return false;
    const std::size_t size = character_size(element_type(type & type_bits));
    if (length != 0 && (size == 0 || length > bytes.size() / size)) return false;
    const std::string_view characters = bytes.substr(0, std::size_t(length) * size);
    if (size == 1) line = text_of<std::uint8_t>(characters);
    if (size == 2) line = text_of<char16_t>(characters);
    if (size == 4) line = text_of<char32_t>(characters);
    bytes.remove_prefix(characters.size());
    return true;
}

} // namespace

std::string sess_log_file_name() {
    if (cfg_get_int("LOG_FILE_INUSE", 1) == 0) return {};
    if (const auto named = cfg_get_setting("LOG_FILE"); named && !named->empty()) return *named;
    const std::string folder = rt_user_files_folder();
    return folder.empty() ? folder : folder + "/default.zlf";
}

bool sess_read_log_file(session_log& log, const std::string& path) {
    const open_file file(os_open(path, open_for::reading));
    if (!file) return true; // the log begins empty
    std::string all(std::size_t(std::max<std::int64_t>(0, nf_size(file))), '\0');
    all.resize(std::size_t(std::max<std::int64_t>(0, nf_read_all(file, all.data(), all.size()))));
    std::string_view bytes = all;
    file_header header;
    if (!take(bytes, header)) return true;
    if (header.kind != file_header{}.kind) return complain("read", path, "");
    std::vector<std::u32string> newest_first;
    std::size_t room = log.most_bytes;
    bool is_whole = true;
    while (newest_first.size() < header.lines) {
        std::u32string line;
        is_whole = take_line(bytes, header.version >= 2, line);
        if (!is_whole || sess_size_of(line) > room) break;
        room -= sess_size_of(line);
        newest_first.push_back(std::move(line));
    }
    std::ranges::reverse(newest_first);
    sess_replace_log(log, newest_first);
    return is_whole || complain("read", path, "");
}

bool sess_write_log_file(const session_log& log, const std::string& path) {
    if (path.empty()) return true;
    std::vector<std::u32string> lines = sess_log_lines(log);
    if (lines.back().find_first_not_of(U' ') == std::u32string::npos) lines.pop_back(); // where the next would come
    const file_header header{.lines = std::uint32_t(lines.size())};
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    const auto put = [&](const auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        put(type_of_text(element_type::wchar32));
        put(std::uint64_t(line->size()));
        bytes.append(reinterpret_cast<const char*>(line->data()), line->size() * sizeof(char32_t));
    }
    constexpr unsigned for_the_user_alone = 0600;
    if (const open_file fresh(os_open(path, open_for::new_file, for_the_user_alone)); fresh) os_set_error(0);
    file_replacement written;
    const bool done = written.begin(path) &&
                      nf_write_all(written.file(), bytes.data(), bytes.size()) == std::int64_t(bytes.size()) &&
                      written.commit();
    return done || complain("write", path, "Probably because the file cannot be accessed.");
}

int sess_lines_since_start(const session_log& log) {
    for (int line = log.head(); line >= 0; --line)
        if (log.text.lines[line].marks & log_mark::first_of_session) return log.head() - line;
    return log.head();
}

} // namespace zalvor
