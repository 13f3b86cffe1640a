// Commands about whole workspaces and their files.
#include "codes/handlers.h"
#include "codes/messages/workspace_messages.h"
#include "core/errors/qem.h"
#include "core/threads/sync.h"
#include "data/source/source_links.h"
#include "files/workspace/obstacles.h"
#include "files/workspace/wscopy.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wssave.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/evext.h"
#include "runtime/text/name_text.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/symtab.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <set>
#include <span>

namespace zalvor {

namespace {

using text = std::u32string;
using text_view = std::u32string_view;

// The result is handed through, so that a command can show its last line and return in one
// statement.
after_command answer_with(text_view line, after_command then = after_command::next_line) {
    io_write(text(line) + U"\n");
    return then;
}
after_command refuse(text_view line) { return answer_with(line, after_command::refused); }

text shown_name() {
    const text name = sysfn_wsid_text();
    return name + text(trans_name_extension(name));
}

// False after the refusal has been shown. Some texts continue the name of the file.
template <class Operation> bool attempt(Operation operation, text_view file = {}) {
    try {
        operation();
        return true;
    } catch (const apl_error& error) {
        // Errors that are no refusals go on to the caller, such as cmd_run_reporting or the
        // err_guard around a copy.
        if (!ws_is_refusal(error)) throw;
        // This text is " is not a ws.", so the name of the file has to come before it.
        if (error.message == why::file_is_no_workspace) io_write(file);
        io_write(wsfile_message_text(error) + u"\n");
        return false;
    }
}

// A name of exactly file_name_limit characters is already too long. The user has been told when
// this returns false.
bool name_fits(const text& name) {
    if (name.size() >= file_name_limit) answer_with(U"name too long");
    return name.size() < file_name_limit;
}

void wsfix_report_bytecode_discarded(bool discarded) {
    if (discarded) answer_with(U"Bytecode for compiled functions was discarded");
}

// The tests run from left to right and stop at the first that fails, so nothing is loaded unless
// the call is allowed and the name is usable. Success returns to the session loop instead of the
// next line, as the workspace is now another one.
after_command load(text_view arguments, after_load then) {
    text name;
    if (!cmd_external_call_check(")LOAD") || !cmd_get_argument_name(arguments, name) || !name_fits(name))
        return after_command::refused;
    return cmd_load_workspace(name, then == after_load::run) ? after_command::session_loop : after_command::refused;
}

// Writes all three lines, also for a count of zero.
void report_marks(const cleared_marks& cleared) {
    for (const auto& [count, what] :
         {std::pair(cleared.trace, "Trace"), {cleared.stop, "Stop"}, {cleared.monitor, "Monitor"}})
        io_write(std::to_string(count) + " " + what + " bits cleared.\n");
}

overwriting allowed_by(bool force) { return force ? overwriting::anything : overwriting::our_own; }

// Why it isn't saved there unless it must be. What others have saved since, or is no workspace, is refused later on.
text other_work_at(const std::string& path) {
    // Empty means no objection from here. Where others have saved meanwhile, it leaves the refusal
    // to the save itself, which has a message of its own for that.
    if (wsfile_is_ours(path) || wsfile_others_have_saved(path)) return {};
    if (!wsfile_has_own_name(path)) return U"this ws is " + shown_name();
    // A file that is no workspace has no kind and also gives an empty text, since the save refuses
    // it later.
    return wsfile_kind_of(path) ? text(U"there is another workspace of that name") : text();
}

// With `beside`, a free path in the same folder, it is written there first, and changes places with what has its name.
bool save(text name, saving what, overwriting allowed, const std::string& beside = {}) {
    // An empty name means the workspace's own name; only a given one becomes the new name, and not
    // before the file has been written.
    const bool renames = !name.empty();
    // A clear workspace has no name of its own to be saved under, so one must be given.
    if (!renames && sysfn_wsid_text() == clear_workspace_name) {
        answer_with(U"Not saved, this ws is " + shown_name());
        return false;
    }
    name = sysfn_with_default_extension(sysfn_ws_extensions(), renames ? name : sysfn_wsid_text());
    if (!name_fits(name)) return false;
    std::string path = nf_system_path(name);
    const std::string& written = beside.empty() ? path : beside;
    // Asked about the file that is really written, which is `beside` if there is one. With -force
    // the answer is ignored.
    if (const text other = other_work_at(written); allowed == overwriting::our_own && !other.empty()) {
        answer_with(U"Not saved, " + other + U". Use -force to overwrite");
        return false;
    }
    save_report report;
    if (!attempt([&] { report = wsfile_save_request(what, written, allowed); })) return false;
    // Described before the exchange, for afterwards `path` leads to the new file. The new one gets
    // the old one's permissions only if the old one belongs to this user.
    const auto old = beside.empty() ? std::nullopt : os_describe(path);
    if (old && old->owner == os_user_id()) os_copy_permissions(open_file(os_open(beside, open_for::reading)), *old);
    // After the exchange the older file has the name `beside`. If it fails, the saved workspace
    // stays at `beside`, and the workspace takes that name so that it matches its file.
    if (!beside.empty() && !os_exchange(beside, path)) {
        path = beside;
        sysfn_set_wsid_text(nf_apl_name(path));
    }
    if (report.cleared) report_marks(*report.cleared);
    if (renames) sysfn_set_wsid_text(name);
    wsfile_note_file(path, std::move(report.content));
    io_write(shown_name() + U" saved ");
    io_write(wsfile_saved_time(path));
    return true;
}

// The file's name is the first word, or stands in quotes.
std::size_t end_of_file_name(text_view arguments) {
    // In a blank or empty line nothing is found, and the minimum turns that into the line's
    // length, so the loop doesn't run.
    const std::size_t first = std::min(arguments.find_first_not_of(U' '), arguments.size());
    bool quoted = false;
    for (std::size_t at = first; at < arguments.size(); ++at) {
        // Quotes matter only if the name begins with one. In "my ws" a b the quote at 0 opens and
        // the one at 6 closes, so the blank at 3 is passed over and the result is 7. If the quote
        // isn't closed, the name takes the whole line.
        if (arguments[at] == U'"' && arguments[first] == U'"') quoted = !quoted;
        if (arguments[at] == U' ' && !quoted) return at;
    }
    return arguments.size();
}

// Runs of blanks count as one separator. No words at all gives nullopt rather than an empty list,
// and copy_names passes that on as a copy without a choice of names.
std::optional<std::vector<std::u16string>> words_of(text_view line) {
    std::vector<std::u16string> words;
    for (std::size_t at = 0; (at = line.find_first_not_of(U' ', at)) != line.npos;) {
        const std::size_t end = std::min(line.find(U' ', at), line.size());
        words.push_back(utf16_from_utf32(line.substr(at, end - at)));
        at = end;
    }
    return words.empty() ? std::nullopt : std::optional(words);
}

// False when not one of them has come. )PCOPY wants only those that are not here yet.
bool copy_names(const found_workspace& found, text_view names, protection protect) {
    wsfile_source source(found.file);
    const wsfile_reading shown(found, image_use::copy);
    heap_image image = wsfile_read_image(source, image_use::copy);
    io_write(found.name + U" saved ");
    io_write(wsfile_saved_time(found.path));
    image.show_global_values();
    const global_view globals;
    const auto wanted = words_of(names);
    std::size_t missing = 0;
    held_list links;
    // Gathered before the copy, so the list holds the links from before anything came in.
    src_gather_file_links(links);
    const copy_report report = wsfile_copy(image, wanted, protect, [&](why::number reason, std::u16string_view name) {
        const bool is_unknown = reason == why::name_not_found;
        // An unknown name always counts as missing. One that exists but wasn't copied counts for
        // )COPY only, as )PCOPY is meant to leave alone what is already here.
        missing += is_unknown || protect != protection::all_names;
        io_write((is_unknown ? u"not found " : u"not copied ") + std::u16string(name) + u"\n");
    });
    src_find_files_beside(found.path, links);
    wsfix_report_bytecode_discarded(report.bytecode_discarded);
    for (const std::u16string& space : report.unnamed_copies)
        io_write(u"Copied object created an unnamed copy of a " + space + u"\n");
    // Of two wanted names with one missing, 1 < 2 is a success; with both missing, 2 < 2 is not.
    // Without a list of names the copy counts as done.
    return !wanted || missing < wanted->size();
}

after_command wsfile_copy_command(text_view arguments, protection protect) {
    const std::size_t end = end_of_file_name(arguments);
    text name;
    if (!cmd_get_argument_name(arguments.substr(0, end), name)) return after_command::refused;
    const auto found = wsfile_open_on_path(name);
    if (!found) return refuse(U"ws not found.");
    // Stays false if the copy is refused or breaks off, because only a normal return of copy_names
    // sets it.
    bool copied = false;
    // There are two layers: attempt shows refusals and leaves `error` at 0, while err_guard turns
    // the errors that attempt throws on into a number, for which the message is written below.
    const std::uint32_t error =
        err_guard([&] { attempt([&] { copied = copy_names(*found, arguments.substr(end), protect); }, found->name); });
    if (error != 0) io_write(sysfn_error_message(error) + u"\ncopy did not complete\n");
    return copied && error == 0 ? after_command::next_line : after_command::refused;
}

// One in which a session has saved its workspace; not a file of kind `session`, which has ⎕SE.
bool hook_is_session_file(const std::string& path) { return wsfile_kind_of(path) == file_kind_byte::workspace; }

void list_folder(const std::string& folder, std::size_t indent) {
    // A set, so the names come out sorted, and two files with the same APL name are listed once.
    std::set<text> names;
    for (const std::string& name : os_list_folder(folder))
        if (hook_is_session_file(folder + '/' + name)) names.insert(nf_apl_name(name));
    if (names.empty()) return;
    io_list_output list(indent);
    for (const text& name : names) list.add(name);
}

} // namespace

namespace {

after_command clear() {
    const auto check = [] {
        const global_view globals;
        cmd_ws_op_preconditions(ws_obstacle::these(ws_obstacle::session_connected, ws_obstacle::root_from_session));
    };
    // The editor is asked last, because leaving may save something. If an earlier test refuses,
    // nothing has been done yet.
    if (!cmd_external_call_check(")CLEAR") || !attempt(check) || !ed_may_leave_workspace(way_out::other_workspace))
        return after_command::refused;
    wsfile_clear_workspace();
    return answer_with(U"clear ws", after_command::session_loop);
}

} // namespace

after_command cmd_clear(text_view) { return cmd_run_reporting(clear); }

bool cmd_load_workspace(text_view name, bool run, bool announce) {
    // This first opening only tells whether there is anything to load. If there isn't, the editor
    // isn't asked, and the second opening leads to the message.
    if (wsfile_open_on_path(name) && !ed_may_leave_workspace(way_out::other_workspace)) return false;
    const auto found = wsfile_open_on_path(name); // anew: leaving may have saved to that very file
    if (!found) answer_with(U"ws not found");
    load_report report;
    // `found` is tested first, since the operation and the name given to attempt both use what it
    // holds.
    if (!found ||
        !attempt([&] { report = wsfile_load(*found, run ? after_load::run : after_load::stay_quiet); }, found->name))
        return false;
    wsfix_report_bytecode_discarded(report.bytecode_discarded);
    // Silences only the line with the name and time; refusals and the note on bytecode are shown
    // in any case.
    if (!announce) return true;
    io_write(shown_name() + U" saved ");
    io_write(wsfile_saved_time(found->path));
    return true;
}

after_command cmd_load(text_view arguments) {
    return cmd_run_reporting([&] { return load(arguments, after_load::run); });
}
// Differs from )LOAD only in the after_load value, which reaches wsfile_load as stay_quiet.
after_command cmd_xload(text_view arguments) {
    return cmd_run_reporting([&] { return load(arguments, after_load::stay_quiet); });
}

namespace {

after_command save_as_asked(text_view arguments) {
    text line(arguments), name;
    cmd_option force{"force", cmd_option::flag}, with_session{"andse", cmd_option::flag},
        only_session{"onlyse", cmd_option::flag};
    if (!cmd_parse_options(line, {&force, &with_session, &only_session})) return after_command::refused;
    // The two options exclude each other, and without this test the later assignment would let
    // -onlyse win.
    if (with_session.seen && only_session.seen) return refuse(U"invalid options");
    saving what = saving::workspace;
    if (with_session.seen) what = saving::with_session;
    if (only_session.seen) what = saving::only_session;
    // Without a name in the line `name` is empty, and save() then uses the workspace's own name.
    const bool saved = cmd_get_argument_name(line, name) && save(name, what, allowed_by(force.seen));
    return saved ? after_command::next_line : after_command::refused;
}

} // namespace

after_command cmd_save(text_view arguments) {
    return cmd_run_reporting([&] { return save_as_asked(arguments); });
}

bool cmd_save_workspace(text_view name, bool force) { return save(text(name), saving::workspace, allowed_by(force)); }

namespace {

// The folder is put in front as it is, so it must end with a slash. With the folder f/ and the
// number 2, the name is f/CONTINUE2 before the extension is added.
text continue_name(text_view folder = {}, text_view number = {}) {
    return sysfn_with_default_extension(sysfn_ws_extensions(), text(folder).append(U"CONTINUE").append(number));
}
// If the system can't give a full path, the path as converted is used.
text whole_name(text_view file) {
    const std::string path = nf_system_path(file);
    return nf_apl_name(os_full_path(path).value_or(path));
}

// The name is set first, because save() with an empty name takes the workspace's own. A failure
// puts the former name back; after a success the new one stays, or that of `beside` if the files
// couldn't be exchanged.
bool save_under(const text& name, saving what, const std::string& beside) {
    const text before = sysfn_wsid_text();
    sysfn_set_wsid_text(name);
    const bool saved = save({}, what, overwriting::our_own, beside);
    if (!saved) sysfn_set_wsid_text(before);
    return saved;
}

bool is_empty_workspace() {
    const global_view globals;
    // A symbol without a value doesn't count, so a workspace whose names have all lost their
    // values is empty.
    symtab_entry* name = sym_first_entry(reg.root_space.as<space_record>());
    while (name && name->value.empty()) name = sym_next_entry(name);
    return !name;
}

// CONTINUE is always the latest. Another one that this session hasn't loaded gets a number, but not for nothing.
bool continue_in(text_view folder, std::span<const saving> ways) {
    const text name = continue_name(folder), before = sysfn_wsid_text();
    const std::string path = nf_system_path(name);
    for (int number = 1;; ++number) {
        // Set just for the question that follows, which is to be answered as if the workspace were
        // already called CONTINUE, and put back at once.
        sysfn_set_wsid_text(name);
        const bool is_ours = wsfile_is_ours(path);
        sysfn_set_wsid_text(before);
        // True without a file: there is nothing worth saving, so the caller needn't try another
        // folder.
        if (!is_ours && is_empty_workspace()) return true;
        const std::string beside = number == 1 ? "" : nf_system_path(continue_name(folder, utf32_digits(number)));
        // Number 1 is CONTINUE itself and is written directly, but only if it is ours. Higher
        // numbers are passed over while their file exists. If CONTINUE is another's and CONTINUE2
        // is taken, the workspace is written to CONTINUE3, and then the two change places:
        // CONTINUE is the new one and CONTINUE3 the older.
        if (number == 1 ? !is_ours : bool(os_describe(beside, links::keep))) continue;
        const auto save_there = [&](saving what) { return save_under(name, what, beside); };
        // The ways are tried in their order, and the first that succeeds ends the search.
        if (std::ranges::any_of(ways, save_there)) return true;
        // If no file is there after the failures, the search ends; if there is one, the next
        // number is tried. Without this the loop might not end in a folder that can't be written
        // to.
        if (!os_status(number == 1 ? path : beside)) return false; // no other name would help
    }
}

} // namespace

// Empty for a clear workspace, which has no file.
text cmd_workspace_file() {
    const text name = sysfn_wsid_text();
    return name == clear_workspace_name ? text()
                                        : whole_name(sysfn_with_default_extension(sysfn_ws_extensions(), name));
}

text cmd_continue_file() { return whole_name(continue_name()); }

void cmd_save_unasked() {
    constexpr saving ways[] = {saving::workspace, saving::with_session, saving::names}; // rather less than nothing
    const std::optional<std::string> home = os_environment("HOME");
    // The home folder is tried only if the current one fails. The slash is added because
    // continue_name joins folder and name directly.
    if (!continue_in({}, ways) && home) continue_in(nf_apl_name(*home) + U'/', ways);
}

after_command cmd_continue(text_view) {
    sync_dismiss_idle_servers();
    if (!attempt([] { cmd_ws_op_preconditions(ws_obstacle::all); }) || !ed_may_leave_workspace(way_out::continued))
        return after_command::refused;
    const text before = sysfn_wsid_text();
    // Static, so it lasts from one )CONTINUE to the next. After a failure the next one saves with
    // ⎕SE; if that succeeds, the one after it saves the workspace alone again.
    static bool failed_before = false; // perhaps for the sake of ⎕SE: then it is tried again with it
    const saving way[] = {failed_before ? saving::with_session : saving::workspace};
    failed_before = !continue_in({}, way);
    if (failed_before) return after_command::refused;
    cmd_end_session({});
    // Reached only if cmd_end_session returns. By then continue_in may have renamed the workspace
    // to CONTINUE, so its former name is put back.
    sysfn_set_wsid_text(before); // the host doesn't let it end
    return after_command::next_line;
}

after_command cmd_copy(text_view arguments) {
    return cmd_run_reporting([&] { return wsfile_copy_command(arguments, protection::special_names); });
}
after_command cmd_pcopy(text_view arguments) {
    return cmd_run_reporting([&] { return wsfile_copy_command(arguments, protection::all_names); });
}

namespace {

after_command drop(text_view arguments) {
    text name;
    if (!cmd_get_argument_name(arguments, name)) return after_command::next_line;
    std::vector<text> files = sysfn_try_extensions(sysfn_ws_extensions(), name);
    // Leaves only workspace files, so )DROP can't delete a file of another kind that happens to
    // fit the name.
    std::erase_if(files, [](const text& file) { return !hook_is_session_file(nf_system_path(file)); });
    if (files.empty()) return answer_with(U"ws not found");
    // If several extensions fit, nothing is deleted; the user sees the files and has to name one
    // in full.
    if (files.size() > 1) {
        answer_with(U"Multiple possibilities:");
        for (const text& file : files) answer_with(U"  " + file);
        return after_command::refused;
    }
    // The error is read right after the failed deletion, before other calls can change it.
    if (!os_delete_file(nf_system_path(files[0]))) {
        io_write("not dropped: " + os_error_text(os_error()) + "\n");
        return after_command::refused;
    }
    io_write(os_time_text(os_system_time()));
    return after_command::next_line;
}

} // namespace

after_command cmd_drop(text_view arguments) {
    return cmd_run_reporting([&] { return drop(arguments); });
}

after_command cmd_wsid(text_view arguments) {
    text name;
    if (!cmd_get_argument_name(arguments, name)) return after_command::next_line;
    if (name.empty()) return answer_with(U"is " + shown_name());
    name = sysfn_with_default_extension(sysfn_ws_extensions(), name);
    if (!name_fits(name)) return after_command::next_line;
    // Taken before the name is set, as the answer tells the former one. No file is touched here:
    // only the name for later saves changes.
    const text before = shown_name();
    sysfn_set_wsid_text(name);
    return answer_with(U"was " + before);
}

after_command cmd_lib(text_view arguments) {
    constexpr std::size_t under_heading = 8;
    text folder;
    if (!cmd_get_argument_name(arguments, folder)) return after_command::next_line;
    // A given folder is listed alone, without heading or indent. Otherwise the search folders
    // follow, each under its name.
    if (!folder.empty()) {
        list_folder(nf_system_path(folder), 0);
        return after_command::next_line;
    }
    std::set<std::string> listed;
    for (const text& each : wsfile_search_folders()) {
        std::string path = os_full_path(nf_system_path(each)).value_or("");
        // With the final slash removed, /w/ and /w are the same entry in `listed`. The test of the
        // size keeps the root folder, which is nothing but a slash.
        if (path.size() > 1 && path.ends_with('/')) path.pop_back();
        // A folder without a full path has become empty and is skipped, and one that appears twice
        // in the search path is shown once.
        if (path.empty() || !listed.insert(path).second) continue;
        answer_with(nf_apl_name(path));
        list_folder(path, under_heading);
    }
    return after_command::next_line;
}

} // namespace zalvor
