#include "ide/editor/editor_frame.h"

#include "gui/objects/object_windows.h"
#include "ide/debugger/debugger.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/quad_ed.h"
#include "ide/documents/text_at_work.h"
#include "ide/editor/editor_source.h"
#include "ide/editor/editor_tools.h"
#include "ide/editor/frame_places.h"
#include "ide/editor/gutter.h"
#include "ide/editor/outline_tree.h"
#include "ide/editor/ruler.h"
#include "ide/find/find_dialog.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_pane.h"
#include "ide/properties/property_sheet.h"
#include "ide/session/session_window.h"
#include "parts/docking/dock_drag.h"
#include "parts/docking/dock_site.h"
#include "parts/resources/img_resources.h"
#include "parts/scaling.h"
#include "parts/splits/split_layout.h"
#include "parts/strips/status_strip.h"
#include "parts/strips/tool_strip.h"
#include "parts/tabs/tab_row.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "session/text/text_search.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

struct open_text {
    int document;
    window_id pane;
    window_id opened_from = window_id::none; // that had the keyboard before
};

struct frame_state {
    window_role role;
    bool is_alone = false;        // with one text, and never docked
    std::vector<open_text> texts; // in the order of their tabs
    int chosen = 0;               // the document that shows
    tab_row tabs;
    window_id tools = window_id::none, status = window_id::none, tree = window_id::none, ruler = window_id::none;
    window_id bar = window_id::none;  // between the tree and the text
    rect room = {};                   // for these two
    extent around = {};               // what all else takes at the least
    std::optional<point> tab_pressed; // there on the screen, and the mouse is still down

    const open_text* find(int document) const {
        const auto at = std::ranges::find(texts, document, &open_text::document);
        return at == texts.end() ? nullptr : &*at;
    }
};

struct frame_kind_row {
    window_role role;
    dock_id id;
    std::u32string_view title;
    split_edge edge;
};
constexpr dock_id editor_dock = session_docks | 8, debugger_dock = session_docks | 1;
constexpr frame_kind_row kinds[] = {
    {window_role::edit, editor_dock, U"Editor", split_edge::right},
    {window_role::trace, debugger_dock, U"Debugger", split_edge::bottom},
};
const frame_kind_row& kind_of(window_role role) { return kinds[role == window_role::trace]; }
window_id create_frame(window_id site, const frame_kind_row& kind);
window_id open_frame(const frame_kind_row& kind); // docked, unless the user wants it to float

constexpr char tree_size[] = "Editor\\TreeSize"; // as on a screen with 96 dots to the inch
constexpr int tree_bar = 1;

enum status_part_id { state_part = 1, value_part, position_part };

document* chosen_document(const frame_state& frame) { return ed_window_by_id(frame.chosen); }

std::vector<window_id>& all_frames() {
    static std::vector<window_id>& frames = *new std::vector<window_id>;
    std::erase_if(frames, [](window_id frame) { return !os_is_window(frame); });
    return frames;
}

window_id frame_of(const document& shown) { // none: it has no window
    const auto holds = [&](window_id frame) { return os_data<frame_state>(frame).find(shown.id) != nullptr; };
    const auto found = std::ranges::find_if(all_frames(), holds);
    return found == all_frames().end() ? window_id::none : *found;
}

// All texts have one search, so all of them show it.
void show_search() {
    for (const window_id window : all_frames()) {
        const frame_state& frame = os_data<frame_state>(window);
        if (const document* const shown = chosen_document(frame)) ed_fill_tools(frame.tools, *shown);
    }
    for (const auto& one : ed_windows()) ed_tell_faces(*one, [](document_face& face) { face.scrolled(); });
}

