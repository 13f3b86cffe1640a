/*
 * Shows a document in a pane and turns what the user does there into work on that document. One
 * object stands between the two: the pane asks it for rows, tips and completions and hands it keys
 * and clicks, while the document tells it of changes, which it answers by repainting and by
 * messages to the pane's parent. Edits and selections go through the command queue and may run
 * later than they were asked for; interrupts don't. Slower work, such as outlining and matching
 * brackets, runs from a timer. News put off while the pane is out of view is asked for at its next
 * painting.
 */
#include "ide/editor/editor_source.h"

#include "gui/events/box_waiting.h"
#include "ide/colours/schemes.h"
#include "ide/debugger/debugger.h"
#include "ide/dialogs/link_box.h"
#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/edit_kinds.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_colours.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/names_at_cursor.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/opening.h"
#include "ide/editor/editor_frame.h"
#include "ide/editor/editor_menus.h"
#include "ide/editor/found_marks.h"
#include "ide/editor/gutter.h"
#include "ide/editor/window_commands.h"
#include "ide/help/help.h"
#include "ide/panes/edited_pane.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/spoken_pane.h"
#include "ide/session/interrupting.h"
#include "ide/session/session_menu.h"
#include "ide/tracer/trace_keys.h"
#include "ide/workspace_view/workspace_view.h"
#include "memory/heap/memory1.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "session/colouring/colour_codes.h"
#include "session/colouring/source_queries.h"
#include "session/completion/value_tips.h"
#include "session/keys/function_keys.h"
#include "session/text/text_search.h"

#include <algorithm>

namespace zalvor {

namespace {

// What looks at the whole text waits until the user rests.
constexpr int idle_timer = 40;
constexpr double until_idle = 0.15;

// Posted when a text that was out of view shows again: its name may have got another value meanwhile.
struct news_wanted {};

// A minimised window keeps its picture: it isn't painted when it comes back.
void paint_when_restored(window_id pane, window_id top_level) {
    // Serves once: the first change of state drops this layer again, so puts_off_news must push a
    // new one for the next time.
    os_push_procedure(top_level, [pane](message& m) {
        if (m.is<msg::state_changed>()) {
            os_drop_procedure(m.to, m.layer);
            os_invalidate(pane);
        }
        return m.pass();
    });
}

// Where the user sees it. Letters that wait before his click may move the line.
class seen_place {
    // The address tells which line it was even after its number has changed.
    const text_line* line_; // compared only: it may have gone
    text_place at_;

  public:
    // A place below the last line gets no address, so now() gives it back unchanged.
    seen_place(const text_lines& lines, text_place at)
        : line_(at.line < lines.count() ? &lines[at.line] : nullptr), at_(at) {}

    text_place now(const text_lines& lines) const {
        if (at_.line < lines.count() && &lines[at_.line] == line_) return at_;
        for (int line = 0; line < lines.count(); ++line)
            if (&lines[line] == line_) return {line, at_.column};
        // The line itself has gone, so its old numbers are all that is left to go by.
        return at_;
    }
};

// The pane shares ownership of this object, while the document knows it only as a face. So the two
// can end in either order, and is_open tells the destructor whether the document is still there to
// be asked.
class editor_source final : public edited_source, public document_face {
    document& shown;
    // Mutable since colour_line is const but has to ask it for codes.
    mutable document_colours look;
    std::vector<matching_part> matching;
    // As it was at the last cursor_moved, so that a selection that has just gone can be wiped from
    // the screen.
    bool has_selection = false;
    std::u32string_view margin_tip = {}; // that shows when the mouse rests
    // Set while news waits for the pane to show; it also keeps puts_off_news from arranging the
    // same repaint twice.
    bool misses_news = false;
    bool is_open = true; // or the text has gone

  public:
    window_id pane = window_id::none;

    explicit editor_source(document& of) : edited_source(of.text), shown(of), look(of) {
        ed_add_face(shown, *this); // after `look`, which hears of a change before we ask it for colours
    }
    ~editor_source() override { // by the end of the display, which the text outlives
        if (is_open) ed_remove_face(shown, *this);
    }

