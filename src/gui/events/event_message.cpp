#include "gui/events/event_message.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/classes/event_names.h"
#include "gui/events/activation.h"
#include "gui/objects/object_names.h"
#include "gui/properties/bindings.h"
#include "memory/values/heldlist.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <array>
#include <cmath>

namespace zalvor {

namespace {

// What stands in a message. Each takes as many of the event's numbers as it says, in their order.
namespace part {
enum kind : std::uint8_t {
    end,
    number,
    index,          // in the index origin
    index_or_title, // in the index origin, but a negative one stays
    index_or_zero,  // in the index origin, but a negative one is 0
    cell,           // two indices as one item
    pair,           // two numbers as one item
    colour,         // three numbers as one item
    date_time,      // four numbers; for ¯1 ¯1 one empty vector
    edge,           // one number, as the name of a docking edge
    object,         // one number, as that object
    point,          // y x, in the object's units
    size,           // height width, in the object's units
    rectangle,      // y x height width, in the object's units
    reach,          // y x height width, of which the last two may be negative
    area,           // y x height width of a rectangle inside the object

    // These take no number.
    related,
    text,          // the extra value, or an empty text
    numbers,       // the extra value, or an empty vector
    matrix,        // the extra value, or an empty matrix
    has_extra,     // 1 or 0
    items,         // those of the extra value
    question,      // items of the extra value without the last, which takes the answer
    indices,       // items of the extra value, in the index origin
    selection,     // items of the extra value in the index origin, without the last two
    contents,      // the last two items of the extra value
    contents_item, // the last two items of the extra value as one item
};
} // namespace part

using message_layout = std::array<part::kind, 7>;

// clang-format off
message_layout layout_of(gui_event::number event) {
    using namespace part;
    using namespace gui_event;
    constexpr kind n = part::number;
    switch (event) {
    case mouse_down: case mouse_up: case mouse_move: case mouse_dbl_click:
        return {point, n, n};                                     // button shift
    case mouse_wheel:
        return {point, n, n, n, n, n};                            // buttons shift distance lines notch
    case cell_over: case cell_down: case cell_up: case cell_dbl_click:
        return {point, n, n, index_or_title, index_or_title, part::index}; // button shift row column title
    case mouse_enter: case mouse_leave: case change: case got_focus: case lost_focus: case mdi_activate:
    case mdi_deactivate: case bad_value: case page_activate:
        return {related};
    case drag_over:          return {related, n};
    case drag_drop:          return {related, area, n};           // shift
    case drag_list_move: case drag_list_copy:
        return {part::index, part::index, n};
    case key_press: case key_error:
        return {text, n, n, n};                                   // input code, character, key, shift
    case grid_key_press:     return {text, n, n, n, related};
    case expose:             return {area};
    case configure: case splitting: case end_split:
        return {rectangle};
    case locator:            return {reach, n, text, n};          // button, name of the key, shift
    case help:               return {point, n};
    case context_menu: case frame_context_menu:
        return {related, point};

    case create: case state_change: case exit_windows: case tcp_accept: case thumb_drag: case v_thumb_drag:
    case h_thumb_drag: case pre_create: case activate_app: case page_changed:
        return {n};
    case scroll: case v_scroll: case h_scroll: case zalvor_custom_message1: case sel_date_change: case spin:
        return {n, n};
    case display_change:     return {n, n, n};
    case calendar_down: case calendar_up: case calendar_dbl_click: case calendar_move:
        return {n, n, n, n};
    case file_box_ok: case file_box_cancel: case font_ok:
        return {text};
    case service_notification: case tcp_error: case set_spinner_text: case ambient_changed:
        return {n, text};
    case set_wizard:         return {n, n, n, text};
    case get_day_states:     return {n, n, numbers};              // first and last day; those that are bold
    case date_time_change:   return {date_time};
    case color_change:       return {colour};

    case cell_change: case cell_error:
        return {part::index, part::index, text, related, index_or_zero, index_or_zero};
    case cell_move:          return {part::index, part::index, n, n, n, has_extra, numbers};
    case cell_changed: case get_tip_text:
        return {part::index, part::index, text};
    case index_changed: case hide_comment:
        return {part::index, part::index};
    case show_comment:       return {part::index, part::index, text, n, n, n};
    case click_comment:      return {part::index, part::index, n, n};
    case set_row_size: case set_col_size:
        return {index_or_title, n, n};                            // the size is in the object's units already
    case grid_select:        return {indices};
    case grid_cut: case grid_copy:
        return {selection, contents_item};
    case grid_paste: case grid_copy_error:
        return {contents, selection};
    case grid_paste_error:   return {contents, selection, n};
    case grid_delete:        return {selection};
    case grid_drop_sel:      return {cell, pair, cell, n, has_extra, matrix}; // shift; it can be undone

    case add_row: case add_col: case begin_edit_label: case expanding: case expanded: case retracting: case retracted:
        return {part::index};
    case end_edit_label:     return {part::index, text};
    case column_click: case column_dbl_click:
        return {part::index, n, n};
    case item_down: case item_up: case item_dbl_click:
        return {part::index, n, n, n};
    case set_item_position:  return {part::index, n, n, n, n};
    case drop_files: case drop_objects:
        return {text, index_or_title, n};                         // names, the item under them, shift
    case dock_move: case dock_request: case dock_accept:
        return {related, edge, size, text};
    case dock_end:           return {related, object, n};

    case tcp_recv: case session_print: case session_trace: case fix: case format: case after_fix:
    case script_compiler_error: case gesture: case gesture_zoom: case gesture_pan: case gesture_rotate:
    case gesture_two_finger_tap: case gesture_press_and_tap:
    case web_socket_receive: case web_socket_close: case web_socket_error: case do_popup:
        return {items};
    case http_request: case web_socket_upgrade: case select_certificate:
        return {question};
    default:                 return event >= first_com_event ? message_layout{items} : message_layout{};
    }
}
// clang-format on

held from_number(double number) {
    const bool is_small_whole = number == std::trunc(number) && std::abs(number) <= INT32_MAX;
    return is_small_whole ? pock_from_int(std::int32_t(number)) : pock_from_float(number);
}

std::u16string_view edge_name(int edge) {
    constexpr std::pair<int, std::u16string_view> names[] = {
        {-1, u"None"}, {3, u"Top"}, {6, u"Left"}, {9, u"Bottom"}, {12, u"Right"}};
    for (const auto& [number, name] : names)
        if (number == edge) return name;
    return {};
}

held evt_event_item(object_number object, gui_event::number event, bool by_name) {
    if (!by_name) return pock_from_int(event);
    const std::u16string own = event >= first_com_event ? com_event_name(object, event) : u"";
    const std::u16string_view name = own.empty() ? gui_event_name(event) : own;
    return name.empty() ? pock_from_bytes(std::to_string(event)) : pock_from_wstr(name);
}

class message_builder {
  public:
    message_builder(const slot& item, object_as form)
        : object_(evt_item_object(item)), related_(evt_held_object(evt_item(item)->related)), form_(form),
          numbers_(evt_item(item)->numbers), extra_{pock_share(evt_item(item)->extra)} {}

