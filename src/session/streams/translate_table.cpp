/*
 * Gives the byte sequences for a terminal by their codes, from a table file that the settings or
 * TERM name. The first call of trans_code_sequence loads it: the lines of the file are compiled
 * from the last to the first, and the file that it includes follows in the same way. Entries go in
 * by emplace, which keeps what is there, so this order alone makes later lines win. A fault is
 * thrown as a message, gains its file and line in trans_compile_translate, and ends the program in
 * load_translate_table.
 */
#include "session/streams/translate_table.h"

#include "platform/files.h"
#include "platform/stream.h"
#include "runtime/exits.h"
#include "runtime/files/file_io.h"
#include "runtime/settings/settings.h"
#include "session/io.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <vector>

namespace zalvor {

namespace {

// The numbers are positions in messages: colon_expected, 13, finds its text there. Texts without a
// name here keep the others in place.
enum message : int {
    digit_expected = 1,
    number_too_great = 2,
    file_too_big = 5,
    cannot_open = 6,
    no_line_end = 8,
    invalid_syntax = 9,
    colon_expected = 13,
    invalid_utf = 16,
    name_too_long = 22,
    too_many_characters = 23,
    unknown_error = 24,
};
constexpr std::string_view messages[] = {"",
                                         "digit expected",
                                         "number exceeds 255",
                                         "non-mode line starts with '-'",
                                         "unrecognised line code",
                                         "file too big",
                                         "can't open",
                                         "can't read",
                                         "file not ASCII / not terminated by newline",
                                         "invalid syntax",
                                         "string exceeds 30 chars!",
                                         "file contains embedded nulls",
                                         "duplicate string",
                                         "colon expected",
                                         "invalid PROG mode",
                                         "invalid USER mode",
                                         "invalid utf code",
                                         "too many strings",
                                         "caps exchange value must exceed 4",
                                         "already specified as upper case",
                                         "can't read scan file",
                                         "can't allocate memory",
                                         "MOD: filename too long",
                                         "too many characters in unicode table",
                                         "unknown error"};

constexpr std::string_view blanks = " \t\r";
constexpr std::size_t most_bytes = 128 * 1024;
constexpr int most_in_a_byte = 255;

// One line of a table. A "+" begins a comment.
class table_line {
    std::string_view rest_;

  public:
    explicit table_line(std::string_view line) : rest_(line) { skip_blanks(); }

    void skip_blanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(blanks), rest_.size())); }
    bool at_end() const { return rest_.empty() || rest_[0] == '+'; }
    bool at_number() const { return !rest_.empty() && rest_[0] >= '0' && rest_[0] <= '9'; }
    bool take(std::string_view word) {
        if (!rest_.starts_with(word)) return false;
        rest_.remove_prefix(word.size());
        skip_blanks();
        return true;
    }
    void colon() {
        if (!take(":")) throw colon_expected;
    }
    int trans_parse_number() {
        constexpr int decimal = 10, hexadecimal = 16, most = 1 << 21;
        const bool is_hexadecimal = rest_.starts_with("0x");
        if (is_hexadecimal) rest_.remove_prefix(2);
        const auto digit = [&] {
            const char c = rest_.empty() ? ' ' : rest_[0];
            if (c >= '0' && c <= '9') return c - '0';
            const char small = char(c | 0x20);
            return is_hexadecimal && small >= 'a' && small <= 'f' ? small - 'a' + decimal : -1;
        };
        if (digit() < 0) throw digit_expected;
        int value = 0;
        for (int next; (next = digit()) >= 0; rest_.remove_prefix(1)) {
            // Tested before the next digit goes in, so the product can't overflow: at most 2097151
            // passes, and one more hexadecimal digit makes that 33554431 at most. The result may
            // therefore be greater than most.
            if (value >= most) throw number_too_great;
            value = value * (is_hexadecimal ? hexadecimal : decimal) + next;
        }
        skip_blanks();
        return value;
    }
    int byte() {
        const int value = trans_parse_number();
        return value <= most_in_a_byte ? value : throw number_too_great;
    }
    std::string bytes() {
        std::string all;
        while (at_number()) all += char(trans_parse_number());
        return all;
    }
    // The position in the result is the shift state: ", 12" gives an empty sequence for state 0
    // and one byte for state 1. There is at least one element, which the call of front() in
    // take_line relies on.
    std::vector<std::string> sequences() { // one for each shift state
        std::vector<std::string> all{bytes()};
        while (take(",")) all.push_back(bytes());
        take("*"); // the further states are like the first ones
        return all;
    }
    std::string name() {
        const std::size_t length = std::min(rest_.find_first_of(" \t\r+"), rest_.size());
        std::string word(rest_.substr(0, length));
        rest_.remove_prefix(length);
        skip_blanks();
        return word;
    }
    void end() const {
        if (!at_end()) throw invalid_syntax;
    }
};

