/*
 * Changes the mode of the terminal on standard input, for single keys or for UTF-8, and gives back
 * the one found first. That mode is saved once in `kept`; both changes start from it and go
 * through set_mode, which notes that something is to be undone. Signal handlers share these flags
 * with the ordinary code: a stop restores mode and screen first, and afterwards wakes whoever was
 * reading keys.
 */
#include "platform/terminal.h"

#include "platform/process.h"

#include <array>
#include <cerrno>
#include <clocale>
#include <csignal>
#include <initializer_list>
#include <string_view>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>
#include <utility>
#include <wchar.h>

namespace zalvor {

namespace {

termios kept;
bool is_kept, changed, raw, had_input, on_other_screen;

constexpr std::string_view mark_pasted_text = "\x1b[?2004h", paste_as_typed = "\x1b[?2004l";
constexpr std::string_view to_other_screen = "\x1b[?1049h";
constexpr std::string_view back_to_first_screen = "\x1b[m\x1b[?25h\x1b[0 q\x1b[?1049l"; // with its colours and cursor
void send(std::string_view sequence) {
    while (write(STDOUT_FILENO, sequence.data(), sequence.size()) < 0 && errno == EINTR) {
    }
}

// Once this has succeeded it doesn't ask again, or it would take a mode of ours for the user's. If
// it fails, the next call tries anew.
void keep_mode() {
    if (!is_kept) is_kept = tcgetattr(STDIN_FILENO, &kept) == 0;
}

bool set_mode(const termios& mode) {
    // Noted before the call, so that a stop arriving in between still puts the kept mode back.
    changed = true;
    return tcsetattr(STDIN_FILENO, TCSADRAIN, &mode) == 0;
}

// Whoever reads keys looks at the terminal again. Other waits are none of its business.
void wake_reader(int) {
    const int error = errno;
    if (raw) os_event_raise(os_interrupt_event());
    errno = error;
}

void on_stop(int);
void catch_stop() {
    struct sigaction action = {};
    action.sa_handler = on_stop;
    action.sa_flags = SA_RESTART;
    sigaction(SIGTSTP, &action, nullptr);
}

// The shell gets the terminal as we found it. The signal's own effect decides whether the process really stops.
void on_stop(int) {
    const int error = errno;
    // os_terminal_restore clears `raw`, but the end of this handler needs to know it.
    const bool reading = raw;
    os_terminal_restore();
    std::signal(SIGTSTP, SIG_DFL);
    sigset_t stop;
    sigemptyset(&stop);
    sigaddset(&stop, SIGTSTP);
    // The signal is blocked while its own handler runs, so this only leaves it pending. Unblocking
    // delivers it, now with the default effect.
    std::raise(SIGTSTP);
    sigprocmask(SIG_UNBLOCK, &stop, nullptr); // here it stops, until somebody lets it go on
    catch_stop();
    if (reading) os_event_raise(os_interrupt_event());
    errno = error;
}

void watch() {
    struct sigaction action = {};
    action.sa_handler = wake_reader;
    action.sa_flags = SA_RESTART;
    sigaction(SIGWINCH, &action, nullptr);
    sigaction(SIGTSTP, nullptr, &action);
    if (action.sa_handler != SIG_IGN) catch_stop();
}

} // namespace

bool os_is_terminal(int stream) { return isatty(stream); }

terminal_size os_terminal_size() {
    winsize size;
    for (const int stream : {STDOUT_FILENO, STDIN_FILENO, STDERR_FILENO})
        if (ioctl(stream, TIOCGWINSZ, &size) == 0 && size.ws_col != 0) return {size.ws_row, size.ws_col};
    return {0, 0};
}

void os_terminal_prepare() {
    keep_mode();
    // A process in the background that sets the mode would be stopped by SIGTTOU.
    if (!is_kept || kept.c_iflag & IUTF8 || tcgetpgrp(STDIN_FILENO) != getpgrp()) return;
    termios mode = kept;
    mode.c_iflag |= IUTF8;
    set_mode(mode);
}

bool os_terminal_raw() {
    keep_mode();
    if (!is_kept) return false;
    termios mode = kept;
    mode.c_lflag &= ~(ICANON | ECHO | IEXTEN);
    // Enter then arrives as a carriage return, and Ctrl+S and Ctrl+Q as keys. ISIG is left alone,
    // which keeps Ctrl+C a signal.
    mode.c_iflag &= ~(ICRNL | IXON);
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    static const bool watched = (watch(), true);
    raw = set_mode(mode) && watched;
    // Asked before the next sequence goes out: a program at the other end may wait for it, and then types at once.
    had_input = raw && os_wait_readable(std::array{STDIN_FILENO}, 0) == 0;
    if (raw) send(mark_pasted_text);
    return raw;
}

bool os_terminal_had_input() { return had_input; }

bool os_terminal_is_raw() { return raw; }

void os_terminal_other_screen(bool on) {
    if (std::exchange(on_other_screen, on) != on) send(on ? to_other_screen : back_to_first_screen);
}

bool os_terminal_on_other_screen() { return on_other_screen; }

void os_terminal_restore() {
    os_terminal_other_screen(false);
    os_terminal_usual_mode();
}

void os_terminal_usual_mode() {
    if (!changed) return;
    changed = false;
    if (raw) send(paste_as_typed);
    raw = false;
    tcsetattr(STDIN_FILENO, TCSANOW, &kept);
}

// wcwidth goes by the locale of the thread, so a UTF-8 one is in place for that call only. The
// accent U+0301 gives 0, U+4E2D gives 2; what cannot be printed gives -1 and counts as 1.
unsigned os_character_columns(char32_t c) {
    if (c < 0x300) return 1;
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!unicode) return 1;
    const locale_t before = uselocale(unicode);
    const int columns = wcwidth(wchar_t(c));
    uselocale(before);
    return columns < 0 ? 1 : unsigned(columns);
}

} // namespace zalvor