void show_status(const frame_state& frame) {
    const document* const shown = chosen_document(frame);
    if (!shown || frame.status == window_id::none) return;
    strip_set_status(frame.status, state_part, ed_status_kind_text(*shown));
    strip_set_status(frame.status, value_part,
                     shown->role == window_role::trace
                         ? ed_status_saved_by_text(*shown)
                         : ed_status_shape_text(*shown, shape_part::shape | shape_part::label | shape_part::depth |
                                                            shape_part::depth_label));
    strip_set_status(frame.status, position_part, ed_status_position_text(*shown));
}

void show(window_id part, bool shows) { shows ? os_show_window(part) : os_hide_window(part); }

bool has_tree(const frame_state& frame) {
    const document* const shown = chosen_document(frame);
    return shown && is_one_of(shown->kind, code_kinds) && ed_gutter_column_shown(shown->kind, gutter_column::tree);
}

// While somebody types, the blocks are not known: outline_changed tells when they are.
void refresh_tree(const frame_state& frame) {
    document* const shown = chosen_document(frame);
    if (has_tree(frame) && shown->outlined == shown->text.revision) ed_fill_tree(frame.tree, *shown);
}

void lay_out(window_id window) {
    frame_state& frame = os_data<frame_state>(window);
    if (const document* const only = frame.is_alone ? chosen_document(frame) : nullptr)
        os_set_text(window, (only->is_changed() ? U"● " : U"") + ed_caption(*only));
    std::vector<tab_face> faces;
    for (const open_text& text : frame.texts)
        if (const document* const shown = ed_window_by_id(text.document))
            faces.push_back({text.document, (shown->is_changed() ? U"● " : U"") + ed_caption(*shown)});
    frame.tabs.arrange({.bounds = os_client_rect(window), .face = os_text_style(window).face}, std::move(faces),
                       frame.chosen);
    rect room = frame.is_alone ? os_client_rect(window) : frame.tabs.page_area();
    if (cfg_options.toolbars_on_edit) {
        const int height = strip_thickness(frame.tools, room.width());
        os_place_window(frame.tools, {room.left, room.top, room.right, room.top + height});
        room.top += height;
    }
    // On a small screen with large letters some lines of the text are worth more.
    constexpr int lines_first = 4;
    const bool has_status = cfg_options.status_on_edit &&
                            room.height() >= strip_status_height(frame.status) + lines_first * swin_fonts().cell.height;
    if (has_status) {
        const int height = strip_status_height(frame.status);
        os_place_window(frame.status, {room.left, room.bottom - height, room.right, room.bottom});
        room.bottom -= height;
    }
    const document* const shown = chosen_document(frame);
    const bool has_ruler = cfg_options.rulers_on_edit && shown && is_one_of(shown->kind, code_kinds);
    if (has_ruler) {
        os_place_window(frame.ruler, {room.left, room.top, room.right, room.top + ed_ruler_height()});
        room.top += ed_ruler_height();
    }
    show(frame.tools, cfg_options.toolbars_on_edit), show(frame.status, has_status);
    show(frame.ruler, has_ruler), show(frame.tree, has_tree(frame));
    frame.room = room;
    frame.around = {os_client_rect(window).width() - room.width(), os_client_rect(window).height() - room.height()};
    if (cfg_options.toolbars_on_edit) { // while a site is divided anew, they may stand in a column
        constexpr int in_one_line = INT16_MAX;
        frame.around.height -= os_window_rect(frame.tools).height() - strip_thickness(frame.tools, in_one_line);
    }
    split_hide_pane(frame.tree, !has_tree(frame));
    split_layout(window);
    os_invalidate(window);
}

// Nobody wants to type into a text that he has minimised and doesn't see.
void go_to(window_id window, window_id pane) {
    if (split_holds(window) && ctl_dock_query_state(window) == window_state::minimised)
        ctl_dock_min_max(window, window_state::normal);
    os_set_focus(pane);
}