struct compiler {
    translate_table table;
    std::map<int, std::string> shifts; // what leads from the first state to another
    std::vector<std::string> clear;
    std::set<int> characters;

    void take_line(table_line line) {
        // Codes count downwards from the first: number 3 under table_text_colour is stored as
        // table_text_colour - 3.
        const auto numbered = [&](int first) {
            const int number = line.byte();
            line.colon();
            table.emplace(first - number, line.bytes());
        };
        const auto named = [&](int code) {
            line.colon();
            table.emplace(code, line.bytes());
        };
        // MOD has to be tried before M, and CC before C, because take looks only at how the rest
        // begins. A line that fits no branch keeps its text, and line.end() reports it as
        // invalid_syntax.
        if (line.take("MOD")) {
            line.colon();
            line.name();
        } else if (line.take("UTF")) {
            line.colon();
            const int bits = line.trans_parse_number();
            if (bits != 8 && bits != 16) throw invalid_utf;
        } else if (line.take("INIT")) {
            named(table_start);
        } else if (line.take("RESET")) {
            named(table_end);
        } else if (line.take("CC")) {
            line.colon();
            const std::vector<std::string> sequences = line.sequences();
            // Lines arrive from the last to the first, so the last CC line of the file fills this;
            // the others are only checked.
            if (clear.empty()) clear = sequences;
        } else if (line.take("M")) {
            const int state = line.byte();
            line.colon();
            shifts.emplace(state, line.sequences().front());
        } else if (line.take("B")) {
            numbered(table_ground_colour);
        } else if (line.take("C")) {
            numbered(table_text_colour);
        } else if (line.take("V")) {
            numbered(table_video);
        } else if (line.at_number()) { // our text is UTF-8, which needs no sequences
            // A character given twice counts once, and the 257th different one is refused, counted
            // over all included files. Its sequences are read for their syntax and dropped.
            characters.insert(line.trans_parse_number());
            if (characters.size() > most_in_a_byte + 1) throw too_many_characters;
            line.colon();
            line.sequences();
        }
        line.end();
    }

    translate_table finish() {
        // Takes the lowest state that has a sequence and puts in front what shifts to it. "CC: ,
        // 12" with "M1: 14" gives the bytes 14 and 12. A state without an M line gets an empty
        // prefix from shifts[].
        const auto first = std::ranges::find_if(clear, [](const std::string& one) { return !one.empty(); });
        if (first != clear.end()) table.emplace(table_clear, shifts[int(first - clear.begin())] + *first);
        return std::move(table);
    }
};

// The file that its first line names, which counts before the file's own lines.
std::string included(const std::string& text) {
    // Blank lines and comments don't count as the first line. If another line stands before MOD,
    // nothing is included, and the empty name ends the loop in trans_compile_translate.
    for (std::size_t start = 0, end; start < text.size(); start = end + 1) {
        end = std::min(text.find('\n', start), text.size());
        table_line line(std::string_view(text).substr(start, end - start));
        if (line.at_end()) continue;
        if (!line.take("MOD")) return {};
        line.colon();
        return line.name();
    }
    return {};
}

void check_text(std::string& text) {
    // The line feed isn't among the characters cut off, so it survives at the end. A text of
    // blanks alone becomes empty and fails as no_line_end.
    text.resize(text.find_last_not_of(std::string(blanks) + '\x1a') + 1);
    if (text.size() > most_bytes) throw file_too_big;
    if (!text.ends_with('\n')) throw no_line_end;
}

// ---- the session's own

std::size_t folders_tried = 0; // an include of the same name is looked for in the later ones

// A name without an extension gets one: plain becomes plain.ZOT, and a.b/plain becomes
// a.b/plain.ZOT, as the dot before the slash doesn't count. A name with a slash isn't looked for
// in the folders.
std::string trans_find_table_file(const std::string& given) {
    const std::size_t last = given.find_last_of("./");
    const std::string name = last == given.npos || given[last] == '/' ? given + ".ZOT" : given;
    if (name.find('/') != name.npos) return name;
    const std::string folders =
        cfg_get_setting("APLTRANS").value_or(cfg_get_setting("ZALVOR").value_or(".") + "/apltrans");
    std::string path;
    for (std::size_t at = 0, number = 0; at <= folders.size(); ++number) {
        const std::size_t end = std::min(folders.find(';', at), folders.size());
        path = folders.substr(at, end - at) + "/" + name;
        at = end + 1;
        // The search goes on behind the folder of the last hit: after one in the first of a;b;c it
        // begins at b. Without a hit the path in the last folder is returned, so the caller has to
        // see whether it can be used.
        if (number < folders_tried) continue;
        folders_tried = number + 1;
        if (os_status(path)) break;
    }
    return path;
}

