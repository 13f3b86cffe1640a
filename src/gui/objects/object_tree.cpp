/*
 * Keeps the tree of objects as doubly linked lists of siblings inside their records, and answers
 * questions about it. Changes go through gui_unlink_child and link_before, which together keep
 * four things in step: both sibling links and the parent's first and last child. Most questions
 * are a climb with gui_find_ancestor and a test on each record, and give 0 when nothing fits.
 */
#include "gui/objects/object_tree.h"

#include "gui/classes/class_rows.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_among(const gui_record& record, std::initializer_list<gui_class> classes) {
    return std::ranges::find(classes, record.class_code) != classes.end();
}

// The two links that meet in the gap between a parent's children `before` and `after`.
object_number& link_forward(gui_record& parent, object_number before) {
    // Returning the link itself spares the callers a special case at the ends: for 0 it is the
    // parent's own first_child, or last_child in the counterpart below.
    return before ? pock_object_record(before).next_sibling : parent.first_child;
}
object_number& link_back(gui_record& parent, object_number after) {
    return after ? pock_object_record(after).prev_sibling : parent.last_child;
}

// The child must be unlinked already; `after` is 0 to append. With children 5 and 7, putting 9
// before 7 sets 7's back link to 9, gives 9 the old one, 5, and then sets 5's forward link to 9.
void link_before(gui_record& parent, gui_record& child, object_number after) {
    child.parent = parent.number;
    child.next_sibling = after;
    child.prev_sibling = std::exchange(link_back(parent, after), child.number);
    link_forward(parent, child.prev_sibling) = child.number;
}

} // namespace

object_number gui_parent_handle(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record) return 0;
    // The Root answers with itself, though its record says 0; a dead object gives 0.
    return object == root_object ? root_object : record->parent;
}

gui_record* gui_parent_record(const gui_record& record) { return pock_object_record_or_null(record.parent); }
bool gui_parent_is(object_number object, gui_class of) { return gui_is(gui_parent_handle(object), of); }

object_number gui_first_child(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    return record ? record->first_child : 0;
}

object_number gui_last_child(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    return record ? record->last_child : 0;
}

// A copy of the list, so a loop over it survives changes to the links, but the numbers in it may
// have died meanwhile.
std::vector<object_number> gui_children(object_number object) {
    std::vector<object_number> children;
    for (object_number at = gui_first_child(object); at; at = pock_object_record(at).next_sibling)
        children.push_back(at);
    return children;
}

// Parents come before their children, and siblings in their order. The children are stacked from
// last to first, so that the first is taken next: A with children B and C, and D in B, gives A, B,
// D, C. Empty for a dead object.
std::vector<object_number> gui_tree_of(object_number object) {
    std::vector<object_number> all, waiting;
    if (gui_is_live(object)) waiting.push_back(object);
    while (!waiting.empty()) {
        all.push_back(waiting.back());
        waiting.pop_back();
        for (object_number at = gui_last_child(all.back()); at; at = pock_object_record(at).prev_sibling)
            waiting.push_back(at);
    }
    return all;
}

object_number gui_child_of_class(object_number object, gui_class of) {
    return gui_find_child(object, [of](const gui_record& child) { return child.class_code == of; });
}

object_number gui_ancestor_of_class(object_number object, gui_class of) {
    return gui_find_ancestor(object, [of](const gui_record& at) { return at.class_code == of; });
}

bool gui_is_descendant(object_number ancestor, object_number object) {
    return gui_find_ancestor(object, [ancestor](const gui_record& at) { return at.number == ancestor; });
}

// Counts from 0, as gui_insert_child_at does. The object must be live.
unsigned gui_position_of(object_number object) {
    unsigned position = 0;
    while ((object = pock_object_record(object).prev_sibling)) ++position;
    return position;
}

bool gfx_is_shape(object_number object) {
    using enum gui_class;
    constexpr class_set shapes{poly, gui_class::rect, ellipse, circle, marker, text, image};
    return gui_is_live(object) && shapes.has(pock_object_record(object).class_code);
}

bool gfx_keeps_what_is_drawn(object_number parent) {
    return gui_is(parent, gui_class::bitmap) || gui_is(parent, gui_class::printer) ||
           gui_is(parent, gui_class::metafile);
}

bool gui_is_mdi_child(object_number object) {
    return gui_is(object, gui_class::sub_form) && gui_parent_is(object, gui_class::mdi_client);
}

object_number gui_owning_form(object_number object) {
    using enum gui_class;
    return gui_find_ancestor(object, [](const gui_record& at) {
        // A SubForm counts only inside an MDIClient; from any other the climb goes on to the form
        // around it.
        return is_among(at, {root, form, session, property_sheet, active_x_control}) || gui_is_mdi_child(at.number);
    });
}

object_number gui_container_ancestor(object_number object) {
    using enum gui_class;
    return gui_find_ancestor(object, [](const gui_record& at) {
        // Here any SubForm will do, and the Root is not accepted.
        return is_among(at, {form, tool_bar, status_bar, tab_bar, session, grid, sub_form});
    });
}

object_number gui_window_object_of(object_number object) {
    // Relies on the order of record_kind, in which the kinds up to `window` are those with a
    // window.
    return gui_find_ancestor(object, [](auto& at) { return at.kind <= record_kind::window; });
}

object_number gui_top_object(object_number object) {
    // The Root's own parent is 0, so the Root never qualifies.
    return gui_find_ancestor(object, [](const gui_record& at) { return at.parent == root_object; });
}

object_number gui_current_form() {
    return reg.session_variables ? pock_object_handle_of(*sysfn_sysvar_slot(sysvar::se)) : 0;
}

void gui_link_last_child(object_number parent, object_number child) {
    // Lets a child move here from another parent, or from the middle of this one; one that has no
    // parent yet passes through unharmed.
    gui_unlink_child(child);
    link_before(pock_object_record(parent), pock_object_record(child), 0);
}

void gui_insert_child_at(object_number child, unsigned position) {
    // The parent must be found first, because unlinking clears it.
    gui_record& parent = pock_object_record(pock_object_record(child).parent);
    gui_unlink_child(child);
    object_number after = parent.first_child;
    // The position is counted without the child itself. Moving 3 to position 1 among 3, 4, 5
    // leaves 4 and 5, stops at 5 and gives 4, 3, 5. A position past the end appends.
    for (; after && position > 0; --position) after = pock_object_record(after).next_sibling;
    link_before(parent, pock_object_record(child), after);
}

void gui_unlink_child(object_number child) {
    gui_record& record = pock_object_record(child);
    if (gui_record* const parent = gui_parent_record(record)) {
        // The neighbours are joined to each other: taking 7 out of 5, 7, 9 links 5 and 9 both
        // ways. For an only child both of the parent's ends become 0.
        link_forward(*parent, record.prev_sibling) = record.next_sibling;
        link_back(*parent, record.next_sibling) = record.prev_sibling;
    }
    // Cleared last, since the steps above still read these links. The object's own children stay
    // attached to it.
    record.parent = record.prev_sibling = record.next_sibling = 0;
}

} // namespace zalvor
