/*
 * Hands addresses with one of four prefixes to xdg-open as a detached program, and encodes text
 * byte by byte for use inside an address. When the caller wants to hear of a refusal, an exit
 * callback posts a message to a listener window, whose handler then calls the caller's function.
 */
#include "ide/source/links.h"

#include "platform/programs/children.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

struct link_refused {
    std::function<void()> tell;
};

// The program may be the browser itself: that it fails when the user closes it concerns nobody.
std::function<void(int)> tells_early_failure(const std::function<void()>& refused) {
    constexpr double early_ms = 10'000;
    static const window_id listener =
        os_create_window({}, [](message& m) { return m.handle([](link_refused& it) { it.tell(); }); });
    // The clock starts here, before the program does. An exit code of 3 after 200 ms is reported;
    // the same after 12,000 ms, or an exit code of 0, is not.
    return [refused, start = rt_elapsed_ms()](int exit_code) {
        if (exit_code != 0 && rt_elapsed_ms() - start < early_ms) os_post(listener, link_refused{refused});
    };
}

} // namespace

bool ide_open_link(const std::u32string& address, const std::function<void()>& refused) {
    constexpr std::u32string_view schemes[] = {U"http://", U"https://", U"mailto:", U"file://"};
    const auto begins_with = [&](std::u32string_view scheme) { return address.starts_with(scheme); };
    if (std::ranges::none_of(schemes, begins_with)) return false;
    const std::vector<std::string> words{"xdg-open", utf8_from_utf32(address)};
    return os_start_detached(words, refused ? tells_early_failure(refused) : nullptr) > 0;
}

std::string ide_percent_encoded(std::u32string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    constexpr std::string_view plain = "-_.~";
    std::string encoded;
    // Unsigned bytes keep the isalnum argument and the digit index from being negative. A slash is
    // byte 47, so 47 / 16 = 2 and 47 % 16 = 15 give %2F.
    for (const std::uint8_t byte : utf8_from_utf32(text)) {
        if (std::isalnum(byte) || plain.find(char(byte)) != plain.npos)
            encoded += char(byte);
        else
            encoded += {'%', digits[byte / 16], digits[byte % 16]};
    }
    return encoded;
}

} // namespace zalvor
