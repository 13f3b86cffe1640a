/*
 * Asks how a program is to be made of the workspace, checks the answers, has it built and tells
 * the user how that went. The dialog's items are bound to a bound_options and two local variables;
 * choosing another kind adapts the file name, the version and which fields are enabled. OK gets
 * through once the fields have passed their check, and the flags are then worked out from the
 * answers. Making the same again takes the latest options straight to the build, without the
 * dialog.
 */
#include "ide/binding/bind_dialog.h"

#include "codes/err.h"
#include "core/errors/qem.h"
#include "files/bound/bound_writer.h"
#include "gui/objects/object.h"
#include "ide/binding/version_editor.h"
#include "ide/dialogs/dialog_table.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/stock_boxes.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/windows/companions.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/files/file_io.h"
#include "runtime/files/file_names.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::u32string_view title = U"Create bound file";

enum : int {
    target_field = 100,
    browse_target,
    kind_list,
    command_field,
    icon_field,
    browse_icon,
    runtime_box,
    signing_key_field,
    browse_key,
    version
};

// A row of the kind list is an index into this array, so the order has to be that of the texts in
// bind_table. A kind added here needs its text there at the same place.
constexpr bound_kind offered_kinds[] = {bound_kind::native_exe, bound_kind::standalone_exe, bound_kind::library,
                                        bound_kind::out_of_process_server};

void tell_owner(window_id owner, std::u32string text, box_icon icon = box_icon::error) {
    dlg_message_box(owner, {.caption = std::u32string(title), .text = std::move(text), .icon = icon});
}

// The folder is taken to be the leading part of the field's text, so what follows its length is
// the name. While the file box is open the dialog may go, hence the test before the field is
// written. Cancelling leaves the field as it was.
void browse(window_id dialog, int field, file_box_plan plan) {
    const std::u32string now = dlg_text(dialog, field);
    plan.folder = os_folder_of(now);
    plan.name = now.substr(plan.folder.size());
    const auto chosen = dlg_answer_of(os_file_box(dialog, plan));
    if (chosen && !chosen->paths.empty() && os_is_window(dialog)) dlg_set_text(dialog, field, chosen->paths.front());
}

void browse_for_target(window_id dialog) {
    browse(dialog, target_field, {.purpose = file_purpose::save, .title = std::u32string(title)});
}

void browse_for_icon(window_id dialog) {
    browse(dialog, icon_field,
           {.purpose = file_purpose::open,
            .title = U"Select Icon",
            .filters = {{U"Icon files", U"*.ico;*.png"}, {U"All Files", U"*"}},
            .must_exist = true});
}

void browse_for_key(window_id dialog) {
    browse(dialog, signing_key_field,
           {.purpose = file_purpose::open,
            .title = U"Select Key File",
            .filters = {{U"Key Files", U"*.snk;*.pfx"}, {U"All Files", U"*"}},
            .must_exist = true});
}

// The test is to open the file, so one that exists but may not be read fails too.
bool is_readable(const std::u32string& name) {
    return bool(open_file(os_open(nf_system_path(name), open_for::reading)));
}

// The status comes first, since the size says how much to read and anything but a regular file is
// turned down unread. A short read fails just as contents that cannot be decoded as an image.
bool is_picture(const std::u32string& name) {
    const open_file file(os_open(nf_system_path(name), open_for::reading));
    const auto status = file ? os_status(file) : std::nullopt;
    if (!status || status->kind != file_kind::regular) return false;
    std::string contents(status->size, '\0');
    return nf_read_all(file, contents.data(), contents.size()) == status->size && os_decode_image(contents);
}

// Asks only if something has that name already; a new name passes without a question. Closing the
// box with anything but Yes counts as a refusal.
bool may_replace(window_id dialog, const std::u32string& target) {
    if (!os_status(nf_system_path(target))) return true;
    const std::u32string text = target + U" already exists.\nDo you want to replace it?";
    return dlg_message_box(dialog, {.caption = std::u32string(title),
                                    .text = text,
                                    .buttons = box_buttons::yes_no,
                                    .icon = box_icon::warning}) == box_result::yes;
}

// Without a choice the list answers with a negative row, which becomes row 0, the first of the
// offered kinds.
bound_kind chosen_kind(window_id dialog) { return offered_kinds[std::max(dlg_chosen(dialog, kind_list), 0)]; }

