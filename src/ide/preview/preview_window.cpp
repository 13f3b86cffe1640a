#include "ide/preview/preview_window.h"

#include "data/source/source_load.h"
#include "files/workspace/refusal.h"
#include "files/workspace/wsload.h"
#include "ide/documents/opening.h"
#include "ide/editor/editor_source.h"
#include "ide/explorer/explorer_frame.h"
#include "parts/event_pump.h"
#include "parts/scaling.h"
#include "platform/windows/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/file_names.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

struct preview {
    window_id frame = window_id::none, shown = window_id::none;
    std::u32string refusal; // why the file can't be shown
};
preview now;

void paint_refusal(canvas& on) {
    on.text(os_client_rect(now.frame), now.refusal, os_text_style(now.frame),
            {.across = alignment::centre, .down = alignment::centre});
}

reply preview_procedure(message& m) {
    return m.handle([&](msg::sized& to) { os_place_window(now.shown, rect::of(to.to)); },
                    [&](msg::focus_gained&) { os_set_focus(now.shown); },
                    [&](msg::paint& paint) {
                        if (now.shown == window_id::none) paint_refusal(paint.on);
                    },
                    [&](msg::close_asked&) { os_destroy_window(m.to); });
}

// Why not; empty: it has been loaded.
std::u32string load(const std::u32string& file) {
    const auto found = wsfile_open_on_path(file);
    if (!found) return U"ws not found.";
    try {
        wsfile_load(*found, after_load::stay_quiet);
        return {};
    } catch (const apl_error& error) {
        return ws_is_refusal(error) ? utf32_from_utf16(wsfile_message_text(error)) : U"ws too large.";
    }
}

void show_source(document& opened, bool) { now.shown = ed_create_pane(now.frame, opened); }

} // namespace

bool ph_preview(const std::string& file) {
    if (os_display() != display::desktop && os_display() != display::offscreen) return false;
    constexpr extent usual{900, 560};
    rt_no_gui = false;
    const std::u32string name = nf_apl_name(file);
    now.frame =
        os_create_window({.kind = window_kind::plain,
                          .place = rect::of({win_dpi_scale_always(usual.width), win_dpi_scale_always(usual.height)}),
                          .text = name.substr(name.rfind(U'/') + 1) + U" - Preview"},
                         preview_procedure);
    if (now.frame == window_id::none) return false;
    if (io_is_source_file(name)) {
        ed_show_window = show_source;
        ed_open_file(name, {.read_only = true});
    } else {
        const std::u32string refusal = load(name);
        if (refusal.empty())
            now.shown = expl_create_in(now.frame);
        else
            now.refusal = U"Could not load file: \"" + refusal + U"\"";
    }
    os_place_window(now.shown, os_client_rect(now.frame));
    os_show_window(now.shown, false);
    os_show_window(now.frame);
    evt_pump_until([] { return !os_is_window(now.frame); });
    return true;
}

} // namespace zalvor