    // ---- what there is to see
    bool goes_on(int line) const { return text.lines.length(line) > text.view.left + text.view.columns; }
    bool is_code() const { return is_one_of(shown.kind, code_kinds); }
    colour_class plain() const override { return colour_class(ed_background_element(shown.kind, shown.locked != 0)); }
    bool is_traced(int line) const { return shown.execution_line == line; }

    line_box box_of(int line) const { // dotted: the line that runs next is folded away below this one
        const text_folds& folds = text.view.folds;
        if (is_traced(line)) return line_box::solid;
        const bool is_inside = shown.execution_line > line && folds.begins_below(line) &&
                               folds.is_hidden(shown.execution_line) && folds.next_shown(line) > shown.execution_line;
        return is_inside ? line_box::dotted : line_box::none;
    }

    coloured_line row(int in_view, text_range columns) override {
        coloured_line shown_row = edited_source::row(in_view, columns);
        const int line = line_at(in_view);
        // Rows below the end of the text get the same ground as the text.
        if (line < 0 || line >= lines()) shown_row.rest = plain();
        return shown_row;
    }

    // The order matters: the colours of the code come first, then the brackets and the found text
    // are marked on the finished row. The traced line gets no code colours, so it stands in one
    // colour from end to end.
    void colour_line(int line, text_range columns, coloured_line& row) const override {
        row.box = box_of(line);
        row.rest = is_traced(line) ? colour_class::traced_line : plain();
        const std::size_t first = std::size_t(columns.from);
        if (const auto* const codes = is_traced(line) ? nullptr : look.codes(line))
            row.colours = sess_colour_map_line(*codes, first, row.text.size(), row.rest);
        // Without own lines nothing is dimmed; otherwise the whole text would be.
        if (shown.role == window_role::trace && !shown.own_lines.contains(line) && shown.own_lines.count > 0)
            row.dimming = line_dimming::pendent;
        mark_matches(line, columns, row);
        ed_mark_found(shown, line, columns, row);
    }

    std::optional<value_tip> value_at(text_place at) override {
        // With left at 20 and 80 columns in view this is column 99. Resting on it in a line of 150
        // characters shows the whole line, while the same cell of a line that ends in view is
        // asked for a value as usual.
        const int last_column = text.view.left + text.view.columns - 1;
        if (at.column >= last_column && goes_on(at.line)) return whole_line(at.line);
        return ed_value_at(shown, at, scrolled_tip);
    }
    completion_offer complete(std::uint32_t how) override {
        // Completion works from the cursor alone, so it offers nothing while text is selected.
        if (!text.selection.empty()) return {};
        return ed_complete(shown, text.lines.text(text.cursor.line), std::size_t(text.cursor.column),
                           completes() | how);
    }