void choose(window_id window, int document, bool takes_focus) {
    frame_state& frame = os_data<frame_state>(window);
    const open_text* const wanted = frame.find(document);
    if (!wanted) return;
    const window_id pane = wanted->pane;
    const std::vector<open_text> others = frame.texts;
    frame.chosen = document;
    if (frame.role == window_role::trace) dbg_traced_in_view = document;
    ed_fill_tools(frame.tools, *chosen_document(frame));
    split_set_panes(frame.bar, frame.tree, pane);
    ed_set_ruler_pane(frame.ruler, pane);
    refresh_tree(frame);
    lay_out(window);
    os_show_window(pane);
    for (const open_text& text : others)
        if (text.pane != pane) os_hide_window(text.pane);
    show_status(frame);
    if (takes_focus) go_to(window, pane);
}

// For a desktop on which the keys go where the mouse is, or whoever wants it to follow them.
void swin_warp_mouse(window_id window) {
    if (window == window_id::none || cfg_get_int("ZalvorWarpMouse", 0) == 0) return;
    const rect client = os_client_rect(window);
    if (!client.contains(os_from_screen(window, os_pointer()))) os_move_pointer(os_to_screen(window, client.centre()));
}

bool stays_open(const open_text& text) {
    const document* const shown = ed_window_by_id(text.document);
    return shown && !ed_will_close(*shown);
}

// Where the keyboard was before, if that still shows: the session, a form, or another text, perhaps behind its tab.
bool return_to(window_id opener) {
    for (const window_id window : all_frames()) {
        const std::vector<open_text>& texts = os_data<frame_state>(window).texts;
        const auto text = std::ranges::find(texts, opener, &open_text::pane);
        if (text == texts.end()) continue;
        if (!stays_open(*text)) return false;
        choose(window, text->document, true);
        return true;
    }
    if (!os_is_window(opener) || !os_takes_input(opener)) return false;
    os_set_focus(opener);
    return true;
}

// Whoever has mended a function wants to go on in the call that it failed in, and whoever has left a call in its
// caller.
void leave_frame() {
    const auto latest_call =
        std::ranges::find(ed_windows(), window_role::trace, [](const auto& one) { return one->role; });
    const window_id calls = latest_call == ed_windows().end() ? window_id::none : frame_of(**latest_call);
    os_set_focus(calls == window_id::none ? swin_session_window() : calls);
}

void add_text(frame_state& frame, const open_text& text) { // calls stand in the order of their threads
    frame.texts.push_back(text);
    if (frame.role == window_role::trace)
        std::ranges::stable_sort(frame.texts, {},
                                 [](const open_text& one) { return ed_window_by_id(one.document)->thread; });
}

bool is_form(window_id window) { return win_window_object(window) != 0 && window != swin_session_frame(); }

window_id left_for_ed = window_id::none; // the control of a form that had the keyboard before a ⎕ED that waits

window_id focus_before(const document& opened) {
    const window_id now = os_focus();
    if (opened.awaited_by && is_form(os_top_level(now))) left_for_ed = now;
    return now;
}

void note_opener(frame_state& frame, int document) {
    const auto text = std::ranges::find(frame.texts, document, &open_text::document);
    const window_id now = focus_before(*ed_window_by_id(document));
    if (text != frame.texts.end() && now != window_id::none && !os_contains(text->pane, now)) text->opened_from = now;
}

// Whoever was in the text goes on where he was before it, or in the one that shows in its place.
void leave(window_id window, int document) {
    frame_state& frame = os_data<frame_state>(window);
    const auto at = std::ranges::find(frame.texts, document, &open_text::document);
    if (at == frame.texts.end() || !os_contains(at->pane, os_focus())) return;
    const window_id opener = at->opened_from;
    auto next = std::find_if(std::next(at), frame.texts.end(), stays_open);
    for (auto before = at; next == frame.texts.end() && before != frame.texts.begin();)
        if (stays_open(*--before)) next = before;
    if (next == frame.texts.end()) {
        if (!return_to(opener)) leave_frame();
        return swin_warp_mouse(os_focus());
    }
    const int shown = next->document;
    choose(window, shown, true);
    dbg_tab_chosen(*ed_window_by_id(shown)); // the prompt belongs to the thread that shows
    if (frame.role == window_role::edit) return_to(opener);
}

