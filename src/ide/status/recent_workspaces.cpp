/*
 * Keeps the paths of the latest workspaces, read from the settings at first use and held in one
 * static list from then on. Once the hook is set, each path reported through it moves to the
 * front, and the list is written back at once.
 */
#include "ide/status/recent_workspaces.h"

#include "files/workspace/wspath.h"
#include "ide/dialogs/dialog_letters.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/remembered.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr int longest_list = 50, usual_length = 10;

std::string name_of(std::size_t index) { return "last_ws" + std::to_string(index); }

// A size out of range gives the usual length, not the nearest limit: 50 stays 50, but 51 and -1
// both give 10. 0 is allowed and turns recording off.
std::size_t length_of_list() {
    const int wanted = cfg_file_stack_size();
    return wanted < 0 || wanted > longest_list ? usual_length : wanted;
}

std::vector<std::u32string>& recent_ws_list() {
    static std::vector<std::u32string> list = [] {
        std::vector<std::u32string> stored;
        // The count so far is also the next index, so reading stops at the first name without a
        // value.
        for (std::string path; stored.size() < length_of_list(); stored.push_back(utf32_from_utf8(path)))
            if (path = cfg_read_files_value(name_of(stored.size())); path.empty()) break;
        return stored;
    }();
    return list;
}

void recent_ws_save() {
    const std::vector<std::u32string>& list = recent_ws_list();
    for (std::size_t i = 0; i < list.size(); ++i) cfg_set_string("files\\" + name_of(i), utf8_from_utf32(list[i]));
}

void recent_ws_add(const std::string& file) {
    std::vector<std::u32string>& list = recent_ws_list();
    const std::u32string path = nf_apl_name(file);
    if (length_of_list() == 0 || (!list.empty() && list.front() == path)) return;
    // An older entry goes first, so that the path moves and isn't listed twice.
    std::erase(list, path);
    list.insert(list.begin(), path);
    // Without the minimum a short list would be filled up with empty paths.
    list.resize(std::min(list.size(), length_of_list()));
    recent_ws_save();
}

} // namespace

const std::vector<std::u32string>& recent_workspaces() { return recent_ws_list(); }

void recent_ws_start() { wsfile_noted_hook = recent_ws_add; }

// Index 0 gives "&1 " before the path, 8 gives "&9 ", 9 gives "1&0 ", and from 10 on the path
// stands alone.
std::u32string recent_ws_label(const std::u32string& path, int index) {
    constexpr int with_a_digit = 9;
    const std::u32string shown = dlg_plain_caption(path);
    if (index < with_a_digit) return std::u32string{U'&', char32_t(U'1' + index), U' '} + shown;
    return (index == with_a_digit ? U"1&0 " : U"") + shown;
}

} // namespace zalvor