    held build(gui_event::number event, bool by_name) {
        items_.push(evt_object_item(object_, form_));
        items_.push(evt_event_item(object_, event, by_name));
        for (const part::kind kind : layout_of(event)) append(kind);
        return items_.finish();
    }

  private:
    static constexpr word contents_count = 2;

    double next() { return numbers_.at[taken_++]; }
    void push(double number) { items_.push(from_number(number)); }
    void push_vector(std::initializer_list<double> numbers) {
        items_.push(pock_from_vector(element_type::float64, numbers.begin(), numbers.size()));
    }
    void push_extra_or(held (*otherwise)()) { items_.push(extra_ ? pock_share(extra_.value) : otherwise()); }
    word extra_count() const {
        if (extra_.empty()) return 0;
        return extra_->is_array() ? extra_->item_count() : 1;
    }
    word selection_count() const { return extra_count() - std::min(extra_count(), contents_count); }
    held extra_item(word i) const { return extra_->is_array() ? pock_item_at(extra_, i) : pock_share(extra_.value); }

    void append_items(word first, word end) {
        for (word i = first; i < end; ++i) items_.push(extra_item(i));
    }

    void evt_append_shifted_items(word count) {
        for (word i = 0; i < count; ++i) {
            temp_entry indices{extra_item(i)};
            if (indices->is_numeric()) {
                const std::vector<std::int64_t> from_zero = pock_ints(indices);
                pock_new_like(indices, element_type::int32, indices);
                std::ranges::transform(from_zero, indices->data<std::int32_t>(), [&](auto n) { return n + origin_; });
            }
            items_.push(indices);
        }
    }