void forget(window_id window, int document) {
    leave(window, document);
    frame_state& frame = os_data<frame_state>(window);
    const auto at = std::ranges::find(frame.texts, document, &open_text::document);
    if (at == frame.texts.end()) return;
    const auto next = frame.texts.erase(at);
    if (frame.texts.empty()) {
        frame.chosen = 0;
        os_post(window, editor_msg::closed{0}); // the frame goes when this message has been served
    } else if (frame.chosen == document) {
        const int shown = (next == frame.texts.end() ? frame.texts.back() : *next).document;
        choose(window, shown, false);
        dbg_tab_chosen(*ed_window_by_id(shown));
    } else {
        lay_out(window);
    }
}

// By the mouse, when the interpreter is free. Calls have rules of their own.
void close_texts(const frame_state& frame, const std::vector<int>& documents) {
    if (frame.role == window_role::edit) return ed_queue_closing(documents);
    for (const int document : documents) ed_queue_command(document, keycmd::abort_changes);
}

void close_all(const frame_state& frame) {
    std::vector<int> documents;
    for (const open_text& text : frame.texts) documents.push_back(text.document);
    close_texts(frame, documents);
}

void press_tab(window_id window, const msg::mouse_down& press) {
    const int tab = os_data<frame_state>(window).tabs.tab_at(press.at);
    if (tab == 0) return;
    if (press.which == button::middle) return close_texts(os_data<frame_state>(window), {tab});
    choose(window, tab, true), dbg_tab_chosen(*ed_window_by_id(tab));
    if (press.which != button::left || !os_is_window(window)) return;
    os_data<frame_state>(window).tab_pressed = os_to_screen(window, press.at);
    os_set_capture(window);
}

// A text whose tab is dragged away gets a frame of its own, which is docked or floats where it is dropped. If that is
// nowhere, it comes back.

// Docked calls have the session's width; outside they need less.
extent undocked_size(window_id window) {
    if (os_data<frame_state>(window).role != window_role::trace || os_parent(window) == window_id::none)
        return os_window_rect(window).size();
    constexpr extent usual{500, 400};
    return {win_dpi_scale_always(cfg_get_int("UndockTraceWidth", usual.width)),
            win_dpi_scale_always(cfg_get_int("UndockTraceHeight", usual.height))};
}

struct dropped_nowhere {}; // posted to such a frame at the end of the drag, and ignored if it shows then

void move_text(window_id from, window_id to, int document) {
    const window_id pane = os_data<frame_state>(from).find(document)->pane;
    const window_id opener = os_data<frame_state>(from).find(document)->opened_from;
    forget(from, document);
    os_set_parent(pane, to);
    add_text(os_data<frame_state>(to), {document, pane, opener});
    choose(to, document, false);
}

void tear_off(window_id window, point on_screen) {
    constexpr dock_id torn_off = session_docks | 0x4000'0000;
    const frame_state& frame = os_data<frame_state>(window);
    if (frame.texts.size() == 1) return void(ctl_dock_begin_drag(window, on_screen, grasped_by::caption));
    const int document = frame.chosen;
    const window_id own = create_frame(window_id::none, kind_of(frame.role));
    if (own == window_id::none) return;
    os_data<frame_state>(own).is_alone = true;
    os_place_window(own, rect::at(on_screen, undocked_size(window)));
    ctl_dock_enable(own, torn_off | dock_id(document), dock_flag::usual);
    move_text(window, own, document);
    ctl_dock_begin_drag(own, on_screen, grasped_by::caption);
}

void join_others(window_id own) {
    const frame_state& frame = os_data<frame_state>(own);
    if (os_is_visible(own) || frame.texts.empty()) return;
    const window_id others =
        edfrm_frame(frame.role) == window_id::none ? open_frame(kind_of(frame.role)) : edfrm_frame(frame.role);
    if (others != window_id::none) move_text(own, others, frame.chosen);
}

