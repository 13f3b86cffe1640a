/*
 * Answers the text that belongs to a format code: a weekday, a month, a date pattern or its label.
 * The first lookup loads the whole table, from the file that a setting names or else from the
 * built-in text, and keeps it for as long as the process runs. Lines are read from the last to the
 * first and no entry is overwritten, so the later line wins. What goes wrong while reading is
 * thrown as a number, kept in the table and signalled at each lookup.
 */
#include "session/streams/format_table.h"

#include "codes/err.h"
#include "platform/files.h"
#include "runtime/day_numbers.h"
#include "runtime/files/file_io.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

#include <map>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

constexpr std::uint32_t file_is_missing = 70, file_is_malformed = 71;
constexpr std::size_t most_patterns = 10;

// The words stand as a file has them: backwards, so that the last one has the first code.
constexpr std::string_view built_in = R"(
D: Saturday Friday Thursday Wednesday Tuesday Monday Sunday
M: December November October September August July June May April March February January
F0: DD/MM/YYYY
F1: MM/DD/YYYY
F2: YYYY-MM-DD
F3: D* MON* YYYY
)";

struct format_table {
    std::uint32_t error = 0;
    std::map<int, std::u32string> entries;
    // Weekdays and months count the words that were read, patterns the distinct numbers.
    std::size_t weekdays = 0, months = 0, patterns = 0;
};

[[noreturn]] void malformed() { throw file_is_malformed; }

// One line of the file. "+" begins a comment, "\" and three digits stand for a character.
class line_reader {
    std::u32string_view rest_;

    static bool is_blank(char32_t c) { return c == ' ' || c == '\t' || c == '\r'; }
    static bool is_digit(char32_t c) { return c >= '0' && c <= '9'; }

    // The value is decimal: \043 gives 43, a "+" that begins no comment. Just three characters are
    // removed, so the last digit is left in front for the loop of text_up_to, which drops one
    // character each time round.
    char32_t escaped() {
        constexpr std::size_t digits = 3;
        if (rest_.size() <= digits) malformed();
        char32_t value = 0;
        for (const char32_t c : rest_.substr(1, digits)) {
            if (!is_digit(c)) malformed();
            value = value * 10 + (c - '0');
        }
        rest_.remove_prefix(digits);
        return value;
    }

  public:
    explicit line_reader(std::u32string_view line) : rest_(line) { skip_blanks(); }

    void skip_blanks() {
        while (!rest_.empty() && is_blank(rest_.front())) rest_.remove_prefix(1);
    }
    bool at_end() const { return rest_.empty() || rest_.front() == '+'; }
    bool take(char32_t wanted) {
        skip_blanks();
        if (rest_.empty() || rest_.front() != wanted) return false;
        rest_.remove_prefix(1);
        skip_blanks();
        return true;
    }
    int number() {
        if (at_end() || !is_digit(rest_.front())) malformed();
        int value = 0;
        for (; !rest_.empty() && is_digit(rest_.front()); rest_.remove_prefix(1)) {
            value = value * 10 + int(rest_.front() - '0');
            // Checked at each digit, so value can't get beyond 2559 and never overflows.
            if (value > 255) malformed();
        }
        return value;
    }
    // Stops before end, a comment or, without with_blanks, the first blank. Callers that want the
    // rest of the line pass '\n', which read_lines has already split off.
    std::u32string text_up_to(char32_t end, bool with_blanks) {
        std::u32string text;
        for (; !at_end() && rest_.front() != end; rest_.remove_prefix(1)) {
            if (is_blank(rest_.front()) && !with_blanks) break;
            text += rest_.front() == '\\' ? escaped() : rest_.front();
        }
        while (!text.empty() && is_blank(text.back())) text.pop_back();
        return text;
    }
};

// Codes rise to last_code with the words: Saturday, the first of seven, gets format_weekday - 6
// and Sunday format_weekday itself. The count goes on over several lines of the same kind.
void read_words(line_reader& line, format_table& into, std::size_t& count, int last_code, int all) {
    if (!line.take(':') || line.at_end()) malformed();
    for (; !line.at_end(); line.skip_blanks()) {
        if (std::u32string word = line.text_up_to('\n', false); !word.empty())
            into.entries.emplace(last_code - all + 1 + int(count++), std::move(word));
    }
}

void read_pattern(line_reader& line, format_table& into) {
    const int number = line.number();
    if (line.take('=')) into.entries.emplace(format_label - number, line.text_up_to(':', true));
    if (!line.take(':')) malformed();
    std::u32string pattern = line.text_up_to('\n', true);
    if (pattern.empty()) malformed();
    // A number that a later line has taken keeps that pattern, and emplace answers false, so it
    // isn't counted twice.
    into.patterns += into.entries.emplace(format_pattern - number, std::move(pattern)).second;
}

// Later lines come first, since they hold over the earlier ones.
void read_lines(std::u32string_view text, format_table& into) {
    while (!text.empty()) {
        const std::size_t start = text.find_last_of(U"\n\f") + 1; // 0 when there is none
        line_reader line(text.substr(start));
        // Cuts off the line and the separator before it. At start 0 nothing is left and the loop
        // ends.
        text = text.substr(0, start == 0 ? 0 : start - 1);
        if (line.at_end()) continue;
        if (line.take('D'))
            read_words(line, into, into.weekdays, format_weekday, days_in_week);
        else if (line.take('M'))
            read_words(line, into, into.months, format_month, months_in_year);
        else if (line.take('F'))
            read_pattern(line, into);
        else
            malformed();
    }
    if (into.weekdays != days_in_week || into.months != months_in_year || into.patterns > most_patterns) malformed();
}

std::string path_of(std::string name) {
    const std::size_t last = name.find_last_of("./");
    // Only a dot behind the last slash counts as an extension: a.b/c becomes a.b/c.ZFT, while
    // dates.txt stays.
    if (last == name.npos || name[last] != '.') name += ".ZFT";
    if (name.find('/') != name.npos) return name;
    std::string folders = cfg_get_setting("APLFMT").value_or(".");
    std::string path;
    for (std::size_t at = 0; at <= folders.size();) { // the last one counts when none has the file
        const std::size_t end = std::min(folders.find(';', at), folders.size());
        path = folders.substr(at, end - at) + "/" + name;
        if (os_status(path)) break;
        at = end + 1;
    }
    return path;
}

std::string contents_of(const std::string& path) {
    const open_file file(os_open(path, open_for::reading));
    std::string text(std::size_t(file ? std::max<std::int64_t>(0, nf_size(file)) : 0), '\0');
    if (!file || nf_read_all(file, text.data(), text.size()) != std::int64_t(text.size())) throw file_is_missing;
    return text;
}

format_table load_format_table() {
    format_table table;
    try {
        const std::optional<std::string> named = cfg_get_setting("APLF");
        // The file's text is a temporary that lives until this statement ends, so it has to be
        // read within it; the entries hold copies.
        read_lines(utf32_from_utf8(named && !named->empty() ? contents_of(path_of(*named)) : built_in), table);
    } catch (const std::uint32_t error) {
        table.error = error;
    }
    return table;
}

} // namespace

std::u32string_view trans_format_entry_text(int code) {
    static const format_table table = load_format_table();
    if (table.error != 0) err_signal(table.error);
    const auto found = table.entries.find(code);
    return found == table.entries.end() ? std::u32string_view() : found->second;
}

} // namespace zalvor