// False: the user has been told why, and the fault has the focus.
bool bind_check_fields(window_id dialog) {
    // A field that does not belong to the chosen kind counts as empty: a library has no icon and
    // the other kinds have no key. What was left in such a disabled field therefore cannot hold up
    // the dialog.
    const bool signs = chosen_kind(dialog) == bound_kind::library;
    const std::u32string target = dlg_text(dialog, target_field), icon = signs ? U"" : dlg_text(dialog, icon_field),
                         key = signs ? dlg_text(dialog, signing_key_field) : U"";
    // The first fault ends the chain, so the user gets one message at a time. The question about
    // replacing comes last, and is put only when nothing else is wrong.
    int fault = 0;
    if (target.empty() || target.ends_with(U'/'))
        fault = target_field, tell_owner(dialog, U"The file name is missing.");
    else if (!icon.empty() && !is_picture(icon))
        fault = icon_field, tell_owner(dialog, U"Specified icon file does not exist");
    else if (!key.empty() && !is_readable(key))
        fault = signing_key_field, tell_owner(dialog, U"Specified key file does not exist");
    else if (!may_replace(dialog, target))
        fault = target_field;
    // The boxes above let other messages run, so the dialog is looked for again before the focus
    // is set.
    if (fault != 0 && os_is_window(dialog)) os_set_focus(dlg_item(dialog, fault));
    return fault == 0;
}

// The file's name ends as the kind wants it, and a version that nobody has changed is of that kind too.
void take_kind(window_id dialog, bound_options& options) {
    constexpr std::u32string_view extension = U".dll";
    // This has to be found out before the kind changes, because the usual version depends on the
    // kind. A version that the user has edited is kept.
    const bool had_usual_version = options.version == bind_usual_version(options.kind);
    options.kind = chosen_kind(dialog);
    if (had_usual_version) options.version = bind_usual_version(options.kind);
    std::u32string name = dlg_text(dialog, target_field);
    const bool is_library = options.kind == bound_kind::library;
    // The icon and runtime items go with programs, the key items with a library. bind_table sets
    // the same states for the start, so the two have to agree.
    for (const int id : {icon_field, browse_icon, runtime_box}) dlg_enable_item(dialog, id, !is_library);
    for (const int id : {signing_key_field, browse_key}) dlg_enable_item(dialog, id, is_library);
    // Past this line the ending is known to be wrong for the kind: "tool" becomes "tool.dll" for a
    // library, and "tool.dll" becomes "tool" for the others. An empty name or a bare folder is
    // left for bind_check_fields to complain about.
    if (name.empty() || name.ends_with(U'/') || name.ends_with(extension) == is_library) return;
    dlg_set_text(dialog, target_field,
                 is_library ? name + std::u32string(extension) : name.substr(0, name.size() - extension.size()));
}

// The items are bound to the caller's variables, so these have to live for as long as the dialog
// runs.
dialog_table bind_table(bound_options& options, int& kind, bool& runtime) {
    const auto file_row = [](int field, std::u32string& text, int browse_button, bool enabled = true) {
        return item::row({item::of(item_kind::field, field).bound(text).sized(44).disabled(!enabled),
                          item::button(browse_button, U"Browse...").disabled(!enabled)});
    };
    const bool is_library = options.kind == bound_kind::library;
    return {
        .title = std::u32string(title),
        .contents = item::column(
            {item::grid(
                 {item::pair(U"&File name", file_row(target_field, options.target, browse_target)),
                  item::pair(U"File &type",
                             item::choice(kind_list, {U"Bound Executable (uses the interpreter library)",
                                                      U"Standalone Executable (includes the interpreter)",
                                                      U"Microsoft .NET Assembly", U"Out of Process COM Server"})
                                 .bound(kind)),
                  item::pair(U"&Command line", item::of(item_kind::field, command_field).bound(options.command_line)),
                  item::pair(U"&Icon file", file_row(icon_field, options.icon, browse_icon, !is_library)),
                  item::pair(U"Sign with &key file",
                             file_row(signing_key_field, options.key_file, browse_key, is_library))}),
             item::of(item_kind::check_box, runtime_box, U"&Runtime application: an error ends it")
                 .bound(runtime)
                 .disabled(is_library),
             item::row({item::button(version, U"&Version..."), dialog_item{}, item::ok(), item::cancel()})}),
        .remembered_as = "BindDialog",
        .first_focus = target_field};
}

