/*
 * Keeps a page, its tab and the tab's container in step, for TabControl and TabBar alike. When
 * TabObj is set, tab_page_routines::check notes the tab the page had and finish compares it with
 * the new one, so check has to run first; the note lies in the page's native data. A page's
 * messages reach ctl_page_message, which reports a gained focus and answers a request to turn the
 * page with a Select on a neighbouring tab. The remaining functions look up, store or change the
 * chosen tab.
 */
#include "gui/tabs/tab_pages.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/events/event_message.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

using c = gui_class;

struct former_link { // of a page whose TabObj is being set
    object_number tab = 0;
};

// The routines of a page.

void check_link(const gui_desc& given) {
    const object_number named = pock_object_of_value(given.value(prop::tab_obj));
    gui_require(named == 0 || ctl_is_tab(named)); // a name may get its tab later
}

// A page without a tab is looked up by its own parent; with one, the tab's parent counts, which
// need not be the page's.
void take_its_place(object_number page) {
    const object_number tab = ctl_page_tab_of(page), container = gui_parent_handle(tab ? tab : page);
    if (gui_is(container, c::tab_control)) ctl_tabcontrol_page_shown(container, page);
    if (gui_is(container, c::tab_bar)) ctl_tabbar_refresh(container);
}

// A page that is in front stays there.
void ctl_subform_set_tabobj(object_number page) {
    const object_number before = gui_native<former_link>(page).tab, tab = ctl_page_tab_of(page);
    gui_redraw_edges(page);
    // The selection asked for is that of the new tab's container. If tab 5 is chosen there and its
    // page goes over to tab 7, tab 7 is chosen; had tab 6 been chosen, it would stay.
    if (tab && before && tab != before && ctl_tab_selection(gui_parent_handle(tab)) == before)
        ctl_tab_select(gui_parent_handle(tab), tab);
    // take_its_place reaches the new tab's bar, so the bar that lost the page is refreshed here.
    if (gui_is(before, c::tab_btn)) ctl_tabbar_refresh(gui_parent_handle(before));
    take_its_place(page);
}

void ctl_page_redraw_tab(object_number page) {
    if (const object_number tab = ctl_page_tab_of(page); gui_is(tab, c::tab_btn)) os_invalidate(gui_parent_window(tab));
}

} // namespace

void tab_page_routines::prepare(gui_desc& given) { check_link(given); }

void tab_page_routines::check(const property_change& change) {
    if (change.code != prop::tab_obj) return;
    check_link(change.given);
    gui_native<former_link>(change.object).tab = ctl_page_tab_of(change.object);
}

void tab_page_routines::finish(object_number page, const gui_desc& given) {
    if (given.given(prop::tab_obj)) ctl_subform_set_tabobj(page);
    ctl_page_redraw_tab(page);
}

void tab_page_routines::show(object_number page, bool visible) {
    if (visible) take_its_place(page);
}

void tab_page_routines::dying(object_number page) { ctl_page_redraw_tab(page); }

bool ctl_page_message(object_number page, message& m) {
    // Focus that moves between controls inside the page does not activate it again. The message is
    // not used up by this.
    if (const auto* const gained = m.as<msg::focus_gained>(); gained && !os_contains(m.to, gained->from))
        ctl_page_activated(page);
    const auto* const turn = m.as<msg::turn_page>();
    const object_number tab = turn ? ctl_page_tab_of(page) : 0;
    if (tab) ctl_tabbar_cycle(tab, turn->way);
    return tab != 0;
}

void ctl_store_selection(object_number container) {
    const object_number tab = ctl_tab_selection(container);
    settings_of(container).index = tab ? std::int32_t(gui_position_of(tab)) : 0;
}

bool ctl_starts_selected(const creation& tab) {
    const gui_record& container = pock_object_record(gui_parent_handle(tab.object));
    // A null given marks a tab that comes from a save. With a stored index of 3, the first tab
    // gets true because nothing is chosen yet, and the tab at position 3 gets it as well.
    return ctl_tab_selection(container.number) == 0 ||
           (!tab.given && container.settings.index == std::int32_t(gui_position_of(tab.object)));
}

object_number ctl_tab_beside(object_number tab, focus_direction way) {
    std::vector<object_number> others = gui_children(gui_parent_handle(tab));
    if (way == focus_direction::backward) std::ranges::reverse(others);
    // The search starts at the tab itself and goes round. From C in A B C D, forward gives C D A
    // B, so D is tried first; backward gives C B A D, so B is.
    std::ranges::rotate(others, std::ranges::find(others, tab));
    const auto found = std::ranges::find_if(others, [=](object_number other) {
        const gui_record& record = pock_object_record(other);
        return other != tab && gui_is(tab, record.class_code) && record.settings.visible &&
               (record.class_code != c::tab_btn || ctl_tab_enabled(other));
    });
    return found == others.end() ? 0 : *found;
}

held ctl_tab_get_tabobj(const property_request& request) {
    if (request.code != prop::tab_obj) return {};
    const object_number object = request.object;
    return evt_object_item(ctl_is_tab(object) ? ctl_tab_page_of(object) : ctl_tab_selection(object),
                           object_as::reference);
}

bool ctl_user_stays_beside(object_number page) {
    const window_id form = os_top_level(gui_object_hwnd(page));
    // Both are needed: a click since the last act, and a last focus that no tab covers.
    return os_focus_clicked_since_act(form) && !ctl_covering_tab(gui_object_of_window(os_last_focus(form)));
}

void ctl_tab_select(object_number container, object_number tab) {
    if (gui_is(container, c::tab_control)) return ctl_tabcontrol_select(container, tab);
    ctl_tabbar_select(container, tab);
}

void ctl_tabbar_cycle(object_number tab, focus_direction way) {
    // A disabled tab does not turn, and without another tab to go to no event is raised.
    if (const object_number next = ctl_tab_enabled(tab) ? ctl_tab_beside(tab, way) : 0) evt_select(next);
}

} // namespace zalvor
