/*
 * Keeps the rows, the selection and the scroll position of lists and combos in step with their
 * stored properties, and looks after choices of the user whose Select events still wait in the
 * queue. text_set_list_items compares the new rows with those shown and, where it can, replaces
 * just the run that differs. apply_to_items notes the selection before it changes the control, and
 * if it differs afterwards it adjusts the waiting events, so that none speaks for items that are
 * no longer chosen. The flag evt_early_select_may_wait spares the search of the queue when no such
 * event can be there. put_off_choice is what returns an event to the queue as an early one.
 */
#include "gui/controls/list_items.h"

#include "core/threads/scheduler.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/changed_items.h"
#include "gui/common/window_class.h"
#include "gui/events/activation.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/selection_values.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/windows/controls/controls.h"
#include "runtime/text/casemap.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

list_control& list_of(object_number object) { return *os_control<list_control>(gui_object_hwnd(object)); }

// Case is ignored, so Apple and apple count as equal here. Sorting and searching must both use
// this order, or the binary search in selected_after would miss items.
bool comes_before(const std::u32string& a, const std::u32string& b) {
    return std::ranges::lexicographical_compare(a, b, {}, case_fold, case_fold);
}

void sort_items(object_number object, std::vector<std::u32string>& texts) {
    // A stable sort keeps items that differ only in case in the order in which the program gave
    // them.
    std::ranges::stable_sort(texts, comes_before);
    const bool as_matrix = pock_object_record(object).settings.items_are_matrix;
    temp_entry sorted{as_matrix ? pock_text_matrix(texts) : pock_from_texts(texts)};
    pock_squeeze_slot(sorted);
    // The sorted order is stored back as the property, so that positions in it agree with the rows
    // in the control. A matrix stays a matrix.
    gui_store(object, prop::items, sorted);
}

// Where the selected items of a sorted list will lie: a new one may come before them.
std::vector<int> selected_after(const changed_run& run, const list_control& list,
                                const std::vector<std::u32string>& sorted) {
    std::vector<int> places;
    // Only the new part of the run is searched. Take first 2, end_before 4 and end_now 5: row 1
    // stays 1, row 6 becomes 7, and rows 2 and 3 are looked up by their text among the new rows 2
    // to 4.
    auto from = sorted.begin() + run.first;
    const auto end = sorted.begin() + run.end_now;
    for (const int i : list.selected()) {
        if (i < run.first) places.push_back(i);
        if (i >= run.end_before) places.push_back(i + run.end_now - run.end_before);
        if (i < run.first || i >= run.end_before) continue;
        // The text comes from the control, so this has to run while the control still holds the
        // old rows.
        const std::u32string text = list.item(i);
        const auto alike = std::equal_range(from, end, text, comes_before);
        // The range holds all spellings that differ only in case, so the exact text is sought
        // within it. An item that has gone simply drops out of the selection.
        const auto found = std::find(alike.first, alike.second, text);
        if (found == alike.second) continue;
        places.push_back(int(found - sorted.begin()));
        // Searching on from behind the match gives two selected items with equal texts two
        // different places. This relies on the selected rows coming in sorted order.
        from = found + 1;
    }
    return places;
}

held text_get_selitems(object_number object) {
    // There is one mark for each row: of four rows with the second and the last selected, the
    // marks are 0 1 0 1.
    std::vector<std::int8_t> marks(list_of(object).count());
    for (const int index : list_of(object).selected()) marks[index] = true;
    temp_entry value{pock_from_vector(element_type::int8, marks.data(), marks.size())};
    pock_squeeze_slot(value);
    return value.give();
}

void scroll_to_index(object_number object) {
    // The index counts from the index origin and the control from 0. With origin 1, index 3 puts
    // row 2 at the top, and an index below the origin gives row 0.
    list_of(object).set_top_item(std::max(pock_object_record(object).settings.index, quad_io()) - quad_io());
}

void items_realised(const creation& made) {
    // Without given properties the stored index is restored. Otherwise the list scrolls only if
    // the program named an index.
    if (!made.given || made.given->given(prop::index)) scroll_to_index(made.object);
}

