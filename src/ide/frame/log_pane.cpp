#include "ide/frame/log_pane.h"

#include "ide/colours/schemes.h"
#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/edit_keys.h"
#include "ide/editor/editor_frame.h"
#include "ide/frame/log_window_keys.h"
#include "ide/frame/session_ibeams.h"
#include "ide/help/help.h"
#include "ide/panes/edited_pane.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/spoken_pane.h"
#include "ide/panes/text_painter.h"
#include "ide/session/interrupting.h"
#include "ide/session/session_menu.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "platform/windows/meanwhile.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "session/colouring/colour_codes.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"
#include "session/log/log_colours.h"

namespace zalvor {

namespace {

struct bar_may_change {};

class log_source final : public edited_source, public session_face {
    session_log& log;
    int room_before = margin(); // the margin's width when the log was last painted
    text_selection copied;      // at the latest Ctrl+C
    key_code latest = keycmd::no_key;
    std::u32string to_speak; // printed since the log was painted

  public:
    window_id pane = window_id::none;
    explicit log_source(session_log& shown) : edited_source(shown.text), log(shown) { sess_add_face(*this); }
    ~log_source() override { sess_remove_face(*this); }

    std::vector<key_code> codes_of(const msg::key_down& press) const override {
        constexpr shift_state ctrl{.control = true}, ctrl_shift{.shift = true, .control = true};
        const bool is_ours = sess_command_for_key({press.code, press.shift}) == keycmd::unbound;
        const auto is = [&](char letter, shift_state with) {
            return is_ours && press.code == key_of(letter) && press.shift == with;
        };
        if (is('Z', ctrl)) return {logcmd::take_back};
        if (is('Z', ctrl_shift) || is('Y', ctrl)) return {logcmd::do_again};
        return edited_source::codes_of(press);
    }

    // Text that is selected is copied; whoever presses the key once more wants to interrupt. The key that selects may
    // still wait behind a line that was typed ahead.
    void copy_or_interrupt(key_code before) {
        const bool has_news = !text.selection.empty() && (text.selection != copied || sess_is_typing());
        if (!has_news && !sess_selects(before)) return swin_interrupt_by_ctrl_c();
        copied = text.selection;
        pane_holds_selection = false;
        evt_push_input_key(keycmd::copy);
    }

    // Keys wait in order, also while APL computes. What interrupts it cannot wait.
    void key(key_code code) override {
        const key_code before = std::exchange(latest, code);
        if (code == keycmd::weak_interrupt) return swin_weak_interrupt();
        if (code == keycmd::strong_interrupt) return swin_strong_interrupt();
        if (code == keycmd::copy) return copy_or_interrupt(before);
        if (code == keycmd::paste) return paste(os_clipboard_text().value_or(U"")); // as it is now
        if (code == keycmd::exit && !text.selection.empty()) return ed_select_nothing(text);
        if (code == keycmd::go_to_line) return go_to_line();
        if (ed_leads_elsewhere(code) && ed_log_key(code)) return; // at once: the next keys are for the other window
        code < 0 ? evt_push_input_key(code) : evt_push_char_key(char32_t(code));
    }
    void go_to_line() {
        const std::optional<int> line = swin_ask_line(pane, text.last_line());
        if (!line) return;
        ed_select_nothing(text);
        ed_set_cursor(text, {*line, 0});
        ed_show_cursor(text);
    }
    void paste(std::u32string_view pasted) override { sess_paste_in_turn(std::u32string(pasted)); }
    // What is pasted over an answer is meant for the line that is being typed, as on a terminal.
    void paste_at(text_place at, std::u32string_view pasted) override {
        const auto is_typed = [&](int line) {
            return line == log.head() || log.text.lines[line].marks & log_mark::changed;
        };
        ed_select_nothing(text);
        if (is_typed(at.line))
            ed_set_cursor(text, {at.line, std::min(at.column, text.lines.length(at.line))});
        else if (!is_typed(text.cursor.line))
            evt_push_input_key(keycmd::down_limit);
        paste(pasted);
    }
    std::int64_t oldest_number() const override { return log.oldest_number; }
    int line_seen_at(int row) const override {
        if (!os_seen_log) return line_at(row);
        const std::int64_t number = std::min(os_seen_log->first_line + row, os_seen_log->last_line);
        if (os_seen_log->has_prompt && number == os_seen_log->last_line) return log.head(); // the prompt goes down
        return int(std::max<std::int64_t>(0, number - log.oldest_number));
    }
    // On the last line he wants to type, even if an answer stands there by now.
    text_place typed_at(text_place clicked) const {
        const bool was_last = os_seen_log && clicked.line + log.oldest_number == os_seen_log->last_line;
        return {was_last ? log.head() : clicked.line, clicked.column};
    }
    void select(const text_selection& wanted) override {
        wanted.empty() ? ed_select(text, {typed_at(wanted.end), typed_at(wanted.end)}) : ed_select(text, wanted);
    }
    void click(text_place at, int clicks) override {
        latest = keycmd::no_key; // what a key had selected is no longer meant
        edited_source::click(clicks == 1 ? typed_at(at) : at, clicks);
        if (clicks == 2) evt_push_input_key(keycmd::edit);
    }
    void drop_selection(text_place at, bool) override { sess_move_text(log, at, true); } // a log gives copies
    void fitted(cell_count fit) override {
        if (text.view.columns != fit.columns) os_post(pane, bar_may_change{});
        sess_resize(log, fit.rows, fit.columns);
    }
    void ask_menu(point on_screen) override { swin_show_context_popup(on_screen); }
    void ask_help() override { win_help_at_cursor(); }
    void focus_changed(bool gained) override {
        if (!gained && swin_drops_typed_ahead) evt_clear_keys();
    }
    void written(std::u32string_view more) override {
        constexpr std::size_t worth_hearing = 10'000; // nobody listens to the rest of a long output
        if (!os_has_reader()) return;
        to_speak += more.substr(more.size() - std::min(more.size(), worth_hearing));
        if (to_speak.size() > worth_hearing) to_speak.erase(0, to_speak.size() - worth_hearing);
    }
    void painting() override {
        sess_log_seen();
        os_shown_log = {log.oldest_number + text.view.top, log.oldest_number + log.head(), sess_is_typing()};
        if (!to_speak.empty()) os_speak_printed(pane, std::exchange(to_speak, {}));
        if (std::exchange(room_before, margin()) != margin()) os_post(pane, msg::sized{os_client_rect(pane).size()});
        if (!os_style(pane).horizontal_bar && has_long_lines()) os_post(pane, bar_may_change{});
    }

