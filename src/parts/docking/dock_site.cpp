/*
 * A window becomes a site when ctl_dock_make_site gives it its data and pushes a procedure that
 * passes on menu messages and keeps the client child in place. For a drop, ctl_dock_site_accepts
 * comes first, then ctl_dock_drop_position finds edge and pane and has the strip measured;
 * ctl_dock_insert_in_site turns a strip into a new bar of the split layout. Sites of the session
 * load their layout when they are made and save it when destroyed. Those of an object don't save
 * theirs here.
 */
#include "parts/docking/dock_site.h"

#include "parts/docking/dock_focus.h"
#include "parts/docking/dock_menus.h"
#include "parts/splits/split_layout.h"
#include "parts/splits/split_saving.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// No record may have this number as its id: on restoring, ctl_dock_find is asked first and would
// hide the client child.
constexpr std::uint32_t client_child_name = UINT32_MAX; // in a saved layout

bool is_an_object(const ctl_dock_site& site) { return !(site.id & session_docks); }

// Once there is a layout, the splits place the client child; until then it fills the site.
void fit_client_child(window_id site) {
    if (!split_has_layout(site)) os_place_window(ctl_dock_site_of(site)->client_child, split_layout_rect(site));
}

int bar_width() { return os_metric(metric::sizing_frame); }
int across(split_edge edge, rect place) { return split_is_upright(edge) ? place.width() : place.height(); }

std::vector<window_id> docked_in(window_id site) {
    std::vector<window_id> found;
    for (const split_node& node : split_tree_of(site).nodes())
        if (node.is_leaf && ctl_dock_record_of(node.pane.window)) found.push_back(node.pane.window);
    return found;
}

reply ctl_dock_site_proc(message& m) {
    // Done before the message is passed on, while the panes are still there to be named.
    if (m.is<msg::destroying>()) win_dock_save_layout(m.to);
    if (const auto* const chosen = m.as<msg::menu_chosen>())
        if (!is_an_object(*ctl_dock_site_of(m.to)) && ctl_dock_site_command(chosen->id)) return true;
    // The bar on show may be a docked window's, so what happens in it is sent there. A site that
    // lends its own bar must not send to itself, or it would do so without end.
    if (m.is<msg::menu_chosen>() || m.is<msg::menu_opening>() || m.is<msg::menu_highlighted>())
        if (const window_id lender = ctl_dock_menu_lender(m.to); lender != window_id::none && lender != m.to)
            return os_send_message({lender, m.kind, m.body});
    // Passed on first, so that the code beneath has dealt with the new size or the moved bar
    // before we act on it.
    const reply answer = m.pass();
    if (m.is<msg::sized>() && ctl_dock_site_of(m.to)) fit_client_child(m.to);
    if (const auto* const bar = m.as<split_msg::bar_moved>(); bar && bar->how == split_move::ended)
        for (const window_id pane : docked_in(m.to)) os_send(pane, dock_msg::bar_dragged{});
    return answer;
}

} // namespace

void ctl_dock_make_site(window_id window, ctl_dock_site as) {
    if (!os_is_window(window) || ctl_dock_site_of(window)) return;
    // The data must be there before the procedure is, which reads it unchecked when a menu item is
    // chosen. A second call for the same window changes nothing.
    os_data<ctl_dock_site>(window) = as;
    os_push_procedure(window, ctl_dock_site_proc);
    fit_client_child(window);
    if (!is_an_object(as)) win_dock_restore_layout(window);
}

ctl_dock_site* ctl_dock_site_of(window_id window) { return os_find_data<ctl_dock_site>(window); }

void win_dock_restore_layout(window_id window) {
    const ctl_dock_site* const site = ctl_dock_site_of(window);
    const dock_entry* const entry = site ? hook_dock_entry(window, site->id, dock_entry_missing::stays) : nullptr;
    if (!entry) return;
    // Turns a saved number back into a window. left_to_caller keeps ctl_dock_place from inserting
    // it, since split_restore_layout puts it into its pane. A window that is not to come back
    // yields none.
    const auto pane = [=](std::uint32_t name) {
        const dock_record record = ctl_dock_find(name);
        if (!record) return name == client_child_name ? site->client_child : window_id::none;
        if (!record->comes_back) return window_id::none;
        return ctl_dock_place(record, window, {}, dock_insertion::left_to_caller);
    };
    // A copy of the text is handed over, so it stays whole even if placing the windows changes the
    // entry.
    split_restore_layout(window, std::string(entry->layout), {pane, [](std::uint32_t) { return 0; }});
}

void win_dock_save_layout(window_id window) {
    const ctl_dock_site* const site = ctl_dock_site_of(window);
    if (!site || is_an_object(*site)) return; // that is saved with its children
    dock_entry* const entry = hook_dock_entry(window, site->id, dock_entry_missing::is_made);
    if (!entry) return;
    // Only windows of the session and the client child are saved by name. The rest get 0, which
    // can be neither: session ids have their top bit set.
    const auto name = [=](window_id pane) -> std::uint32_t {
        if (const dock_record record = ctl_dock_record_of(pane)) return record->id & session_docks ? record->id : 0;
        return pane != window_id::none && pane == site->client_child ? client_child_name : 0;
    };
    entry->layout = split_save_layout(window, {name, [](int) { return 0; }});
}

bool ctl_dock_site_accepts(window_id window, window_id dragged) {
    const ctl_dock_site* const site = ctl_dock_site_of(window);
    const dock_record record = ctl_dock_record_of(dragged);
    if (!site || !record) return false;
    const bool is_of_its_kind = is_an_object(*site) == !(record->id & session_docks);
    // All bits of the id must be among the accepted ones: with 0x8000'000F accepted, 0x8000'0005
    // fits and 0x8000'0010 does not. This is only the proposal, and the site can overrule it
    // either way.
    dock_msg::accepting asked{dragged, is_of_its_kind && (record->id & site->accepted) == record->id};
    os_send(window, asked);
    return asked.accepted;
}

