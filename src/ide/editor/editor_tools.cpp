/*
 * Builds the strip of tools for a text, fits it to the document that shows and carries out what is
 * chosen on it. One table describes the tools: creation, filling and use all go by its rows, and a
 * row without a command is handled by its number. The strip keeps the number of its document and
 * the windows of the search field and the stack box, so ed_fill_tools has to run before the field
 * can act on a text. Typing in the field changes the shared search at once, and its colour tells
 * whether the text has a match.
 */
#include "ide/editor/editor_tools.h"

#include "codes/err.h"
#include "ide/debugger/stack_window.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/edit_kinds.h"
#include "ide/editor/editor_menus.h"
#include "ide/editor/found_marks.h"
#include "ide/editor/gutter.h"
#include "ide/find/search_history.h"
#include "ide/refactoring/refactor_method.h"
#include "ide/session/interrupting.h"
#include "parts/resources/img_resources.h"
#include "parts/scaling.h"
#include "parts/strips/tool_strip.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "session/keys/desktop_keys.h"
#include "session/text/text_search.h"

#include <algorithm>

namespace zalvor {

namespace {

using applies_to = bool (*)(const document&);
bool any_text(const document&) { return true; }
// The lock counts as well as the role: a trace window whose text can be changed is taken for an
// edited one, so it shows the tool for saving instead of those for stepping.
bool traced(const document& shown) { return shown.role == window_role::trace && shown.locked != 0; }
bool edited(const document& shown) { return !traced(shown); }
bool edited_code(const document& shown) { return edited(shown) && is_one_of(shown.kind, code_kinds); }
// Unlike edited_code this takes in code that is being traced, which has line numbers and folds
// too.
bool numbered(const document& shown) { return is_one_of(shown.kind, code_kinds); }

// Only tools that the code refers to have names; the others stand as plain numbers in the table.
// Apart from 0, a number may be used once only, since ed_use_tool takes the first row that has it,
// and it must stay below ed_first_menu_item.
enum tool_id {
    separator = 0,
    interrupt = 308,
    search_field = 312,
    next_match = 313,
    previous_match = 314,
    line_numbers = 317,
    hidden_text = 319,
    as_method = 320,
    as_property = 321,
    as_field = 322,
    match_case = 323,
    whole_words = 324,
    expressions = 325,
    tree_view = 326,
    stack_box = 328,
};

// One tool: what it looks like, for which documents it shows, and what it gives the text to do.
struct tool_row {
    int id;
    tool_kind kind;
    std::u32string_view tip;
    applies_to applies;
    // An index into the list of pictures; -1 for what has none.
    int picture;          // in "BM_TRACE"
    key_code command = 0; // 0: ed_use_tool says what the tool does
};
// In the order of the strip.
constexpr tool_row rows[] = {
    {300, tool_kind::push, U"Execute expression", traced, 4, keycmd::enter},
    {301, tool_kind::push, U"Trace into expression", traced, 5, keycmd::trace},
    {302, tool_kind::push, U"Go back one line", traced, 0, keycmd::backward},
    {303, tool_kind::push, U"Skip current line", traced, 1, keycmd::forward},
    {306, tool_kind::push, U"Stop on next line of calling function", traced, 6, keycmd::run_to_exit},
    {307, tool_kind::push, U"Continue execution of this thread", traced, 7, keycmd::resume},
    {311, tool_kind::push, U"Continue execution of all threads", traced, 10, keycmd::resume_all},
    {305, tool_kind::push, U"Edit name", traced, 3, keycmd::edit},
    {304, tool_kind::push, U"Quit this function", traced, 2, keycmd::exit},
    {interrupt, tool_kind::push, U"Interrupt", traced, 8},
    {309, tool_kind::push, U"Clear trace/stop/monitor for this object", traced, 9, keycmd::clear_breakpoints},
    {line_numbers, tool_kind::check, U"Toggle line numbers", numbered, 14},
    {tree_view, tool_kind::check, U"Toggle tree view", numbered, 24, keycmd::toggle_tree},
    {327, tool_kind::push, U"Previous location", any_text, 25, keycmd::previous_location},
    {315, tool_kind::push, U"Comment selected text", edited_code, 12, keycmd::comment_out},
    {316, tool_kind::push, U"Uncomment selected text", edited_code, 13, keycmd::uncomment},
    {310, tool_kind::push, U"Save changes and return", edited, 11, keycmd::exit},
    {as_method, tool_kind::push, U"Refactor text as method", refac_is_script, 18},
    {as_field, tool_kind::push, U"Refactor text as field", refac_is_script, 19},
    {as_property, tool_kind::push, U"Refactor text as property", refac_is_script, 20},
    {separator, tool_kind::separator, {}, any_text, -1},
    {search_field, tool_kind::control, {}, any_text, -1},
    {next_match, tool_kind::push, U"Search for next match", any_text, 16, keycmd::next},
    {previous_match, tool_kind::push, U"Search for previous match", any_text, 15, keycmd::previous},
    {hidden_text, tool_kind::check, U"Search hidden text", numbered, 17},
    {match_case, tool_kind::check, U"Match case", any_text, 21},
    {whole_words, tool_kind::check, U"Match whole word", any_text, 22},
    {expressions, tool_kind::check, U"Use Regular Expressions", any_text, 23},
    {stack_box, tool_kind::control, {}, traced, -1},
};

// What recall may switch off. Looking into folds isn't among them, so it stays on if it was on,
// whatever search is recalled.
constexpr unsigned ways_to_search =
    search_option::match_case | search_option::whole_words | search_option::regular_expression;

// The result 0 also serves as the answer that a tool has nothing to do with searching, which both
// callers test for.
unsigned search_option_of(int tool) {
    switch (tool) {
    case hidden_text: return search_option::looks_into_folds;
    case match_case: return search_option::match_case;
    case whole_words: return search_option::whole_words;
    case expressions: return search_option::regular_expression;
    default: return 0;
    }
}

// Lives in the data of the strip; the procedures of the strip and of the field share it.
struct tools_state {
    window_id field = window_id::none, stack = window_id::none;
    // Kept as a number and looked up for each use, since the document may have been closed in the
    // meantime.
    int shown = 0; // the document