    // Lines may have been written when there was more room. Their bar comes with the first one that shows, and goes
    // only with a new room or a new input: the log must not jump while it rolls by.
    int widest_in_view() const {
        int widest = text.cursor.column; // it may stand behind its line
        for (int row = 0; row < text.view.rows; ++row)
            if (const int line = line_at(row); line >= 0 && line < lines())
                widest = std::max(widest, text.lines.length(line));
        return widest;
    }
    bool has_long_lines() const { return widest_in_view() > text.view.columns; }
    text_reach reach(direction along) const override {
        if (along == direction::vertical) return edited_source::reach(along);
        return {text.view.left, std::max(text.view.left + text.view.columns, widest_in_view() + 1)};
    }
    void take_bar() {
        window_style style = os_style(pane);
        style.horizontal_bar = has_long_lines();
        if (!style.horizontal_bar) ed_scroll_to(text, text.view.top, 0);
        os_set_style(pane, style);
    }

    const colour_set& colours() const override { return ide_colours(colours_for::session); }
    std::uint32_t completes() const override { return completing::names | completing::in_session; }
    colour_class plain() const override { return colour_class::session; }
    void colour_line(int line, text_range columns, coloured_line& row) const override {
        const bool is_input = log.text.lines[line].marks & log_mark::changed;
        row.rest = is_input ? colour_class::session_input : colour_class::session;
        if (const std::vector<colour_code>* const codes = sess_colours_in_log(log, line))
            row.colours = sess_colour_map_line(*codes, std::size_t(columns.from), row.text.size(), row.rest);
    }

    // What is typed while APL computes is seen behind its output.
    coloured_line row(int in_view, text_range columns) override {
        coloured_line shown = edited_source::row(in_view, columns);
        if (sess_is_typing() || line_at(in_view) != log.head()) return shown;
        const std::u32string ahead = evt_text_typed_ahead();
        const int place = log.text.lines.length(log.head()) - columns.from;
        if (ahead.empty() || place < 0 || place != int(shown.text.size())) return shown;
        shown.colours.resize(shown.text.size(), shown.rest);
        shown.text += ahead.substr(0, std::size_t(std::max(0, columns.to - columns.from - place)));
        shown.colours.resize(shown.text.size(), colour_class::comment);
        return shown;
    }

    // Only a session in which functions are typed line by line has a margin.
    int margin() const override { return cfg_options.line_editor ? swin_fonts().cell.width : 0; }
    void paint_margin(canvas& on, rect place, int row) override {
        const int line = line_at(row);
        const bool is_there = line >= 0 && line < lines();
        const auto [mark, colour] = is_there ? sess_margin_mark(log, line) : margin_mark{U' ', plain()};
        on.fill(place, colours()[plain()].ground);
        swin_draw_cells(on, place.corner(), std::u32string_view(&mark, 1),
                        {swin_fonts().regular, colours()[colour].ink});
    }

    void accepted(std::u32string_view) override {
        swin_line_begins();
        if (os_style(pane).horizontal_bar && !has_long_lines()) os_post(pane, bar_may_change{});
    }
    void lines_changed(row_range) override { win_invalidate_from_row(pane, 0); }
    std::optional<box_choice> question(const message_box_plan& plan) override { return pane_ask(pane, plan); }
};

} // namespace

window_id swin_create_session_window(window_id parent) {
    session_log* const kept = sess_log(); // it outlives its window
    session_log& shown = kept ? *kept : sess_create_log();
    const auto source = std::make_shared<log_source>(shown);
    source->pane = pane_create({.parent = parent, .style = {.vertical_bar = true}, .visible = true}, source);
    os_push_procedure(source->pane, [log = source.get()](message& m) {
        return m.handle([&](bar_may_change&) { log->take_bar(); },
                        [&](dock_msg::cycling& it) { it.done = edfrm_go_on(nullptr, it.backwards); },
                        [&](dock_msg::reached& it) { it.refused = ed_is_waited_for(); });
    });
    pane_let_be_read(source->pane, shown.text, spoken_kind::printed);
    os_live_meanwhile(source->pane); // a log lies outside the workspace
    return source->pane;
}

} // namespace zalvor
