/*
 * Makes this session's classes known to other programs and finds theirs. In a common folder each
 * serving process has an entry to call it at, named by its process id, and beside it a list of
 * names. link_find_class reads the lists and calls only at entries whose list has the class; at
 * the other end, accept_callers turns each call into a link kept in `callers`.
 */
#include "com/link/serving.h"

#include "codes/err.h"
#include "com/link/embedded_session.h"
#include "com/values/status_names.h"
#include "core/errors/qem.h"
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

const std::string names_ending = ".names";

open_file& listener = *new open_file;
std::string& own_entry = *new std::string;
std::vector<std::shared_ptr<object_link>>& callers = *new std::vector<std::shared_ptr<object_link>>;

// One message may stand for several callers, so it accepts until nobody is left.
void accept_callers() {
    while (open_file stream = os_local_accept_at(listener)) link_take_caller(std::move(stream));
}

void listen_to_others() {
    // Listens once. Where it fails, `listener` stays empty, and the next link_publish with names
    // tries again.
    if (listener) return;
    const std::string folder = link_folder();
    if (folder.empty()) return;
    own_entry = folder + "/" + std::to_string(os_process_id());
    listener = os_local_listen_at(own_entry);
    if (!listener) return;
    const window_id watcher =
        os_create_window({}, [](message& m) { return m.handle([](msg::descriptor_ready&) { accept_callers(); }); });
    os_watch_descriptor(watcher, listener, {.readable = true});
    rt_on_exit([] {
        // The list goes first: without it nobody looks for the entry any more.
        os_delete_file(own_entry + names_ending);
        os_delete_file(own_entry);
    });
}

bool lists(const std::string& file, const std::string& wanted) {
    constexpr std::size_t longest = 1 << 20;
    std::string text(longest, '\0');
    const open_file list(os_open(file, open_for::reading));
    // A list that can't be opened or read counts as empty.
    text.resize(list ? std::size_t(std::max<std::int64_t>(os_read_at(list, text.data(), longest, 0), 0)) : 0);
    const std::u16string name = utf16_from_utf8(wanted);
    // Each name ends with a newline. In "Calc\nA1\n" the ends are found at 4 and 7, which gives
    // "Calc" and "A1"; the search from 8 finds none and ends the loop.
    for (std::size_t at = 0, end; (end = text.find('\n', at)) != text.npos; at = end + 1)
        if (rt_wcsicmp(utf16_from_utf8(text.substr(at, end - at)), name) == 0) return true;
    return false;
}

} // namespace

std::string link_folder() { return os_private_folder("objects"); }

void link_publish(const std::vector<std::string>& names) {
    if (!names.empty()) listen_to_others();
    if (!listener) return;
    std::string text;
    for (const std::string& name : names) text += name + '\n';
    // Written under another name and then renamed, so that a reader meets the old list or the new
    // one, but no half of one. link_find_class passes over ".new", which lacks the ending it looks
    // for.
    const std::string fresh = own_entry + ".new";
    const open_file file(os_open_private(fresh));
    if (file && os_write_at(file, text.data(), text.size(), 0))
        os_rename(fresh, own_entry + names_ending, if_exists::replace);
}

caller_id link_take_caller(open_file stream) {
    // Ended links are dropped only here, when the next caller comes. Until then they stay, and
    // link_all_callers_have_gone can tell callers that have left from none at all.
    std::erase_if(callers, [](const auto& link) { return !link->lives(); });
    callers.push_back(object_link::over(std::move(stream)));
    return callers.back()->watch_caller();
}

bool link_callers_have(bool (*wanted)(const zalvor_object*)) {
    return std::ranges::any_of(callers, [&](const auto& link) { return link->has_given(wanted); });
}

bool link_all_callers_have_gone() {
    return !callers.empty() && std::ranges::none_of(callers, [](const auto& link) { return link->lives(); });
}

com_found link_create_for_caller(const std::string& name_or_id, gui_instance_mode mode) {
    com_found found;
    // An exception becomes a status and a text here, as the other program can take only these.
    try {
        found = com_find_own_class(name_or_id, mode);
    } catch (...) { // no room for a copy of it, for example
        found.status = ZALVOR_E_FAIL;
        found.report = utf8_from_utf16(sysfn_error_message(err_from_exception().number));
        return found;
    }
    if (found.object)
        link_has_served();
    else
        found.report = link_first_words(); // what the session has said since it began may tell why
    return found;
}

com_found link_ask_for(object_link& program, const std::string& name_or_id, gui_instance_mode mode, double seconds) {
    link_frame question{.operation = link_operation::create, .how = std::uint32_t(mode)}, answer;
    question.values.push_back(com_text_value(name_or_id));
    com_found found{.known = true, .status = program.request(question, answer, seconds)};
    // An answer holds the object at 0, the class id at 1 and the report at 2.
    found.class_id = answer.text_at(1);
    found.report = answer.text_at(2);
    // Otherwise the object stays null, which is what callers test for success.
    if (found.status == ZALVOR_S_OK && !answer.values.empty() && answer.values[0].type == ZALVOR_VT_DISPATCH)
        found.object = com_object(answer.values[0].give().object);
    return found;
}

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode) {
    const std::string folder = link_folder();
    com_found failed;
    if (folder.empty()) return failed;
    for (const std::string& name : os_list_folder(folder)) {
        const std::string list = folder + "/" + name;
        if (!name.ends_with(names_ending) || !lists(list, name_or_id)) continue;
        // ".names" has 6 characters, so "4711.names" leads to the entry "4711". The session's own
        // entry is passed over: com_find_class has looked there already.
        const std::string entry = list.substr(0, list.size() - names_ending.size());
        if (entry == own_entry) continue;
        open_file stream = os_local_call_at(entry);
        if (!stream) {
            if (!os_status(entry)) os_delete_file(list); // its program has died
            continue;
        }
        com_found found = link_ask_for(*object_link::over(std::move(stream)), name_or_id, mode);
        if (found.object) return found;
        // Any other failure is kept while the search goes on, since a later program may still give
        // an object. If none does, the last failure is returned.
        if (found.status == ZALVOR_CLASS_UNKNOWN && found.report.empty()) continue; // it serves that class no more
        const std::string why = found.report.empty() ? utf8_from_utf16(com_hresult_name(found.status)) : found.report;
        found.report = name_or_id + " gives no object: " + why;
        failed = std::move(found);
    }
    return failed;
}

} // namespace zalvor