// True: the mouse is down on a tab.
bool follow_tab(window_id window, message& m) {
    std::optional<point>& pressed = os_data<frame_state>(window).tab_pressed;
    if (!pressed || !(m.is<msg::mouse_move>() || m.is<msg::mouse_up>() || m.is<msg::capture_lost>())) return false;
    const auto* const move = m.as<msg::mouse_move>();
    const point now = move ? os_to_screen(window, move->at) : *pressed, way = now - *pressed;
    const bool is_dragged = std::max(std::abs(way.x), std::abs(way.y)) >= os_metric(metric::drag_distance);
    if (move && !is_dragged) return true;
    pressed.reset();
    if (os_capture() == window) os_set_capture(window_id::none);
    if (is_dragged) tear_off(window, now);
    return true;
}

int across(window_role role, rect place) { // the edge at which such frames are docked
    return split_is_upright(kind_of(role).edge) ? place.width() : place.height();
}
int site_room(window_role role) { return across(role, os_window_rect(ctl_dock_session_frame)); }

// For lines of ⎕PW and the cursor behind them. Above or below the log it takes nothing from these.
int log_needs(window_role role) {
    if (!split_is_upright(kind_of(role).edge) || cfg_options.auto_pw) return 0;
    const cell_count line{.rows = 1, .columns = quad_pw() + 1};
    return pane_size_for(swin_session_window(), line).width + os_metric(metric::sizing_frame);
}

// How much of the session's window the user has given it.
void remember_share(window_id window) {
    const frame_state& frame = os_data<frame_state>(window);
    const dock_record record = ctl_dock_find(kind_of(frame.role).id);
    if (!record || !record->has(dock_flag::docked) || ctl_dock_query_state(window) != window_state::normal) return;
    if (split_is_upright(record->edge) != split_is_upright(kind_of(frame.role).edge)) return;
    ed_remember_docked_size(frame.role, across(frame.role, os_window_rect(window)), site_room(frame.role),
                            log_needs(frame.role));
}

// What stands around the text, and some of its lines.
extent least_size(const frame_state& frame) {
    constexpr cell_count least{.rows = 3, .columns = 30};
    const open_text* const text = frame.find(frame.chosen);
    if (!text) return {};
    const extent wanted = pane_size_for(text->pane, least);
    return {frame.around.width + wanted.width, frame.around.height + wanted.height};
}

// So that a call is seen with the lines around the one that runs.
void show_some_lines(window_id window) {
    constexpr int wanted_lines = 9;
    const frame_state& frame = os_data<frame_state>(window);
    const open_text* const text = frame.find(frame.chosen);
    const window_id docked = ctl_docked_ancestor(window);
    if (!text || !split_holds(docked)) return;
    const cell_count fits = pane_fit(text->pane);
    const int missing = pane_size_for(text->pane, {.rows = wanted_lines, .columns = fits.columns}).height -
                        os_window_rect(text->pane).height();
    const rect now = os_window_rect(docked);
    const int spare = ctl_dock_spare(ctl_dock_session_frame, split_edge::bottom, swin_session_window());
    if (missing > 0 && spare > 0) split_size_pane(docked, {now.width(), now.height() + std::min(missing, spare)});
}