// Even a cancelled dialog may have changed the kind and version in the options, as take_kind
// writes there at once. The caller therefore passes a copy that it can drop.
bool bind_save_dialog(window_id owner, bound_options& options) {
    // Kinds that serve objects share one row of the list, and the search below has to find that
    // row.
    if (bind_serves_objects(options.kind)) options.kind = bound_kind::out_of_process_server;
    // The row to start with: a library, third in the array, gives 2.
    int kind = int(std::ranges::find(offered_kinds, options.kind) - offered_kinds);
    bool runtime = options.flags & bound_flag::runtime;
    const int pressed = dlg_run(owner, bind_table(options, kind, runtime), [&](message& m) {
        return m.handle([&](msg::selection_changed&) { take_kind(m.to, options); },
                        [&](msg::clicked& it) {
                            const window_id dialog = m.to;
                            const int id = os_window_number(it.from);
                            // OK first adapts the name, so that the check looks for the file that
                            // will really be written. If the check fails, the click is not passed
                            // on and the dialog stays open for a correction.
                            if (id == dialog_button::ok) take_kind(dialog, options);
                            if (id == dialog_button::ok && !bind_check_fields(dialog)) return reply(0);
                            const reply given = m.pass();
                            if (id == browse_target) browse_for_target(dialog);
                            if (id == browse_icon) browse_for_icon(dialog);
                            if (id == browse_key) browse_for_key(dialog);
                            if (id == version) bind_edit_version_info(dialog, options.version, options.kind);
                            return given;
                        });
    });
    if (pressed != dialog_button::ok) return false;
    // The list's bound variable now holds the final row. The version is compared before the kind
    // is replaced, for the same reason as in take_kind.
    const bool has_usual_version = options.version == bind_usual_version(options.kind);
    options.kind = offered_kinds[std::max(kind, 0)];
    if (has_usual_version) options.version = bind_usual_version(options.kind);
    // Sets or clears one flag and leaves the others as the options had them.
    const auto set = [&](std::uint32_t flag, bool on) { on ? options.flags |= flag : options.flags &= ~flag; };
    set(bound_flag::runtime, runtime);
    set(bound_flag::has_key_file, options.kind == bound_kind::library && !options.key_file.empty());
    return true;
}

// What the program's windows need where there is no interpreter.
std::u32string note_on_windows(const bound_options& built) {
    // The other kinds get no note, so their message ends after the file name.
    if (built.kind != bound_kind::standalone_exe) return {};
    const std::u32string half = utf32_from_utf8(qt_companion);
    switch (bind_windows_half(built)) {
    case windows_half::missing: return U"\n\nIts windows need " + half + U", which could not be written beside it.";
    case windows_half::of_another_build:
        return U"\n\nIts windows need " + half + U". The one beside it is of another build, and stays as it is.";
    case windows_half::fits: break;
    }
    return U"\n\nWhere you take it, its windows need " + half + U", which lies beside it, and Debian's packages " +
           utf32_from_utf8(qt_packages) + U".";
}

// There are three ends: a build that succeeds, one that answers false, and one that throws an
// error whose text is shown.
void build_and_tell(window_id owner, const bound_options& options) {
    bool built = false;
    try {
        built = bind_build(options);
    } catch (const apl_error& error) {
        // An error that is a request is not for the user to read; it goes on to the caller.
        if (error.is_request()) throw;
        // If the error brings no text of its own, the general one for its number is shown.
        const std::u16string why = dmx_message_text(error.message, error.text);
        return tell_owner(owner, utf32_from_utf16(why.empty() ? sysfn_error_message(error.number) : why));
    }
    const std::u32string success =
        bind_serves_objects(options.kind)
            ? U"Out of Process server registered successfully."
            : U"File " + options.target + U" successfully created." + note_on_windows(options);
    if (built) return tell_owner(owner, success, box_icon::information);
    tell_owner(owner, U"Could not create file " + options.target + U".");
}

} // namespace

void bind_create_command(window_id owner) {
    bound_options options = bind_options_get();
    const auto has = [](gui_class wanted) {
        return std::ranges::any_of(gui_all_objects(), [&](object_number object) { return gui_is(object, wanted); });
    };
    // The objects in the workspace suggest a kind only while there are no latest options. If both
    // classes are present, the .NET type decides.
    if (!bind_latest_options() && has(gui_class::net_type))
        options.kind = bound_kind::library;
    else if (!bind_latest_options() && has(gui_class::ole_server))
        options.kind = bound_kind::out_of_process_server;
    if (bind_save_dialog(owner, options)) build_and_tell(owner, options);
}

// No dialog also means no question from may_replace before the file is made again.
void bind_reexport_command(window_id owner) {
    const auto latest = bind_latest_options();
    if (!latest) return bind_create_command(owner);
    build_and_tell(owner, *latest);
}

} // namespace zalvor
