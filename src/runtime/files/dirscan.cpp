/*
 * Reads the whole list of names, sorts it and only then calls the visitor. A name that the visitor
 * deletes meanwhile is therefore still visited, and a new one is not.
 */
#include "runtime/files/dirscan.h"

#include "codes/messages/component_messages.h"
#include "codes/messages/file_messages.h"
#include "platform/folders.h"
#include "runtime/files/native_ties.h"

#include <algorithm>

namespace zalvor {

namespace {

std::u16string expl_dir_message_name(const std::string& folder) {
    return nf_name_text(nf_apl_name(os_full_path(folder).value_or(folder.empty() ? "." : folder)));
}

} // namespace

void expl_scan_directory(const std::string& folder, scan_rules rules, const entry_visitor& visit) {
    // For the current folder the prefix stays empty, so that the visitor gets plain names, while
    // "." is what is opened.
    const std::string prefix = expl_with_separator(folder), opened = prefix.empty() ? "." : prefix;
    const auto require_room = [&](const std::string& path) {
        if (nf_is_too_long(path))
            err_signal(err::limit, why::name_in_directory_is_too_long, expl_dir_message_name(folder));
    };
    require_room(prefix);
    auto names = os_read_folder(opened);
    if (!names) {
        // A missing folder, or a file in its place, counts as empty under either rule; `quiet`
        // adds the other failures.
        if (rules.quiet || os_error() == os_err::missing || os_error() == os_err::not_a_folder) return;
        nf_signal(err::file_access, why::unable_to_scan_directory, nf_apl_name(opened));
    }
    std::ranges::sort(*names);
    for (const std::string& name : *names) {
        if (!rules.include_hidden && expl_is_hidden(name)) continue;
        const std::string path = prefix + name;
        require_room(path);
        visit(path, name);
    }
}

} // namespace zalvor
