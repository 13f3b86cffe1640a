// An icon in the desktop's panel, from which the session can be interrupted and brought to the front. It is there when
// the setting InterruptThread asks for it.
#pragma once

namespace zalvor {

void swin_show_tray_icon();
void swin_update_tray_tip(); // when the workspace has another name

} // namespace zalvor
