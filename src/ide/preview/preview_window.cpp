/*
 * Opens a frame window, fills it with one child or with the reason why there is none, and handles
 * events until the frame is gone or an interrupt is pending. A source file goes into a read-only
 * editor pane, anything else is loaded as a workspace and shown in an explorer. The editor pane is
 * made by show_source, which is installed as ed_show_window before the file is opened and finds
 * the waiting frame in frame_for_source.
 */
#include "ide/preview/preview_window.h"

#include "data/source/source_load.h"
#include "files/workspace/refusal.h"
#include "files/workspace/wsload.h"
#include "ide/documents/opening.h"
#include "ide/editor/editor_source.h"
#include "ide/explorer/explorer_frame.h"
#include "parts/event_pump.h"
#include "parts/scaling.h"
#include "platform/paths.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// Belongs to the frame window. The refusal is painted only while `shown` is none.
struct preview {
    window_id shown = window_id::none;
    std::u32string refusal; // why the file can't be shown
};

void paint_refusal(window_id frame, canvas& on) {
    on.text(os_client_rect(frame), os_data<preview>(frame).refusal, os_text_style(frame),
            {.across = alignment::centre, .down = alignment::centre});
}

reply preview_procedure(message& m) {
    // Read again for each message, because the frame exists before its child does.
    const window_id shown = os_data<preview>(m.to).shown;
    return m.handle([&](msg::sized& to) { os_place_window(shown, rect::of(to.to)); },
                    [&](msg::focus_gained&) { os_set_focus(shown); },
                    [&](msg::paint& paint) {
                        if (shown == window_id::none) paint_refusal(m.to, paint.on);
                    },
                    [&](msg::close_asked&) { os_destroy_window(m.to); });
}

// In the middle of the work area of the screen nearest to the origin. With an area of 1920 by 1040
// at 0, 0 and no scaling, the window starts at 510, 240.
rect usual_place() {
    constexpr extent usual{900, 560};
    const rect room = os_screen_nearest(point{}).work_area;
    const extent size{win_dpi_scale_always(usual.width), win_dpi_scale_always(usual.height)};
    return rect::at(room.centre() - rect::of(size).centre(), size);
}

// Why not; empty: it has been loaded.
std::u32string load(const std::u32string& file) {
    const auto found = wsfile_open_on_path(file);
    if (!found) return U"ws not found.";
    try {
        wsfile_load(*found, after_load::stay_quiet);
        return {};
    } catch (const apl_error& error) {
        // A refusal brings its own message; any other error of this type is reported as a lack of
        // room.
        return ws_is_refusal(error) ? utf32_from_utf16(wsfile_message_text(error)) : U"ws too large.";
    }
}

window_id open_frame(std::u32string_view title) {
    return os_create_window(
        {.kind = window_kind::plain, .place = usual_place(), .text = std::u32string(title) + U" - Preview"},
        preview_procedure);
}

// The child is recorded first, so that the frame's procedure can resize it and give it the focus,
// and shown before the frame, so that the frame doesn't appear empty.
void fill(window_id frame, window_id shown) {
    os_data<preview>(frame).shown = shown;
    os_place_window(shown, os_client_rect(frame));
    os_show_window(shown, false);
    os_show_window(frame);
}

// Good for one document: show_source takes it and leaves none, so a document opened later gets a
// new frame.
window_id frame_for_source = window_id::none; // else it gets one of its own
void show_source(document& opened, bool) {
    const window_id given = std::exchange(frame_for_source, window_id::none);
    const window_id frame = given == window_id::none ? open_frame(utf32_from_utf16(opened.name)) : given;
    fill(frame, ed_create_pane(frame, opened));
}

} // namespace

bool ph_preview(const std::string& file) {
    if (os_display() != display::desktop && os_display() != display::offscreen) return false;
    rt_no_gui = false;
    const std::u32string name = nf_apl_name(file);
    const window_id frame = open_frame(os_leaf_of(name));
    if (frame == window_id::none) return false;
    // Set for workspaces too, so that documents opened from the explorer come up in preview
    // frames.
    ed_show_window = show_source;
    // A source name without a file behind it is tried as a workspace, and so ends in a refusal if
    // none is found on the path.
    const bool is_source = io_is_source_file(name) && os_status(nf_system_path(name));
    std::u32string refusal;
    if (is_source) {
        frame_for_source = frame;
        ed_open_file(name, {.read_only = true});
    } else if (refusal = load(name); refusal.empty()) {
        fill(frame, expl_create_in(frame));
    } else {
        os_data<preview>(frame).refusal = U"Could not load file: \"" + refusal + U"\"";
        os_show_window(frame);
    }
    evt_pump_until([frame] { return !os_is_window(frame) || ws_interrupt_pending; });
    return true;
}

} // namespace zalvor
