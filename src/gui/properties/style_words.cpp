/*
 * Keeps choices among a control's styles as bits in the object's style words. A table row ties a
 * class and a property to a mask in one of those words, read either as one of several keywords or
 * as a flag. Setting, reading and copying find the row first and then work through it, so the
 * meaning of the bits is settled in the table alone. Writing replaces the row's own bits and
 * leaves its neighbours in the word as they were. Each word carries a mask beside its value, where
 * setting a property marks its bits, so a bit that was set to 0 can be told from one that was not
 * set.
 */
#include "gui/properties/style_words.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/properties/values/keyword_lists.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"

#include <algorithm>

namespace zalvor {
namespace {

// These index gui_style_words, so their order decides which word a row reads and writes.
enum word_number { window, extended, control };

// The bits that a property owns, and what they mean. A keyword's number is the pattern as it lies
// in the word, not shifted down: under the mask 0x30, Edge is 0x20. A keyword with a bit outside
// the mask would lose that bit in store().
struct style_bits {
    std::uint32_t mask;
    // The list only points to its words. They last as long as the table because the rows there
    // spell them out in place; a helper function that returned bits with keywords would leave the
    // list dangling.
    std::initializer_list<gui_keyword> keywords{}; // without any it is 0 or 1
    // For a flag whose bit switches something off. The property is 1 while the bit is 0, so a word
    // of zeros reads as 1. Keywords don't look at this.
    bool inverted = false;
};
constexpr style_bits on_when_set(std::uint32_t bit) { return {bit}; }
constexpr style_bits off_when_set(std::uint32_t bit) { return {bit, {}, true}; }

// A row belongs to a class and a property together, since a property may use other bits elsewhere:
// always_show_selection is an inverted 0x1 for a Grid, 0x8 for a ListView and 0x20 for a TreeView.
struct style_row {
    gui_class of;
    prop::code code;
    word_number lies_in;
    style_bits bits;

