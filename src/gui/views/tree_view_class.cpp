// TreeView. Its methods change the control alone; the record's arrays catch up when they are next needed.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/views/view_classes.h"
#include "gui/views/view_items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/windows/input.h"
#include "spaces/sysvars/quadvar.h"

#include <ranges>

namespace zalvor {

namespace {

tree_control& tree_of(object_number tree) { return *os_control<tree_control>(gui_object_hwnd(tree)); }

// Items.

struct item_numbers {
    // Lists that run beside the texts. They may be shorter than the texts or empty, so they are
    // read through pick and not by index.
    std::vector<int> depths, pictures, selected_pictures;

    // With the numbers 0 1, item 1 gets 1 and item 5 gets 0; with the number 3 alone, both get 3.
    // An empty list gives 0.
    static int pick(const std::vector<int>& numbers, std::size_t i) { // a single one serves for all
        if (numbers.size() == 1) return numbers[0];
        return i < numbers.size() ? numbers[i] : 0;
    }
    int picture(int i) const { return pick(pictures, i); }
    // Without numbers of its own for the selected state, an item shows its ordinary picture there
    // too.
    int selected_picture(int i) const { return selected_pictures.empty() ? picture(i) : pick(selected_pictures, i); }
};

item_numbers stored_numbers(object_number tree) {
    return {lvtv_stored_ints(tree, prop::depth), lvtv_stored_ints(tree, prop::image_indexes),
            lvtv_stored_ints(tree, prop::sel_image_index)};
}

// Builds and checks the whole list before a caller touches the control, so a refused depth leaves
// the tree as it was. The depths count from the place of insertion; level says how deep that place
// lies and serves for the limit alone.
std::vector<tree_item> items_of(held texts, const item_numbers& numbers, int level = 0) {
    std::vector<tree_item> items;
    for (std::u32string& text : text_rows(texts)) {
        const int i = int(items.size()), depth = numbers.pick(numbers.depths, i);
        // The first item must have depth 0, and a later one may go at most one deeper than the
        // item before it: 0 1 2 1 passes, 0 2 does not.
        gui_require(depth >= 0 && depth <= (items.empty() ? 0 : items.back().depth + 1));
        gui_require(level + depth <= tree_control::deepest, err::limit);
        items.push_back({std::move(text), depth, numbers.picture(i), numbers.selected_picture(i)});
    }
    return items;
}

struct stored_items {
    // True while the control holds items or pictures that the stored arrays do not show yet. Code
    // that changes the control alone must set it, or catch_up will skip the change.
    bool are_behind = false;
};

void remove_items(object_number tree, int first, int end) {
    gui_native<stored_items>(tree).are_behind = true;
    tree_of(tree).remove(first, end);
    // The run from first up to end is followed by an empty one at first, so whatever is tied to an
    // item's number can move with it or go.
    view_follow_items(gui_object_hwnd(tree), first, end, first);
}

// Rebuilds the stored arrays from the control, item by item, and clears the mark last. It must run
// before one of these arrays is read or replaced; when nothing is behind it returns at once.
void catch_up(object_number tree) {
    if (!gui_native<stored_items>(tree).are_behind) return;
    std::vector<std::u32string> texts;
    item_numbers now;
    for (int i = 0; i < tree_of(tree).count(); ++i) {
        tree_item item = tree_of(tree).item(i);
        texts.push_back(std::move(item.text));
        now.depths.push_back(item.depth);
        now.pictures.push_back(item.picture);
        now.selected_pictures.push_back(item.selected_picture);
    }
    temp_entry items{pock_from_texts(texts)};
    pock_squeeze_slot(items);
    gui_store(tree, prop::items, items);
    lvtv_store_ints(tree, prop::depth, now.depths);
    // A tree that never had picture numbers gets none as long as they are all 0, so the property
    // stays empty instead of turning into zeros.
    if (gui_stored(tree, prop::image_indexes) || std::ranges::any_of(now.pictures, std::identity{}))
        lvtv_store_ints(tree, prop::image_indexes, now.pictures);
    // items_of fills in the ordinary picture where no selected one is given, so a difference
    // between the two lists means that selected pictures are really in use.
    if (gui_stored(tree, prop::sel_image_index) || now.selected_pictures != now.pictures)
        lvtv_store_ints(tree, prop::sel_image_index, now.selected_pictures);
    gui_native<stored_items>(tree).are_behind = false;
}

void refresh_tree_pictures(object_number tree) {
    const item_numbers numbers = stored_numbers(tree);
    tree_control& control = tree_of(tree);
    for (int i = 0; i < control.count(); ++i)
        control.set_item_pictures(i, numbers.picture(i), numbers.selected_picture(i));
}

// When count and depths agree, the items stay and just their labels and pictures are renewed.
// Otherwise the open label field is given up first, as the item numbers lose their meaning, and
// the tree is filled anew.
void text_set_tree_items(object_number tree) {
    const std::vector<tree_item> items = items_of(gui_stored(tree, prop::items), stored_numbers(tree));
    tree_control& control = tree_of(tree);
    const int count = int(items.size());
    const auto is_as_deep = [&](int i) { return control.item(i).depth == items[i].depth; };
    // The counts are compared first, because is_as_deep reads both lists at the same number.
    const bool same_shape = control.count() == count && std::ranges::all_of(std::views::iota(0, count), is_as_deep);
    if (same_shape && lvtv_change_labels(tree, count, [&](int i) -> const std::u32string& { return items[i].text; }))
        return refresh_tree_pictures(tree);
    view_abandon_editing(gui_object_hwnd(tree));
    control.remove(0, control.count());
    control.insert(no_item, 0, items);
}

// Methods.

enum tree_message_item : word {
    // The fourth place of the message has three names, one for each kind of event that uses it;
    // depths and the two lists of pictures follow as 5, 6 and 7.
    texts_item = 4,
    count_item = 4,
    picture_item = 4,
    depths_item,
    pictures_item,
    selected_pictures_item
};

// A missing or empty item gives no numbers, which pick later reads as 0. Depths come with origin 0
// since they are no indexes; picture numbers lose the index origin.
std::vector<int> given_ints(const method_call& call, word k, int origin) {
    temp_entry value;
    if (!evt_message_item(call, k, value) || gui_is_empty(value.value)) return {};
    gui_require_rank(value.value, 0, 1);
    gui_require(value->is_numeric());
    std::vector<int> numbers;
    for (const std::int64_t number : pock_ints(value)) {
        // The bound leaves room for taking off the origin: -2147483646 less 1 still fits an int.
        gui_require(std::abs(number) < INT32_MAX);
        numbers.push_back(int(number - origin));
    }
    return numbers;
}

int text_tree_add_items(const method_call& call, bool as_children) {
    tree_control& control = tree_of(call.object);
    // An index past the end means the last item: 10 in a tree of 3 becomes 2. In an empty tree
    // this gives -1.
    const int beside = std::min(lvtv_given_index(call), control.count() - 1);
    temp_entry texts;
    if (beside < no_item || !evt_message_item(call, texts_item, texts)) return nothing_done;
    text_check_text_value(texts.value, text_shape::rows);
    const item_numbers numbers{given_ints(call, depths_item, 0), given_ints(call, pictures_item, quad_io()),
                               given_ints(call, selected_pictures_item, quad_io())};
    // Children go under the given item itself, other items under its parent. Without a given item
    // both go to the top level.
    const int parent = as_children || beside == no_item ? beside : control.parent(beside);
    // Without a given item, children are put at the end and other items at the front. Otherwise
    // the place is behind the item and all below it: in A, a1, B, where a1 is under A, adding
    // beside A or under A both insert at 2, with different parents.
    int at = as_children ? control.count() : 0;
    if (beside != no_item) at = control.after(beside);
    // The parent's depth goes in as the level, so that the limit holds for the finished tree and
    // not just for the added piece.
    const auto items = items_of(texts.value, numbers, parent == no_item ? 0 : control.item(parent).depth + 1);
    if (items.empty()) return nothing_done;
    gui_native<stored_items>(call.object).are_behind = true;
    control.insert(parent, at, items);
    view_follow_items(gui_object_hwnd(call.object), at, at, at + int(items.size()));
    return at + quad_io();
}

int text_tree_delete_items(const method_call& call, bool children_only) {
    tree_control& control = tree_of(call.object);
    const int first = lvtv_given_item(call);
    int count = evt_message_int(call, count_item, -1);
    if (first == no_item || count < 0) return nothing_done;
    if (children_only) {
        remove_items(call.object, first + 1, control.after(first));
        return true;
    }
    // With A, a1, a2, B, where a1 and a2 are under A, deleting 3 from a1 first takes a1 and a2. B
    // then stands at the same place with another parent, and the next round takes it. The inner
    // loop always passes at least one item, so the outer one ends.
    while (count > 0 && first < control.count()) { // a run of siblings at a time
        int end = first;
        for (; count > 0 && end < control.count() && control.parent(end) == control.parent(first); --count)
            end = control.after(end);
        remove_items(call.object, first, end);
    }
    return true;
}

int tv_set_item_image(object_number tree, int item, int picture) {
    if (item == no_item || picture < 0) return nothing_done;
    gui_native<stored_items>(tree).are_behind = true;
    // Sets the selected picture as well, so the item looks the same in both states.
    tree_of(tree).set_item_pictures(item, picture, picture);
    return true;
}

void expand(object_number tree, int item, bool expanded) {
    if (item == no_item) return;
    // Reads the whole state and changes one flag, since set_state takes a complete state and would
    // otherwise drop the selection and the rest.
    item_state state = tree_of(tree).state(item);
    state.expanded = expanded;
    tree_of(tree).set_state(item, state);
}

// An empty result means that the event is not one of the tree's own, which is different from
// nothing_done, the outcome of an event that had no effect.
std::optional<int> outcome_of(const method_call& call) {
    using namespace gui_event;
    const object_number tree = call.object;
    tree_control& control = tree_of(tree);
    const int item = lvtv_given_item(call);
    switch (call.number) {
    case expanding:
    case retracting: expand(tree, item, call.number == expanding); return true;
    case add_items:
    case add_children: return text_tree_add_items(call, call.number == add_children);
    case delete_items:
    case delete_children: return text_tree_delete_items(call, call.number == delete_children);
    case get_item_handle: return item == no_item ? 0 : control.handle(item);
    case get_parent_item:
        if (lvtv_given_index(call) < 0) return nothing_done;
        return (item == no_item ? no_item : control.parent(item)) + quad_io();
    case set_item_image:
        // Clamped before the origin is taken off, so a very low number cannot overflow: it becomes
        // -1, then -2 with origin 1, and tv_set_item_image refuses it.
        return tv_set_item_image(tree, item, std::max(evt_message_int(call, picture_item, -1), -1) - quad_io());
    case show_item: return item == no_item ? nothing_done : (control.reveal(item), 1);
    default: return {};
    }
}

bool tree_view_method(method_call& call) {
    const std::optional<int> outcome = outcome_of(call);
    if (!outcome) return false;
    using namespace gui_event;
    call.outcome = *outcome;
    // These events answer with a number besides setting the outcome; the others leave the outcome
    // alone to tell how they went.
    constexpr gui_event::number with_result[] = {add_items, add_children, get_item_handle, get_parent_item};
    if (std::ranges::count(with_result, call.number)) call.answer(pock_from_int(*outcome));
    return true;
}

reply tree_procedure(object_number tree, message& m) {
    if (const auto* const it = m.as<view_msg::expanding>())
        return evt_signal_event({it->opens ? gui_event::expanding : gui_event::retracting, tree, {it->item}});
    return lvtv_procedure(tree, m);
}

// Properties.

void tv_apply_styles(object_number tree) {
    const gui_settings& of = pock_object_record(tree).settings;
    tree_of(tree).set_options({lvtv_options(tree), of.has_lines > 0, of.has_lines > 1, of.has_buttons});
}

void tv_set_imagelist(object_number tree) { tree_of(tree).set_pictures(lvtv_pictures(tree, prop::image_list_obj)); }

void scroll_to_index(object_number tree) {
    // An index below the origin counts as the first item: 0 with origin 1 gives 0, not -1.
    const int item = std::max(pock_object_record(tree).settings.index, quad_io()) - quad_io();
    if (item < tree_of(tree).count()) tree_of(tree).set_top_item(item);
}

int top_index(object_number tree) { return std::max(0, tree_of(tree).top_item()) + quad_io(); }

void create_tree_view(const creation& made) {
    gui_create_window(made.object, {.kind = window_kind::tree_view}, tree_procedure);
    tv_apply_styles(made.object);
    tv_set_imagelist(made.object);
    text_set_tree_items(made.object);
}

// Scrolls unless there is a description that leaves Index out.
void tree_view_realised(const creation& made) {
    if (!made.given || made.given->given(prop::index)) scroll_to_index(made.object);
}

bool is_about_items(prop::code code) {
    return code == prop::items || code == prop::depth || code == prop::image_indexes || code == prop::sel_image_index;
}

// Has to come before the new value is stored, because catch_up would write the control's items
// over it. It also makes the neighbouring arrays fit the present tree, so that a new Depth meets
// the right Items.
void check_tree_view(const property_change& change) {
    if (is_about_items(change.code)) catch_up(change.object);
}

bool apply_to_tree_view(const property_change& change) {
    switch (change.code) {
    // Depth alone can change the shape, so it takes the same way as Items; picture numbers are put
    // on the standing items.
    case prop::items:
    case prop::depth: text_set_tree_items(change.object); return true;
    case prop::image_indexes:
    case prop::sel_image_index: refresh_tree_pictures(change.object); return true;
    case prop::image_list_obj: tv_set_imagelist(change.object); return true;
    case prop::has_lines:
    case prop::has_buttons:
    case prop::check_boxes:
    case prop::full_row_select:
    case prop::always_show_selection: tv_apply_styles(change.object); return true;
    default: return false;
    }
}

void finish_tree_view(object_number tree, const gui_desc& given) { // after the items
    if (given.given(prop::index)) scroll_to_index(tree);
}

void store_tree_view(object_number tree) {
    catch_up(tree);
    pock_object_record(tree).settings.index = top_index(tree);
}

// Gives a value for Index alone, read from the control. For the arrays about items it just brings
// the stored ones up to date.
held get_of_tree_view(const property_request& request) {
    if (is_about_items(request.code)) catch_up(request.object);
    return request.code == prop::index ? pock_from_int(top_index(request.object)) : held{};
}

void tree_view_resource_changed(object_number tree, object_number resource) {
    if (gui_is(resource, gui_class::image_list) && gui_object_hwnd(tree) != window_id::none) tv_set_imagelist(tree);
}

} // namespace

const class_routines tree_view_routines{.base = &view_routines,
                                        .create = create_tree_view,
                                        .realised = tree_view_realised,
                                        .check = check_tree_view,
                                        .finish = finish_tree_view,
                                        .store = store_tree_view,
                                        .resource_changed = tree_view_resource_changed,
                                        .get = get_of_tree_view,
                                        .apply = apply_to_tree_view,
                                        .method = tree_view_method};

} // namespace zalvor
