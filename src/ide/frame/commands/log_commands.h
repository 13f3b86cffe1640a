// What the menus do with the session's log.
#pragma once

namespace zalvor {

void swin_new_log();
void swin_open_log();
void swin_save_log();
void swin_save_log_as();

} // namespace zalvor
