/*
 * Does what tree and list views have in common: item states, the selection, labels, tips and the
 * item numbers that come with events. lvtv_procedure turns the control's notices into events and
 * leaves the remaining messages to view_serve. The control holds the live states and selection;
 * store_view puts them into the record, and view_realised brings them back once the items exist.
 * The control is found through the object's window, so most of this needs a window that still
 * stands.
 */
#include "gui/views/view_items.h"

#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/common/changed_items.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/fields/control_texts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/input/input_messages.h"
#include "gui/making/object_get.h"
#include "gui/objects/object_names.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

enum view_message_item : word { first_item = 3, second_item };
// ListView keeps its column widths under the code after this one, so another private value here
// would collide with it.
constexpr prop::code saved_states = prop::code(kept::first_private);

// States.

constexpr std::pair<bool item_state::*, int> state_bits[] = {
    {&item_state::focused, 0x1},       {&item_state::selected, 0x2},  {&item_state::cut, 0x4},
    {&item_state::highlighted, 0x8},   {&item_state::bold, 0x10},     {&item_state::expanded, 0x20},
    {&item_state::was_expanded, 0x40}, {&item_state::checked, 0x1000}};

// Reads the same table as state_of, so a flag added there works both ways. Focused and selected
// together give 0x1 + 0x2 = 3.
int word_of(const item_state& state) {
    int bits = 0;
    for (const auto& [field, bit] : state_bits) bits |= state.*field ? bit : 0;
    return bits;
}

// Sets each flag of the table, to false where its bit is missing; bits that are not in the table
// are dropped.
item_state state_of(int bits) {
    item_state state;
    for (const auto& [field, bit] : state_bits) state.*field = bits & bit;
    return state;
}

int lvtv_get_item_state(object_number view, int item) {
    return item == no_item ? nothing_done : word_of(lvtv_control(view).state(item));
}

// The bits replace the state and are not added to it: setting 2 on a bold item selects it and
// takes the bold away. To keep a flag, the caller must send its bit again.
int lvtv_set_item_state(object_number view, int item, int bits) { // the former
    if (item == no_item || bits < 0) return nothing_done;
    const int former = lvtv_get_item_state(view, item);
    lvtv_control(view).set_state(item, state_of(bits));
    return former;
}

// The selection.

held selection_marks(object_number view) {
    // One mark for each item in the control, 1 where it is selected.
    std::vector<std::int8_t> marks(lvtv_control(view).count());
    for (const int item : lvtv_control(view).selected()) marks[item] = true;
    temp_entry value{pock_from_vector(element_type::int8, marks.data(), marks.size())};
    pock_squeeze_slot(value);
    return value.give();
}

// A single mark answers for all items; of these a view that can select only one takes the first.
void select_marked(object_number view) {
    const held marks = gui_stored(view, prop::sel_items);
    if (marks.empty()) return lvtv_control(view).select({});
    const gui_settings& of = pock_object_record(view).settings;
    // A tree counts as single whatever its style says.
    const bool several = of.class_code == gui_class::list_view && of.style_code == gui_style::multi;
    int count = lvtv_control(view).count();
    if (!several && marks->item_count() == 1) count = std::min(count, 1);
    std::vector<int> marked;
    // Goes by the control's items, so marks beyond the last one are ignored. A mark other than 1
    // does not select.
    for (int i = 0; i < count; ++i)
        if (pock_item_int(marks.get(), i, 0) == 1) marked.push_back(i);
    lvtv_control(view).select(marked);
}

// The mouse.

int hit_flags(object_number view, view_part part) {
    // A list's check box shares 8 with the indent, while a tree's has 64 to itself, so the class
    // decides which one is told.
    enum flag { picture = 2, label = 4, indent = 8, list_box = 8, button = 16, beyond = 32, tree_box = 64 };
    switch (part) {
    case view_part::picture: return picture;
    case view_part::indent: return indent;
    case view_part::button: return button;
    case view_part::beyond: return beyond;
    case view_part::check_box: return gui_is(view, gui_class::tree_view) ? tree_box : list_box;
    default: return label;
    }
}

void raise_for_item(gui_event::number event, object_number view, const view_hit& hit, button which, shift_state shift) {
    // A press or release beside the items raises no event.
    if (hit.item != no_item)
        evt_signal_event({event, view, {hit.item, int(which), shift.number(), hit_flags(view, hit.part)}});
}

// The labels. EndEditLabel carries the old one behind the numbers of its message: the callback may read the items anew,
// and then another one may stand there.

double label_mark(object_number view, int item) {
    // Cut to 32 bits, which a double holds exactly, so the mark can travel among the event's
    // numbers and still be compared with ==.
    return std::uint32_t(std::hash<std::u32string>{}(lvtv_control(view).label(item)));
}

