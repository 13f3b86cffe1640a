#include "data/regex/rx_pattern.h"

#include "codes/messages/text_messages.h"
#include "data/regex/rx_dialect.h"
#include "data/text/utf8_text.h"
#include "memory/heap/long_work.h"

#include <algorithm>
#include <array>
#include <map>

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace zalvor {

namespace {

constexpr std::size_t most_kept = 256;
std::map<std::pair<rx_syntax, std::string>, std::shared_ptr<rx_pattern>> rx_pattern_cache;

// The library's limit on work holds for each place at which a match is tried. In a subject longer than this the
// places add up to more than one would wait for, and the pattern looks for an interrupt at each.
constexpr std::size_t longest_unwatched = 2048;

// And one of its steps may pass over the whole subject. So the first try gets only so many steps that these, times the
// subject's length, stay below most_unwatched_bytes. If they don't suffice, the pattern starts anew in the slow form
// that looks for an interrupt at every step.
constexpr unsigned most_steps = 10'000'000, fewest_steps = 250, most_unwatched_bytes = 1 << 29;

int look_for_interrupt(pcre2_callout_block*, void*) {
    return ws_interrupt_pending && ws_interrupts_armed ? PCRE2_ERROR_CALLOUT : 0;
}

// What all patterns match with. Compiled code backtracks on a stack of its own, the library's interpreter on the heap.
struct matcher {
    static constexpr std::size_t least_stack = 32 << 10, largest_stack = 256 << 20;

    pcre2_match_context* const context = pcre2_match_context_create(nullptr);
    pcre2_match_data* const data = pcre2_match_data_create(rx_match::most_pairs, nullptr);

    matcher() {
        pcre2_jit_stack_assign(context, nullptr, pcre2_jit_stack_create(least_stack, largest_stack, nullptr));
        pcre2_set_heap_limit(context, largest_stack >> 10);
        pcre2_set_callout(context, look_for_interrupt, nullptr);
    }
};

const matcher& the_matcher() {
    static const matcher one;
    return one;
}

pcre2_compile_context* compile_context() {
    static pcre2_compile_context* const context = [] {
        auto* const made = pcre2_compile_context_create(nullptr);
        pcre2_set_newline(made, PCRE2_NEWLINE_ANY);
        pcre2_set_compile_extra_options(made, PCRE2_EXTRA_ALLOW_LOOKAROUND_BSK);
        return made;
    }();
    return context;
}

std::string with_callout(std::string text) {
    std::size_t start = 0; // behind settings like (*CRLF)
    while (text.compare(start, 2, "(*") == 0 && text.find(')', start) != text.npos) start = text.find(')', start) + 1;
    return text.insert(start, "(?=(?C))"); // as an assertion, it hides no first letter from the library
}

// \C takes one byte of a character, after which the library may read anywhere.
unsigned library_options(rx_syntax syntax) {
    return PCRE2_UTF | PCRE2_NEVER_BACKSLASH_C | (syntax.ignore_case ? PCRE2_CASELESS : 0) |
           (syntax.multi_line ? PCRE2_MULTILINE : 0) | (syntax.dot_all ? PCRE2_DOTALL : 0) |
           (syntax.greedy ? 0 : PCRE2_UNGREEDY) | (syntax.unicode_properties ? PCRE2_UCP : 0);
}

bool has(std::string_view text, std::string_view sign) { return text.find(sign) != text.npos; }

// The shortcuts by which the library looks for the start of a match hide some where a lookahead stands first, as in
// "(?=a)b*a", and where the alternatives of a group differ in length: "(ab|a)b*.".
unsigned options_for(std::string_view text) {
    const bool looks_ahead = has(text, "(?=") || has(text, "(?*") || has(text, "(*");
    const bool has_choice = has(text, "(") && has(text, "|");
    return looks_ahead || has_choice ? PCRE2_NO_START_OPTIMIZE : 0;
}

// The library's machine code goes on behind the character at which it has found that no line ends: with "a(?!$)" it
// takes "ab" for a match.
bool suits_machine_code(std::string_view text) {
    const bool forbids = has(text, "(?!") || has(text, "(?<!") || has(text, "(*");
    return !(forbids && has(text, "$"));
}

template <class T> T information(const pcre2_code* code, unsigned what) {
    T answer{};
    pcre2_pattern_info(code, what, &answer);
    return answer;
}

// The library's table of names has two bytes of the subpattern's number, then the name, ended by a NUL.
int number_in(PCRE2_SPTR entry) { return entry[0] << 8 | entry[1]; }

// Users know these numbers from earlier versions of the library.
int familiar_number(int code) {
    switch (code) {
    case PCRE2_ERROR_NOMEMORY: return -6;
    case PCRE2_ERROR_MATCHLIMIT: return -8;
    case PCRE2_ERROR_HEAPLIMIT: return -21;
    case PCRE2_ERROR_RECURSELOOP: return -26;
    case PCRE2_ERROR_JIT_STACKLIMIT: return -27;
    default: return code;
    }
}

[[noreturn]] void matching_failed(int code) {
    ws_work_on();
    if (code == 0) err_signal(err::domain, why::too_many_subpatterns);
    err_signal(err::limit, why::pcre_library_fatal_code, utf16_digits(familiar_number(code)));
}

} // namespace

rx_pattern::rx_pattern(std::string text, unsigned options)
    : text_(std::move(text)), options_(options | options_for(text_)) {
    in_form(rx_reach::anywhere, watch::never);
}

rx_pattern::~rx_pattern() {
    for (const auto& forms : programs_)
        for (const program& p : forms) pcre2_code_free(p.code);
}

rx_pattern::program rx_pattern::compile(const std::string& text, unsigned options) {
    int error;
    std::size_t offset;
    const auto bytes = reinterpret_cast<PCRE2_SPTR>(text.data());
    program made{pcre2_compile(bytes, text.size(), options, &error, &offset, compile_context()), false, true};
    if (made.code) {
        made.is_machine_code = suits_machine_code(text) && pcre2_jit_compile(made.code, PCRE2_JIT_COMPLETE) == 0;
    } else if (!plain()) { // else the pattern is right, and this form of it too large
        std::array<PCRE2_UCHAR, 256> complaint;
        pcre2_get_error_message(error, complaint.data(), complaint.size());
        complaint_ = reinterpret_cast<const char*>(complaint.data());
        complaint_offset_ = utf8_length(std::string_view(text).substr(0, offset));
    }
    return made;
}

const rx_pattern::program& rx_pattern::in_form(rx_reach reach, watch looks) {
    program& p = programs_[int(reach)][int(looks)];
    if (!p.tried)
        p = compile(looks == watch::each_start ? with_callout(text_) : text_,
                    options_ | (reach == rx_reach::at_start ? PCRE2_ANCHORED : 0) |
                        (looks == watch::each_step ? PCRE2_AUTO_CALLOUT : 0));
    return p;
}

void rx_pattern::find(std::string_view subject, int from, rx_match& match, rx_reach reach, rx_empty empty) {
    constexpr unsigned empty_options[] = {0, PCRE2_NOTEMPTY_ATSTART, PCRE2_NOTEMPTY};
    const unsigned options = PCRE2_NO_UTF_CHECK | empty_options[int(empty)];
    const auto bytes = reinterpret_cast<PCRE2_SPTR>(subject.empty() ? "" : subject.data());
    const auto [context, data] = the_matcher();
    const auto run = [&](watch looks, unsigned steps) {
        const program& p = in_form(reach, looks);
        if (!p.code) return int(PCRE2_ERROR_NOMEMORY);
        pcre2_set_match_limit(context, steps);
        return (p.is_machine_code ? pcre2_jit_match : pcre2_match)(p.code, bytes, subject.size(), from, options, data,
                                                                   context);
    };
    const bool many_starts = reach == rx_reach::anywhere && subject.size() - from > longest_unwatched;
    const watch usual = many_starts ? watch::each_start : watch::never;
    int code =
        run(usual, std::max(fewest_steps, most_unwatched_bytes >> std::bit_width(subject.size() | longest_unwatched)));
    if (code == PCRE2_ERROR_MATCHLIMIT) {
        code = run(watch::each_step, most_steps);
        if (code < PCRE2_ERROR_NOMATCH && code != PCRE2_ERROR_CALLOUT) code = run(usual, most_steps); // it needs less
    }
    match.pairs = std::max(code, 0);
    if (code == PCRE2_ERROR_NOMATCH) return;
    if (code <= 0) matching_failed(code);
    std::copy_n(pcre2_get_ovector_pointer(data), 2 * code, match.offsets);
    if (match.start() < from || match.start() > match.end())
        err_signal(err::domain, why::invalid_pattern, u"\\K within an assertion");
}

int rx_pattern::subpattern_number(const std::string& name) const {
    PCRE2_SPTR first, last;
    const int answer =
        pcre2_substring_nametable_scan(plain(), reinterpret_cast<PCRE2_SPTR>(name.c_str()), &first, &last);
    return answer < 0 ? answer : number_in(first);
}

std::string_view rx_pattern::subpattern_name(int number) const {
    const pcre2_code* const code = plain();
    auto entry = information<PCRE2_SPTR>(code, PCRE2_INFO_NAMETABLE);
    const auto entry_size = information<std::uint32_t>(code, PCRE2_INFO_NAMEENTRYSIZE);
    for (auto left = information<std::uint32_t>(code, PCRE2_INFO_NAMECOUNT); left > 0; --left, entry += entry_size)
        if (number_in(entry) == number) return reinterpret_cast<const char*>(entry + 2);
    return {};
}

bool rx_pattern::only_cr_ends_lines() const {
    return information<std::uint32_t>(plain(), PCRE2_INFO_NEWLINE) == PCRE2_NEWLINE_CR;
}

std::shared_ptr<rx_pattern> rx_pattern_compile(std::string_view text, rx_syntax syntax) {
    std::shared_ptr<rx_pattern>& kept = rx_pattern_cache[{syntax, std::string(text)}];
    if (!kept) kept = std::make_shared<rx_pattern>(rx_library_text(text, syntax), library_options(syntax));
    return kept;
}

void rx_cache_make_room() {
    if (rx_pattern_cache.size() > most_kept) rx_pattern_cache.clear();
}

} // namespace zalvor
