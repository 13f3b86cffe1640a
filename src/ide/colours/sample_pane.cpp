/*
 * Draws a tabbed page of coloured sample text and turns clicks, pointer moves and keys into
 * messages for the parent window. The state is one sample_pane per window, reached through
 * os_data. The tab row sees each window message first, and the rest is handled here. A change of
 * page goes through turn_to, whether it comes from a click, a key or the dialog, so the tabs, the
 * picture and the parent stay in step. Painting and hit testing take their places from the same
 * walk over the pieces, so a click finds the piece that was drawn there.
 */
#include "ide/colours/sample_pane.h"

#include "ide/colours/samples.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/scaling.h"
#include "parts/tabs/tab_row.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct page_name {
    scheme_page page;
    std::u32string_view title;
};
constexpr page_name page_names[] = {{scheme_page::syntax, U"Syntax"},
                                    {scheme_page::variables, U"Variables"},
                                    {scheme_page::session, U"Session/Trace"},
                                    {scheme_page::status, U"Status"}};

// The margin is scaled for the DPI where it is used. Twelve lines are what the syntax text needs,
// [0] to [11]; the other pages are shorter.
constexpr int margin = 8, least_columns = 46, least_lines = 12;

struct sample_pane {
    tab_row tabs;
    colour_set colours;
    scheme_page page = scheme_page::syntax;
};

int id_of(scheme_page page) { return int(page) + 1; } // of its tab: not 0

font sample_font(std::uint32_t style) {
    return os_make_font({.face = U"DejaVu Sans Mono",
                         .height = -os_usual_font()->metrics().em,
                         .weight = style & text_attribute::bold ? font_plan::bold : font_plan::normal,
                         .italic = (style & text_attribute::italic) != 0,
                         .fixed = true});
}

// The plain style is measured, and bold and italic pieces are drawn in the same cells, so a change
// of style moves nothing. A quarter of the height is added between lines: a text height of 16
// gives cells 20 high.
extent cell_size() {
    const font face = sample_font(0);
    return {face->width(U"⍳"), face->metrics().height + face->metrics().height / 4};
}

void arrange(window_id window) {
    sample_pane& pane = os_data<sample_pane>(window);
    std::vector<tab_face> faces;
    for (const page_name& page : page_names) faces.push_back({id_of(page.page), std::u32string(page.title)});
    pane.tabs.arrange({.bounds = os_client_rect(window), .face = os_text_style(window).face}, std::move(faces),
                      id_of(pane.page));
    os_invalidate(window);
}

// The pieces with their places, from the pane's corner on.
void for_each_piece(const sample_pane& pane, const auto& visit) {
    const extent cell = cell_size();
    point corner = pane.tabs.page_area().shrunk(win_dpi_scale_always(margin)).corner();
    for (const sample_line& line : ide_sample_text(pane.page)) {
        int x = corner.x;
        for (const sample_piece& piece : line) {
            // One cell per code point: after the five characters of "[0]  " the next piece starts
            // five cells further right. A piece wider than the page is not cut off here.
            const rect place = rect::at({x, corner.y}, {int(piece.text.size()) * cell.width, cell.height});
            visit(piece, place);
            x = place.right;
        }
        corner.y += cell.height;
    }
}

// On the last page the ground of information is that of all messages.
colour ground_of(const sample_pane& pane) {
    if (pane.page == scheme_page::status) return pane.colours[colour_class::information].ground;
    return pane.colours[pane.page == scheme_page::session ? colour_class::session : colour_class::background].ground;
}

void paint(const sample_pane& pane, canvas& on) {
    // The ground goes on first, as it also has to cover the room beside and below the pieces;
    // filling later would wipe out the text. Shrinking by 1 leaves the edge of the page area as
    // the tab row drew it.
    on.fill(pane.tabs.page_area().shrunk(1), ground_of(pane));
    for_each_piece(pane, [&](const sample_piece& piece, rect place) {
        const class_colours& is = pane.colours[piece.of];
        // Status elements have an ink but no ground of their own, so their pieces stand on the
        // common one.
        if (pane.page != scheme_page::status) on.fill(place, is.ground);
        on.cells(place.corner(), piece.text, cell_size().width, {sample_font(is.style), is.ink});
    });
}

// The ground of the page is the first answer, and a piece under the point replaces it. Outside
// both the result is empty, which the parent also receives when the pointer moves there.
std::optional<colour_class> class_at(const sample_pane& pane, point at) {
    std::optional<colour_class> found;
    if (pane.tabs.page_area().contains(at))
        found = pane.page == scheme_page::status ? colour_class::information : colour_class::background;
    for_each_piece(pane, [&](const sample_piece& piece, rect place) {
        if (place.contains(at)) found = piece.of;
    });
    return found;
}

// Takes a tab's id, one more than its page: tab 2 is the variables page, and 0 means that no tab
// was meant. The page is set before arrange, which marks the current tab from it, and the parent
// is told last, so that ide_sample_page already gives it the new page.
void turn_to(window_id window, int tab) {
    if (tab == 0) return;
    os_data<sample_pane>(window).page = scheme_page(tab - 1);
    arrange(window);
    os_send(os_parent(window), msg::sample_page_turned{});
}

void press(window_id window, point at) {
    const sample_pane& pane = os_data<sample_pane>(window);
    os_set_focus(window);
    if (const int tab = pane.tabs.tab_at(at)) return turn_to(window, tab);
    if (const auto clicked = class_at(pane, at)) os_send(os_parent(window), msg::sample_clicked{*clicked});
}

reply ide_colour_pick_proc(message& m) {
    sample_pane& pane = os_data<sample_pane>(m.to);
    // The tab row also serves the paint message, and the page is painted after it, on the same
    // canvas.
    if (pane.tabs.serve(m)) {
        if (auto* const wanted = m.as<msg::paint>()) paint(pane, wanted->on);
        return 0;
    }
    return m.handle(
        [&](msg::sized&) { arrange(m.to); }, [&](msg::mouse_down& down) { press(m.to, down.at); },
        [&](msg::mouse_move& move) { os_send(os_parent(m.to), msg::sample_pointed_at{class_at(pane, move.at)}); },
        [&](msg::key_down& down) {
            const int tab = pane.tabs.tab_for_key(down.code);
            return tab ? (turn_to(m.to, tab), 0) : m.pass();
        });
}

} // namespace

window_id ide_make_sample_pane(window_id parent, int id) {
    const extent cell = cell_size();
    // Four margins are added in both directions; the two lines beyond least_lines leave height for
    // the tab row.
    const int edges = 4 * win_dpi_scale_always(margin);
    const window_id made = os_create_window(
        {.kind = window_kind::plain,
         .parent = parent,
         .place = rect::of({least_columns * cell.width + edges, (least_lines + 2) * cell.height + edges}),
         .id = id,
         .visible = true},
        ide_colour_pick_proc);
    keys_make_stop(made);
    arrange(made);
    return made;
}

void ide_show_samples(window_id window, const colour_set& colours) {
    os_data<sample_pane>(window).colours = colours;
    os_invalidate(window);
}

void ide_turn_samples(window_id window, int by) {
    constexpr int pages = std::size(page_names);
    // Adding the number of pages keeps a step back from going negative: from page 0 by -1 it is (0
    // - 1 + 4) % 4 = 3, the last page. This holds for steps down to -4.
    turn_to(window, id_of(scheme_page((int(ide_sample_page(window)) + by + pages) % pages)));
}

scheme_page ide_sample_page(window_id window) { return os_data<sample_pane>(window).page; }

} // namespace zalvor
