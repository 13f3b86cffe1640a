// ⎕KL, which tells the key for a command (⎕KL'ER' is Enter), and what keys mean on a form of ⎕SR.
#include "gui/screens/qsr.h"

#include "gui/screens/form_display.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "session/keys/key_names.h"

namespace zalvor {

namespace {

held scr_kl_one(held name) { // a name without a key stands for itself
    if (name->rank() > 1) err_signal(err::rank);
    if (!name->is_character() && name->item_count() != 0) err_signal(err::domain);
    const std::u32string text = pock_to_u32(name.get());
    const std::u32string label = text.empty() ? text : sess_key_text_for_name(text);
    return pock_from_u32str(label.empty() ? text : label);
}

} // namespace

action scr_kl() {
    if (!reg.right->is_array()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (!reg.right->is_nested()) return give(scr_kl_one(reg.right.value));
    temp_entry labels{
        pock_vector_of(reg.right->item_count(), [](word i) { return scr_kl_one(reg.right->items()[i]); })};
    if (reg.right->rank() == 1) return give(labels.give());
    pocket* const scalar = pock_new(element_type::nested, 0, 1);
    *scalar->items() = pock_share(labels->items()[0]);
    return give(scalar);
}

// What these keys do on a form; all others mean what they do elsewhere.
key_code scr_code_of_key(keystroke pressed) {
    constexpr shift_state with_shift{.shift = true};
    if (pressed == keystroke{key::escape}) return keycmd::exit;
    if (pressed.code == key::tab && pressed.shift == with_shift) return keycmd::back_tab;
    if (pressed.character == U' ') return keycmd::destructive_space;
    if (pressed == keystroke{key('L'), {.control = true}}) return keycmd::screen_redraw; // as at the prompt
    const key_code command = sess_command_for_key(pressed);
    return command == keycmd::unbound && pressed.character != 0 ? key_code(pressed.character) : command;
}

} // namespace zalvor