    static constexpr int none = -1;
    // An index into the history. From -1 the first Up leads to entry 0.
    int recalled = none; // of the texts that were sought before
};

// Legible on light and dark grounds.
constexpr colour found_ink = colour::rgb(0, 150, 60), wrapped_ink = colour::rgb(190, 130, 0),
                 missing_ink = colour::rgb(220, 60, 60);

// The colour of what is typed in the search field says whether the text has it.
std::optional<colour> ink_for(const document& shown) {
    // No colour of its own while nothing is sought or nothing is marked in this text.
    if (ed_search.wanted.empty() || !ed_marks_found(shown)) return {};
    // Without a usable pattern there is nothing to search with, so the text counts as missing.
    if (!ed_search.pattern.find) return missing_ink;
    // Holds only while the cursor is where the wrapped search left it; once it moves, the colour
    // is that of a plain match again.
    if (shown.wrapped_to == shown.text.cursor) return wrapped_ink;
    search_result first;
    err_guard([&] { first = ed_search_lines(shown.text.lines, shown.text.view.folds, {}, false); }); // or interrupted
    return first.outcome == search_outcome::none ? missing_ink : found_ink;
}

void search_as_typed(const tools_state& state) {
    // Has to come first, since ink_for judges by the search that is set and not by the field.
    ed_set_search_string(os_text(state.field));
    if (const document* const shown = ed_window_by_id(state.shown)) os_set_text_colour(state.field, ink_for(*shown));
}

// Called when the user really searches, not for each letter, so half-typed texts stay out of the
// history. The next Up starts from entry 0 again.
void keep_search(tools_state& state) {
    swin_searched().swin_find_history_add(os_text(state.field), ed_search.options);
    state.recalled = tools_state::none;
}

// Up and Down lead through what was sought before.
void recall(tools_state& state, int by) {
    const std::vector<searched_text>& entries = swin_searched().entries();
    const int wanted = state.recalled + by;
    // Past either end nothing happens: Down at entry 0 would give -1, and the field keeps what it
    // shows.
    if (wanted < 0 || wanted >= std::ssize(entries)) return;
    state.recalled = wanted;
    // A copy, so that it holds whatever the calls below do to the history.
    const searched_text entry = entries[std::size_t(wanted)];
    // The first argument is switched on, the second off. An entry that was sought with match_case
    // alone switches that on, and whole words and regular expressions off.
    ed_set_search_flags(entry.options, ~entry.options & ways_to_search);
    os_set_text(state.field, entry.text);
    search_as_typed(state);
    // All is selected, so that the next letter replaces the recalled text.
    os_control<edit_control>(state.field)->perform(edit_command::select_all);
}

void go_back_to_text(const tools_state& state) {
    // The strip doesn't know the pane. It goes through the faces of the document, and the pane's
    // face tells its parent to bring it forward.
    if (const document* const shown = ed_window_by_id(state.shown))
        ed_tell_faces(*shown, [](document_face& face) { face.brought_forward(); });
}

// Notices from any child window arrive here, so each is compared with the window it should come
// from and otherwise passed on.
reply tools_procedure(message& m) {
    tools_state& state = os_data<tools_state>(m.to);
    return m.handle(
        [&](msg::menu_opening& it) {
            if (document* const shown = ed_window_by_id(state.shown)) ed_update_menu(*it.which, *shown);
        },
        [&](msg::text_changed& it) -> reply {
            if (it.from != state.field) return m.pass();
            search_as_typed(state);
            return 0;
        },
        [&](msg::selection_changed& it) -> reply {
            if (it.from != state.stack) return m.pass();
            dbg_stack_box_chosen(state.stack);
            return 0;
        },
        [&](msg::closed_up& it) -> reply {
            // Closing the list leads back to the text even if the choice is the same as before.
            if (it.from != state.stack) return m.pass();
            go_back_to_text(state);
            return 0;
        });
}

// Enter searches on, with Shift backwards; Escape goes back to the text.
reply field_procedure(message& m, window_id tools) {
    const auto* const press = m.as<msg::key_down>();
    tools_state& state = os_data<tools_state>(tools);
    document* const shown = ed_window_by_id(state.shown);
    // Without a document there is nothing to search, and the field works as a plain one.
    if (!press || !shown) return m.pass();
    // The user's own keys for next and previous work in the field as they do in the text.
    const key_code command = sess_command_for_key({press->code, press->shift});
    // Taken before the commands are looked at, so these two keys lead through the history whatever
    // they are assigned to.
    if (press->code == key::up || press->code == key::down) {
        recall(state, press->code == key::up ? 1 : -1);
        return 0;
    }
    // Before the command is given, so that a search is remembered even if it finds nothing.
    if (press->code == key::enter || command == keycmd::next || command == keycmd::previous) keep_search(state);
    if (press->code == key::enter)
        ed_give_command(*shown, press->shift.shift ? keycmd::previous : keycmd::next);
    else if (command == keycmd::next || command == keycmd::previous)
        ed_give_command(*shown, command);
    else if (press->code == key::escape)
        go_back_to_text(state);
    else
        return m.pass();
    return 0;
}

window_id create_search_field(window_id frame) {
    constexpr int width = 140, height = 22; // in half of a small window all tools fit in two lines
    const window_id field =
        os_create_window({.kind = window_kind::line_edit,
                          .parent = frame,
                          .place = {0, 0, win_dpi_scale_always(width), win_dpi_scale_always(height)},
                          .visible = true},
                         {});
    // If there is no such control the field merely lacks its cue.
    if (auto* const edit = os_control<edit_control>(field)) {
        edit_options options = edit->options();
        options.cue = U"Search...";
        edit->set_options(options);
    }
    return field;
}

// A row without a command, such as Interrupt, keeps its bare tip, and so does one whose command
// has no key.
std::u32string tip_of(const tool_row& row) { // with the keys that do the same
    const std::u32string keys = row.command == 0 ? std::u32string() : sess_all_key_texts(row.command);
    return std::u32string(row.tip) + (keys.empty() ? U"" : U" (" + keys + U")");
}

} // namespace

window_id ed_create_tools(window_id frame) {
    constexpr int picture_size = 16;
    const std::vector<image> pictures = img_load_resource_imagelist(u"BM_TRACE", picture_size);
    // Made before the strip, which takes both as the controls of their rows.
    const window_id field = create_search_field(frame), stack = dbg_create_stack_box(frame);
    const auto control_of = [&](int id) {
        if (id == search_field) return field;
        return id == stack_box ? stack : window_id::none;
    };
    // The menu comes first and has no row in the table; what is chosen in it arrives with numbers
    // from ed_first_menu_item up.
    std::vector<strip_tool> tools{{.kind = tool_kind::drop_down,
                                   .caption = U"&Menu",
                                   .tip = U"All that can be done with this text",
                                   .drops = ed_create_menus()}};
    // A picture that the resource doesn't have is left blank, so the tool still works by its tip.
    for (const tool_row& row : rows)
        tools.push_back({.id = row.id,
                         .kind = row.kind,
                         .tip = tip_of(row),
                         .picture = row.picture >= 0 && row.picture < std::ssize(pictures)
                                        ? pictures[std::size_t(row.picture)]
                                        : image{},
                         .control = control_of(row.id)});
    const window_id strip = strip_create_tools(frame, std::move(tools));
    // Both are stored before the procedures are pushed, because these tell the two windows apart
    // by them.
    os_data<tools_state>(strip).field = field;
    os_data<tools_state>(strip).stack = stack;
    os_push_procedure(strip, tools_procedure);
    os_push_procedure(field, [strip](message& m) { return field_procedure(m, strip); });
    return strip;
}

// To be called again whenever the document or its state changes, as it alone decides which tools
// show and which are pressed.
void ed_fill_tools(window_id tools, const document& shown) {
    const tools_state& state = os_data<tools_state>(tools);
    os_data<tools_state>(tools).shown = shown.id;
    // Only if the field holds what is sought now: the search may have been set elsewhere, and the
    // colour would then speak of another text.
    if (os_text(state.field) == ed_search.wanted) os_set_text_colour(state.field, ink_for(shown));
    for (const tool_row& row : rows) {
        if (row.id == separator) continue;
        strip_show_tool(tools, row.id, row.applies(shown));
        // The options belong to the one shared search, so they look the same above each text. Line
        // numbers and the tree below go by the kind of the document.
        if (const unsigned option = search_option_of(row.id))
            strip_press_tool(tools, row.id, ed_search.options & option);
    }
    strip_press_tool(tools, line_numbers, ed_gutter_column_shown(shown.kind, gutter_column::line_numbers));
    // The stack box is hidden for other texts, so it isn't filled for them.
    if (traced(shown)) dbg_stack_box_fill(os_data<tools_state>(tools).stack, shown);
    strip_press_tool(tools, tree_view, ed_gutter_column_shown(shown.kind, gutter_column::tree));
}

// Tools without a command are dealt with first, by number; what is left goes to the queue of the
// document.
void ed_use_tool(int id, document& shown) {
    if (id >= ed_first_menu_item) return ed_use_menu(id, shown);
    // Called directly, since a queued command would wait for what it is to interrupt.
    if (id == interrupt) return swin_strong_interrupt();
    if (id == line_numbers) return ed_toggle_gutter_column(shown.kind, gutter_column::line_numbers);
    if (id == as_method) return refac_item_command(shown, new_member::method);
    if (id == as_property) return refac_item_command(shown, new_member::property);
    if (id == as_field) return refac_item_command(shown, new_member::field);
    if (const unsigned option = search_option_of(id)) {
        const bool is_on = ed_search.options & option;
        // A toggle: if match_case is on it is passed as what to switch off, with 0 to switch on,
        // and the other way round if it is off. Other options keep their state.
        return ed_set_search_flags(is_on ? 0 : option, is_on ? option : 0);
    }
    const auto row = std::ranges::find(rows, id, &tool_row::id);
    // An unknown number, or a row that has no command, does nothing.
    if (row != std::end(rows) && row->command != 0) ed_give_command(shown, row->command);
}

void ed_focus_search_field(window_id tools) {
    const window_id field = os_data<tools_state>(tools).field;
    os_set_focus(field);
    // What was sought last is selected, so typing replaces it and Enter repeats it.
    if (auto* const edit = os_control<edit_control>(field)) edit->perform(edit_command::select_all);
}

} // namespace zalvor