reply frame_procedure(message& m) {
    frame_state& frame = os_data<frame_state>(m.to);
    if (follow_tab(m.to, m)) return 0;
    if (frame.is_alone && m.is<msg::capture_lost>()) os_post(m.to, dropped_nowhere{});
    if (!frame.is_alone && !m.as<msg::mouse_down>() && frame.tabs.serve(m)) return 0;
    return m.handle(
        [&](dock_msg::bar_dragged&) {
            if (!frame.is_alone) remember_share(m.to);
        },
        [&](msg::sized&) { lay_out(m.to); },
        [&](msg::mouse_down& it) {
            press_tab(m.to, it);
            return frame.tabs.serve(m) ? 0 : m.pass();
        },
        [&](msg::focus_gained&) {
            if (const open_text* const text = frame.find(frame.chosen)) go_to(m.to, text->pane);
        },
        [&](msg::close_asked&) { close_all(frame); }, [&](dropped_nowhere&) { join_others(m.to); },
        [&](dock_msg::placed&) {
            if (os_is_visible(m.to)) return;
            os_show_window(m.to);
            os_activate(m.to);
        },
        [&](msg::destroying&) {
            if (frame.is_alone) ed_remember_alone(frame.role, m.to);
            return m.pass();
        },
        [&](dock_msg::size_limits& it) { it.least = least_size(frame); },
        [&](dock_msg::cycling& it) { it.done = edfrm_go_on(chosen_document(frame), it.backwards); },
        [&](dock_msg::floating_size& it) {
            if (!it.is) it.is = undocked_size(m.to);
        },
        [&](strip_msg::tool_chosen& it) {
            if (document* const shown = chosen_document(frame)) ed_use_tool(it.id, *shown);
        },
        [&](editor_msg::menu_asked&) { strip_open_menu(frame.tools); },
        [&](split_msg::free_area& it) { it.is = frame.room; },
        [&](split_msg::bar_moved& it) {
            os_invalidate(frame.ruler);
            if (it.how == split_move::ended) cfg_set_int(tree_size, win_dpi_unscale_always(it.to.left));
        },
        [&](editor_msg::caption_changed& it) {
            if (it.document == frame.chosen) {
                ed_fill_tools(frame.tools, *chosen_document(frame));
                refresh_tree(frame);
            }
            lay_out(m.to), show_status(frame);
        },
        [&](editor_msg::status_changed& it) {
            if (it.document == frame.chosen) show_status(frame), os_invalidate(frame.ruler);
        },
        [&](editor_msg::call_moved& it) {
            if (it.document == frame.chosen) ed_fill_tools(frame.tools, *chosen_document(frame));
        },
        [&](editor_msg::outline_changed& it) {
            if (it.document == frame.chosen) refresh_tree(frame);
        },
        [&](editor_msg::brought_forward& it) {
            if (const window_id docked = ctl_docked_ancestor(m.to); docked != m.to) ctl_dock_bring_forward(docked);
            if (frame.is_alone) os_show_window(m.to);
            note_opener(frame, it.document);
            choose(m.to, it.document, true);
        },
        [&](editor_msg::left& it) { leave(m.to, it.document); },
        [&](editor_msg::closed& it) {
            if (it.document != 0) return forget(m.to, it.document);
            if (frame.texts.empty()) os_destroy_window(m.to);
        });
}

// From the text to the tree, if there is one, on to the field to search in, and back to the text.
void cycle_focus(const frame_state& frame) {
    const window_id now = os_focus(), pane = frame.find(frame.chosen)->pane;
    if (now == pane && has_tree(frame))
        os_set_focus(frame.tree);
    else if (now == pane || now == frame.tree)
        ed_focus_search_field(frame.tools);
    else
        os_set_focus(pane);
}

window_id create_frame(window_id site, const frame_kind_row& kind) {
    constexpr rect usual_place = {80, 80, 800, 620};
    const window_id window = os_create_window({.kind = window_kind::plain,
                                               .parent = site,
                                               .place = usual_place,
                                               .text = std::u32string(kind.title),
                                               .follows_shade = true},
                                              {});
    if (window == window_id::none) return window;
    all_frames().push_back(window);
    frame_state& frame = os_data<frame_state>(window);
    frame.role = kind.role;
    frame.tools = ed_create_tools(window);
    frame.status = strip_create_status(window, {{.id = state_part, .stretches = true},
                                                {.id = value_part, .text = U" "},
                                                {.id = position_part, .columns = 17}});
    frame.ruler = ed_create_ruler(window);
    frame.tree = ed_create_tree(window);
    split_install(window);
    os_push_procedure(window, frame_procedure);
    constexpr int usual_tree_size = 140;
    frame.bar = split_insert(window, {.bar = {.id = tree_bar},
                                      .position = win_dpi_scale_always(cfg_get_int(tree_size, usual_tree_size)),
                                      .in = {},
                                      .first = frame.tree});
    return window;
}

