// After a load: the objects of the workspace that could not be made again.
#pragma once

namespace zalvor {

void win_report_rebuild_errors_here(); // from now on in a dialog, not as lines of status output

} // namespace zalvor
