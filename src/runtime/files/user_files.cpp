/*
 * Takes XDG_DATA_HOME, or .local/share below HOME when that is unset or empty, and makes each
 * folder on the way down.
 */
#include "runtime/files/user_files.h"

#include "platform/folders.h"
#include "platform/process.h"

namespace zalvor {

std::string rt_user_files_folder() {
    const std::string home = os_environment("HOME").value_or("");
    std::string folder = os_environment("XDG_DATA_HOME").value_or("");
    if (folder.empty() && !home.empty()) folder = home + "/.local/share";
    if (folder.empty()) return {};
    folder += "/zalvor";
    // Starts behind the leading slash: /home/u/x gives /home, then /home/u. Failures are passed
    // over, and the path is answered all the same.
    for (std::size_t end = folder.find('/', 1); end != folder.npos; end = folder.find('/', end + 1))
        os_make_folder(folder.substr(0, end));
    os_make_folder(folder);
    return folder;
}

} // namespace zalvor