    // ---- what the user does
    std::vector<key_code> codes_of(const msg::key_down& press) const override {
        std::vector<key_code> codes = edited_source::codes_of(press);
        // In a traced text F10 is another Enter, and both run the next line. While the text can be changed, Enter
        // begins a new line in it, but F10 still runs the next one.
        const bool is_enter = codes.size() == 1 && codes[0] == keycmd::enter;
        if (is_enter && press.code == key::f10 && shown.locked == 0) codes[0] = step_over_key;
        return codes;
    }
    void key(key_code code) override {
        // A function key may stand for several codes. Each comes back through this method, so it
        // meets the same exceptions below as a code from the keyboard.
        if (ed_pfkey_play(code)) {
            while (const auto played = ed_pfkey_next()) key(*played);
            return;
        }
        if (code == keycmd::weak_interrupt) return swin_weak_interrupt(); // neither waits for what runs
        if (code == keycmd::strong_interrupt) return swin_strong_interrupt();
        // Has to come before the command is queued, as a copy would wait for the very code it
        // should interrupt.
        if (code == keycmd::copy && interrupts_by_ctrl_c()) return swin_interrupt_by_ctrl_c();
        if (code == keycmd::fix && src_is_text_of_file(shown)) code = keycmd::save_file; // there is nothing to fix
        ed_give_command(shown, code);
    }
    bool interrupts_by_ctrl_c() const { // as in the log
        return shown.role == window_role::trace && text.selection.empty() && expl_is_busy();
    }
    void paste(std::u32string_view pasted) override {
        // The text is copied into the act, since the view may no longer hold when its turn comes.
        change([pasted = std::u32string(pasted)](edited_text& of) { ed_paste(of, pasted); });
    }
    void click(text_place at, int clicks) override {
        // Given before the edit command, so that this finds the cursor at the name that was
        // clicked.
        select({at, at});
        if (clicks == 2 && cfg_options.double_click_edit)
            ed_give_act(shown, looks, [](document& in) { ed_give_command(in, keycmd::edit); });
    }
    void select(const text_selection& wanted) override {
        // Both ends are noted now, by what the user sees, but turned into line numbers only when
        // the act runs and earlier letters have had their effect.
        const seen_place anchor(text.lines, wanted.anchor), end(text.lines, wanted.end);
        ed_give_act(shown, looks, [=, in_columns = wanted.in_columns](document& in) {
            ed_select(in.text, {anchor.now(in.text.lines), end.now(in.text.lines), in_columns});
        });
    }
    void drop_selection(text_place at, bool copies) override {
        // Only the target is noted now. The selected text is read when the act runs, so it is what
        // is selected by then.
        change([to = seen_place(text.lines, at), copies](edited_text& of) {
            ed_move_text(of, to.now(of.lines), ed_selected_text(of), !copies);
        });
    }
    void ask_menu(point on_screen) override { swin_show_context_popup(on_screen); }
    void ask_help() override { win_help_at_cursor(); }
    void focus_changed(bool gained) override {
        if (!gained) return;
        ask_for_news(); // before the user types there
        os_set_spoken_name(pane, ed_caption(shown));
        ed_switch_to_window(&shown);
        dbg_tab_chosen(shown);
    }

    // ---- the margin
    int margin() const override { return ed_gutter_width(shown); }
    void paint_margin(canvas& on, rect place, int row) override {
        // The ground is filled for rows without a line too, or old numbers would stay below the
        // end of the text.
        on.fill(place, colours()[plain()].ground);
        if (const int line = line_at(row); line >= 0 && line < lines()) ed_paint_gutter_line(on, {shown, line, place});
    }
    void paint_row_end(canvas& on, rect row_place, int row) override {
        const int line = line_at(row);
        if (line < 0 || line >= lines() || !goes_on(line)) return;
        if (ed_gutter_column_shown(shown.kind, gutter_column::long_lines))
            ed_paint_long_line_mark(on, row_place, colours()[colour_class::line_number].ink);
    }
    void press_margin(const msg::mouse_down& press, int row) override {
        const int line = line_at(row), height = swin_fonts().cell.height;
        // The menu is about the margin as a whole, so it opens even below the last line; other
        // buttons need a line to act on.
        if (press.which == button::right)
            return void(os_pop_up_menu(pane, ed_create_margin_menu(), os_to_screen(pane, press.at)));
        if (line < 0 || line >= lines()) return;
        // The gutter gets the row's rectangle in pane coordinates: row 3 at a height of 16 reaches
        // from 48 to 64.
        ed_gutter_click(pane, shown, {shown, line, {0, row * height, margin(), (row + 1) * height}}, press);
    }

