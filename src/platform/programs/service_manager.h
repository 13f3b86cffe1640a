// The system's manager of services, systemd. The superuser's services are the machine's, anybody else's are that user's
// own; SYSTEMD_UNIT_PATH names another place for both. A call that fails answers false, and os_error() tells why.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

// It will start by itself, with these words as its command, in the current folder.
bool os_install_service(const std::string& name, const std::vector<std::string>& words);
bool os_remove_service(const std::string& name);

// From now on the signals that would end the process are requests. They wait at the descriptor; -1: there is none.
enum class service_request : char { stop, reload };
int os_catch_service_requests();
std::optional<service_request> os_take_service_request();
void os_stop_like_any_process(); // as if the request to stop had never been caught

enum class service_phase { changing, ready, stopping };
bool os_report_service(service_phase phase, const std::string& text); // true also when no manager listens

} // namespace zalvor
