/*
 * Takes the failures of a load through a hook, joins them into one text and queues the work of
 * showing it. The dialog then runs from the queue, and its procedure prepares the text area when
 * the dialog is shown.
 */
#include "ide/dialogs/rebuild_errors.h"

#include "gui/making/saved/object_rebuild.h"
#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/documents/commands/command_queue.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

namespace zalvor {

namespace {

constexpr int names = 101;

reply win_rebuild_errors_dialog_proc(message& m) {
    // The items exist by the time the dialog is shown, so the edit control can be set up here; if
    // it is not found, this is skipped.
    if (m.as<msg::shown>())
        if (auto* const edit = os_control<edit_control>(dlg_item(m.to, names))) {
            edit_options options = edit->options();
            options.read_only = true;
            // One failure stays on one line, and a long one is reached by the horizontal bar.
            options.wrap = false;
            options.horizontal_bar = options.vertical_bar = bar_policy::when_needed;
            edit->set_options(options);
            os_set_font(dlg_item(m.to, names), ide_dialog_apl_font());
        }
    return m.pass();
}

// The item is bound to this function's own copy of the text, which outlives the dialog because
// dlg_run returns after its end. Close is a cancel button, so nothing is written back.
void win_report_rebuild_errors(std::u32string text) {
    constexpr int wide = 76, high = 12;
    const dialog_item lines = item::of(item_kind::text_area, names).bound(text).sized(wide, high).growing();
    dlg_run(ctl_dock_session_frame,
            {std::u32string(product_title) + U" Load Error",
             item::column({item::label(U"The following objects could not be rebuilt:"), lines,
                           item::buttons({item::cancel(U"Close")})}),
             "Rebuild Errors"},
            win_rebuild_errors_dialog_proc);
}

// The load must end first, or the dialog would serve windows of objects that are not whole yet.
void report_later(const std::vector<std::u16string>& failures) {
    std::u32string text;
    // A line break goes in only once there is text before it.
    for (const std::u16string& line : failures) text += (text.empty() ? U"" : U"\n") + utf32_from_utf16(line);
    // The work owns its text, since it runs after this call and cannot rely on `failures` still
    // being there.
    ed_queue_work([text = std::move(text)] { win_report_rebuild_errors(text); });
}

} // namespace

// Sets the hook for later failures, so it has to be called before the load whose failures are to
// be shown this way.
void win_report_rebuild_errors_here() { gui_rebuild_failures_shown = report_later; }

} // namespace zalvor
