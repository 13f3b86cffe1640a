#include "ide/find/find_dialog.h"

#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/document.h"
#include "ide/find/search_history.h"
#include "ide/panes/text_pane.h"
#include "ide/session/current_text.h"
#include "ide/session/session_window.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "session/text/text_search.h"

#include <algorithm>

namespace zalvor {

namespace {

enum : int {
    close = dialog_button::cancel,
    search_text,
    replace_text,
    match_case,
    whole_words,
    expressions,
    wraps,
    moves_away,
    finds_next,
    upwards,
    downwards,
    find_next,
    replace,
    replace_all,
    undo,
};

struct option_box {
    int id;
    unsigned option;
};
constexpr option_box option_boxes[] = {{match_case, search_option::match_case},
                                       {whole_words, search_option::whole_words},
                                       {expressions, search_option::regular_expression},
                                       {wraps, search_option::wraps},
                                       {upwards, search_option::upwards}};
constexpr unsigned all_options = [] {
    unsigned all = 0;
    for (const option_box& box : option_boxes) all |= box.option;
    return all;
}();

window_id find_window = window_id::none;
find_form form = find_form::find;
bool moves_off_match = true, goes_on_after_replacing = true; // as the user left them

bool seeks_upwards() { return ed_search.options & search_option::upwards; }

// ---- what it shows

void swin_find_sync_checks() {
    for (const option_box& box : option_boxes) dlg_check(find_window, box.id, ed_search.options & box.option);
    dlg_check(find_window, downwards, !seeks_upwards());
}

void swin_find_fill_history(int id, const search_history& history) {
    auto* const list = os_control<combo_control>(dlg_item(find_window, id));
    if (!list) return;
    const text_range selected = list->field()->selection(); // the user may type on
    list->set_items(history.texts());
    list->field()->select(selected);
}

void swin_find_update_controls() {
    const window_id current = pane_with_last_focus();
    const document* const shown = current == swin_session_window() ? nullptr : ed_current_window();
    const bool can_change = !shown || shown->locked == 0;
    for (const int id : {replace_text, replace, replace_all}) dlg_enable_item(find_window, id, can_change);
    dlg_enable_item(find_window, undo, shown && can_change && shown->text.history.can_undo());
}

void follow_search() {
    if (os_is_window(find_window)) swin_find_sync_checks();
}

// ---- what the user asks for

// With `commit` the user means it: a fault is told, and the texts are remembered.
bool swin_find_apply(bool commit) {
    const std::u32string wanted = dlg_text(find_window, search_text);
    const std::u32string complaint = ed_set_search_string(wanted);
    if (!complaint.empty()) {
        if (commit)
            dlg_message_box(find_window, {.caption = U"Search Error", .text = complaint, .icon = box_icon::warning});
        return false;
    }
    if (commit) {
        swin_searched().swin_find_history_add(wanted, ed_search.options);
        swin_find_fill_history(search_text, swin_searched());
    }
    if (form == find_form::find) return true;
    const std::u32string replacement = dlg_text(find_window, replace_text);
    ed_set_replace_string(replacement);
    if (commit) {
        swin_replacements().swin_find_history_add(replacement, ed_search.options);
        swin_find_fill_history(replace_text, swin_replacements());
    }
    return true;
}

rect sess_sel_screen_rect(window_id pane) { // empty: nothing is selected
    const pane_source* const source = pane_source_of(pane);
    const text_selection selected = source ? source->selection() : text_selection{};
    if (selected.empty()) return {};
    const rect first = pane_cell_rect(pane, selected.from()), last = pane_cell_rect(pane, selected.to());
    const rect both{std::min(first.left, last.left), first.top, std::max(first.left, last.left), last.bottom};
    return both.moved(os_to_screen(pane, {}));
}

// The dialog steps aside when it hides what was found: below and to the right of it, or where there is room.
void swin_find_move_away() {
    const rect match = sess_sel_screen_rect(pane_with_last_focus());
    const rect here = os_window_rect(find_window);
    if (!moves_off_match || match.empty() || (match & here).empty()) return;
    const rect screen = os_screen_nearest(here.centre()).work_area;
    const auto beside = [](int after, int before, int size, int end) {
        return after + size <= end || before - size < 0 ? after : before - size;
    };
    os_place_window(find_window, rect::at({beside(match.right, match.left, here.width(), screen.right),
                                           beside(match.bottom, match.top, here.height(), screen.bottom)},
                                          here.size()));
}

void search_on(bool up) {
    if (!swin_find_apply(true) || ed_search.wanted.empty()) return;
    swin_editor_command(up ? keycmd::previous : keycmd::next);
    if (os_is_window(find_window)) swin_find_move_away();
}

// `repeat` replaces the match and stays there; `repeat_all` replaces all matches, and `backward` undoes.
void replace_one() {
    if (!swin_find_apply(true)) return;
    const key_code and_go_on = seeks_upwards() ? keycmd::replace_and_previous : keycmd::replace_and_next;
    swin_editor_command(goes_on_after_replacing ? and_go_on : keycmd::repeat);
}

void take_options() {
    unsigned chosen = 0;
    for (const option_box& box : option_boxes)
        if (dlg_checked(find_window, box.id)) chosen |= box.option;
    if (chosen != (ed_search.options & all_options)) ed_set_search_flags(chosen, all_options);
    moves_off_match = dlg_checked(find_window, moves_away);
    if (form == find_form::replace) goes_on_after_replacing = dlg_checked(find_window, finds_next);
}

// When the text has been changed: that waits its turn.
void update_controls_afterwards() {
    ed_queue_work([] {
        if (os_is_window(find_window)) swin_find_update_controls();
    });
}

void press(int button) {
    switch (button) {
    case find_next: return search_on(seeks_upwards() != os_key_is_down(key::shift));
    case replace: return replace_one();
    case replace_all:
        if (swin_find_apply(true)) swin_editor_command(keycmd::repeat_all);
        return;
    case undo: return swin_editor_command(keycmd::backward);
    default: return take_options();
    }
}

// An earlier text is sought as it was then.
void choose_earlier(int id) {
    const int chosen = dlg_chosen(find_window, id);
    const std::vector<searched_text>& entries = swin_searched().entries();
    if (id == search_text && chosen >= 0 && chosen < std::ssize(entries))
        ed_set_search_flags(entries[std::size_t(chosen)].options & all_options, all_options);
    swin_find_apply(false);
}

void give_focus_back() {
    const window_id pane = pane_with_last_focus();
    os_set_focus(pane == window_id::none ? swin_session_window() : pane);
}

reply swin_find_dlgproc(message& m) {
    return m.handle(
        [&](msg::clicked& it) {
            const int id = os_window_number(it.from);
            const reply given = m.pass(); // check marks change there
            if (id == close) return given;
            press(id);
            update_controls_afterwards();
            return given;
        },
        [&](msg::text_changed&) { swin_find_apply(false); },
        [&](msg::selection_changed& it) { choose_earlier(os_window_number(it.from)); },
        [&](msg::activated&) {
            swin_find_update_controls();
            return m.pass();
        },
        [&](msg::gone&) {
            find_window = window_id::none;
            give_focus_back();
            return m.pass();
        });
}

// ---- its two forms

dialog_item text_field(int id, const std::u32string& text) {
    constexpr int characters = 36;
    dialog_item made = item::of(item_kind::drop_edit, id).sized(characters);
    made.text = text;
    return made;
}

dialog_item contents_of(find_form wanted) {
    const bool replaces = wanted == find_form::replace;
    const auto box = [](int id, std::u32string text) { return item::of(item_kind::check_box, id, std::move(text)); };
    const auto only_replacing = [&](dialog_item made) {
        made.shown = replaces;
        return made;
    };
    item::items texts{item::pair(U"&Search For:", text_field(search_text, ed_search.wanted))};
    if (replaces) texts.push_back(item::pair(U"Re&place With:", text_field(replace_text, ed_search.replacement)));
    dialog_item next = item::button(find_next, U"Find &Next");
    next.usual = true;
    item::items buttons{next};
    if (replaces)
        buttons.insert(buttons.end(), {item::button(replace, U"&Replace"), item::button(replace_all, U"Replace &All"),
                                       item::button(undo, U"Und&o")});
    buttons.push_back(item::cancel(U"&Close"));
    return item::column(
        {item::grid(texts),
         item::row({item::column({box(match_case, U"&Match Case"), box(whole_words, U"Match W&hole Word"),
                                  box(expressions, U"Use Regular E&xpressions")}),
                    item::column({box(wraps, U"&Wrap Search"), box(moves_away, U"Move Dialo&g if Hiding Match"),
                                  only_replacing(box(finds_next, U"Find Next A&fter Replace"))}),
                    item::group(U"Direction", {item::of(item_kind::radio_button, upwards, U"&Up"),
                                               item::of(item_kind::radio_button, downwards, U"&Down")})}),
         item::buttons(buttons)});
}

void fill() {
    ide_edit_subclass(dlg_item(find_window, search_text));
    ide_edit_subclass(dlg_item(find_window, replace_text));
    swin_find_fill_history(search_text, swin_searched());
    swin_find_fill_history(replace_text, swin_replacements());
    dlg_set_text(find_window, search_text, ed_search.wanted);
    dlg_set_text(find_window, replace_text, ed_search.replacement);
    dlg_check(find_window, moves_away, moves_off_match);
    dlg_check(find_window, finds_next, goes_on_after_replacing);
    swin_find_sync_checks();
    swin_find_update_controls();
}

} // namespace

void swin_find_open(find_form wanted) {
    if (os_is_window(find_window) && form != wanted) os_destroy_window(find_window);
    if (!os_is_window(find_window)) {
        form = wanted;
        find_window = dlg_open(swin_session_frame(),
                               {.title = wanted == find_form::find ? U"Find" : U"Find / Replace",
                                .contents = contents_of(wanted),
                                .remembered_as = "FindReplace",
                                .first_focus = search_text},
                               swin_find_dlgproc);
        if (find_window == window_id::none) return;
        fill();
    }
    const window_id field = dlg_item(find_window, search_text);
    os_set_focus(field);
    if (auto* const combo = os_control<combo_control>(field)) combo->field()->perform(edit_command::select_all);
}

void swin_find_start() {
    ed_load_search_flags();
    ed_observe_search(follow_search);
}

} // namespace zalvor
