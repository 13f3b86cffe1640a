/*
 * Lets a pane show the session log and sends what the user does there back to the session. One
 * object is both the pane's source and a face of the log: keys go from the pane into the input
 * queues, pastes, drops and new sizes go to the log's own functions, and a change in the log comes
 * back as a repaint. The object holds the log by reference, so the log must live longer than its
 * window.
 */
#include "ide/session/log_pane.h"

#include "gui/boxes/box_waiting.h"
#include "ide/colours/schemes.h"
#include "ide/dialogs/small_dialogs.h"
#include "ide/frame/interrupting.h"
#include "ide/frame/session_ibeams.h"
#include "ide/frame/session_menu.h"
#include "ide/panes/edited_pane.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_painter.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "session/colouring/colour_codes.h"
#include "session/colouring/log_colours.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"

namespace zalvor {

namespace {

class log_source final : public edited_source, public session_face {
    session_log& log;
    // The margin's width at the last painting, by which the next one notices a change.
    int room_before = margin(); // the text

  public:
    window_id pane = window_id::none;
    explicit log_source(session_log& shown) : edited_source(shown.text), log(shown) { sess_add_face(*this); }
    ~log_source() override { sess_remove_face(*this); }

    // Keys wait in order, also while APL computes. What interrupts it cannot wait.
    void key(key_code code) override {
        if (code == keycmd::weak_interrupt) return swin_weak_interrupt();
        if (code == keycmd::strong_interrupt) return swin_strong_interrupt();
        // With a selection, the same key falls through to the queue as an ordinary command.
        if (code == keycmd::copy && text.selection.empty()) return swin_interrupt_by_ctrl_c();
        if (code == keycmd::go_to_line) return go_to_line();
        // Commands have negative codes and characters don't: 65 is queued as the letter A.
        code < 0 ? evt_push_input_key(code) : evt_push_char_key(char32_t(code));
    }
    void go_to_line() {
        const std::optional<int> line = swin_ask_line(pane, text.last_line());
        if (!line) return;
        ed_select_nothing(text);
        ed_set_cursor(text, {*line, 0});
        ed_show_cursor(text);
    }
    void paste(std::u32string_view pasted) override { sess_paste(log, pasted); }
    void click(text_place at, int clicks) override {
        edited_source::click(at, clicks);
        // The command waits in the queue like a typed one, behind the keys that came before the
        // click.
        if (clicks == 2) evt_push_input_key(keycmd::edit);
    }
    void drop_selection(text_place at, bool) override { sess_move_text(log, at, true); } // a log gives copies
    void fitted(cell_count fit) override { sess_resize(log, fit.rows, fit.columns); }
    void ask_menu(point on_screen) override { swin_show_context_popup(on_screen); }
    void focus_changed(bool gained) override {
        if (!gained && swin_drops_typed_ahead) evt_clear_keys();
    }
    void painting() override {
        sess_log_seen();
        // The line editor's option may be switched between two paintings. The size message carries
        // the size that the pane already has, so that it is served again with the new margin. The
        // exchange keeps this to one message for each change.
        if (std::exchange(room_before, margin()) != margin()) os_post(pane, msg::sized{os_client_rect(pane).size()});
    }

    const colour_set& colours() const override { return ide_colours(colours_for::session); }
    std::uint32_t completes() const override { return completing::names | completing::in_session; }
    colour_class plain() const override { return colour_class::session; }
    void colour_line(int line, text_range columns, coloured_line& row) const override {
        const bool is_input = log.text.lines[line].marks & log_mark::changed;
        row.rest = is_input ? colour_class::session_input : colour_class::session;
        // Without codes for this line the row keeps the one colour class chosen above.
        if (const std::vector<colour_code>* const codes = sess_colours_in_log(log, line))
            row.colours = sess_colour_map_line(*codes, std::size_t(columns.from), row.text.size(), row.rest);
    }

    // Only a session in which functions are typed line by line has a margin.
    int margin() const override { return cfg_options.line_editor ? swin_fonts().cell.width : 0; }
    void paint_margin(canvas& on, rect place, int row) override {
        // Below the last line of the log a blank is drawn, so that no mark of an earlier painting
        // stays.
        const int line = line_at(row);
        const bool is_there = line >= 0 && line < lines();
        const auto [mark, colour] = is_there ? sess_margin_mark(log, line) : margin_mark{U' ', plain()};
        on.fill(place, colours()[plain()].ground);
        swin_draw_cells(on, place.corner(), std::u32string_view(&mark, 1),
                        {swin_fonts().regular, colours()[colour].ink});
    }

    void accepted(std::u32string_view) override { swin_line_begins(); }
    // The range is ignored: a change to one line repaints the pane from its top row.
    void lines_changed(row_range) override { win_invalidate_from_row(pane, 0); }
    std::optional<int> question(const message_box_plan& plan) override {
        // No choice means that the question ended without a button, which the caller must tell
        // apart from an answer.
        const auto choice =
            gui_ask_user(root_object, [&](window_id) { return os_message_box(pane_box_owner(pane), plan); });
        return choice ? std::optional(choice->button) : std::nullopt;
    }
};

} // namespace

window_id swin_create_session_window(window_id parent) {
    session_log* const kept = sess_log(); // it outlives its window
    // The pane is entered in the source after the window has been made: calls that come during its
    // creation still find none there.
    const auto source = std::make_shared<log_source>(kept ? *kept : sess_create_log());
    source->pane = pane_create({.parent = parent, .style = {.vertical_bar = true}, .visible = true}, source);
    return source->pane;
}

} // namespace zalvor