void check_items(const property_change& change) {
    const held marks = change.code == prop::sel_items ? change.given.value(prop::sel_items) : held{};
    if (marks.empty()) return;
    // When items and marks arrive in one change, the marks belong to the new items, while the
    // control still shows the old ones. So the new rows are counted in that case.
    const word count = change.given.given(prop::items) ? text_row_count(change.given.value(prop::items))
                                                       : list_of(change.object).count();
    text_check_selitems(marks, change.before.class_code, count);
}

void store_items(object_number object) {
    text_keep(object, prop::sel_items);
    // The origin is added here and taken off again in scroll_to_index.
    pock_object_record(object).settings.index = list_of(object).top_item() + quad_io();
}

held get_of_items(const property_request& request) {
    if (request.code == prop::sel_items) return text_get_selitems(request.object);
    return request.code == prop::index ? pock_from_int(list_of(request.object).top_item() + quad_io()) : held{};
}

std::vector<std::u32string> texts_at(object_number object, const std::vector<int>& places) {
    std::vector<std::u32string> texts;
    for (const int i : places) texts.push_back(list_of(object).item(i));
    // Sorting makes two selections comparable whatever their order in the list, and
    // std::ranges::includes requires it. This is the plain order of strings, not that of
    // comes_before.
    std::ranges::sort(texts);
    return texts;
}

std::vector<std::u32string> selected_texts(object_number object) {
    return texts_at(object, list_of(object).selected());
}

// Visits each Select of what the user has chosen while his form had to wait. It stands for these items, not for their
// places: `extra` has their texts once they aren't selected there. While nothing is selected it is void, and `related`
// is its list.
void each_early_choice(object_number object, const std::function<void(const slot& choice)>& visit) {
    // The flag is cleared before the search and set again for each early Select that is found,
    // whichever list it belongs to. Once none is left, later calls return at once.
    if (!std::exchange(evt_early_select_may_wait, false)) return;
    evt_each_queued_event([&](const apl_thread&, const slot& queued) {
        const evt_queue_item* const item = evt_item(queued);
        if (item->event != gui_event::select || !item->came_early) return;
        evt_early_select_may_wait = true;
        // A void choice has its list in `related`, so that is looked at when `object` is empty.
        if (evt_held_object(item->object ? item->object : item->related) == object) visit(queued);
    });
}

void keep_texts(object_number object, const slot& choice, const std::vector<std::u32string>& chosen) {
    // Texts that are already there stay: they are what the user chose, while `chosen` may come
    // from a later state of the list.
    if (evt_item(choice)->extra.empty()) {
        const held texts = pock_from_texts(chosen);
        evt_item(choice)->extra = texts;
    }
    // The item is looked up afresh after the value has been made and stored, instead of holding a
    // pointer across that.
    evt_queue_item* const item = evt_item(choice);
    // Exchanging the two makes the event void without forgetting its list. The test of `object`
    // keeps a second call from exchanging them back.
    if (item->object && list_of(object).selected().empty()) std::swap(item->object, item->related);
}

// Another thread than the list's own renews it, and knows of no choice: that stays.
void selection_set(object_number object, const slot& choice, const std::vector<int>& chosen) {
    if (list_of(object).selected().empty()) return keep_texts(object, choice, texts_at(object, chosen));
    evt_queue_item* const item = evt_item(choice);
    const bool by_another_thread = evt_owning_thread(object).record() != thr_running();
    // This has to be found out before the exchange below, because a void choice must not pass by
    // its places. With row 2 chosen, a new selection of rows 2 and 5 still contains the choice,
    // while row 4 alone doesn't.
    const bool are_there = item->object && std::ranges::includes(list_of(object).selected(), chosen);
    const bool are_elsewhere = item->extra && std::ranges::includes(selected_texts(object), text_rows(item->extra));
    // Something is selected again, so a void choice gets its list back before it is decided
    // whether it stands.
    if (item->object.empty()) std::swap(item->object, item->related);
    // The choice is dropped when the list's own thread has selected something else, and neither
    // its places nor its texts are among what is selected now.
    if (!by_another_thread && !are_there && !are_elsewhere) pock_release(item->object);
    // Whether the choice stands or not, it no longer needs its texts, as the selection is there to
    // be read again.
    pock_release(item->extra);
}

