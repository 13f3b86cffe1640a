// What TabControl and TabBar share. Each is a container with one chosen tab; tab_links.h says which page it has.
#pragma once

#include "gui/input/object_focus.h"
#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

void ctl_store_selection(object_number container); // before a save
bool ctl_starts_selected(const creation& tab);     // it is the first, or was the chosen one when it was saved
object_number ctl_tab_beside(object_number tab, focus_direction way); // going round, of those that can be chosen

held ctl_tab_get_tabobj(const property_request& request); // of a container or a tab

// He has clicked on a control of its form since he chose the tab, and still sees that: the focus is his.
bool ctl_user_stays_beside(object_number page);
void ctl_tab_select(object_number container, object_number tab); // its page comes forward, and may get the focus
void ctl_tabbar_cycle(object_number tab, focus_direction way);   // raises Select on the tab beside it

// The part of a SubForm that makes it a page.
struct tab_page_routines { // on top of those of its frame
    static void prepare(gui_desc& given);
    static void check(const property_change& change);
    static void finish(object_number page, const gui_desc& given);
    static void show(object_number page, bool visible);
    static void dying(object_number page);

    static constexpr class_routines on(const class_routines& frame) {
        return {.base = &frame, .prepare = prepare, .check = check, .finish = finish, .show = show, .dying = dying};
    }
};
bool ctl_page_message(object_number sub_form, message& m); // true: it needs nothing more

// Of the two families, for tab_pages.cpp.
void ctl_tabcontrol_select(object_number control, object_number tab);
void ctl_tabcontrol_page_shown(object_number control, object_number page); // it is hidden again unless it is in front
void ctl_tabbar_select(object_number bar, object_number tab);
void ctl_page_activated(object_number page);                // it has got the focus
void ctl_tabbar_refresh(object_number bar);                 // a tab or a page has changed
void ctl_tab_paint_join(canvas& frame, object_number page); // opens its frame where its TabBtn meets it

} // namespace zalvor
