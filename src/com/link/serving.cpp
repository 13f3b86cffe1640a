#include "com/link/serving.h"

#include "com/link/object_link.h"
#include "com/server/ole_server_class.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "runtime/exits.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr const char* folder_name = "objects";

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

} // namespace

void link_listen() {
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
    rt_on_exit([] { os_delete_file(own_entry); });
}

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode) {
    const std::string folder = os_private_folder(folder_name);
    if (folder.empty()) return {};
    for (const std::string& name : os_list_folder(folder)) {
        const std::string entry = folder + "/" + name;
        if (entry == own_entry || name.starts_with('.')) continue;
        open_file stream = os_local_call_at(entry);
        if (!stream) continue;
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
