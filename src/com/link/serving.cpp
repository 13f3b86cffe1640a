#include "com/link/serving.h"

#include "com/link/object_link.h"
#include "com/server/ole_server_class.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "runtime/exits.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr const char* folder_name = "objects"; // in it a socket for each program, and a list of its classes
const std::string names_ending = ".names";

open_file& listener = *new open_file;
std::string& own_entry = *new std::string;
std::vector<std::shared_ptr<object_link>>& callers = *new std::vector<std::shared_ptr<object_link>>;

void accept_callers() {
    std::erase_if(callers, [](const auto& link) { return !link->lives(); });
    while (open_file stream = os_local_accept_at(listener)) callers.push_back(object_link::over(std::move(stream)));
}

std::int32_t create_for_caller(const std::string& name_or_id, std::uint32_t mode, com_object& made, std::string& id) {
    com_found found = ole_find_class_object(name_or_id, gui_instance_mode(mode));
    made = std::move(found.object);
    id = found.class_id;
    return made ? ZALVOR_S_OK : ZALVOR_CLASS_UNKNOWN;
}

void listen_to_others() {
    if (listener) return;
    const std::string folder = os_private_folder(folder_name);
    if (folder.empty()) return;
    own_entry = folder + "/" + std::to_string(os_process_id());
    listener = os_local_listen_at(own_entry);
    if (!listener) return;
    link_create_object = create_for_caller;
    const window_id watcher =
        os_create_window({}, [](message& m) { return m.handle([](msg::descriptor_ready&) { accept_callers(); }); });
    os_watch_descriptor(watcher, listener, {.readable = true});
    rt_on_exit([] {
        os_delete_file(own_entry + names_ending);
        os_delete_file(own_entry);
    });
}

bool lists(const std::string& file, const std::string& wanted) {
    constexpr std::size_t longest = 1 << 20;
    std::string text(longest, '\0');
    const open_file list(os_open(file, open_for::reading));
    text.resize(list ? std::size_t(std::max<std::int64_t>(os_read_at(list, text.data(), longest, 0), 0)) : 0);
    const std::u16string name = utf16_from_utf8(wanted);
    for (std::size_t at = 0, end; (end = text.find('\n', at)) != text.npos; at = end + 1)
        if (rt_wcsicmp(utf16_from_utf8(text.substr(at, end - at)), name) == 0) return true;
    return false;
}

} // namespace

void link_publish(const std::vector<std::string>& names) {
    if (!names.empty()) listen_to_others();
    if (!listener) return;
    std::string text;
    for (const std::string& name : names) text += name + '\n';
    const std::string fresh = own_entry + ".new";
    const open_file file(os_open_private(fresh));
    if (file && os_write_at(file, text.data(), text.size(), 0))
        os_rename(fresh, own_entry + names_ending, if_exists::replace);
}

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode) {
    const std::string folder = os_private_folder(folder_name);
    if (folder.empty()) return {};
    for (const std::string& name : os_list_folder(folder)) {
        const std::string list = folder + "/" + name;
        if (!name.ends_with(names_ending) || !lists(list, name_or_id)) continue;
        const std::string entry = list.substr(0, list.size() - names_ending.size());
        if (entry == own_entry) continue;
        open_file stream = os_local_call_at(entry);
        if (!stream) {
            if (!os_status(entry)) os_delete_file(list); // its program has died
            continue;
        }
        const std::shared_ptr<object_link> link = object_link::over(std::move(stream));
        link_frame question{.operation = link_operation::create, .how = std::uint32_t(mode)}, answer;
        com_variant& wanted = question.values.emplace_back();
        wanted.text = com_new_text(name_or_id);
        wanted.type = ZALVOR_VT_BSTR;
        const std::int32_t status = link->request(question, answer);
        const bool has_object = status == ZALVOR_S_OK && answer.values.size() == 2 &&
                                answer.values[0].type == ZALVOR_VT_DISPATCH && answer.values[1].type == ZALVOR_VT_BSTR;
        if (!has_object) continue;
        return {com_object(answer.values[0].give().object), true, status, std::string(com_text(answer.values[1].text))};
    }
    return {};
}

} // namespace zalvor