// The mark is taken from the label as it stands before the callback runs. If the event is not
// taken up, the new text goes into Items and the control here; otherwise the label is left to the
// callback.
void end_label(object_number view, int item, const std::u32string& text) {
    if (pock_object_record(view).dying) return;
    if (text != lvtv_control(view).label(item)) swin_tell_page_of_change(view);
    const temp_entry told{pock_from_u32str(text)};
    if (!evt_signal_event({gui_event::end_edit_label, view, {item, label_mark(view, item)}, 0, &told}))
        text_item_label_edited(view, item, text);
}

// A call made by the program itself needs no mark. For a raised event the label now at that number
// must still give the mark sent as the second number, so a text is not put on an item that has
// moved there meanwhile.
bool has_old_label(const method_call& call, int item) {
    constexpr unsigned old_label = 1;
    return call.made_by_nq || (item != no_item && call.raised(old_label) == label_mark(call.object, item));
}

// Tips.

constexpr int tip_timer = 1;
constexpr double tip_delay = 0.5;

struct resting_mouse {
    point at;
};

// Each move hides the tip and sets the timer again, so the tip is asked for when the mouse has
// rested. Without a callback for the event nothing is started.
void await_tip(object_number view, window_id window, point at) {
    if (pock_event_action(view, gui_event::get_tip_text) != event_action::call) return;
    os_show_tip({}, {});
    os_data<resting_mouse>(window).at = at;
    os_set_timer(window, tip_timer, tip_delay);
}

void forget_tip(window_id window) {
    os_kill_timer(window, tip_timer);
    // The data exists only in a window where a tip has been awaited; elsewhere there is none to
    // hide.
    if (os_find_data<resting_mouse>(window)) os_show_tip({}, {});
}

void show_tip(object_number view, window_id window) {
    // Stopped first, so that one rest asks for one tip.
    os_kill_timer(window, tip_timer);
    const point at = os_data<resting_mouse>(window).at;
    const view_hit hit = lvtv_control(view).hit(at);
    std::u32string text;
    // The callback may close the view, so it must be found alive before the window is used again
    // for the tip's place.
    if (hit.item != no_item && evt_get_tip_text(view, hit.item, hit.column, text) && gui_is_live(view) && !text.empty())
        os_show_tip(os_to_screen(window, at), text);
}

// The routines.

void prepare_view(gui_desc& desc) {
    // Selection stays visible without the focus unless the description says otherwise; a given
    // value is left alone.
    if (desc.given(prop::always_show_selection)) return;
    win_style_property_set(desc.class_code, prop::always_show_selection, temp_entry{pock_from_int(1)},
                           desc.style_words);
}

// The selection is set first and the saved states are then compared with the outcome, so an item
// that already agrees is not touched. Saved states beyond the last item are ignored.
void view_realised(const creation& made) {
    view_control& control = lvtv_control(made.object);
    select_marked(made.object);
    const std::vector<int> states = lvtv_stored_ints(made.object, saved_states);
    for (int i = 0; i < std::min<int>(states.size(), control.count()); ++i)
        if (states[i] != word_of(control.state(i))) control.set_state(i, state_of(states[i]));
}

void store_view(object_number view) {
    std::vector<int> states(lvtv_control(view).count());
    for (int i = 0; i < int(states.size()); ++i) states[i] = lvtv_get_item_state(view, i);
    lvtv_store_ints(view, saved_states, states);
    text_keep(view, prop::sel_items);
}

held get_of_view(const property_request& request) {
    // Read from the control, as the user may have changed the selection since the property was
    // stored.
    return request.code == prop::sel_items ? selection_marks(request.object) : held{};
}

void finish_view(object_number view, const gui_desc& given) { // after the items
    if (given.given(prop::sel_items)) select_marked(view);
}

bool view_method(method_call& call) {
    switch (call.number) {
    case gui_event::get_item_state:
        return call.answer(pock_from_int(lvtv_get_item_state(call.object, lvtv_given_item(call))));
    case gui_event::set_item_state:
        // The fallback -1 for missing bits is refused by lvtv_set_item_state, so such a call
        // changes no item.
        call.outcome = lvtv_set_item_state(call.object, lvtv_given_item(call), evt_message_int(call, second_item, -1));
        return true;
    case gui_event::begin_edit_label: view_edit_label(gui_object_hwnd(call.object), lvtv_given_item(call)); return true;
    case gui_event::end_edit_label:
        if (const auto text = evt_message_text(call, second_item); text && has_old_label(call, lvtv_given_item(call)))
            text_item_label_edited(call.object, lvtv_given_item(call), *text);
        return true;
    default: return false;
    }
}

} // namespace

const class_routines view_routines{.base = &window_routines,
                                   .prepare = prepare_view,
                                   .realised = view_realised,
                                   .finish = finish_view,
                                   .store = store_view,
                                   .get = get_of_view,
                                   .method = view_method};

view_control& lvtv_control(object_number view) { return *os_control<view_control>(gui_object_hwnd(view)); }

view_options lvtv_options(object_number view) {
    const gui_settings& of = pock_object_record(view).settings;
    return {.check_boxes = win_style_flag(of, prop::check_boxes),
            .full_row = win_style_flag(of, prop::full_row_select),
            .always_show_selection = win_style_flag(of, prop::always_show_selection)};
}

