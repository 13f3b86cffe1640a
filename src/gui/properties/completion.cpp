// The last steps of a new object's description: what depends on several properties, or on the parent.
#include "core/errors/status_output.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/prop_list.h"
#include "gui/properties/values/selection_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"

#include <algorithm>

namespace zalvor {
namespace {

using c = gui_class;

void check_texts(const gui_desc& desc) {
    if (const held selected = desc.value(prop::sel_items)) {
        const held items = desc.value(prop::items);
        // The selection is checked against the number of items; when no items are given there is
        // no count to compare with.
        text_check_selitems(selected, desc.class_code, items ? std::optional(text_row_count(items)) : std::nullopt);
    }
    if (const held selected = desc.value(prop::sel_text)) text_check_pair(selected, desc.style_code);
    const bool one_row = desc.class_code == c::combo || desc.class_code == c::combo_ex ||
                         (desc.class_code == c::edit && desc.style_code == gui_style::single);
    if (one_row) text_check_text_arg(desc.value(prop::text), text_shape::one_row);
}

// Applies when Border is not given. A Form has a border when its parent is the root object, and
// the grid and the two views have one unless a recessed edge already frames them. The static box
// test relies on the frame styles having consecutive codes.
bool gui_default_border(const gui_desc& desc) {
    switch (desc.class_code) {
    case c::form: return desc.parent == root_object;
    case c::static_box: return desc.style_code >= gui_style::black_frame && desc.style_code <= gui_style::white_frame;
    case c::group:
    case c::combo:
    case c::combo_ex:
    case c::status_field: return true;
    case c::grid:
    case c::tree_view:
    case c::list_view: return desc.edge_style != gui_edge_style::recess;
    default: return false;
    }
}

// Multi-line edits move up and down without a bar. default_hscroll has the reverse for edits:
// there a single line moves sideways and several lines do not.
std::int32_t default_vscroll(const gui_desc& desc) {
    constexpr class_set with_bar{c::list, c::combo, c::combo_ex, c::grid, c::up_down};
    if (desc.class_code == c::edit || desc.class_code == c::rich_edit)
        return desc.style_code == gui_style::multi ? scrolling::without_bar : scrolling::none;
    return with_bar.has(desc.class_code) ? scrolling::with_bar : scrolling::none;
}

std::int32_t default_hscroll(const gui_desc& desc) {
    constexpr class_set with_bar{c::grid, c::track_bar}, without_bar{c::combo, c::combo_ex, c::rich_edit};
    if (desc.class_code == c::edit)
        return desc.style_code == gui_style::multi ? scrolling::none : scrolling::without_bar;
    if (with_bar.has(desc.class_code)) return scrolling::with_bar;
    return without_bar.has(desc.class_code) ? scrolling::without_bar : scrolling::none;
}

// Leaves the bar with exactly one direction. Align decides when neither VScroll nor HScroll is
// given; otherwise the bar is horizontal if HScroll is on, or if VScroll was given as none. So
// VScroll with a bar and no HScroll makes it vertical. An Align that was not given follows the
// direction.
void direct_scroll(gui_desc& desc) {
    const bool lies_across = desc.align == gui_align::top || desc.align >= gui_align::bottom; // Center is like Bottom
    const bool by_align = !desc.given(prop::v_scroll) && !desc.given(prop::h_scroll);
    const bool horizontal =
        by_align ? lies_across
                 : desc.hscroll != scrolling::none || (desc.given(prop::v_scroll) && desc.vscroll == scrolling::none);
    desc.vscroll = horizontal ? scrolling::none : scrolling::with_bar;
    desc.hscroll = horizontal ? scrolling::with_bar : scrolling::none;
    if (!desc.given(prop::align)) desc.align = horizontal ? gui_align::bottom : gui_align::right;
    // This runs before gui_complete_desc limits the thumb, so a scroll bar's thumb beyond its
    // range is an error here and is not quietly moved back.
    gui_require(desc.thumb <= desc.range);
}

void direct_track_bar(gui_desc& desc) {
    // A track bar is horizontal by default, so a vertical one that was asked for has to switch the
    // other direction off.
    if (desc.vscroll == scrolling::with_bar) desc.hscroll = scrolling::none;
    if (desc.align == gui_align::none) desc.align = desc.hscroll ? gui_align::bottom : gui_align::right;
}

void justify_numbers(gui_desc& desc) {
    const field_contents contents = gui_field_contents(desc.field_type);
    const bool is_number = contents == field_contents::number || contents == field_contents::money;
    if (is_number && !desc.given(prop::justify)) desc.justify = gui_justify::right;
}

void complete_edit(gui_desc& desc) {
    const bool centred = desc.align == gui_align::center || desc.align == gui_align::centre;
    // Centred text and ValidIfEmpty are accepted for single-line edits alone. The test looks at
    // whether the property was given, as the default below is set for the other styles too.
    gui_require(desc.style_code == gui_style::single || !(centred || desc.given(prop::valid_if_empty)));
    // By default an empty field is valid when it has no type or holds characters; with the other
    // types it is not.
    if (!desc.given(prop::valid_if_empty))
        desc.valid_if_empty = desc.field_type == gui_field_type::none || desc.field_type == gui_field_type::character;
}

// Applies to a SubForm whose TabObj is a tab button, unless Attach was given. The flag is set as
// well, so that the value counts as given from here on.
void attach_to_tab(gui_desc& desc) {
    if (desc.attach_given || !gui_is(pock_object_of_value(desc.value(prop::tab_obj)), c::tab_btn)) return;
    desc.attach = attached_all_round;
    desc.attach_given = true;
}

void complete_class(gui_desc& desc) {
    switch (desc.class_code) {
    case c::scroll: return direct_scroll(desc);
    case c::track_bar: return direct_track_bar(desc);
    case c::combo:
    case c::combo_ex: return gui_require(desc.style_code != gui_style::simple || !desc.given(prop::rows), err::nonce);
    case c::mdi_client: return gui_require(!gui_mdi_client_child(desc.parent), err::nonce);
    case c::button: desc.attach_given = true; return; // its Align places its text, and names no edge
    // An edit goes on to justify_numbers too, so its numbers stand to the right like those of
    // labels and spinners.
    case c::edit: complete_edit(desc); [[fallthrough]];
    case c::label:
    case c::spinner: return justify_numbers(desc);
    case c::sub_form: return attach_to_tab(desc);
    case c::calendar:
    case c::date_time_picker: return gui_require(desc.min_date <= desc.max_date);
    default: return;
    }
}

} // namespace

bool gui_may_own(std::int32_t parent, gui_class child) {
    const gui_record* const owner = pock_object_record_or_null(parent);
    if (!owner) return false;
    if (owner->class_code == c::ocx_control && child == c::active_x_control) return true; // the one that it shows
    // A docked object may own what its own class allows and also what a Form may own.
    return gui_class_children(owner->class_code, child) ||
           (owner->settings.docked && gui_class_children(gui_class::form, child)); // it may have been a Form
}

// The reason goes to the status output before the error is signalled. When the parent has no
// record there is no class to name, and the error comes alone.
void gui_check_owner(std::int32_t parent, gui_class child) {
    if (gui_may_own(parent, child)) return;
    if (const gui_record* const owner = pock_object_record_or_null(parent))
        ide_status_printf(u"A %ls cannot own a %ls", gui_class_name(owner->class_code), gui_class_name(child));
    err_signal(err::domain);
}

// The order matters: the scroll defaults must be in place before complete_class, because
// direct_scroll and direct_track_bar derive direction and alignment from them. The thumb comes
// last.
void gui_complete_desc(gui_desc& desc) {
    gui_check_owner(desc.parent, desc.class_code);
    check_texts(desc);
    if (!desc.given(prop::border)) desc.border = gui_default_border(desc) ? gui_border::plain : gui_border::none;
    if (!desc.given(prop::v_scroll)) desc.vscroll = default_vscroll(desc);
    if (!desc.given(prop::h_scroll)) desc.hscroll = default_hscroll(desc);
    complete_class(desc);
    // With a range of 100, a thumb of 150 becomes 100. The lower limit is applied last and wins if
    // the range lies below it, a case that std::clamp does not permit.
    if (desc.has(prop::thumb)) desc.thumb = std::max(desc.limit_min, std::min(desc.range, desc.thumb));
}

} // namespace zalvor
