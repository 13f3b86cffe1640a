/*
 * Turns a message box plan into a column of buttons with their explanations, runs it, and
 * translates the pressed number back into a position in the plan.
 */
#include "ide/dialogs/link_box.h"

#include "ide/dialogs/dialog_letters.h"
#include "ide/dialogs/dialog_table.h"
#include "platform/windows/screen.h"

namespace zalvor {

std::optional<box_choice> dlg_link_box(window_id owner, const message_box_plan& plan) {
    constexpr int first_button = 100, wrap_at = 64;
    bool checked = false;
    item::items lines;
    dialog_item check_box = item::of(item_kind::check_box, 0, plan.check_box).bound(checked), cancel;
    if (!plan.text.empty()) lines.push_back(item::label(dlg_plain_caption(plan.text)).sized(wrap_at));
    // The number carries the position: button 2 gets 102, and 102 - 100 is the answer. Starting at
    // 100 keeps clear of dialog_button's values.
    for (int i = 0; i < std::ssize(plan.buttons); ++i) {
        dialog_item button = item::ending(first_button + i, plan.buttons[i]);
        button.usual = i == plan.default_button;
        button.cancels = i == plan.escape_button;
        // The escape button leaves the column, without its explanation, and goes to the last row
        // beside the check box.
        if (button.cancels) {
            cancel = button;
            continue;
        }
        lines.push_back(button);
        if (i >= std::ssize(plan.explained) || plan.explained[i].empty()) continue;
        lines.push_back(item::label(dlg_plain_caption(plan.explained[i])).sized(wrap_at));
        lines.back().explains = true;
    }
    // A default item is mere space, so the row keeps its form.
    if (plan.check_box.empty()) check_box = {};
    lines.push_back(item::row({check_box, dialog_item{}, cancel}));
    // Who types on without having read it presses none of its many letters.
    const int pressed =
        dlg_run(owner, {.title = plan.title, .contents = item::column(lines), .letters_need_alt = true});
    // On the desktop, closing counts as the escape answer, with the check mark off; on other
    // displays it means that nobody answered.
    if (pressed == dialog_button::none && os_display() == display::desktop) // closed by its title bar
        return box_choice{plan.escape_button, false};
    if (pressed == dialog_button::none) return {};
    return box_choice{pressed - first_button, checked};
}

} // namespace zalvor