// Whose room it shares: not that of whatever lies at the edge, but the log's. Beside the calls there is more for a text
// that is to be mended, once the log has become low.
window_id neighbour_for(window_role role) {
    const window_id log = swin_session_window(), calls = edfrm_frame(window_role::trace);
    const bool calls_are_higher = split_holds(calls) && os_client_rect(calls).height() > os_client_rect(log).height();
    return role == window_role::edit && calls_are_higher ? calls : log;
}

window_id open_frame(const frame_kind_row& kind) {
    const dock_entry* const kept = hook_dock_entry(window_id::none, kind.id, dock_entry_missing::stays);
    if (!cfg_options.dockable_edit_windows) {
        ctl_dock_move(window_id::none, kind.id);
    } else if (kept && kept->flags && !(*kept->flags & dock_flag::docked)) {
        ctl_dock_restore(ctl_dock_session_frame, kind.id);
    } else {
        const int wanted = ed_docked_size(kind.role, site_room(kind.role), log_needs(kind.role));
        ctl_dock_place(ctl_dock_find(kind.id), ctl_dock_session_frame,
                       ctl_dock_newcomers_place(ctl_dock_session_frame, kind.edge, wanted, neighbour_for(kind.role)));
    }
    return edfrm_frame(kind.role);
}

window_id open_alone(const frame_kind_row& kind) {
    const window_id window = create_frame(window_id::none, kind);
    if (window != window_id::none) os_data<frame_state>(window).is_alone = true;
    constexpr int icon_size = 48;
    if (!os_is_visible(swin_session_frame()))
        os_set_icon(window, img_load_resource_icon(u"APLICON", icon_size));
    else if (!cfg_session_on_top())
        os_set_owner(window, swin_session_frame()); // it stays above the session
    return window;
}

// So that as much of the text shows as the session shows of its own, or as the user wishes.
void place_alone(window_id window, window_id pane, window_id opened_from) {
    const extent frame = os_window_rect(window).size(), text = os_window_rect(pane).size();
    constexpr cell_count usual{.rows = 30, .columns = 100};
    const bool has_session = rt_switches.opens == first_window::session;
    cell_count cells = has_session ? pane_fit(swin_session_window()) : usual;
    if (cfg_options.edit_rows != 0) cells.rows = cfg_options.edit_rows;
    if (cfg_options.edit_cols != 0) cells.columns = cfg_options.edit_cols;
    const extent wanted = pane_size_for(pane, cells);
    const extent size{frame.width - text.width + wanted.width, frame.height - text.height + wanted.height};
    os_place_window(window, ed_place_alone(os_data<frame_state>(window).role, opened_from, size));
}

// Of the text in use; or, where an error opens the windows of several calls, of the call around.
window_id frame_to_step_aside_from(const document& opened) {
    if (const document* const from = ed_current_window()) return frame_of(*from);
    const auto is_other_call = [&](const auto& one) {
        return opened.role == window_role::trace && one->role == window_role::trace && one.get() != &opened;
    };
    const auto latest = std::ranges::find_if(ed_windows(), is_other_call);
    return latest == ed_windows().end() ? window_id::none : frame_of(**latest);
}