    void append_units(bool with_place, bool with_size, measured in, bool keeps_signs = false) {
        rect pixels;
        if (with_place) pixels.top = pixels.bottom = int(next()), pixels.left = pixels.right = int(next());
        const auto length = [&] { return int(keeps_signs ? next() : std::abs(next())); };
        if (with_size) pixels.bottom += length(), pixels.right += length();
        const unit_rect units = evt_pixels_to_units(object_, pixels, in);
        if (with_place) push(units.y), push(units.x);
        if (with_size) push(units.height), push(units.width);
    }

    void append_date_time() {
        constexpr unsigned count = 4;
        if (numbers_.at[0] == -1 && numbers_.at[1] == -1) return items_.push(pock_empty_numeric());
        for (unsigned i = 0; i < count; ++i) push(next());
    }

    void append(part::kind kind) {
        switch (kind) {
        case part::end: return;
        case part::number: return push(next());
        case part::index: return push(next() + origin_);
        case part::index_or_title:
        case part::index_or_zero: {
            const double given = next();
            if (given >= 0) return push(given + origin_);
            return push(kind == part::index_or_zero ? 0 : given);
        }
        case part::cell: return push_vector({next() + origin_, next() + origin_});
        case part::pair: return push_vector({next(), next()});
        case part::colour: return push_vector({next(), next(), next()});
        case part::date_time: return append_date_time();
        case part::edge: return items_.push(pock_from_wstr(edge_name(int(next()))));
        case part::object: return items_.push(evt_object_item(object_number(next()), form_));
        case part::point: return append_units(true, false, measured::in_object);
        case part::size: return append_units(false, true, measured::in_parent);
        case part::rectangle: return append_units(true, true, measured::in_parent);
        case part::reach: return append_units(true, true, measured::in_parent, true);
        case part::area: return append_units(true, true, measured::in_object);
        case part::related: return items_.push(evt_object_item(related_, form_));
        case part::text: return push_extra_or(pock_empty_text);
        case part::numbers: return push_extra_or(pock_empty_numeric);
        case part::matrix: return push_extra_or([] { return held(pock_new_matrix(element_type::boolean, 0, 0)); });
        case part::has_extra: return push(!extra_.empty());
        case part::items: return append_items(0, extra_count());
        case part::question: return append_items(0, std::max<word>(extra_count(), 1) - 1);
        case part::indices: return evt_append_shifted_items(extra_count());
        case part::selection: return evt_append_shifted_items(selection_count());
        case part::contents: return append_items(selection_count(), extra_count());
        case part::contents_item:
            if (extra_count() < contents_count) return;
            return items_.push(
                pock_vector_of(contents_count, [&](word i) { return extra_item(selection_count() + i); }));
        }
    }

    const object_number object_, related_;
    const object_as form_;
    const event_numbers numbers_;
    const double origin_ = quad_io();
    unsigned taken_ = 0;
    const temp_entry extra_;
    held_list items_;
};

// Of a message that APL code gave, only the object is said anew.
void renew_object(slot& message, object_number object, object_as form) {
    if (object == 0 || (form == object_as::reference && ns_is_space(message->items()[object_position]))) return;
    temp_entry named{evt_object_item(object, form)};
    pock_unshare(message);
    std::swap(message->items()[object_position], named.value);
}

} // namespace

object_number evt_value_to_object(held name_or_space) {
    const bool is_empty = name_or_space->is_character() && name_or_space->item_count() == 0;
    return is_empty ? pock_object_handle_of(reg.current_space) : pock_object_of_value(name_or_space);
}

held evt_object_item(object_number object, object_as form) {
    const held space = gui_is_live(object) ? gui_object_space(object) : held{};
    if (space.empty()) return pock_empty_text();
    if (form == object_as::reference) return pock_share(ns_deref_space(space));
    return pock_from_wstr(object == root_object ? u"." : gui_relative_name(object));
}

held evt_build_event_message(const slot& item) {
    const object_number object = evt_item_object(item);
    const gui_binding binding = pock_find_binding(gui_bindings(object), evt_item(item)->event);
    const auto form = object_as(binding.by_reference);
    temp_entry message{std::exchange(evt_item(item)->message, held{})};
    if (message)
        renew_object(message, object, form);
    else
        message.set(message_builder(item, form).build(evt_item(item)->event, binding.by_name));
    evt_item(item)->message = pock_share(message.value);
    return message.give();
}

} // namespace zalvor
