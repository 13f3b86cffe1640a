/*
 * Works out which tab, page and container belong together from two stored facts: the TabObj of a
 * SubForm and the tab number noted in the container. The rest is searched for when asked, so there
 * are no back links to keep in step.
 */
#include "gui/objects/tab_links.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"

namespace zalvor {

namespace {

using c = gui_class;

struct selection {
    object_number tab = 0;
};

bool is_selected(object_number tab) { return ctl_tab_selection(gui_parent_handle(tab)) == tab; }

} // namespace

bool ctl_is_tab(object_number object) { return gui_is(object, c::tab_btn) || gui_is(object, c::tab_button); }

object_number ctl_tab_selection(object_number container) {
    if (!gui_is_live(container)) return 0;
    // The noted number may outlast its tab. One that is gone, dying or moved to another container
    // reads as no selection.
    const gui_record* const tab = pock_object_record_or_null(gui_native<selection>(container).tab);
    return tab && tab->parent == container && !tab->dying ? tab->number : 0;
}

void ctl_note_selection(object_number container, object_number tab) { gui_native<selection>(container).tab = tab; }

object_number ctl_tab_page_of(object_number tab) {
    if (!ctl_is_tab(tab)) return 0;
    // If several SubForms name the same tab, the first live one in the list is its page.
    for (const object_number object : gui_all_objects())
        if (ctl_page_tab_of(object) == tab && !pock_object_record(object).dying) return object;
    return 0;
}

object_number ctl_page_tab_of(object_number page) {
    const object_number tab = gui_is(page, c::sub_form) ? pock_object_of_value(gui_stored(page, prop::tab_obj)) : 0;
    return ctl_is_tab(tab) ? tab : 0;
}

object_number ctl_covering_tab(object_number object) {
    object_number covering = 0;
    // The walk goes upward and stops at the first unselected tab, so of nested ones the innermost
    // is returned.
    gui_find_ancestor(object, [&](const gui_record& at) {
        const object_number tab = at.class_code == c::property_page ? at.number : ctl_page_tab_of(at.number);
        if (tab && !is_selected(tab)) covering = tab;
        return covering || at.class_code == c::form || at.class_code == c::property_sheet;
    });
    return covering;
}

bool ctl_tab_enabled(object_number tab) {
    // 0 counts as active, so a tab without a page can still be enabled.
    const auto is_active = [](object_number n) { return n == 0 || settings_of(n).active; };
    return gui_is_live(tab) && is_active(tab) && is_active(gui_parent_handle(tab)) && is_active(ctl_tab_page_of(tab));
}

} // namespace zalvor
