#include "platform/terminal.h"

#include <initializer_list>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace zalvor {

namespace {

termios kept;
bool is_kept, changed;

void keep_mode() {
    if (!is_kept) is_kept = tcgetattr(STDIN_FILENO, &kept) == 0;
}

bool set_mode(const termios& mode) {
    changed = true;
    return tcsetattr(STDIN_FILENO, TCSADRAIN, &mode) == 0;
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
    mode.c_iflag &= ~(ICRNL | IXON);
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    return set_mode(mode);
}

void os_terminal_restore() {
    if (!changed) return;
    changed = false;
    tcsetattr(STDIN_FILENO, TCSANOW, &kept);
}

} // namespace zalvor
