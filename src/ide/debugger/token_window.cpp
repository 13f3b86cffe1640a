/*
 * Shows the numbers of the tokens in the pool, joined with commas, in a read-only text field. The
 * field is filled once when it is created and again at each notice about tokens, so dbg_show_tpool
 * has nothing to refresh.
 */
#include "ide/debugger/token_window.h"

#include "codes/ide_notices.h"
#include "core/threads/token_pool.h"
#include "ide/debugger/tool_pane.h"
#include "ide/dialogs/apl_field.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

#include <optional>

namespace zalvor {

namespace {

constexpr dock_id tpool_dock = session_docks | 0x400;

void show_tokens(window_id text) {
    std::string all;
    for (const std::int32_t token : thr_pool_tokens()) all += (all.empty() ? "" : ",") + std::to_string(token);
    // The text is set only when it differs, as setting it would put the caret and the scrolling
    // back to the start.
    if (const std::u32string now = utf32_from_utf8(all); os_text(text) != now) os_set_text(text, now);
}

window_id create_text(window_id parent) {
    const window_id text = os_create_window({.kind = window_kind::text_edit, .parent = parent, .visible = true}, {});
    os_set_font(text, ide_dialog_apl_font());
    if (auto* const control = os_control<edit_control>(text)) {
        edit_options options = control->options();
        options.read_only = true;
        control->set_options(options);
    }
    os_data<std::optional<notice_listener>>(text).emplace(notice::tokens, [text](unsigned) { show_tokens(text); });
    // Notices tell of later changes only, so the tokens already there are shown here.
    show_tokens(text);
    return text;
}

} // namespace

void dbg_register_token_pool() {
    tool_register({.id = tpool_dock, .title = U"Token Pool", .size = {320, 120}, .create_content = create_text});
}

void dbg_show_tpool() { tool_show(tpool_dock); }

} // namespace zalvor
