#include "platform/terminal.h"

#include <initializer_list>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace zalvor {

namespace {

termios kept;
bool is_kept, changed;

} // namespace

bool os_is_terminal(int stream) { return isatty(stream); }

terminal_size os_terminal_size() {
    winsize size;
    for (const int stream : {STDOUT_FILENO, STDIN_FILENO, STDERR_FILENO})
        if (ioctl(stream, TIOCGWINSZ, &size) == 0 && size.ws_col != 0) return {size.ws_row, size.ws_col};
    return {0, 0};
}

void os_terminal_keep_mode() {
    if (!is_kept) is_kept = tcgetattr(STDIN_FILENO, &kept) == 0;
}

bool os_terminal_raw() {
    os_terminal_keep_mode();
    if (!is_kept) return false;
    termios mode = kept;
    mode.c_lflag &= ~(ICANON | ECHO | IEXTEN);
    mode.c_iflag &= ~(ICRNL | IXON);
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    changed = true;
    return tcsetattr(STDIN_FILENO, TCSADRAIN, &mode) == 0;
}

void os_terminal_restore() {
    if (!changed) return;
    changed = false;
    tcsetattr(STDIN_FILENO, TCSANOW, &kept);
}

} // namespace zalvor
