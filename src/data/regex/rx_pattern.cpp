#include "data/regex/rx_pattern.h"

#include "codes/messages.h"
#include "data/text/utf8_text.h"
#include "memory/heap/memory1.h"

#include <algorithm>
#include <map>
#include <optional>
#include <pcre.h>
#include <vector>

namespace zalvor {

namespace {

constexpr std::size_t most_kept = 256;
std::map<std::pair<int, std::string>, std::shared_ptr<rx_pattern>> rx_pattern_cache;

// The library's limit on work holds for each place at which a match is tried. In a subject longer than this the
// places add up to more than one would wait for, and the pattern looks for an interrupt at each.
constexpr std::size_t longest_unwatched = 2048;

// And one of its steps may pass over the whole subject. A match that takes more steps than this allows is first tried
// in the slow form that looks for an interrupt at every one.
constexpr unsigned long most_steps = 10'000'000, fewest_steps = 250, most_unwatched_bytes = 1 << 29;

// Compiled code backtracks on a stack of its own. Where there is none, the library recurses on the machine's.
constexpr int least_stack = 32 << 10, largest_stack = 256 << 20;
constexpr unsigned long deepest_recursion = 2000;

pcre_jit_stack* backtracking_stack() {
    static pcre_jit_stack* const stack = pcre_jit_stack_alloc(least_stack, largest_stack);
    return stack;
}

int look_for_interrupt(pcre_callout_block*) {
    return ws_interrupt_pending && ws_interrupts_armed ? PCRE_ERROR_CALLOUT : 0;
}

std::string with_callout(std::string text) {
    std::size_t start = 0; // behind settings like (*CRLF)
    while (text.compare(start, 2, "(*") == 0 && text.find(')', start) != text.npos) start = text.find(')', start) + 1;
    return text.insert(start, "(?C)");
}

int library_options(rx_syntax syntax) {
    return PCRE_UTF8 | PCRE_NEWLINE_ANY | (syntax.ignore_case ? PCRE_CASELESS : 0) |
           (syntax.multi_line ? PCRE_MULTILINE : 0) | (syntax.dot_all ? PCRE_DOTALL : 0) |
           (syntax.greedy ? 0 : PCRE_UNGREEDY) | (syntax.unicode_properties ? PCRE_UCP : 0);
}

// The library reads up to the first NUL.
std::string library_text(std::string_view pattern, bool literal) {
    std::string text = literal ? "\\Q" : "";
    bool escaped = false;
    for (const char byte : pattern) {
        if (byte == '\0' && literal)
            text += "\\E\\x{0}\\Q";
        else if (byte == '\0')
            text += escaped ? "x{0}" : "\\x{0}";
        else if (byte == '\\' && literal)
            text += "\\E\\\\\\Q";
        else
            text += byte;
        escaped = byte == '\\' && !escaped;
    }
    return literal ? text + "\\E" : text;
}

// \C takes one byte of a character, after which the library may read anywhere. Only the library knows where these two
// characters are an escape, among quotes and comments: there it refuses \L, which is put in before each.
std::optional<std::size_t> find_single_byte_escape(std::string_view text, int options) {
    constexpr int unsupported_escape = 37;
    std::string probe;
    std::vector<std::size_t> put_in;
    for (const char byte : text) {
        if (byte == 'C' && probe.ends_with('\\')) put_in.push_back(probe.size()), probe += 'L';
        probe += byte;
    }
    if (put_in.empty()) return {};
    const char* error;
    int code, offset;
    pcre_free(pcre_compile2(probe.c_str(), options, &code, &error, &offset, nullptr));
    if (code != unsupported_escape) return {};
    return offset - (std::ranges::upper_bound(put_in, std::size_t(offset)) - put_in.begin());
}

template <class T> T information(const pcre* code, int what) {
    T answer{};
    pcre_fullinfo(code, nullptr, what, &answer);
    return answer;
}

[[noreturn]] void matching_failed(int code) {
    ws_meet_interrupt();
    if (code == 0) err_signal(err::domain, why::too_many_subpatterns);
    err_signal(err::limit, why::pcre_library_fatal_code, utf16_from_utf8(std::to_string(code)));
}

} // namespace

rx_pattern::rx_pattern(std::string text, int options) : text_(std::move(text)), options_(options) {
    if (!in_form(rx_reach::anywhere, watch::never).code) return;
    if (const auto at = find_single_byte_escape(text_, options_)) {
        complaint_ = "\\C is not supported";
        complaint_offset_ = utf8_length({text_.data(), *at});
    }
}

rx_pattern::~rx_pattern() {
    for (const auto& forms : programs_)
        for (const program& p : forms) {
            pcre_free_study(p.extra);
            pcre_free(p.code);
        }
}

rx_pattern::program rx_pattern::compile(const std::string& text, int options) {
    const char* error = nullptr;
    int offset = 0;
    program made{pcre_compile(text.c_str(), options, &error, &offset, nullptr), nullptr, true};
    if (!made.code) {
        if (plain()) return made; // the pattern is right, and this form of it too large
        complaint_ = error;
        complaint_offset_ = utf8_length(std::string_view(text).substr(0, offset));
        return made;
    }
    made.extra = pcre_study(made.code, PCRE_STUDY_JIT_COMPILE | PCRE_STUDY_EXTRA_NEEDED, &error);
    if (!made.extra) {
        pcre_free(made.code);
        err_signal(err::domain, why::regular_expression_optimisation, utf16_from_utf8(error));
    }
    made.extra->flags |= PCRE_EXTRA_MATCH_LIMIT | PCRE_EXTRA_MATCH_LIMIT_RECURSION;
    made.extra->match_limit_recursion = deepest_recursion;
    pcre_callout = look_for_interrupt;
    return made;
}

const rx_pattern::program& rx_pattern::in_form(rx_reach reach, watch looks) {
    program& p = programs_[int(reach)][int(looks)];
    if (!p.tried)
        p = compile(looks == watch::each_start ? with_callout(text_) : text_,
                    options_ | (reach == rx_reach::at_start ? PCRE_ANCHORED : 0) |
                        (looks == watch::each_step ? PCRE_AUTO_CALLOUT : 0));
    return p;
}

void rx_pattern::find(std::string_view subject, int from, rx_match& match, rx_reach reach, rx_empty empty) {
    constexpr int empty_options[] = {0, PCRE_NOTEMPTY_ATSTART, PCRE_NOTEMPTY};
    const int options = PCRE_NO_UTF8_CHECK | empty_options[int(empty)], size = int(subject.size());
    const char* const bytes = subject.empty() ? "" : subject.data();
    const auto run = [&](watch looks, unsigned long steps) {
        const program& p = in_form(reach, looks);
        if (!p.code) return PCRE_ERROR_NOMEMORY;
        p.extra->match_limit = steps;
        return p.extra->flags & PCRE_EXTRA_EXECUTABLE_JIT && backtracking_stack()
                   ? pcre_jit_exec(p.code, p.extra, bytes, size, from, options, match.offsets, std::size(match.offsets),
                                   backtracking_stack())
                   : pcre_exec(p.code, p.extra, bytes, size, from, options, match.offsets, std::size(match.offsets));
    };
    const bool many_starts = reach == rx_reach::anywhere && subject.size() - from > longest_unwatched;
    const watch usual = many_starts ? watch::each_start : watch::never;
    int code =
        run(usual, std::max(fewest_steps, most_unwatched_bytes >> std::bit_width(subject.size() | longest_unwatched)));
    if (code == PCRE_ERROR_MATCHLIMIT) {
        code = run(watch::each_step, most_steps);
        if (code < PCRE_ERROR_NOMATCH && code != PCRE_ERROR_CALLOUT) code = run(usual, most_steps); // it needs less
    }
    match.pairs = std::max(code, 0);
    if (code == PCRE_ERROR_NOMATCH) return;
    if (code <= 0) matching_failed(code);
    if (match.start() < from || match.start() > match.end())
        err_signal(err::domain, why::invalid_pattern, u"\\K within an assertion");
}

int rx_pattern::subpattern_number(const std::string& name) const {
    return pcre_get_stringnumber(plain(), name.c_str());
}

std::string_view rx_pattern::subpattern_name(int number) const {
    const pcre* const code = plain();
    const auto* entry = information<const std::uint8_t*>(code, PCRE_INFO_NAMETABLE); // two bytes of number, the name
    const int entry_size = information<int>(code, PCRE_INFO_NAMEENTRYSIZE);
    for (int left = information<int>(code, PCRE_INFO_NAMECOUNT); left > 0; --left, entry += entry_size)
        if ((entry[0] << 8 | entry[1]) == number) return reinterpret_cast<const char*>(entry + 2);
    return {};
}

bool rx_pattern::only_cr_ends_lines() const {
    constexpr unsigned long newline_bits = PCRE_NEWLINE_ANY | PCRE_NEWLINE_CRLF;
    return (information<unsigned long>(plain(), PCRE_INFO_OPTIONS) & newline_bits) == PCRE_NEWLINE_CR;
}

std::shared_ptr<rx_pattern> rx_pattern_compile(std::string_view text, rx_syntax syntax) {
    std::pair key(library_options(syntax), library_text(text, syntax.literal));
    std::shared_ptr<rx_pattern>& kept = rx_pattern_cache[key];
    if (!kept) kept = std::make_shared<rx_pattern>(std::move(key.second), key.first);
    return kept;
}

void rx_cache_make_room() {
    if (rx_pattern_cache.size() > most_kept) rx_pattern_cache.clear();
}

} // namespace zalvor
