#include "ide/dialogs/apl_field.h"

#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "session/keys/desktop_keys.h"
#include "session/keys/function_keys.h"

namespace zalvor {

namespace {

struct apl_field {
    edit_key_hook first;
};

edit_control* field_of(window_id window) {
    auto* const combo = os_control<combo_control>(window);
    return combo ? combo->field() : os_control<edit_control>(window);
}

// Of a function key that is its text, without its commands.
std::u32string typed_by(keystroke pressed) {
    std::u32string text;
    if (ed_pfkey_play(sess_key_in_window(pressed)))
        while (const auto played = ed_pfkey_next())
            if (!ed_pfkey_play(*played) && *played >= key_code(U' ')) text += char32_t(*played);
    return text;
}

reply ide_edit_proc(message& m) {
    const auto* const press = m.as<msg::key_down>();
    if (!press) return m.pass();
    const edit_key_hook first = os_data<apl_field>(m.to).first;
    if (first && first(*press)) return 0;
    edit_control* const edit = field_of(m.to);
    const std::u32string text = edit ? typed_by({press->code, press->shift}) : std::u32string();
    if (text.empty()) return m.pass();
    edit->replace_selection(text);
    return 0;
}

} // namespace

void ide_edit_subclass(window_id edit, edit_key_hook first) {
    if (!os_is_window(edit)) return;
    const bool is_new = !os_find_data<apl_field>(edit);
    os_data<apl_field>(edit).first = std::move(first);
    if (!is_new) return;
    os_push_procedure(edit, ide_edit_proc);
    os_set_font(edit, ide_dialog_apl_font());
}

font ide_dialog_apl_font() {
    const font usual = os_usual_font();
    if (!usual) return usual;
    static const font made = os_make_font({.face = U"DejaVu Sans Mono", .height = -usual->metrics().em, .fixed = true});
    return made;
}

} // namespace zalvor
