/*
 * Reads the list of topics once, finds the topic of a word, and makes an address from its page.
 * For the cursor, win_help_word picks the piece of the line that is most likely meant, by asking
 * the same list which candidates are explained. The two I-beams give programs the address for a
 * word and the whole list.
 */
#include "ide/help/help_topics.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/regs.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/process.h"
#include "runtime/settings/settings.h"
#include "runtime/text/casemap.h"
#include "runtime/text/name_text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <fstream>

namespace zalvor {

namespace {

constexpr std::string_view web_schemes[] = {"http://", "https://", "file://"};

bool is_address(std::string_view place) {
    return std::ranges::any_of(web_schemes, [&](std::string_view scheme) { return place.starts_with(scheme); });
}

// The folder help beside the library: /opt/z/lib.so leads to /opt/z/help.
std::string own_folder() {
    const std::string library = os_library_path();
    return library.substr(0, library.rfind('/')) + "/help";
}

std::vector<help_topic> read_topics() { // a line for each: the word, a tab, and its page
    std::vector<help_topic> topics;
    std::ifstream file(own_folder() + "/topics");
    // If the file is missing, the first getline fails and the list stays empty. Lines without a
    // tab are skipped.
    for (std::string line; std::getline(file, line);)
        if (const std::size_t tab = line.find('\t'); tab != line.npos)
            topics.push_back({utf32_from_utf8(line.substr(0, tab)), line.substr(tab + 1)});
    return topics;
}

// A message of several words that the line has, such as the name of an error: the longest, since FILE TIED REMOTELY
// begins with another one.
std::u32string_view message_in(std::u32string_view line, auto&& is_meant) {
    std::u32string_view longest;
    for (const help_topic& topic : win_help_topics()) {
        const std::u32string_view message = topic.keyword;
        // Messages no longer than the best one so far are passed over, so of two equally long ones
        // the first in the list stays. Single words are left to word_at.
        if (message.size() <= longest.size() || message.find(U' ') == message.npos) continue;
        // Looks at the first place in the line where the message occurs, and is_meant judges that
        // place.
        if (const std::size_t at = line.find(message); at != line.npos && is_meant(at, at + message.size()))
            longest = message;
    }
    return longest;
}

constexpr char32_t service_sign = U'⌶';           // behind a number
constexpr std::u32string_view number_sign = U"¯"; // explained with all numbers

bool is_in(std::u32string_view signs, char32_t c) { return signs.find(c) != signs.npos; }
bool is_digit(char32_t c) { return c >= U'0' && c <= U'9'; }
bool is_name_char(char32_t c) { return trans_is_name_char(c, name_dots::separate); }

// The name at the column, with the sign that makes it a command or a keyword where a statement begins: )SAVE, :If. Or a
// number with the sign of a service, 1200⌶; or a sign, or two that are one: ⍵⍵, ##.
std::u32string_view word_at(std::u32string_view line, std::size_t column) {
    constexpr std::u32string_view begins_words = U"⎕:)]", comes_twice = U"⍺⍵#:";
    // Beyond the end the line reads as spaces, so the loops below stop there without tests of
    // their own.
    const auto at = [&](std::size_t i) { return i < line.size() ? line[i] : U' '; };
    const auto begins_name = [&](std::size_t i) { return is_name_char(at(i)) && !is_digit(at(i)); };
    if (at(column) == U' ' && column > 0) --column; // the cursor is often just behind it
    if (at(column) == U' ') return {};
    std::size_t first = column, end = column + 1;
    if (is_name_char(at(column)) || (is_in(begins_words, at(column)) && begins_name(column + 1))) {
        while (first > 0 && is_name_char(at(first)) && is_name_char(at(first - 1))) --first;
        while (is_name_char(at(end))) ++end;
        // The sign counts if it is the first character of the line or has a space or ⋄ before it.
        // In (A)B the parenthesis before B has A before it, so the word is B and not )B.
        const bool begins_statement = first == 1 || (first > 1 && is_in(U" ⋄", at(first - 2)));
        if (begins_statement && at(first) != U'⎕' && is_in(begins_words, at(first - 1))) --first;
        // Adds 1 when a number is followed by the sign: on any digit of 1200⌶ the word is the
        // whole of it, as it is on the sign itself.
        end += is_digit(at(first)) && at(end) == service_sign;
    } else if (at(column) == service_sign) {
        while (first > 0 && is_digit(at(first - 1))) --first;
    } else if (is_in(comes_twice, at(column))) {
        // For ⍵⍵ with the cursor on the second sign, first steps back and the next line adds
        // nothing; on the first sign, end steps forward instead. Either way the word has two
        // characters.
        first -= column > 0 && at(column - 1) == at(column);
        end += at(end) == at(column) && first == column;
    }
    return line.substr(first, end - first);
}

} // namespace

const std::vector<help_topic>& win_help_topics() {
    static const std::vector<help_topic> topics = read_topics();
    return topics;
}

// Seeks the whole word first, then a shorter form of it by calling itself. 1200⌶ without a page of
// its own falls back to ⌶, and the test of the size ends that recursion.
const help_topic* win_help_topic(std::u32string_view word) {
    constexpr std::u32string_view binds_event = U"on"; // onSelect
    const auto same = [&](const help_topic& topic) {
        return std::ranges::equal(topic.keyword, word, {}, case_lower, case_lower);
    };
    const auto found = std::ranges::find_if(win_help_topics(), same);
    if (found != win_help_topics().end()) return &*found;
    if (word.ends_with(service_sign) && word.size() > 1) return win_help_topic(word.substr(word.size() - 1));
    // The letter after "on" must be a capital: onSelect leads to Select, while only is left alone.
    const bool names_event = word.starts_with(binds_event) && word.size() > binds_event.size() &&
                             case_lower(word[binds_event.size()]) != word[binds_event.size()];
    return names_event ? win_help_topic(word.substr(binds_event.size())) : nullptr;
}

std::string win_help_location(std::string_view page) {
    // A web address is taken on trust, without a look whether the page exists; a local file is
    // looked for below.
    const std::string chosen = cfg_get_text("ZALVORHELPDIR");
    if (is_address(chosen)) return chosen + "#" + std::string(page);
    const std::string path = (chosen.empty() ? own_folder() : chosen) + "/" + std::string(page);
    // The file's name ends before the heading, so functions.html#reverse is looked up as
    // functions.html, but the address keeps the heading.
    return os_status(path.substr(0, path.find('#'))) ? "file://" + path : "";
}

// Tries candidates from the surest to the vaguest: a message under the cursor, a known name just
// before it, what stands at the cursor, a known sign before it, and a message at the start of the
// line. What is left is a number, which gives the sign for all numbers, or the unexplained word
// itself.
std::u32string win_help_word(std::u32string_view line, std::size_t column) {
    constexpr std::size_t reported_by_execute = 1; // ⍎SYNTAX ERROR
    const auto at_cursor = [&](std::size_t first, std::size_t end) { return first <= column && column <= end; };
    const auto begins_line = [](std::size_t first, std::size_t) { return first <= reported_by_execute; };
    if (const auto message = message_in(line, at_cursor); !message.empty()) return std::u32string(message);
    // The cursor is often just behind what is meant. A name there goes before a sign at the cursor.
    const std::u32string_view here = word_at(line, column), before = word_at(line, column - (column > 0));
    const bool knows_before = !before.empty() && win_help_topic(before);
    // In ⎕IO←1 with the cursor at column 3, here is ← and before is ⎕IO; if the topics have ⎕IO,
    // it wins although ← may be explained too.
    if (knows_before && is_name_char(before.back())) return std::u32string(before);
    if (here.empty() || win_help_topic(here)) return std::u32string(here);
    if (knows_before) return std::u32string(before);
    if (const auto message = message_in(line, begins_line); !message.empty()) return std::u32string(message);
    return is_digit(here[0]) || here[0] == number_sign[0] ? std::u32string(number_sign) : std::u32string(here);
}

// Takes a character scalar or vector. The result is empty text both for an unknown word and where
// the page is missing.
action win_help_url() {
    if (!reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const help_topic* const topic = win_help_topic(pock_to_u32(reg.right.get()));
    return give(pock_from_u32str(topic ? utf32_from_utf8(win_help_location(topic->page)) : U""));
}

action win_help_table() {
    const std::vector<help_topic>& topics = win_help_topics();
    temp_entry table{pock_new(element_type::nested, 1, unsigned(topics.size()))};
    for (std::size_t i = 0; i < topics.size(); ++i) {
        // Each new value stays in a temp_entry until its parent takes it. word holds the keyword
        // first and, once that has been given away, the page.
        temp_entry row{pock_new(element_type::nested, 1, 2)}, word{pock_from_u32str(topics[i].keyword)};
        row->items()[0] = word.give();
        word.set(pock_from_u32str(utf32_from_utf8(topics[i].page)));
        row->items()[1] = word.give();
        table->items()[i] = row.give();
    }
    return give(table.give());
}

} // namespace zalvor