void show_document(document& opened, bool takes_focus) {
    if (frame_of(opened) != window_id::none) return; // a remote editor has gone, but this was open before it came
    const frame_kind_row& kind = kind_of(opened.role);
    // A new frame takes the focus. Just behind a question nobody has it: the desktop is about to give it back.
    const window_id now = focus_before(opened);
    const window_id opener = now == window_id::none ? os_last_focus(swin_session_frame()) : now;
    const bool has_own_window = cfg_options.vurevav_mode;
    const window_id opened_from = has_own_window ? frame_to_step_aside_from(opened) : window_id::none;
    window_id window = has_own_window ? open_alone(kind) : edfrm_frame(opened.role);
    const bool is_first = window == window_id::none;
    if (is_first) {
        const dock_record record = ctl_dock_find(kind.id);
        record->set(dock_flag::not_activated, !takes_focus); // the user is typing here, or in another program
        window = open_frame(kind);
        record->set(dock_flag::not_activated, false);
    }
    if (window == window_id::none) return;
    const window_id pane = ed_create_pane(window, opened);
    add_text(os_data<frame_state>(window), {opened.id, pane, opener});
    choose(window, opened.id, false);
    if (is_first) show_some_lines(window);
    if (os_data<frame_state>(window).is_alone) {
        place_alone(window, pane, opened_from);
        os_show_window(window, takes_focus);
    }
    if (!takes_focus) return;
    go_to(window, pane);
    swin_warp_mouse(pane);
}

// While a ⎕ED waits, the forms of the program do too. Whatever was disabled before stays so.
void ed_enable_others(bool on) {
    static std::vector<window_id>& disabled = *new std::vector<window_id>;
    if (on) {
        for (const window_id window : std::exchange(disabled, {}))
            if (os_is_window(window)) os_enable_window(window, true);
        const window_id before = std::exchange(left_for_ed, window_id::none), now = os_active_window();
        if (before == window_id::none || now == window_id::none || is_form(now)) return;
        const os_answering his_latest(os_here()); // or a click into the editor would keep him there
        return os_set_focus(before);
    }
    for (const window_id window : os_top_level_windows()) {
        if (!is_form(window) || !os_is_enabled(window)) continue;
        os_enable_window(window, false);
        disabled.push_back(window);
    }
}

void follow_options() {
    for (const window_id frame : std::vector(all_frames())) lay_out(frame);
}

} // namespace

window_id edfrm_frame(window_role role) {
    const dock_record record = ctl_dock_find(kind_of(role).id);
    return record && os_is_window(record->window) ? record->window : window_id::none;
}

bool edfrm_go_on(const document* from, bool backwards) {
    document* const next = ed_ring_neighbour(from, backwards);
    if (next == from) return false;
    if (next)
        ed_tell_faces(*next, [](document_face& face) { face.brought_forward(); });
    else
        os_set_focus(swin_session_window());
    return true;
}

bool edfrm_command(document& shown, key_code code) {
    const window_id window = frame_of(shown);
    if (window == window_id::none) return false;
    switch (code) {
    case keycmd::search: ed_focus_search_field(os_data<frame_state>(window).tools); return true;
    case keycmd::cycle_focus: cycle_focus(os_data<frame_state>(window)); return true;
    case keycmd::replace: swin_find_open(find_form::replace); return true;
    case keycmd::jump: os_set_focus(swin_session_window()); return true;
    case keycmd::properties: props_show_at_cursor(); return true;
    case keycmd::next_window:
    case keycmd::previous_window: edfrm_go_on(&shown, code == keycmd::previous_window); return true;
    default: return false;
    }
}

void edfrm_install() {
    const std::uint32_t above_session = cfg_session_on_top() ? 0u : dock_flag::above_session;
    for (const frame_kind_row& kind : kinds)
        ctl_dock_register({.id = kind.id,
                           .flags = dock_flag::usual | dock_flag::docked | above_session,
                           .edge = kind.edge,
                           .create = [&kind](window_id site) { return create_frame(site, kind); },
                           .title = std::u32string(kind.title),
                           .comes_back = false,   // without its texts
                           .keeps_share = true}); // or a narrow window would have no room for the log
    ed_show_window = show_document;
    ed_enable_other_windows = ed_enable_others;
    cfg_options_changed = follow_options;
    ed_observe_search(show_search);
}

} // namespace zalvor
