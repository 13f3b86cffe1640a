/*
 * Walks a path one entry at a time, much as the system would resolve it, and returns at the first
 * thing that another user owns or could change. The steps still to go wait in a queue, and a
 * symbolic link puts those of its target in front, so they pass the same tests. At the start of
 * each round `reached` is a path without links, empty for the root, and `about` describes it.
 */
#include "com/types/trusted_files.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <deque>
#include <sstream>

namespace zalvor {

namespace {

constexpr unsigned system_user = 0;

bool is_ours(const file_details& file) { return file.owner == os_user_id() || file.owner == system_user; }

// The group that only the user is in has the user's number, and on newer systems may write all that the user makes.
bool others_may_write(const file_details& file) {
    constexpr unsigned group_writes = 020, others_write = 02;
    // With permissions 0664, the user's own group leaves 02 to test and gives 0; another group
    // tests 022 and gives 020.
    return file.permissions & (file.group == os_user_id() ? others_write : group_writes | others_write);
}

bool others_may_replace_in(const file_details& folder) {
    constexpr unsigned only_owners_delete = 01000; // as in /tmp
    return others_may_write(folder) && !(folder.permissions & only_owners_delete);
}

void put_in_front(std::deque<std::string>& steps, const std::string& path) {
    std::istringstream text(path);
    std::deque<std::string> first;
    for (std::string step; std::getline(text, step, '/');)
        if (!step.empty() && step != ".") first.push_back(step);
    // `..` stays among the steps, since what it leads to depends on the links before it.
    steps.insert(steps.begin(), first.begin(), first.end());
}

// An empty path stays empty, so `..` at the root remains there.
std::string parent_of(const std::string& path) { return path.substr(0, path.rfind('/')); } // of a root entry: empty

} // namespace

std::string reg_distrust(const std::string& path) {
    constexpr int most_links = 40;
    std::deque<std::string> steps;
    put_in_front(steps, path);
    std::string reached = path.starts_with('/') ? "" : os_current_folder().value_or("");
    std::optional<file_details> about = os_describe(reached + '/');
    for (int links = 0; !steps.empty() && about;) {
        const std::string step = steps.front();
        steps.pop_front();
        if (step == "..") {
            reached = parent_of(reached);
            about = os_describe(reached + '/');
            continue;
        }
        const file_details folder = *about;
        const std::string next = reached + '/' + step;
        about = os_describe(next, links::keep);
        // Asked before whether the entry exists: a missing file is told too if others could create
        // it.
        if (others_may_replace_in(folder)) return reached + " may be written by others";
        if (!about) return {};
        if (!is_ours(*about)) return next + " belongs to another user";
        if (about->kind != file_kind::link) {
            reached = next;
            continue;
        }
        const std::string target = os_read_link(next).value_or("");
        if (++links > most_links || target.empty()) return {};
        if (target.starts_with('/')) reached.clear();
        put_in_front(steps, target);
        // `about` still describes the link, but the next round takes it for the folder reached.
        about = os_describe(reached + '/');
    }
    if (!about) return {};
    if (about->kind != file_kind::regular) return reached + " is no file";
    return others_may_write(*about) ? reached + " may be written by others" : "";
}

} // namespace zalvor
