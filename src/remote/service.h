// Service mode. The settings APL_ServiceInstall, APL_ServiceUninstall and APL_ServiceRun each name a service. A running
// one gets its manager's requests as the event ServiceNotification of the Root, and answers with SetServiceState.
#pragma once

namespace zalvor {

void rt_service_start(); // once, at start-up. The process ends here when it was only to install or remove

} // namespace zalvor