    bool is_flag() const { return bits.keywords.size() == 0; }
    keyword_list words() const { return {u"Invalid value: ", bits.keywords}; }
    std::uint32_t bits_in(const gui_style_words& all) const { return all[lies_in].value & bits.mask; }
    // With the inverted mask 0x40, a clear bit gives false != true, which is 1, and a set bit
    // gives true != true, which is 0.
    bool flag_in(const gui_style_words& all) const { return (bits_in(all) != 0) != bits.inverted; }
    // Bits that match no keyword read as the keyword for 0, so a row with keywords needs one for
    // 0. A ProgressBar with both 0x8 and 0x1 set holds 0x9, which has no name, and answers Normal.
    std::u16string_view keyword_in(const gui_style_words& all) const {
        const std::u16string_view name = words().name_of(int(bits_in(all)));
        return name.empty() ? words().name_of(0) : name;
    }
    // Takes the row's bits from the new word and the others from the word already there, for the
    // value and the mask alike. Under the mask 0x30, storing 0x20 over 0x214 keeps 0x204 and gives
    // 0x224. The new word is masked too, so a caller may pass a whole style word, as the copy
    // does.
    void store(gui_style_word from, gui_style_words& all) const {
        const auto mixed = [&](std::uint32_t own, std::uint32_t others) {
            return (own & bits.mask) | (others & ~bits.mask);
        };
        all[lies_in] = {mixed(from.value, all[lies_in].value), mixed(from.mask, all[lies_in].mask)};
    }
};

using c = gui_class;
// Saved workspaces hold these bits. A new row takes some that its class doesn't use yet in that word.
const style_row win_style_table[] = {
    {c::tab_control, prop::multi_line, window, on_when_set(0x200)},
    {c::tab_control, prop::tabs_justify, window, {0x800, {{u"None", 0x800}, {u"Right", 0x0}}}},
    {c::tab_control,
     prop::tabs_align,
     window,
     {0x82, {{u"Bottom", 0x2}, {u"Top", 0x0}, {u"Right", 0x82}, {u"Left", 0x80}}}},
    {c::tab_control,
     prop::tab_justify,
     window,
     {0x30, {{u"IconEdge", 0x10}, {u"Edge", 0x20}, {u"Centre", 0x0}, {u"Center", 0x0}}}},
    {c::tab_control,
     prop::control_style,
     window,
     {0x108, {{u"FlatTabs", 0x8}, {u"FlatButtons", 0x108}, {u"Buttons", 0x100}, {u"Tabs", 0x0}}}},
    {c::tab_control, prop::multi_select, window, on_when_set(0x4)},
    {c::tab_control,
     prop::tab_focus,
     window,
     {0x9000, {{u"Normal", 0x0}, {u"Never", 0x8000}, {u"ButtonDown", 0x1000}}}},
    {c::tab_control, prop::hot_track, window, on_when_set(0x40)},
    {c::tab_control, prop::scroll_opposite, window, on_when_set(0x1)},
    {c::tab_control, prop::flat_separators, control, on_when_set(0x1)},
    {c::grid, prop::always_show_selection, window, off_when_set(0x1)},
    {c::grid, prop::always_show_border, window, off_when_set(0x2)},
    {c::tool_control, prop::divider, window, off_when_set(0x40)},
    {c::tool_control, prop::multi_line, window, on_when_set(0x200)},
    {c::tool_control,
     prop::control_style,
     window,
     {0x1800, {{u"List", 0x1000}, {u"FlatList", 0x1800}, {u"FlatButtons", 0x800}, {u"Buttons", 0x0}}}},
    {c::tool_control, prop::transparent, window, on_when_set(0x8000)},
    {c::tool_control, prop::show_drop_down, control, on_when_set(0x1)},
    {c::button_edit,
     prop::control_style,
     window,
     {0x1800, {{u"List", 0x1000}, {u"FlatList", 0x1800}, {u"FlatButtons", 0x800}, {u"Buttons", 0x0}}}},
    {c::button_edit, prop::transparent, window, on_when_set(0x8000)},
    {c::cool_bar, prop::band_borders, window, on_when_set(0x400)},
    {c::cool_bar, prop::dbl_click_toggle, window, on_when_set(0x8000)},
    {c::cool_bar, prop::fixed_order, window, on_when_set(0x800)},
    {c::cool_bar, prop::variable_height, window, on_when_set(0x200)},
    {c::cool_band, prop::new_line, window, on_when_set(0x1)},
    {c::cool_band, prop::child_edge, window, on_when_set(0x4)},
    {c::cool_band, prop::gripper_mode, window, {0x180, {{u"Auto", 0x0}, {u"Never", 0x100}, {u"Always", 0x80}}}},
    {c::tool_button,
     prop::control_style,
     window,
     {0xF, {{u"DropDown", 0x8}, {u"Separator", 0x1}, {u"Check", 0x2}, {u"Radio", 0x6}, {u"Push", 0x0}}}},
    {c::list_view, prop::check_boxes, control, on_when_set(0x4)},
    {c::list_view, prop::full_row_select, control, on_when_set(0x20)},
    {c::list_view, prop::grid_lines, control, on_when_set(0x1)},
    {c::list_view, prop::always_show_selection, window, on_when_set(0x8)},
    {c::progress_bar, prop::progress_style, window, {0x9, {{u"Normal", 0x0}, {u"Marquee", 0x8}, {u"Smooth", 0x1}}}},
    {c::tree_view, prop::check_boxes, window, on_when_set(0x100)},
    {c::tree_view, prop::full_row_select, window, on_when_set(0x1000)},
    {c::tree_view, prop::single_click_expand, window, on_when_set(0x400)},
    {c::tree_view, prop::always_show_selection, window, on_when_set(0x20)},
    {c::calendar, prop::week_numbers, window, on_when_set(0x4)},
    {c::calendar, prop::has_today, window, off_when_set(0x10)},
    {c::calendar, prop::circle_today, window, off_when_set(0x8)},
    {c::date_time_picker, prop::has_check_box, window, on_when_set(0x2)},
    {c::date_time_picker, prop::control_style, window, {0x1, {{u"UpDown", 0x1}, {u"Combo", 0x0}}}},
    {c::browse_box,
     prop::browse_for,
     window,
     {0x7000, {{u"File", 0x4000}, {u"Printer", 0x2000}, {u"Computer", 0x1000}, {u"Directory", 0x0}}}},
    {c::browse_box, prop::has_edit, window, on_when_set(0x10)},
    {c::color_button, prop::show_drop_down, control, off_when_set(0x1)},
    {c::color_button, prop::other_button, control, off_when_set(0x2)},
    {c::combo_ex, prop::case_sensitive, control, on_when_set(0x10)},
    {c::combo_ex, prop::edit_image, control, off_when_set(0x1)},
    {c::combo_ex, prop::path_word_break, control, on_when_set(0x4)},
    {c::combo_ex, prop::edit_image_indent, control, off_when_set(0x2)},
    {c::animation, prop::auto_play, window, on_when_set(0x4)},
    {c::animation, prop::animation_align, window, {0x1, {{u"None", 0x0}, {u"Center", 0x1}, {u"Centre", 0x1}}}},
    {c::animation, prop::animation_transparent, window, on_when_set(0x2)},
    {c::mm_control, prop::auto_size_window, window, off_when_set(0x1)},
    {c::mm_control, prop::auto_size_movie, window, off_when_set(0x4)},
    {c::mm_control, prop::mci_error_dlg, window, off_when_set(0x4000)},
    {c::mm_control, prop::have_menu, window, off_when_set(0x8)},
    {c::mm_control, prop::have_open, window, off_when_set(0x8000)},
    {c::mm_control, prop::play_bar, window, off_when_set(0x2)},
    {c::mm_control, prop::show_mode, window, on_when_set(0x40)},
    {c::mm_control, prop::show_name, window, on_when_set(0x10)},
    {c::mm_control, prop::show_pos, window, on_when_set(0x20)},
};

const style_row& style_row_of(gui_class of, prop::code code) {
    // The first match wins, so a second row for the same class and property would have no effect.
    const auto found =
        std::ranges::find_if(win_style_table, [&](const style_row& row) { return row.of == of && row.code == code; });
    // Without this check, a class that lacks the property would read past the end of the table.
    gui_require(found != std::end(win_style_table));
    return *found;
}

} // namespace

void win_style_property_set(gui_class of, prop::code code, const slot& value, gui_style_words& words) {
    const style_row& row = style_row_of(of, code);
    // The parsed number is already the bit pattern. The whole mask goes with it, so a keyword of
    // 0, such as Tabs, also clears the bits of the one before and counts as set.
    if (!row.is_flag()) return row.store({std::uint32_t(row.words().parse(value.value)), row.bits.mask}, words);
    // From the value 0 or 1 to the state of the bit: 1 for an inverted flag gives true != true, so
    // its bit is cleared.
    const bool is_set = bool(gui_read_int32(value, 0, 1)) != row.bits.inverted;
    row.store({is_set ? row.bits.mask : 0, row.bits.mask}, words);
}

// Goes by the value bits alone and not by the mask, so a property that was not set still has an
// answer.
held win_style_property_get(gui_class of, prop::code code, const gui_style_words& words) {
    const style_row& row = style_row_of(of, code);
    return row.is_flag() ? pock_bool(row.flag_in(words)) : pock_from_wstr(row.keyword_in(words));
}

bool win_style_flag(const gui_settings& of, prop::code code) {
    return style_row_of(of.class_code, code).flag_in(of.style_words);
}

std::u16string_view win_style_keyword(const gui_settings& of, prop::code code) {
    return style_row_of(of.class_code, code).keyword_in(of.style_words);
}

// Here on is the value of the property, not of the bit; for an inverted flag, true clears the bit.
// Like a value from outside, it marks the bits as set.
void win_style_set_flag(gui_settings& of, prop::code code, bool on) {
    win_style_property_set(of.class_code, code, temp_entry{pock_bool(on)}, of.style_words);
}

// The keyword is parsed like any other value, so it must be one that the row lists.
void win_style_set_keyword(gui_settings& of, prop::code code, std::u16string_view keyword) {
    win_style_property_set(of.class_code, code, temp_entry{pock_from_wstr(keyword)}, of.style_words);
}

// The row is that of the target's class, and the same bits are read from the source, so both
// objects should be of one class. The mask bits come along: a property that was not set in the
// source becomes not set in the target.
void win_style_property_copy(prop::code code, const gui_settings& from, gui_settings& to) {
    const style_row& row = style_row_of(to.class_code, code);
    row.store(from.style_words[row.lies_in], to.style_words);
}

} // namespace zalvor
