// Options (-name, -name=value) and counts among the arguments of system commands.
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "runtime/files/file_names.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "syntax/numeric.h"

#include <cmath>

namespace zalvor {

namespace {

// Only the letters a to z change; others compare as they are.
char32_t upper(char32_t c) { return c >= U'a' && c <= U'z' ? c - 32 : c; }
bool ends_word(std::u32string_view text, std::size_t at) { return at >= text.size() || text[at] == U' '; }

void complain(std::string_view what, std::string_view name) { io_write(std::string(what) + std::string(name) + "\n"); }

// Expects the text behind the dash. The whole name must match, in either case, and be followed by
// a blank, an = or the end: for the name int, "INT=5" and "int" fit, but "int5" does not. That
// also keeps a name apart from a longer one that begins with it.
cmd_option* option_at(std::u32string_view text, std::initializer_list<cmd_option*> options) {
    for (cmd_option* option : options) {
        const std::string_view name = option->name;
        std::size_t same = 0;
        while (same < name.size() && same < text.size() && upper(text[same]) == upper(char32_t(name[same]))) ++same;
        if (same == name.size() && (ends_word(text, same) || text[same] == U'=')) return option;
    }
    return nullptr;
}

// The value after the =; answers where it ends, or npos.
std::size_t read_value(std::u32string_view text, std::size_t from, cmd_option& option) {
    if (option.takes == cmd_option::number) {
        const num_record number = io_scan_number(num_syntax_apl, text.substr(from), num_mode::float64);
        const double value = number.re;
        // The magnitude must stay below 2 to the 31st, so 2147483647 passes and the lowest 32-bit
        // integer does not. This keeps the cast to int32 in range.
        const bool whole = !number.error && number.im == 0 && std::fabs(value) < 0x1p31 && value == std::trunc(value);
        if (!whole || !ends_word(text, from + number.consumed)) return text.npos;
        option.value = std::int32_t(value);
        return from + number.consumed;
    }
    if (from < text.size() && text[from] == U'"') {
        // The next quote closes the value, without any doubling, and a blank or the end must
        // follow it. Blanks and dashes may stand inside, and "" gives an empty value.
        const std::size_t close = text.find(U'"', from + 1);
        if (close == text.npos || !ends_word(text, close + 1)) return text.npos;
        option.words = text.substr(from + 1, close - from - 1);
        return close + 1;
    }
    const std::size_t end = std::min(text.find(U' ', from), text.size());
    const std::u32string_view word = text.substr(from, end - from);
    // Without quotes a value must not be empty or contain a dash; a-b has to be quoted.
    if (word.empty() || word.find(U'-') != word.npos) return text.npos;
    option.words = word;
    return end;
}

std::u32string text_argument() {
    if (!reg.right->is_character()) err_signal(err::domain);
    return pock_to_u32(reg.right.get());
}

} // namespace

// Overwrites the options in the text with blanks and leaves the command's own arguments where they
// were. An unknown option ends the parsing at once, while other faults are reported and the scan
// goes on with what is left. The result is true only if nothing was complained about.
bool cmd_parse_options(std::u32string& text, std::initializer_list<cmd_option*> options) {
    bool sound = true;
    for (std::size_t at = 0; at < text.size();) {
        if (text[at] == U' ') {
            ++at;
            continue;
        }
        if (text[at] != U'-') { // an argument of the command itself
            const bool quoted = text[at] == U'"';
            // Skips the argument as a whole, so a dash inside my-file or "a -b" starts no option.
            // If the closing character is not found, npos becomes the last position and the step
            // behind it ends the loop.
            at = std::min(text.find(quoted ? U'"' : U' ', at + 1), text.size() - 1) + 1;
            continue;
        }
        cmd_option* option = option_at(std::u32string_view(text).substr(at + 1), options);
        if (!option) {
            const std::size_t end = std::min(text.find(U' ', at), text.size());
            io_write(U"invalid option: " + text.substr(at, end - at) + U"\n");
            return false;
        }
        // The callers hand in options that are not yet seen. A repeated one is a fault, but its
        // value is still read and replaces the earlier one.
        if (std::exchange(option->seen, true)) {
            complain("option has already been specified: ", option->name);
            sound = false;
        }
        // In "-int=5" at position 0 this is 4, the place of the =. The value is read from 5 and
        // ends at 6.
        std::size_t end = at + 1 + option->name.size();
        const bool has_value = end < text.size() && text[end] == U'=';
        if (option->takes == cmd_option::flag) {
            option->value = 1;
            if (has_value) complain("option does not take a parameter: ", option->name), sound = false;
        } else if (!has_value) {
            complain("option requires a parameter: ", option->name), sound = false;
        } else if (end = read_value(text, end + 1, *option); end == text.npos) {
            complain("invalid value for option: ", option->name), sound = false;
        }
        // A refused value has left npos here, which becomes the end of the text: everything from
        // this option on is blanked and the loop ends.
        end = std::min(std::max(end, at + 1), text.size());
        // Takes in a value that was not read, such as the =5 given to a flag.
        if (has_value) end = std::max(end, std::min(text.find(U' ', end), text.size()));
        std::fill(text.begin() + long(at), text.begin() + long(end), U' ');
        at = end;
    }
    return sound;
}

// Reads one whole number with an optional ¯ in front and blanks around it, up to a ⍝. Without
// digits the count becomes 0 and the answer is no; after a fault the count is left untouched.
count_given cmd_parse_count(std::u32string_view text, std::int32_t& count) {
    std::int64_t value = 0;
    bool negative = false, digits = false, ended = false;
    for (const char32_t c : text) {
        if (c == U'⍝') break;
        if (c == U' ') {
            // A blank behind digits closes the number, so the second digit group in "5 6" is a
            // fault.
            ended = digits;
        } else if (c == U'¯' && !digits && !negative) {
            // No further digit is taken once the value is above INT32_MAX. The largest value that
            // can arise is 21474836479, far within 64 bits.
            negative = true;
        } else if (c >= U'0' && c <= U'9' && !ended && value <= INT32_MAX) {
            value = value * 10 + (c - U'0');
            digits = true;
        } else {
            // One more than the largest count serves as the mark of a fault for the test below.
            value = std::int64_t(INT32_MAX) + 1;
            break;
        }
    }
    if (value > INT32_MAX || (negative && !digits)) {
        io_write(U"invalid parameter\n");
        return count_given::fault;
    }
    count = std::int32_t(negative ? -value : value);
    return digits ? count_given::yes : count_given::no;
}

bool cmd_get_argument_name(std::u32string_view text, std::u32string& name) {
    const std::size_t first = text.find_first_not_of(U' ');
    name.clear();
    if (first == text.npos) return true;
    text = text.substr(first, text.find_last_not_of(U' ') - first + 1);
    const bool quoted = text[0] == U'"';
    // The size is tested as well, since a lone quote would otherwise count as its own closing one.
    bool sound = !quoted || (text.size() > 1 && text.back() == U'"');
    if (quoted && sound) text = text.substr(1, text.size() - 2);
    for (std::size_t i = 0; i < text.size() && sound; ++i) {
        if (text[i] == U'"' && quoted) sound = ++i < text.size() && text[i] == U'"'; // doubled inside
        if (text[i] == U'⌷' || (text[i] == U' ' && !quoted)) sound = false; // ⌷ is shown for a control character
        if (sound) name += text[i];
    }
    if (!sound || name.size() > file_name_limit) io_write(U"unacceptable char\n"), sound = false;
    return sound;
}

// 2329⌶ and 2330⌶ try the readers above on a text.

action cmd_options_ibeam() {
    std::u32string text = text_argument();
    cmd_option none{"null", cmd_option::flag}, number{"int", cmd_option::number}, words{"str", cmd_option::text};
    const bool sound = [&] {
        // Keeps the complaints out of the session; it lasts only as long as the lambda runs.
        const captured_output unseen;
        return cmd_parse_options(text, {&none, &number, &words});
    }();
    // After a fault the whole text goes, otherwise just the leading blanks. The blanks left by
    // options between or behind arguments stay.
    text.erase(0, sound ? text.find_first_not_of(U' ') : text.npos);
    temp_entry result{pock_new(element_type::nested, 1, 5)};
    // The item is made before the call, so the address of the result's items is taken only after
    // that allocation.
    const auto put = [&](word i, held item) { result->items()[i] = item; };
    put(0, pock_bool(sound));
    put(1, pock_from_u32str(text));
    put(2, pock_bool(none.value));
    put(3, pock_from_int(number.value));
    put(4, pock_from_u32str(words.words));
    reg.result.take(result);
    return action::act_none;
}

action cmd_count_ibeam() {
    const std::u32string text = text_argument();
    std::int32_t pair[2] = {};
    const captured_output unseen;
    pair[0] = int(cmd_parse_count(text, pair[1]));
    reg.result.set(pock_from_vector(element_type::int32, pair, std::size(pair)));
    return action::act_none;
}

} // namespace zalvor