    // ---- what happens to the document
    void lines_changed(line_range was, int now) override {
        // When as many lines came as went, the rows above the first of them stay as they are. Any
        // other count repaints everything. A change above the view can give a negative row, hence
        // the limit at 0.
        win_invalidate_from_row(pane, now == was.count ? std::max(0, row_of(was.first)) : 0);
        look_again_when_idle();
        tell(editor_msg::status_changed{shown.id});
    }
    void cursor_moved() override {
        // Both the old and the new state count: when a cursor key drops the selection there is
        // none now, but the rows that showed it still need painting.
        const bool had_selection = std::exchange(has_selection, !text.selection.empty());
        if (had_selection || has_selection) {
            win_invalidate_from_row(pane, 0);
            pane_selection_changed(pane);
        }
        win_update_caret(pane);
        look_again_when_idle();
        tell(editor_msg::status_changed{shown.id});
    }
    void scrolled() override { win_invalidate_from_row(pane, 0), win_update_caret(pane); }
    void execution_line(int) override {
        // The whole pane, since the box leaves one line for another, and either may be the dotted
        // one of a fold.
        win_invalidate_from_row(pane, 0);
        tell(editor_msg::call_moved{shown.id});
    }
    void caption_changed() override { tell(editor_msg::caption_changed{shown.id}); }
    void kind_changed() override {
        os_send(pane, msg::sized{os_client_rect(pane).size()}); // the margin may have another width
        look_again_when_idle();
        caption_changed();
    }
    // The first that knows the code takes it: the keys of the tracer, then those of the window,
    // then the frame's. False says that none of them did.
    bool command(key_code code) override {
        if (shown.role == window_role::trace && ed_trace_key_command(shown, code)) return true;
        return ed_window_command(shown, pane, code) || edfrm_command(shown, code);
    }
    bool is_minimised() const { return os_state(os_top_level(pane)) == window_state::minimised; }
    // True tells the caller that the news has to wait. A pane that is merely covered is
    // invalidated and hears of it when painted; a minimised one gets no such painting, so its
    // top-level window is watched instead. Either way painting() leads to ask_for_news.
    bool puts_off_news() override {
        if (os_is_showing(pane) && !is_minimised()) return false;
        if (std::exchange(misses_news, true)) return true;
        is_minimised() ? paint_when_restored(pane, os_top_level(pane)) : os_invalidate(pane);
        return true;
    }
    void ask_for_news() {
        // If the window is still minimised the flag stays set, so the news isn't lost.
        if (!misses_news || is_minimised()) return;
        misses_news = false;
        // Posted, not sent: this may be called in the middle of painting, which should end before
        // serve looks up values.
        os_post(pane, news_wanted{});
    }
    void painting() override { ask_for_news(); }
    void brought_forward() override { tell(editor_msg::brought_forward{shown.id}); }
    void left() override { tell(editor_msg::left{shown.id}); }
    void enabled(bool on) override { os_enable_window(pane, on); }
    void closed() override {
        // Set first, so that the destructor leaves the document alone.
        is_open = false;
        // The parent is told while the pane still exists, since tell finds it through the pane.
        // After that only this copy is used, in case the message has ended the object.
        const window_id gone = pane;
        tell(editor_msg::closed{shown.id});
        os_destroy_window(gone);
    }

    std::optional<box_choice> question(const message_box_plan& plan) override {
        if (!plan.explained.empty()) return dlg_link_box(pane_box_owner(pane), plan);
        return pane_ask(pane, plan);
    }
    std::optional<std::u32string> type_text(std::u32string_view title, std::u32string_view what) override {
        text_request request{.caption = std::u32string(title), .prompt = std::u32string(what), .apl = true};
        // An accepted but empty text is still a text; only a cancelled dialog gives none.
        return ide_text_dialog(pane, request) ? std::optional(request.text) : std::nullopt;
    }
    std::optional<std::u32string> choose_file(const file_box_plan& plan) override {
        const auto chosen = gui_ask_user(root_object, [&](window_id) { return os_file_box(pane, plan); });
        return chosen && !chosen->paths.empty() ? std::optional(chosen->paths.front()) : std::nullopt;
    }

