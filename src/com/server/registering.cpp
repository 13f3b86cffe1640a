/*
 * Writes the type library that lets other programs find and start the OLEServers of a workspace,
 * and takes it away again. Both directions start from the path of the workspace, from which the
 * path of the library follows. Registering checks that the path may be used, collects the types of
 * the servers into one tlib_library, writes it and then links to it from the components folder.
 * Unregistering removes the links first and then the file. Reasons for failure go to the Status
 * window, while callers get only true or false.
 */
#include "com/server/registering.h"

#include "codes/err.h"
#include "codes/messages/workspace_messages.h"
#include "com/server/export_refusals.h"
#include "com/server/ole_server_class.h"
#include "com/server/served_types.h"
#include "com/types/component_files.h"
#include "com/types/trusted_files.h"
#include "com/types/type_writer.h"
#include "core/errors/status_output.h"
#include "files/bound/bound_start.h"
#include "files/bound/bound_writer.h"
#include "files/workspace/wspath.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/objects/object_tree.h"
#include "platform/process.h"
#include "runtime/files/file_names.h"
#include "runtime/files/replacement.h"
#include "runtime/text/utf.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

#include <sstream>

namespace zalvor {

namespace {

template <std::uint32_t Category = status_category::information>
void tell(std::u16string_view format, const std::string& about = {}) {
    ide_status_printf<Category>(format, utf16_from_utf8(about));
}
// os_error is read first, before another call can replace the error of the step that failed. The
// result is always false, so a caller can return it directly.
bool refuse(std::u16string_view format, const std::string& path) {
    const std::string reason = os_error_text(os_error());
    tell<status_category::error>(format, path + ": " + reason);
    return false;
}

// Without a slash rfind gives npos, and adding 1 wraps to 0, the start of the whole path.
std::size_t name_begins(const std::string& path) { return path.rfind('/') + 1; }

std::string ole_typelib_file_name(const std::string& workspace) { // calc.zws -> calc.tlb
    // Only a dot after the first character of the file name starts an extension. In /home/a.b/calc
    // the last dot is at 7 but the name begins at 10, so the result is /home/a.b/calc.tlb.
    const std::size_t dot = workspace.rfind('.');
    return workspace.substr(0, dot != workspace.npos && dot > name_begins(workspace) ? dot : workspace.npos) + ".tlb";
}

std::u16string library_name(const std::string& path) { // /home/ann/calc.tlb -> calc
    const std::string name = path.substr(name_begins(path));
    return utf16_from_utf8(name.substr(0, name.rfind('.')));
}

std::string saved_workspace() { // in full; empty: there is none
    const std::optional<found_workspace> saved = wsfile_open_on_path(sysfn_wsid_text());
    return saved ? os_full_path(saved->path).value_or("") : "";
}

// The types of a class lie in an interface and a set of events of its own.
void ole_save_server(object_number server, tlib_library& into) {
    const space_guard back;
    const std::u16string name = ole_progid_text(server);
    tell(u"Updating Registry for %ls", utf8_from_utf16(name));
    // The report switches namespaces itself and restores the current one, so the switch for the
    // description comes after it.
    ole_report_members(server);
    ns_switch_to_space(ns_deref_space(gui_object_space(server)));
    tlib_library own = served_members(server).describe(name);
    // The class entry holds pointers to the interface and events just added to the library. They
    // stay valid only as long as those containers keep their elements in place while further
    // servers are added.
    into.classes.push_back({.name = name,
                            .help = u"Zalvor " + name.substr(progid_prefix.size()) + u" Object",
                            .id = ole_class_id(server),
                            .interfaces = {&into.interfaces.emplace_back(std::move(own.interfaces.front()))},
                            .events = {&into.events.emplace_back(std::move(own.events.front()))}});
}

bool is_within_another(object_number server) {
    // The search starts at the parent, or each server would find itself.
    return gui_ancestor_of_class(gui_parent_handle(server), gui_class::ole_server) != 0;
}

// A file of that name that we haven't written may belong to somebody's component.
bool is_free_for(const std::string& path) {
    // Nothing there: the name can be taken.
    if (!os_describe(path)) return true;
    const tlib_library_ref there = reg_read_file(path);
    // Libraries written here carry a command to start the program, and that is how they are
    // recognised. A file that can't be read as a library counts as somebody else's.
    return there && !there->program.command.empty();
}

bool write_file(const std::string& path, const std::string& text) {
    file_replacement file; // one that others might write would be passed over
    // The steps stop at the first failure, whose error refuse then reports. commit comes last,
    // after the whole text has been written.
    return file.begin_private(path) && os_write_at(file.file(), text.data(), text.size(), 0) && file.commit();
}

// Links are matched by where they point, not by name, since add_link may have had to choose
// another name. They are collected before the caller deletes them, so the folder isn't changed
// while it is being listed.
std::vector<std::string> links_to(const std::string& path) {
    const std::string folder = reg_components_folder();
    std::vector<std::string> found;
    for (const std::string& name : os_list_folder(folder))
        if (const std::string link = folder + "/" + name; os_read_link(link) == path) found.push_back(link);
    return found;
}

bool add_link(const std::string& path) {
    // Registering the same workspace again adds no second link.
    if (!links_to(path).empty()) return true;
    const std::string name = path.substr(name_begins(path)), folder = reg_components_folder();
    std::string link = folder + "/" + name;
    // Only a name that is already taken leads to another try: calc.tlb, then 2-calc.tlb, then
    // 3-calc.tlb. Other errors end the loop and are left for the caller to report.
    for (int i = 2; !os_make_link(link, path); ++i) {
        if (os_error() != os_err::exists) return false;
        link = folder + "/" + std::to_string(i) + "-" + name; // a workspace of that name from another folder
    }
    return true;
}

// What starts this session again, with its workspace.
std::vector<std::string> usual_command(const std::string& workspace, const std::u32string& more) {
    std::vector<std::string> words{bind_engine_folder() + "zalvor"};
    std::istringstream given(utf8_from_utf32(more));
    for (std::string word; given >> word;) words.push_back(word);
    const auto shows_session = [](object_number server) {
        return ole_is_class_object(server) && settings_of(server).show_session;
    };
    // One server that shows its session is enough, and +s is added once for all of them.
    if (std::ranges::any_of(gui_all_objects(), shows_session)) words.emplace_back("+s");
    words.push_back(workspace);
    return words;
}

} // namespace

std::string ole_typelib_file() {
    const std::string workspace = saved_workspace();
    return workspace.empty() ? workspace : ole_typelib_file_name(workspace);
}

std::string ole_workspace_libid() {
    // The id depends on the bare name alone, so it can be told before the workspace is saved. Both
    // calc and /home/ann/calc.zws give the name calc, the same that ole_process_servers uses for
    // the library's id.
    return com_id_of_name(library_name(ole_typelib_file_name(utf8_from_utf32(sysfn_wsid_text()))));
}

bool ole_register_out_of_process(const std::string& program) {
    const std::optional<std::string> path = os_full_path(program);
    // A program made from a workspace starts its servers by itself, so its own path is the whole
    // command.
    return path && ole_process_servers(*path, {*path});
}

bool ole_register_method(method_call& call) {
    constexpr word more_item = 3; // words for the command
    // false tells the method chain of the class that the call belongs to another routine.
    if (call.number != gui_event::ole_register && call.number != gui_event::ole_unregister) return false;
    const std::string workspace = saved_workspace();
    // The type library lies beside the workspace file, so an unsaved workspace has no place for
    // it.
    if (workspace.empty()) err_signal(err::domain, why::workspace_not_found);
    const std::u32string more = evt_message_text(call, more_item).value_or(U"");
    const bool done = call.number == gui_event::ole_unregister
                          ? ole_unregister_servers(workspace)
                          : ole_process_servers(workspace, usual_command(workspace, more));
    if (!done) err_signal(err::domain);
    return true;
}

bool ole_process_servers(const std::string& workspace, std::vector<std::string> command) {
    const std::string path = ole_typelib_file_name(workspace);
    tell(u"Processing OLEServers...");
    // Both checks come before the servers are gone through, so a refusal leaves the existing file
    // and links as they were.
    if (const std::string reason = reg_distrust(path); !reason.empty()) { // nobody would believe it
        tell<status_category::error>(u"Could not create type library %ls", path + ": " + reason);
        return false;
    }
    if (!is_free_for(path)) {
        tell<status_category::error>(u"Could not create type library %ls", path + ": it is another component's");
        return false;
    }
    tlib_library library;
    library.name = library_name(path);
    library.id = com_id_of_name(library.name);
    library.program.command = std::move(command);
    // Servers inside another OLEServer get no entry of their own.
    for (const object_number server : gui_all_objects())
        if (ole_is_class_object(server) && !is_within_another(server)) ole_save_server(server, library);
    if (!write_file(path, tlib_write_text(library))) return refuse(u"Error! Could not write type library %ls", path);
    // The link is made only once the file is written, so it never announces a library that failed
    // to be written.
    if (!add_link(path)) return refuse(u"Error! Could not register type library %ls", path);
    tell(u"Finished processing OLEServers");
    return true;
}

bool ole_unregister_servers(const std::string& workspace) {
    const std::string path = ole_typelib_file_name(workspace);
    tell(u"Unregistering OLEServers...");
    for (const std::string& link : links_to(path)) os_delete_file(link);
    // is_free_for is also true for a path with nothing there, hence the separate test that the
    // file exists. A missing file is no failure, and one that belongs to another component stays.
    if (os_describe(path) && is_free_for(path)) {
        if (!os_delete_file(path)) return refuse(u"Could not delete file %ls", path);
        tell(u"Deleted File %ls", path);
    }
    tell(u"Finished unregistered OLEServers");
    return true;
}

} // namespace zalvor
