// The Event Viewer: the events of GUI objects as they happen, each with its parameters and what it leads to.
#pragma once

namespace zalvor {

void spy_start(); // with the session's frame
void spy_show();
bool spy_is_open();

} // namespace zalvor