    // Sees each message before the pane does. What returns 0 ends here, the rest is passed on at
    // the end of look_at_whole_text.
    reply serve(message& m) {
        if (m.is<news_wanted>()) {
            const ws_reserve room; // the prompt may wait in a full workspace
            ed_follow_values_meanwhile();
            return 0;
        }
        if (auto* const opening = m.as<msg::menu_opening>()) {
            ed_update_menu(*opening->which, shown);
            return 0;
        }
        // Looked at but not taken: the pane needs the same move to select text.
        if (const auto* const move = m.as<msg::mouse_move>()) tell_fault_at(move->at);
        const auto* const press = m.as<msg::key_down>();
        // Alt alone; with Ctrl or Shift held as well the key goes on to the pane.
        if (press && press->code == key_of('M') && press->shift == shift_state{.alt = true}) {
            tell(editor_msg::menu_asked{});
            return 0;
        }
        const auto* const chosen = m.as<msg::menu_chosen>();
        if (chosen && chosen->id >= ed_first_menu_item) {
            ed_use_menu(chosen->id, shown);
            return 0;
        }
        return look_at_whole_text(m);
    }
    void tell_fault_at(point at) {
        const int line = line_at(at.y / swin_fonts().cell.height); // whoever selects text may be far above it
        const bool is_beside_line = at.x < margin() && line >= 0 && line < lines();
        const std::u32string_view tip = is_beside_line ? ed_gutter_tooltip_text(shown, line) : std::u32string_view();
        // The tip is set only when its words change, so moving the mouse within a line doesn't
        // disturb one that shows.
        if (std::exchange(margin_tip, tip) != tip) os_set_tip(pane, tip);
    }
    reply look_at_whole_text(message& m) {
        const auto* const timer = m.as<msg::timer>();
        if (!timer || timer->id != idle_timer) return m.pass();
        // One look for each rest: the timer stays off until the next change or cursor move starts
        // it again.
        os_kill_timer(pane, idle_timer);
        if (look.settle() || ed_marks_found(shown)) win_invalidate_from_row(pane, 0); // but for what is being typed
        ed_follow_name_at_cursor();
        // Outlines and matching brackets are for code only, but colours and names were seen to
        // above for other kinds too.
        if (!is_code()) return 0;
        // A rest after mere cursor movement can skip the outline, as the text is still at the
        // revision that was outlined.
        if (shown.outlined != text.revision) {
            ed_outline(shown);
            win_invalidate_from_row(pane, 0);
            tell(editor_msg::outline_changed{shown.id});
        }
        std::vector<matching_part> now = sess_match_at_cursor(shown.code, text.lines, text.cursor);
        // Repaints only when other brackets match than before.
        if (std::exchange(matching, now) != now) win_invalidate_from_row(pane, 0);
        return 0;
    }
    void look_again_when_idle() { os_set_timer(pane, idle_timer, until_idle); }

  private:
    static constexpr key_code looks = keycmd::right_character; // a click waits only where that key would

    // The act waits wherever a paste would. The lock is tested when it runs, as the text may have
    // been locked since it was given. The caption comes last, after the first line has been
    // followed.
    void change(std::function<void(edited_text&)> how) {
        ed_give_act(shown, keycmd::paste, [how = std::move(how)](document& in) {
            if (in.locked != 0) return;
            how(in.text);
            ed_follow_first_line(in);
            ed_update_caption(in);
        });
    }

    // Sent, so the parent has dealt with it by the time this returns; closed() relies on that.
    template <class M> void tell(M what) { os_send(os_parent(pane), what); }

    // Cut into pieces that fit.
    value_tip whole_line(int line) const {
        // At least 1, or the loop below would never move on through the line.
        const auto width = std::size_t(std::max(text.view.columns, 1));
        // The tip belongs to the last visible column and all that follows it, the cells for which
        // value_at gives it.
        value_tip tip{.name = {std::size_t(text.view.left) + width - 1, text_lines::most},
                      .is = name_class::undefined,
                      .colour = colour_code::none,
                      .lines = {}};
        const std::u32string& whole = text.lines.text(line);
        // At a width of 80, a line of 200 characters gives pieces of 80, 80 and 40, unless the
        // rows of the tip run out first.
        for (std::size_t from = 0; from < whole.size() && tip.lines.size() < scrolled_tip.rows; from += width)
            tip.lines.push_back(whole.substr(from, width));
        return tip;
    }

    void mark_matches(int line, text_range columns, coloured_line& row) const {
        for (const matching_part& part : matching)
            if (part.place.line == line)
                ed_mark(row, columns, {part.place.column, part.length}, text_attribute::matching_bracket);
    }
};

} // namespace

window_id ed_create_pane(window_id parent, document& shown) {
    // The constructor already makes it a face of the document, before there is a pane.
    const auto source = std::make_shared<editor_source>(shown);
    source->pane = pane_create(
        {.parent = parent, .style = {.edge = border::none, .horizontal_bar = true, .vertical_bar = true}}, source);
    // A bare pointer is enough here, because the pane was given a share of the object above.
    os_push_procedure(source->pane, [source = source.get()](message& m) { return source->serve(m); });
    pane_let_be_read(source->pane, shown.text, spoken_kind::edited);
    // So a text that was only opened gets its outline too, without waiting for a first key.
    source->look_again_when_idle();
    return source->pane;
}

} // namespace zalvor
