// Editors and tracers that a remote editor shows in place of windows here.
#pragma once

namespace zalvor {

// False: the remote editor has gone. What was open there opens in windows here, if the session has windows.
void vimo_show_documents_there(bool on);

} // namespace zalvor