bool apply_to_items(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    case prop::items: {
        std::vector<std::u32string> chosen;
        // The texts must be taken before the new items go in, as the control can't give them
        // afterwards. They are collected only if an early choice may be waiting.
        if (evt_early_select_may_wait) chosen = selected_texts(object);
        text_set_list_items(object);
        if (!chosen.empty() && selected_texts(object) != chosen)
            each_early_choice(object, [&](const slot& choice) { keep_texts(object, choice, chosen); });
        return true;
    }
    case prop::sel_items: {
        // The places are compared here, not the texts, since the rows themselves stay as they are.
        const std::vector<int> chosen = list_of(object).selected();
        text_set_selitems(object);
        if (list_of(object).selected() != chosen)
            each_early_choice(object, [&](const slot& choice) { selection_set(object, choice, chosen); });
        return true;
    }
    case prop::index: scroll_to_index(object); return true;
    default: return false;
    }
}

// The program has disabled the list since the user chose there. While the form waits, too, he may yet be answered.
bool put_off_choice(method_call& call) {
    const bool is_choice = call.number == gui_event::select && !call.made_by_nq;
    // The event is put off only if the list itself is disabled and its parent takes no part
    // either. If the parent does take part, the result is false and the choice isn't held back
    // here.
    if (!is_choice || settings_of(call.object).active || gui_takes_part(gui_parent_handle(call.object))) return false;
    evt_item(call.item)->runnable = false;
    evt_item(call.item)->came_early = true;
    // It goes to the front, so it keeps its turn before events that came later.
    pock_queue_event_item(call.object, call.item, queue_end::front);
    return true;
}

} // namespace

const class_routines item_routines{.base = &window_routines,
                                   .realised = items_realised,
                                   .check = check_items,
                                   .store = store_items,
                                   .get = get_of_items,
                                   .apply = apply_to_items,
                                   .method = put_off_choice};

void text_set_list_items(object_number object) {
    std::vector<std::u32string> texts = text_rows(gui_stored(object, prop::items));
    const bool sorted = pock_object_record(object).settings.sort_items;
    // This also rewrites the stored property. A single row, or none, needs no sorting.
    if (sorted && texts.size() > 1) sort_items(object, texts);
    list_control& list = list_of(object);
    const auto same = [&](int before, int now) { return list.item(before) == texts[now]; };
    // Without a run to work with, all the rows are replaced and the list goes back to its top.
    const std::optional<changed_run> run = run_of_changes(list.count(), int(texts.size()), same);
    if (!run) {
        list.set_items(texts);
        return list.set_top_item(0);
    }
    const bool has_selected = !list.selected().empty();
    // The new places are worked out before replace_items, because selected_after reads the old
    // rows from the control.
    const std::vector<int> selected = sorted ? selected_after(*run, list, texts) : std::vector<int>{};
    // Rows outside the run aren't touched. With first 1, end_before 1 and end_now 2 nothing is
    // taken away and the text at 1 is inserted.
    list.replace_items(run->first, run->end_before, {texts.begin() + run->first, texts.begin() + run->end_now});
    // In a sorted list an item can move within the run, so the selection is set by the places
    // found above. For an unsorted list it is left as replace_items leaves it.
    if (sorted && has_selected) list.select(selected);
}

// A single mark answers for all items; of these a list that can select only one takes the first.
void text_set_selitems(object_number object) {
    const held marks = gui_stored(object, prop::sel_items);
    std::vector<int> marked;
    // Without stored marks no row is visited, and the empty choice that goes to the control clears
    // its selection.
    for (int i = 0, count = marks ? list_of(object).count() : 0; i < count; ++i)
        if (pock_item_int(marks.get(), i, 0) == 1) marked.push_back(i);
    list_of(object).select(marked);
}

} // namespace zalvor