bool ctl_dock_drop_position(window_id window, window_id dragged, ctl_dock_placement& drop) {
    const ctl_dock_site* const site = ctl_dock_site_of(window);
    if (!site) return false;
    dock_msg::drop_position asked{dragged, drop, false};
    // A site that places its windows itself skips the hit test and has to name the target in its
    // answer. Otherwise edge and pane are written even when nothing was hit, so callers should
    // pass a drop they can throw away.
    if (!site->places_them_itself) {
        const split_hit hit = split_dock_hit_test(window, dragged, drop.cursor);
        drop.edge = hit.is_target ? hit.edge : split_edge::none;
        drop.pane = hit.pane;
        if ((asked.is_target = hit.is_target)) drop.place = ctl_dock_usual_place(window, hit.edge, hit.pane).place;
    }
    os_send(window, asked);
    // The site may have been destroyed while it answered.
    return asked.is_target && os_is_window(window);
}

rect ctl_dock_strip(rect pane, split_edge edge, int thickness) {
    switch (edge) {
    case split_edge::left: pane.right = pane.left + thickness; break;
    case split_edge::right: pane.left = pane.right - thickness; break;
    case split_edge::bottom: pane.top = pane.bottom - thickness; break;
    // Also for `none`, which thus counts as the top.
    default: pane.bottom = pane.top + thickness;
    }
    return pane;
}

// A quarter of the site, but no more than half of the pane.
ctl_dock_placement ctl_dock_usual_place(window_id site, split_edge edge, std::optional<rect> given) {
    const int usual = across(edge, os_client_rect(site)) / 4 + split_bar::usual_width;
    const ctl_dock_site* const as = ctl_dock_site_of(site);
    if (!given && as && as->client_child != window_id::none) return ctl_dock_newcomers_place(site, edge, usual);
    const rect pane = given.value_or(split_layout_rect(site).moved(os_to_screen(site, {})));
    // If the site is 800 wide and the bar 4, `usual` is 204. A pane 300 wide gives only 150 of
    // that.
    return {.edge = edge, .place = ctl_dock_strip(pane, edge, std::min(usual, across(edge, pane) / 2)), .pane = pane};
}

// The client child keeps a third of the site, rounded up, and pays for the bar: 600 wide in a site
// of 900, with a bar of 4, it can spare 600 - 4 - 300 = 296. Below its share the result is
// negative. Other panes give half.
int ctl_dock_spare(window_id site, split_edge edge, window_id pane) {
    constexpr int kept_share = 3;
    const int has = across(edge, os_window_rect(pane));
    if (pane != ctl_dock_site_of(site)->client_child) return has / 2;
    return has - bar_width() - (across(edge, os_client_rect(site)) + kept_share - 1) / kept_share;
}

ctl_dock_placement ctl_dock_newcomers_place(window_id site, split_edge edge, int wanted, window_id beside) {
    const auto spare = [=](window_id pane) { return ctl_dock_spare(site, edge, pane); };
    if (beside == window_id::none) beside = ctl_dock_site_of(site)->client_child;
    // If the client child can't spare half of what is wanted, the docked pane with most to spare
    // takes its place, provided that is more. Wanted 200 and the child spares 60: a pane 300 wide
    // spares 150, so the strip is cut from that pane, 150 thick.
    if (const std::vector<window_id> others = docked_in(site); spare(beside) < wanted / 2 && !others.empty())
        if (const window_id greatest = *std::ranges::max_element(others, {}, spare); spare(greatest) > spare(beside))
            beside = greatest;
    const rect pane = os_window_rect(beside).moved(os_to_screen(site, {}));
    // The lower bound is for a negative spare, which would turn the strip inside out.
    return {
        .edge = edge, .place = ctl_dock_strip(pane, edge, std::max(0, std::min(wanted, spare(beside)))), .pane = pane};
}

void ctl_dock_insert_in_site(window_id window, const ctl_dock_placement& at) {
    // The window must already be a child of the site, for that is how the site is found.
    const window_id site = os_parent(window);
    if (const ctl_dock_site* const as = ctl_dock_site_of(site); as && as->places_them_itself)
        return void(os_send(site, dock_msg::inserting{window, at}));
    const bool vertical = split_is_upright(at.edge), is_far = split_is_far(at.edge);
    const int width = bar_width();
    const dock_record record = ctl_dock_record_of(window);
    const split_anchor edge = is_far ? split_anchor::far_edge : split_anchor::near_edge;
    // Transposing lets left and right stand for top and bottom, so one formula serves bars of both
    // directions.
    const rect strip = at.place.moved(os_from_screen(site, {})), across = vertical ? strip : strip.transposed();
    // The position is where the bar begins. A strip from 0 to 200 at the left puts it at 200; one
    // from 600 to 800 at the right, with a bar of 4, at 596. The newcomer is the first part on a
    // near edge and the second on a far one. Unless it keeps its share, the bar is anchored to
    // that edge.
    split_insert(site, {.bar = {.vertical = vertical,
                                .width = width,
                                .anchor = record && record->keeps_share ? split_anchor::proportion : edge},
                        .position = is_far ? across.left - width : across.right,
                        .in = strip.centre(),
                        .first = is_far ? split_description::what_is_there : window,
                        .second = is_far ? window : split_description::what_is_there});
}

} // namespace zalvor
