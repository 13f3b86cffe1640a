/*
 * Opens the desktop's boxes for messages, files, fonts, colours and printing. Each function names
 * a backend method and passes its plan to show, which prepares the windows and returns a shared
 * state.
 */
#include "platform/windows/desktop/dialog.h"

#include "platform/windows/window_record.h"

namespace zalvor {

namespace {

template <class Choice, class... Wanted, class... Given>
dialog<Choice> show(dialog<Choice> (backend::*box)(window_peer*, Wanted...), window_id owner, const Given&... plan) {
    // This test comes before the_backend() is used without a check below.
    if (!os_can_make_windows()) return std::make_shared<dialog_state<Choice>>(true);
    // Mouse capture is given up before the box opens, so no window keeps the mouse from it.
    os_set_capture(window_id::none);
    const window_record* const top = find_real_window(os_top_level(owner));
    const dialog<Choice> shown = (the_backend()->*box)(top ? top->peer.get() : nullptr, plan...);
    // This pointer aims at the flag but shares ownership of the whole state, so the flag cannot
    // outlive the state it belongs to.
    end_with_the_display(std::shared_ptr<bool>(shown, &shown->ended));
    return shown;
}

} // namespace

dialog<box_choice> os_message_box(window_id owner, const message_box_plan& plan) {
    return show(&backend::message_box, owner, plan);
}

dialog<file_choice> os_file_box(window_id owner, const file_box_plan& plan) {
    return show(&backend::file_box, owner, plan);
}

dialog<font_choice> os_font_box(window_id owner, const font_choice& first, font_filter offered) {
    return show(&backend::font_box, owner, first, offered);
}

dialog<colour> os_colour_box(window_id owner, colour first, shared_colours own) {
    return show(&backend::colour_box, owner, first, own);
}

dialog<print_choice> os_print_box(window_id owner, const print_choice& first) {
    return show(&backend::print_box, owner, first);
}

} // namespace zalvor
