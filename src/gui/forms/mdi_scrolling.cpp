/*
 * Works out which scroll bars an MDIClient needs from where its documents lie, and scrolls by
 * moving those documents. The thumb positions in scrolled_by are added to the documents' present
 * edges, so a range stays the same while its contents move. Moving a document leads back to
 * gui_mdi_update_bars through the document's own window procedure, and keeps_range stops that
 * while a scroll is under way.
 */
#include "gui/forms/mdi_scrolling.h"

#include "gui/forms/mdi_client_class.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int pixels_in_a_step = 20;

struct scrolling_state {
    point scrolled_by;        // the positions of the thumbs
    bool keeps_range = false; // under a thumb that is being dragged
};

std::vector<window_id> documents_that_are(object_number client, window_state state) {
    std::vector<window_id> windows;
    for (const object_number document : gui_mdi_documents(client))
        if (const window_id window = gui_object_hwnd(document); os_state(window) == state) windows.push_back(window);
    return windows;
}

// One maximised document is enough to leave the reach empty, so that no bars are asked for.
rect reach_of_documents(object_number client) {
    rect reach;
    if (documents_that_are(client, window_state::maximised).empty())
        for (const window_id window : documents_that_are(client, window_state::normal))
            reach = reach | os_window_rect(window);
    return reach;
}

// One bar may hide so much that the other is needed.
window_style with_needed_bars(window_style style, rect reach, extent room) {
    const int bar = os_metric(metric::scroll_bar_width);
    const auto too_wide = [&](int covered) { return reach.left < 0 || reach.right > room.width - covered; };
    const auto too_high = [&](int covered) { return reach.top < 0 || reach.bottom > room.height - covered; };
    // With a bar of 17 in a room of 400 by 300, documents reaching to 390 and 320 need a vertical
    // bar. It leaves only 383 of the width, so a horizontal one is needed too.
    style.horizontal_bar = too_wide(too_high(0) ? bar : 0);
    style.vertical_bar = too_high(too_wide(0) ? bar : 0);
    return style;
}

// At position 40, with documents from -40 to 500 and 400 in view, the range runs from 0 to 140.
// The minimum and maximum with 0 keep the present position inside the range.
void set_range(range_control* bar, int position, int from, int to, int in_view) {
    if (!bar) return;
    bar->set_range({position + std::min(0, from), position + std::max(0, to - in_view), in_view, pixels_in_a_step});
    bar->set_position(position);
}

} // namespace

void gui_mdi_update_bars(object_number client) {
    if (!gui_is(client, gui_class::mdi_client) || pock_object_record(client).dying) return;
    const window_id window = gui_object_hwnd(client);
    if (os_data<scrolling_state>(window).keeps_range) return;
    const rect reach = reach_of_documents(client);
    // The full size of the client is used here, because with_needed_bars takes off the width of
    // the bars itself.
    const window_style style = with_needed_bars(os_style(window), reach, gui_get_rect(client).size());
    os_set_style(window, style);
    const rect view = os_client_rect(window);
    const point at = os_data<scrolling_state>(window).scrolled_by;
    if (style.horizontal_bar)
        set_range(os_scroll_bar(window, direction::horizontal), at.x, reach.left, reach.right, view.width());
    if (style.vertical_bar)
        set_range(os_scroll_bar(window, direction::vertical), at.y, reach.top, reach.bottom, view.height());
    for (const window_id document : documents_that_are(client, window_state::maximised))
        os_place_window(document, view);
}

void gui_mdi_scroll(object_number client, const msg::scrolled& asked) {
    const window_id window = gui_object_hwnd(client);
    scrolling_state& state = os_data<scrolling_state>(window);
    const point before = state.scrolled_by;
    (asked.along == direction::horizontal ? state.scrolled_by.x : state.scrolled_by.y) = asked.proposed;
    state.keeps_range = true;
    // Going from 0 to 60 moves each document by -60.
    for (const window_id document : documents_that_are(client, window_state::normal))
        os_place_window(document, os_window_rect(document).moved(before - state.scrolled_by));
    // During a drag the range stays frozen and the call below returns at once. The first action of
    // another kind brings the bars up to date.
    state.keeps_range = asked.action == scroll_action::dragging;
    gui_mdi_update_bars(client);
}

} // namespace zalvor
