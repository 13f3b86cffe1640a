/*
 * Keeps the texts of refusals and turns a refusal back into a message for the user. Code that
 * refuses signals an error that carries only a reason, perhaps with a detail and a system error
 * number. A command that catches an error asks whether its reason has a text here, and if so shows
 * that text with the detail and the system's explanation filled in. An error without a text here
 * is no refusal, and commands let it go on.
 */
#include "files/workspace/refusal.h"

#include "runtime/files/native_ties.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

// An error is a refusal if its message is among these. So each reason that ws_refuse is given needs a row.
constexpr struct {
    // The key of the search. It finds the first row with this reason, so a second one for the same
    // reason would have no effect, and the order of the rows is otherwise free.
    why::number reason;
    // A format for rt_qprintf. One that begins with a space continues the name of a file, which
    // the caller has to write first.
    const char16_t* text;
} texts[] = {
    {why::windows_are_open, u"Cannot perform operation with trace/edit windows open."},
    {why::variables_are_shared, u"Cannot perform operation with variables shared."},
    {why::session_namespace_has_external_connection,
     u"Cannot perform operation with connection to external object in session namespace."},
    {why::in_session_namespace, u"Cannot perform operation from within session namespace."},
    {why::state_indicator_contains_session_namespace,
     u"Cannot perform operation with session namespace in the state indicator."},
    {why::ole_clients_are_attached, u"Cannot perform operation with OLE clients attached."},
    {why::threads_are_running, u"Cannot perform operation with threads running."},
    {why::mapped_files_are_present, u"Cannot perform operation with mapped files present."},
    {why::root_is_referenced_by_session_namespace,
     u"Cannot perform operation when # is referenced by session namespace.%ls"},
    {why::session_namespace_is_referenced_by_root,
     u"Cannot perform operation when session namespace is referenced by #.%ls"},
    {why::external_calls_are_active,
     u"Cannot perform operation with calls to or from external functions or certain callbacks."},
    {why::there_are_pendent_compiled_functions, u"Cannot perform operation with pendent compiled functions."},
    {why::external_workspace_is_present, u"Cannot perform operation with external workspace."},
    {why::workspace_file_exists, u"Can't save over non-workspace."},
    {why::file_exists_and_is_no_workspace, u"You would overwrite a file which is not a WS or a SESSION."},
    {why::workspace_file_not_created, u"Can't save - file could not be created."},
    {why::open_file_limit_has_been_reached, u"Can't save - limit of open files already reached"},
    {why::workspace_write_failed, u"Can't save - write failed (disk full?)."},
    {why::workspace_not_found, u"ws not found."},
    {why::file_is_no_workspace, u" is not a ws."},
    {why::workspace_too_large, u"ws too large."},
    {why::session_object_shares_variable,
     u"Can't load with connection to shared or external variable in session object."},
    {why::insufficient_resources, u"insufficient resources."},
    {why::workspace_is_of_later_version, u"this WS requires a later version of the interpreter."},
    {why::dm_references_session_namespace, u"Can't save whilst ⎕DM contains references to session namespace"},
    {why::workspace_was_saved_by_another_session,
     u"Not saved, another session has saved it meanwhile. Use -force to overwrite"},
    {why::external_workspace_already_exists, u"External workspace must not already exist."},
    {why::workspace_load_failed, u"Workspace cannot be loaded"},
    {why::workspace_predates_version_11_0, u"Cannot load workspaces that are earlier than version 11.0"},
    {why::workspace_references_externalised_data, u"Workspace references externalised data"},
    {why::workspace_stack_is_of_old_version,
     u"This version %d.x workspace contains an unsupported execution stack. In order\n"
     u"to load it, first remove the stack using )XLOAD, )RESET and )SAVE using a\n"
     u"suitable earlier version of the interpreter. If you have none, please contact support."},
};

// Null tells that the message is not a refusal; ws_is_refusal rests on that.
const char16_t* text_of(std::uint32_t message) {
    const auto row = std::ranges::find(texts, message, [](const auto& r) { return r.reason; });
    return row == std::end(texts) ? nullptr : row->text;
}

} // namespace

// Takes no error number, so it has to be called before another system call can replace the error
// that is meant.
void ws_refuse_for_system(why::number reason, source_place where) {
    err_signal(err::domain, reason, {}, nf_os_error_extra(), where);
}

// Goes by the message alone and not by the class of error, since insufficient_resources is
// signalled as a LIMIT ERROR and the others as DOMAIN ERROR.
bool ws_is_refusal(const apl_error& error) { return text_of(error.message) != nullptr; }

// refusal.text takes the place of %ls, and also of %d.
std::u16string wsfile_message_text(const apl_error& refusal) {
    // Only for errors that pass ws_is_refusal: for others text_of gives null, and there is no
    // format to fill in.
    const std::u16string text = rt_qprintf(text_of(refusal.message), refusal.text);
    // The system's error number is in the high 32 bits. An extra of 0x200000000 gives cause 2,
    // whose text is added after a space and closed with a full stop. ws_refuse passes 0, which
    // adds nothing.
    const int cause = int(refusal.extra >> 32);
    return cause == 0 ? text : text + u' ' + utf16_from_utf8(os_error_text(cause)) + u'.';
}

} // namespace zalvor
