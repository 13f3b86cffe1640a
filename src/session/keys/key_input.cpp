/*
 * Turns the characters of a stream into key codes, and writes codes with their time to a binary
 * log if the debug flag asks for it. A typed line passes through trans_code_of_character and
 * trans_log_key one character at a time, and codes that come out as unbound leave no record.
 */
#include "session/keys/key_input.h"

#include "platform/files.h"
#include "platform/process.h"
#include "runtime/settings/cmdline.h"

#include <array>

namespace zalvor {

namespace {

int trans_open_key_log() { // negative: none is kept
    // Decided and opened once, at the first call; a later change of the flag has no effect.
    static const int file = rt_switches.debug_flags & debug_flag::log_keys ? os_open_private("apllog") : -1;
    return file;
}

// Four words with their high bytes first: seconds since 1601 in thousands of millions and the rest, nanoseconds, code.
void write_record(int file, key_code code) {
    constexpr std::int64_t giga = 1'000'000'000, tick = 100, from_1601_to_1970 = 11'644'473'600;
    // Seconds since 1601 don't fit in 32 bits, hence the split: the first moment of 1970 gives the
    // words 11, 644473600 and 0.
    const std::int64_t now = os_system_time() * tick, seconds = now / giga + from_1601_to_1970;
    std::array words{std::uint32_t(seconds / giga), std::uint32_t(seconds % giga), std::uint32_t(now % giga),
                     std::uint32_t(code)};
    for (std::uint32_t& word : words) word = __builtin_bswap32(word);
    os_write(file, words.data(), sizeof words);
}

} // namespace

key_code trans_code_of_character(char32_t c) {
    // 'C' is 67 and '@' is 64, so Ctrl+C is 3; '[' gives 27, which is Escape.
    constexpr auto control = [](char letter) { return char32_t(letter - '@'); };
    switch (c) {
    case 0: return 0;
    case control('C'): return keycmd::copy;
    case control('V'): return keycmd::paste;
    case control('X'): return keycmd::cut;
    case control('['): return keycmd::exit;
    case U'\b': return keycmd::destructive_backspace;
    case U'\t': return keycmd::next_window;
    case U'\n':
    case U'\r': return keycmd::enter;
    case U' ': return keycmd::destructive_space;
    default: return c < U' ' ? keycmd::unbound : key_code(c);
    }
}

void trans_log_key(key_code code) {
    const int file = trans_open_key_log();
    if (file < 0 || code == keycmd::unbound) return;
    write_record(file, code);
    os_flush_file(file);
}

void trans_log_line(std::u32string_view typed) {
    if (trans_open_key_log() < 0) return;
    for (const char32_t c : typed) trans_log_key(trans_code_of_character(c));
    trans_log_key(keycmd::enter);
}

} // namespace zalvor