std::string trans_read_source(const std::string& name) {
    const std::string path = trans_find_table_file(name);
    const open_file file(os_open(path, open_for::reading));
    if (!file) throw cannot_open;
    // One byte more than is allowed, so that check_text notices a file that is too big. A negative
    // size or count is taken as 0, and check_text refuses the empty text.
    std::string text(std::size_t(std::clamp<std::int64_t>(nf_size(file), 0, most_bytes + 1)), '\0');
    text.resize(std::size_t(std::max<std::int64_t>(0, nf_read_all(file, text.data(), text.size()))));
    return text;
}

translate_table load_translate_table() {
    std::string name;
    for (const char* const setting : {"APLT1", "APLT"})
        if (name.empty()) name = cfg_get_text(setting);
    if (name.empty()) { // most terminals need no table
        name = cfg_get_text("TERM");
        // A table for TERM may be absent without a word, while one named by the settings is
        // reported. Both cases give an empty table.
        if (name.empty() || name.find('/') != name.npos || !os_status(trans_find_table_file(name))) return {};
        folders_tried = 0;
    } else if (const std::string path = trans_find_table_file(name); !os_status(path)) {
        std::fprintf(stderr, "Stream 1: Can't access \"%s\"\n", path.c_str());
        return {};
    }
    // The check above has moved the search on. Without going back to 0, trans_read_source could
    // pass over the very file that was found.
    folders_tried = 0;
    try {
        return trans_compile_translate(name, trans_read_source);
    } catch (const table_fault& fault) {
        std::fprintf(stderr, "Stream 1: %s line : %d %s. \"%s\"\n", fault.file.c_str(), fault.line_number,
                     std::string(trans_message_text(fault.message)).c_str(), fault.line.c_str());
        rt_exit(1);
    }
}

} // namespace

std::string_view trans_message_text(int message) { return messages[std::clamp<int>(message, 0, unknown_error)]; }

// Later lines hold over earlier ones, and all over those of an included file.
translate_table trans_compile_translate(const std::string& file, std::string (*read)(const std::string& name)) {
    constexpr std::size_t longest_name = 259, longest_shown = 80, most_files = 32;
    compiler all;
    std::string name = file;
    for (std::size_t files = 0; !name.empty(); ++files) {
        table_fault at{.file = name};
        try {
            if (name.size() > longest_name) throw name_too_long;
            // Ends a chain of files that leads back to itself: the 33rd is refused.
            if (files == most_files) throw file_too_big;
            std::string text = read(name);
            check_text(text);
            // The walk begins with the empty piece behind the last line feed, hence the 1. With
            // two lines that piece is number 3, the second line is 2 and the first is 1.
            at.line_number = int(std::ranges::count(text, '\n')) + 1;
            for (std::size_t end = text.size(); end != text.npos && end > 0; --at.line_number) {
                const std::size_t start = text.find_last_of("\n\f", end - 1) + 1;
                at.line = text.substr(start, end - start);
                if (const table_line line(at.line); !line.at_end()) all.take_line(line);
                end = start == 0 ? 0 : start - 1;
            }
            name = included(text);
        } catch (const message fault) {
            at.message = fault;
            at.line.resize(std::min(at.line.size(), longest_shown));
            throw at;
        }
    }
    return all.finish();
}

// The table is loaded once and kept, so later changes of the settings have no effect, and the view
// stays valid after the call. Without an entry it is empty.
std::string_view trans_code_sequence(int code) {
    static const translate_table table = load_translate_table();
    const auto found = table.find(code);
    return found == table.end() ? std::string_view() : found->second;
}

std::optional<rgb_bytes> trans_colour(int code) {
    const std::string_view bytes = trans_code_sequence(code);
    if (bytes.size() < sizeof(rgb_bytes)) return {};
    return rgb_bytes{std::uint8_t(bytes[0]), std::uint8_t(bytes[1]), std::uint8_t(bytes[2])};
}

void trans_set_up_terminal() {
    static bool is_done = false;
    if (std::exchange(is_done, true)) return;
    // This loads the table if nothing has done so before, so the routine registered next finds it
    // ready at the exit.
    trans_write_code_sequence(table_clear);
    rt_on_exit([] { trans_write_code_sequence(table_end); });
}

void trans_write_code_sequence(int code) {
    const std::string_view bytes = trans_code_sequence(code);
    if (bytes.empty()) return;
    // The bytes go straight to the stream, so text that still waits in a face has to leave first,
    // or it would come out behind them.
    io_flush();
    os_write_stream(standard_output, bytes.data(), bytes.size());
}

} // namespace zalvor