// Collects pictures until the first empty one, so a picture's place in the result is its number in
// the image list.
std::vector<image> lvtv_pictures(object_number view, prop::code of_image_lists, word which) {
    const object_number list = gui_object_image_list(view, which, of_image_lists);
    std::vector<image> pictures;
    while (const image next = img_list_picture(list, int(pictures.size()))) pictures.push_back(next);
    return pictures;
}

// An empty or non-numeric property gives no numbers, so callers can treat it as not set.
std::vector<int> lvtv_stored_ints(object_number view, prop::code code) {
    temp_entry value{pock_share(gui_stored(view, code))};
    if (value.empty() || !value->is_numeric()) return {};
    const std::vector<std::int64_t> numbers = pock_ints(value);
    return {numbers.begin(), numbers.end()};
}

void lvtv_store_ints(object_number view, prop::code code, const std::vector<int>& numbers) {
    temp_entry value{pock_from_vector(element_type::int32, numbers.data(), numbers.size())};
    gui_store(view, code, value);
}

// False means that no label has been touched and the caller must replace the items. On true the
// item numbers still hold, as the count is the same.
bool lvtv_change_labels(object_number view, int count, const std::function<const std::u32string&(int)>& label) {
    view_control& control = lvtv_control(view);
    const auto same = [&](int before, int now) { return control.label(before) == label(now); };
    const std::optional<changed_run> run = run_of_changes(control.count(), count, same);
    if (!run || control.count() != count) return false;
    for (int i = run->first; i < run->end_now; ++i) {
        // The run can hold labels that agree: if A B C D becomes A X C Y and the run spans items 1
        // to 3, C is passed over and its editing is not disturbed.
        if (same(i, i)) continue;
        control.set_label(i, label(i));
        view_follow_items(gui_object_hwnd(view), i, i + 1, i + 1);
    }
    return true;
}

int lvtv_given_index(const method_call& call) {
    // An index from the program has the origin taken off, while a raised event already carries the
    // control's number. The lower bound keeps the subtraction from overflowing with origin 1.
    return call.made_by_nq ? std::max(evt_message_index(call, first_item, no_item), INT32_MIN + 1) - quad_io()
                           : int(call.raised(0));
}

// An index below 0 or past the last item becomes no_item, which callers must test before they use
// it on the control.
int lvtv_given_item(const method_call& call) {
    const int index = lvtv_given_index(call);
    return index >= 0 && index < lvtv_control(call.object).count() ? index : no_item;
}

void text_item_label_edited(object_number view, int item, std::u32string_view text) {
    if (item == no_item) return;
    constexpr int longest_label = 255;
    text = text.substr(0, longest_label);
    temp_entry items{gui_get_property(view, prop::items)}, label{pock_from_u32str(text)};
    pock_squeeze_slot(label);
    // With several labels the array is unshared before one is exchanged, so other holders of it
    // keep the old text. A simple value is a single label, and the new text replaces it whole.
    if (items->is_nested()) {
        pock_unshare(items);
        std::swap(items->items()[item], label.value);
    }
    gui_store(view, prop::items, items->is_nested() ? items : label);
    lvtv_control(view).set_label(item, text);
}

// The two tests for tips do not return, so moves and presses still reach the handling further
// down.
reply lvtv_procedure(object_number view, message& m) {
    if (const auto* const to = m.as<msg::mouse_move>()) await_tip(view, m.to, to->at);
    if (m.is<msg::mouse_left>() || m.is<msg::mouse_down>()) forget_tip(m.to);
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == tip_timer) {
        show_tip(view, m.to);
        return true;
    }
    if (const auto* const it = m.as<view_msg::item_pressed>()) {
        const gui_event::number event = it->press.twice ? gui_event::item_dbl_click : gui_event::item_down;
        raise_for_item(event, view, it->hit, it->press.which, it->press.shift);
        return true;
    }
    if (const auto* const it = m.as<view_msg::item_released>()) {
        raise_for_item(gui_event::item_up, view, it->hit, it->release.which, it->release.shift);
        return true;
    }
    // Ticking a box or moving the selection raises no event here; the page alone is told.
    if (m.is<view_msg::ticked>() || m.is<view_msg::selection_moved>()) {
        swin_tell_page_of_change(view);
        return true;
    }
    // The event's result goes back as the reply, so a callback has its say before the field opens.
    if (const auto* const it = m.as<view_msg::label_asked>())
        return evt_signal_event({gui_event::begin_edit_label, view, {it->item}});
    if (const auto* const it = m.as<view_msg::label_edited>()) {
        end_label(view, it->item, it->text);
        return true;
    }
    const gui_settings& of = pock_object_record(view).settings;
    // The settings are read for each message, so a changed property counts from the next one on.
    return view_serve(
        m, {.edits_labels = of.edit_labels != 0,
            .tells_selection = true,
            .one_click_opens = gui_is(view, gui_class::tree_view) && win_style_flag(of, prop::single_click_expand)});
}

} // namespace zalvor
