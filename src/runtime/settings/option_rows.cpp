/*
 * Turns one constant table of options into the values that the session obeys, and writes single
 * options back to the user's store. Page markers in the table are resolved at compile time into
 * paged_rows, which the functions below walk or search. Reading goes from a row's setting to its
 * text, to a number, through bits with names of their own and a clamp, into the member of
 * cfg_options that the row points to. Storing an option doesn't touch cfg_options itself;
 * cfg_load_trace_options fills it from the settings.
 */
#include "runtime/settings/option_rows.h"

#include "codes/sysname.h"
#include "platform/windows/input.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/remote_start.h"
#include "runtime/settings/settings.h"

#include <algorithm>
#include <limits>

namespace zalvor {

namespace {

// Rows are written with few words: what most of them need first, and the rest behind a dot.
class row : public option_row {
    // Works on a copy and returns it, so that the calls below can be chained in a constant
    // expression and the row they start from stays as it was.
    constexpr row with(auto change) const {
        row changed = *this;
        change(changed);
        return changed;
    }

  public:
    // The box is given by the name of its row, as in "WrapSearch", not by its caption. It may be a
    // radio button, too, as for "Printing\\WrapLeadText".
    constexpr row needing(std::string_view box) const {
        return with([&](row& r) { r.needs = {box, true}; });
    }
    // The same condition turned round: "default_pw" means something only while "auto_pw" is clear.
    constexpr row unless(std::string_view box) const {
        return with([&](row& r) { r.needs = {box, false}; });
    }
    constexpr row after_restart() const {
        return with([&](row& r) { r.takes_effect = applies::after_restart; });
    }
    // Counts only while the setting has no text, for value_of looks at the text first: a stored 0
    // keeps the option off in windows, too.
    constexpr row on_in_windows() const {
        return with([&](row& r) { r.is_on_in_windows = true; });
    }
    // The row keeps its own name, but setting() now gives the shared one. The bit must not be 0,
    // because a row with bit 0 is read and stored as a whole setting.
    constexpr row part_of(std::string_view setting, std::int32_t bit) const {
        return with([&](row& r) { r.shared_setting = setting, r.bit = bit; });
    }
    // For such a box value_of compares texts and never gets to `usual`, and cfg_store_option
    // writes this text or deletes the value.
    constexpr row standing_for(std::string_view text) const {
        return with([&](row& r) { r.text_when_checked = text; });
    }
};

using caption = std::u32string_view;
using setting = std::string_view;
using variable = std::int32_t session_options::*;
using page = option_page;
using o = session_options;
// Unscoped, so that they can stand for the least, greatest and usual values of a row without a
// cast.
enum : std::int32_t { off, on };
// Limits for sets of bits such as "SkipLines": clamping to them changes nothing.
constexpr std::int32_t lowest = INT32_MIN, highest = INT32_MAX;
constexpr std::int32_t full_precision = 34;

// Fills the fields of option_row by position, so the order here must follow their declaration; the
// {} stands for `needs`. The outer braces are those of row, the inner ones those of its base.
// Fields after `obeyed` keep their defaults until a call such as part_of sets them.
constexpr row make(option_kind kind, caption text, setting name, std::int32_t least, std::int32_t most,
                   std::int32_t usual, variable obeyed) {
    return {{page::none, text, name, kind, least, most, usual, applies::at_once, {}, obeyed}};
}
// Only the page is given, so the kind stays `heading` and the caption empty. By just that pair
// paged_rows knows a marker.
constexpr row on_page(page which) { return {{which}}; } // the rows that follow
// Needs a caption: with an empty one it would pass for a marker and put the rows after it on
// page::none. It has no name, so a search by name passes it over.
constexpr row heading(caption text) { return make(option_kind::heading, text, {}, 0, 0, 0, nullptr); }
// The zeros are no limits here. Without a member to obey, such a row never gets to the clamp in
// obeyed_value.
constexpr row words(option_kind kind, caption text, setting name) { return make(kind, text, name, 0, 0, 0, nullptr); }
constexpr row tick(caption text, setting name, std::int32_t usual, variable obeyed = nullptr) {
    return make(option_kind::check_box, text, name, off, on, usual, obeyed);
}
// The buttons of a group have a setting each, so their usual values decide which one is chosen at
// first: "Printing\\MarginInch" is on and "Printing\\MarginCM" off.
constexpr row radio(caption text, setting name, std::int32_t usual) {
    return make(option_kind::radio_button, text, name, off, on, usual, nullptr);
}
constexpr row number(caption text, setting name, std::int32_t least, std::int32_t most, std::int32_t usual,
                     variable obeyed = nullptr) {
    return make(option_kind::whole_number, text, name, least, most, usual, obeyed);
}
// The limits are in kilobytes: 4096 is 4M, 4194304 is 4G, and the usual 262144 of "maxws" is 256M.
constexpr row room(caption text, setting name, std::int32_t least, std::int32_t most, std::int32_t usual) {
    return make(option_kind::size, text, name, least, most, usual, nullptr);
}
constexpr row bit(caption text, setting name, std::int32_t usual) {
    return make(option_kind::zero_or_one, text, name, 0, 1, usual, nullptr);
}
// Kept as text, since reading it as a whole number would lose the fraction: 1.5 would become 1.
constexpr row length(caption text, setting name) {
    constexpr std::int32_t longest = 1000;
    return make(option_kind::decimal, text, name, 0, longest, 0, nullptr);
}
// Key and shift state share one number: 525 is 2 * 256 + 13, key 13 with shift state 2. Greater
// numbers than 9999 are brought down to it when the session obeys them.
constexpr row hot(caption text, setting name, variable obeyed) {
    constexpr std::int32_t greatest = 9999;
    return make(option_kind::hot_key, text, name, 0, greatest, 0, obeyed);
}
constexpr row choice(caption text, setting name, std::int32_t usual, variable obeyed) {
    return make(option_kind::full_script, text, name, 0, 1, usual, obeyed);
}

// The order counts: a row belongs to the marker above it, so moving it past one moves it to
// another page. Rows after the last marker are on no page, but they are still found by name and
// loaded. A name should occur once, because a search ends at its first match. Check boxes that
// share a setting need different bits: with "DMXOutputOnError" stored as 3 both boxes for error
// messages are checked, with 2 only the one for the session.
constexpr row rows[] = {
    on_page(page::general),
    heading(U"Windows and menus"),
    number(U"Recently used files in the menus", "files\\file_stack_size", 0, 50, 10).after_restart(),
    tick(U"Links in texts can be followed", "URLHighlight", on, &o::url_highlight),
    tick(U"Coordinates of forms follow the screen's resolution", "ZALVOR_PIXEL_TYPE", off)
        .standing_for("ScaledPixel")
        .after_restart(),
    words(option_kind::font_face, U"Font of APL text", "apl_font").after_restart(),
    number(U"Milliseconds until the current object follows the cursor", "KeyboardInputDelay", 0, 10000, 400,
           &o::keyboard_delay),
    heading(U"This configuration"),
    words(option_kind::shown_only, U"Kept in", "inifile"),
    on_page(page::unicode_input),
    heading(U"Symbols of APL"),
    tick(U"The right Alt key types them, unless the keyboard of the desktop does", "RightAltTypesSymbols", off,
         &o::right_alt_types_symbols),
    on_page(page::workspace),
    heading(U"The workspace"),
    room(U"Greatest size, as in 512M or 4G", "maxws", 4096, 4194304, 262144).after_restart(),
    number(U"Number of this user in component files", "aplnid", 0, 65535, 0).after_restart(),
    heading(U"Folders that are searched for workspaces"),
    words(option_kind::folders, U"", "wspath"),
    heading(U"System variables in a clear workspace"),
    bit(U"⎕IO", "default_io", 1).after_restart(),
    number(U"⎕ML", "default_ml", 0, 3, 1).after_restart(),
    number(U"⎕PP", "default_pp", 1, full_precision, 10).after_restart(),
    number(U"⎕RTL", "default_rtl", 0, 32767, 0).after_restart(),
    bit(U"⎕DIV", "default_div", 0).after_restart(),
    number(U"⎕FR", "default_fr", binary_floats, decimal_floats, binary_floats).after_restart(),
    on_page(page::help_dmx),
    heading(U"Help"),
    tick(U"For unknown names ask a page on the web", "UseExternalHelp", on, &o::use_external_help),
    words(option_kind::text, U"Its address, with %s for the name", "ExternalHelpURL")
        .needing("UseExternalHelp")
        .after_restart(),
    heading(U"The message of an error is shown"),
    tick(U"In the session", "DMXOutputOnError", on).part_of("DMXOutputOnError", 2).after_restart(),
    tick(U"In the Status window", "DMXOutputInStatus", off).part_of("DMXOutputOnError", 1).after_restart(),
    on_page(page::windows),
    heading(U"The session, and form screens"),
    number(U"Session rows, or 0 as they were", "session_rows", 0, 1000, 0).after_restart(),
    number(U"Session columns, likewise", "session_cols", 0, 1000, 0).after_restart(),
    number(U"Screen rows", "sm_rows", 0, 1000, 25).after_restart(),
    number(U"Screen columns", "sm_cols", 0, 1000, 79).after_restart(),
    heading(U"Edit windows that stand by themselves, in characters"),
    number(U"Rows, or 0 for those of the session", "edit_rows", 0, 1000, 0, &o::edit_rows),
    number(U"Columns, likewise", "edit_cols", 0, 1000, 0, &o::edit_cols),
    number(U"First, from the left", "edit_first_x", 0, 1000, 0, &o::edit_first_x),
    number(U"First, from the top", "edit_first_y", 0, 1000, 0, &o::edit_first_y),
    number(U"Next, to the right", "edit_offset_x", -1000, 1000, 3, &o::edit_offset_x),
    number(U"Next, down", "edit_offset_y", -1000, 1000, 3, &o::edit_offset_y),
    heading(U"Trace windows, in characters"),
    number(U"First, from the left", "trace_first_x", 0, 1000, 0, &o::trace_first_x),
    number(U"First, from the top", "trace_first_y", 0, 1000, 0, &o::trace_first_y),
    number(U"Next, to the right", "trace_offset_x", -1000, 1000, 3, &o::trace_offset_x),
    number(U"Next, down", "trace_offset_y", -1000, 1000, 3, &o::trace_offset_y),
    heading(U"Edit windows have"),
    tick(U"A status bar", "StatusOnEdit", on, &o::status_on_edit),
    tick(U"A tool bar", "ToolBarsOnEdit", on, &o::toolbars_on_edit),
    tick(U"A ruler", "RulersOnEdit", off, &o::rulers_on_edit),
    tick(U"Edit windows can dock in the session", "DockableEditWindows", on, &o::dockable_edit_windows)
        .unless("VurevavMode"),
    on_page(page::session),
    heading(U"The log, and what belongs to the session"),
    tick(U"Keep the log for the next session", "log_file_inuse", on).after_restart(),
    words(option_kind::file, U"Log file", "log_file").needing("log_file_inuse"),
    words(option_kind::file, U"Session file", "session_file").after_restart(),
    heading(U"Room, as in 800 or 16M"),
    room(U"Log", "log_size", 80, 2097152, 8192).after_restart(),
    room(U"Input", "input_size", 4, 2097152, 1024).after_restart(),
    room(U"History", "history_size", 4, 2097152, 10).after_restart(),
    heading(U"Lines"),
    tick(U"⎕PW follows the width of the window", "auto_pw", off, &o::auto_pw),
    number(U"⎕PW in a clear workspace", "default_pw", 42, 32767, 76).unless("auto_pw").after_restart(),
    tick(U"Multi-line input", "ZALVOR_LINEEDITOR_MODE", off, &o::line_editor).on_in_windows(),
    tick(U"Ask before lines of the log are deleted", "confirm_session_delete", on, &o::confirm_session_delete),
    heading(U"Tips with the value of a name"),
    tick(U"Show them", "ValueTips\\Enabled", on, &o::value_tips),
    number(U"After so many milliseconds", "ValueTips\\Delay", 0, 9999, 500, &o::value_tip_delay)
        .needing("ValueTips\\Enabled"),
    words(option_kind::colour_scheme, U"In the colours of", "ValueTips\\ColorScheme").needing("ValueTips\\Enabled"),
    on_page(page::trace_edit),
    heading(U"The tracer"),
    tick(U"Vurevav mode: texts stand in windows of their own", "VurevavMode", off, &o::vurevav_mode),
    tick(U"Only one trace window", "SingleTrace", off, &o::single_trace).needing("VurevavMode"),
    tick(U"Remember where windows were", "VurevavModeSavePosition", off, &o::vurevav_save_position)
        .needing("VurevavMode"),
    tick(U"The session may cover them", "SessionOnTop", off, &o::session_on_top).needing("VurevavMode"),
    tick(U"Trace after an error", "Trace_on_error", off, &o::trace_on_error),
    number(U"Ask when the stack is deeper than", "Trace_level_warn", 0, 255, 16, &o::trace_level_warn)
        .unless("SingleTrace"),
    heading(U"The tracer passes over"),
    tick(U"Empty lines", "skip1", off).part_of("SkipLines", skip_flag::empty),
    tick(U"Comments", "skip2", off).part_of("SkipLines", skip_flag::comments),
    tick(U"Lines that only declare names", "skip3", off).part_of("SkipLines", skip_flag::declarations),
    heading(U"Ask before"),
    tick(U"Closing an edit window with the key command AB", "confirm_close", off, &o::confirm_close),
    tick(U"Fixing a function", "confirm_fix", off, &o::confirm_fix),
    tick(U"Giving up changes", "confirm_abort", on, &o::confirm_abort),
    tick(U"Closing all windows", "confirm_closeall", on, &o::confirm_closeall),
    heading(U"Text in the editor"),
    number(U"Tab stops", "TabStops", 1, 32, 4, &o::tab_stops),
    number(U"Longest number without an exponent", "APL_CODE_E_MAGNITUDE", 2, full_precision, full_precision,
           &o::longest_plain_number)
        .after_restart(),
    tick(U"New lines are indented", "AutoIndent", on, &o::auto_indent),
    tick(U"Functions are indented by their structure", "AutoFormat", on, &o::auto_format),
    tick(U"Of a script only the opened member shows", "AddClassHeaders", off, &o::add_class_headers),
    tick(U"A double click opens the name under it", "DoubleClickEdit", on, &o::double_click_edit),
    tick(U"A search goes on at the other end", "WrapSearch", on, &o::wrap_search),
    tick(U"And says so", "WrapSearchMsgBox", on, &o::wrap_search_box).needing("WrapSearch"),
    heading(U"Of a script, the editor fixes"),
    choice(U"Usually", "Editor\\InitFullScriptNormal", 1, &o::full_script_normal),
    choice(U"While it is suspended", "Editor\\InitFullScriptSusp", 0, &o::full_script_suspended),
    on_page(page::auto_complete),
    heading(U"Completion"),
    tick(U"Offer names while typing", "AutoComplete\\Enabled", on, &o::complete),
    number(U"After so many characters", "AutoComplete\\PrefixSize", 0, 256, 1, &o::complete_prefix)
        .needing("AutoComplete\\Enabled"),
    tick(U"Names used lately come first", "AutoComplete\\History", on, &o::complete_history)
        .needing("AutoComplete\\Enabled"),
    number(U"So many of them", "AutoComplete\\HistorySize", 0, 999, 10, &o::complete_history_size)
        .needing("AutoComplete\\History"),
    number(U"Rows of the list", "AutoComplete\\Rows", 0, 999, 3, &o::complete_rows).needing("AutoComplete\\Enabled"),
    number(U"Columns of the list", "AutoComplete\\Cols", 0, 999, 32, &o::complete_cols)
        .needing("AutoComplete\\Enabled"),
    tick(U"Offer file names", "AutoComplete\\ShowFiles", on, &o::complete_files).needing("AutoComplete\\Enabled"),
    tick(U"Offer earlier input", "AutoComplete\\ShowInput", off, &o::complete_input).needing("AutoComplete\\Enabled"),
    heading(U"Its keys"),
    hot(U"Take the chosen name", "AutoComplete\\CompleteKey1", &o::complete_key1).needing("AutoComplete\\Enabled"),
    hot(U"Take it, too", "AutoComplete\\CompleteKey2", &o::complete_key2).needing("AutoComplete\\Enabled"),
    hot(U"Close the list", "AutoComplete\\CancelKey1", &o::cancel_key1).needing("AutoComplete\\Enabled"),
    hot(U"Close it, too", "AutoComplete\\CancelKey2", &o::cancel_key2).needing("AutoComplete\\Enabled"),
    hot(U"Take what all names begin with", "AutoComplete\\CommonKey1", &o::common_key).needing("AutoComplete\\Enabled"),
    hot(U"Show the value", "AutoComplete\\EvalKey1", &o::evaluate_key).needing("AutoComplete\\Enabled"),
    on_page(page::object_syntax),
    heading(U"Properties, methods and events are names of their object"),
    tick(U"In the root object", "PropertyExposeRoot", off).after_restart(),
    on_page(page::print_setup),
    heading(U"Colours"),
    tick(U"Print in colour", "Printing\\InColour", off),
    words(option_kind::colour_scheme, U"Scheme", "Printing\\SchemeName").needing("Printing\\InColour"),
    heading(U"Font"),
    words(option_kind::font_face, U"Face", "Printing\\FontName"),
    number(U"Size in points", "Printing\\FontSize", 4, 72, 10),
    heading(U"Line numbers"),
    tick(U"In functions", "Printing\\LineNumsFns", off),
    tick(U"In variables", "Printing\\LineNumsVars", off),
    heading(U"What doesn't fit a line goes on after"),
    radio(U"This text", "Printing\\WrapWithText", off),
    words(option_kind::apl_text, U"", "Printing\\WrapLeadText").needing("Printing\\WrapWithText"),
    radio(U"So many blanks", "Printing\\WrapWithSpaces", on),
    number(U"", "Printing\\WrapLeadSpaces", 0, 1000, 0).needing("Printing\\WrapWithSpaces"),
    on_page(page::print_margins),
    heading(U"Margins"),
    tick(U"Use these margins", "Printing\\UseMargins", off),
    length(U"Left", "Printing\\MarginLeft").needing("Printing\\UseMargins"),
    length(U"Right", "Printing\\MarginRight").needing("Printing\\UseMargins"),
    length(U"Top", "Printing\\MarginTop").needing("Printing\\UseMargins"),
    length(U"Bottom", "Printing\\MarginBottom").needing("Printing\\UseMargins"),
    radio(U"In inches", "Printing\\MarginInch", on).needing("Printing\\UseMargins"),
    radio(U"In centimetres", "Printing\\MarginCM", off).needing("Printing\\UseMargins"),
    on_page(page::print_headings),
    heading(U"On each page"),
    tick(U"Header", "Printing\\DoHeader", off),
    words(option_kind::apl_text, U"", "Printing\\HeaderText").needing("Printing\\DoHeader"),
    tick(U"Footer", "Printing\\DoFooter", off),
    words(option_kind::apl_text, U"", "Printing\\FooterText").needing("Printing\\DoFooter"),
    heading(U"Between objects"),
    tick(U"Functions", "Printing\\DoSepFn", off),
    words(option_kind::apl_text, U"", "Printing\\SepFnText").needing("Printing\\DoSepFn"),
    tick(U"Variables", "Printing\\DoSepVar", off),
    words(option_kind::apl_text, U"", "Printing\\SepVarText").needing("Printing\\DoSepVar"),
    tick(U"Others", "Printing\\DoSepOther", off),
    words(option_kind::apl_text, U"", "Printing\\SepOtherText").needing("Printing\\DoSepOther"),
    on_page(page::print_device),
    heading(U"Printer"),
    words(option_kind::printer, U"Name", "Printing\\PrinterField"),
    heading(U"Print"),
    radio(U"All", "Printing\\PrintEntire", off),
    radio(U"The log of this session", "Printing\\PrintThisLog", off),
    radio(U"The selected text", "Printing\\PrintSelText", off),
    on_page(page::none),
    tick(U"", "AUTO_PAUSE_THREADS", off).part_of("Threads\\Flags", thread_option::pause_on_error),
    number(U"", "Threads\\Flags", lowest, highest, 0, &o::thread_flags),
    number(U"", "SkipLines", lowest, highest, 0, &o::skip_lines),
    number(U"", "TrapFlags", lowest, highest, trap_flag::quiet_while_suspended, &o::trap_flags),
    number(U"", "ShowStatusOnError", lowest, highest, 1, &o::show_status_on_error),
    number(U"", "Focus_trace_on_error", lowest, highest, 0, &o::focus_trace_on_error),
    tick(U"", "HighlightSearchMatches", on, &o::highlight_matches),
};

// Each row knows its page from the latest marker above it.
constexpr auto paged_rows = [] {
    // Holds plain option_row objects. Nothing is lost by copying a row into one, since row adds
    // functions but no fields.
    std::array<option_row, std::size(rows)> all{};
    page current = page::none;
    for (std::size_t i = 0; i < all.size(); ++i) {
        all[i] = rows[i];
        // Both tests are needed: rows of other kinds may have an empty caption, such as the one
        // for "wspath", and headings with a caption belong on the page.
        const bool is_marker = rows[i].kind == option_kind::heading && rows[i].caption.empty();
        if (is_marker) current = rows[i].page;
        // Markers get their page here as well, and stay in the array: whoever draws the pages
        // meets them as headings without a caption.
        all[i].page = current;
    }
    return all;
}();

// The kinds whose text can go through a number and back without loss. Sizes and decimals are left
// out, because 512M would come back as 512.
bool is_number(option_kind kind) {
    using enum option_kind;
    return kind == whole_number || kind == zero_or_one || kind == check_box || kind == radio_button ||
           kind == hot_key || kind == full_script;
}

// Takes the digits at the start and gives 0 where there are none: "12x" is 12, "x" is 0. Where
// long has 64 bits the clamp keeps the cast from wrapping, so 5000000000 becomes 2147483647; where
// it has 32, strtol itself stops at the limits.
std::int32_t number_in(const std::string& text) {
    constexpr int decimal = 10;
    return std::int32_t(std::clamp<long>(std::strtol(text.c_str(), nullptr, decimal), lowest, highest));
}

// The order of the tests matters. A box that stands for a text is settled by comparison, before an
// empty text could give it the usual value. Next comes the empty text, because number_in would
// make it 0 even where the usual value is 1. The result isn't clamped; obeyed_value does that.
std::int32_t value_of(const option_row& row, const std::string& text) {
    if (!row.text_when_checked.empty()) return cfg_fold_name(text) == cfg_fold_name(row.text_when_checked);
    // A session that a remote editor (vimo) has started shows in the windows of that one.
    if (text.empty()) return row.is_on_in_windows && (!rt_no_gui || vimo_is_spawned()) ? on : row.usual;
    const std::int32_t number = number_in(text);
    // Gives 1 or 0, not the bit itself: with bit 2, a setting of 3 gives 1 and a setting of 1
    // gives 0. So `usual` of such a row is on or off, too.
    if (row.bit != 0) return (number & row.bit) != 0;
    // Any number but 0 checks a box, even -1. Other kinds keep the number as it was written.
    return row.kind == option_kind::check_box ? number != 0 : number;
}

// A bit that has a name of its own can be given by it, too.
std::int32_t with_named_bits(const option_row& shared, std::int32_t bits) {
    for (const option_row& part : paged_rows) {
        // Passes over rows that are no bits, bits of other settings, and a bit whose own name is
        // that of the shared setting: there the text is the whole set of bits, and mustn't be read
        // as a yes or no.
        if (part.bit == 0 || part.setting() != shared.name || part.name == shared.name) continue;
        // The defaults are left out, so that a name without a value leaves its bit alone. With
        // bits 4 and a part of bit 2, a given 1 makes 6, and a given 0 leaves 4.
        if (const auto given = cfg_get_setting(part.name, cfg_usual_sources & ~cfg::defaults))
            bits = number_in(*given) != 0 ? bits | part.bit : bits & ~part.bit;
    }
    return bits;
}

// Numbers out of range are brought into it; a longest number of -1 stands for no limit.
std::int32_t obeyed_value(const option_row& row) {
    // For a setting without named parts the bits come back unchanged, so each row can take this
    // way.
    const std::int32_t value = with_named_bits(row, cfg_option_value(row));
    // Tested before the clamp, which would turn -1 into the least value, 2. The row is known by
    // the member it points to.
    const bool is_unlimited = row.obeyed == &o::longest_plain_number && value == -1;
    // A tab stop setting of 100 is obeyed as 32, and one of 0 as 1.
    return is_unlimited ? value : std::clamp(value, row.least, row.most);
}

// Members that no row points to keep what their own initialisation gives them.
session_options usual_options() {
    session_options usual{};
    for (const option_row& row : paged_rows)
        if (row.obeyed) usual.*row.obeyed = row.usual;
    return usual;
}

// The row must stay in the table under this name, because the result of the search is used without
// a test for null. It is searched once, at the first call.
const option_row& pausing_threads() {
    static const option_row& row = *cfg_option_by_name("AUTO_PAUSE_THREADS");
    return row;
}

} // namespace

// Has the usual values from the start, for whoever reads it before cfg_load_trace_options has run.
session_options cfg_options = usual_options();

// The rows live as long as the program, so their addresses can be kept and compared.
std::span<const option_row> cfg_option_rows() { return paged_rows; }

// Both names are folded before they are compared. Headings and markers have no name and are left
// out, so that an empty name gives null and not the first marker.
const option_row* cfg_option_by_name(std::string_view name) {
    const std::string folded = cfg_fold_name(name);
    const auto row = std::ranges::find_if(
        paged_rows, [&](const option_row& r) { return !r.name.empty() && cfg_fold_name(r.name) == folded; });
    return row == paged_rows.end() ? nullptr : &*row;
}

// Reads by setting(), so a row that is one bit gets the text of the shared setting and value_of
// picks the bit. Neither the limits nor bits given by their own names are applied here.
std::int32_t cfg_option_value(const option_row& row) { return value_of(row, cfg_get_text(row.setting())); }

// Asks the user's store alone, so a value from another source doesn't show here, and isn't taken
// into the store when a neighbouring bit is saved.
std::string cfg_option_stored(const option_row& row) {
    const std::string text = cfg_read_store(settings_store::user, row.setting());
    // Numbers are written anew from what was read: "007" gives "7", no text gives the usual value,
    // and a box gives "0" or "1" even when its setting holds several bits.
    if (is_number(row.kind)) return std::to_string(value_of(row, text));
    // Where nobody has chosen any, the current one is searched. A first folder joins it.
    if (text.empty() && row.kind == option_kind::folders) return ".;";
    // For these kinds the row has a usual number to show. For the other texts, such as a font or a
    // file, an empty text stays empty.
    const bool has_usual = row.kind == option_kind::decimal || row.kind == option_kind::size;
    return text.empty() && has_usual ? std::to_string(row.usual) : text;
}

// The row must be one of the table and not a copy, since the loop below knows it by its address.
// For a copy it would collect the old value of the bit and the new one would be lost.
bool cfg_store_option(const option_row& row, const std::string& value) {
    // A cleared box leaves no value behind, in place of a stored 0.
    if (!row.text_when_checked.empty())
        return number_in(value) ? cfg_set_string(row.name, row.text_when_checked) : cfg_delete_value(row.name);
    if (row.bit == 0) return cfg_set_string(row.name, value);
    // The bits of the others stay as they are, or as they usually are.
    std::int32_t bits = 0;
    // Puts the whole setting together again from its rows. When "DMXOutputInStatus" is checked and
    // nothing is stored yet, its own value gives bit 1 and the usual value of "DMXOutputOnError"
    // gives bit 2, so 3 is stored.
    for (const option_row& other : paged_rows)
        if (other.bit != 0 && other.setting() == row.setting() &&
            number_in(&other == &row ? value : cfg_option_stored(other)))
            bits |= other.bit;
    return cfg_set_int(row.setting(), bits);
}

// Can be called again at any time: each member with a row is worked out anew. The rows come first,
// because the lines after the loop override some of what they give.
void cfg_load_trace_options() {
    for (const option_row& row : paged_rows)
        if (row.obeyed) cfg_options.*row.obeyed = obeyed_value(row);
    if (rt_switches.opens != first_window::session) cfg_options.vurevav_mode = on; // there is nothing to lie in
    // Has to follow the line above: where the mode has just been forced on, the user's wish to
    // save positions still counts.
    if (!cfg_options.vurevav_mode) cfg_options.vurevav_save_position = 0;
    if (vimo_serves_editors) cfg_options.single_trace = 1; // one window follows the stack
    // A script gets 0 instead of the row's usual 1, unless cfg_get_setting finds a value for the
    // name.
    if (rt_switches.script && !cfg_get_setting("ShowStatusOnError")) cfg_options.show_status_on_error = 0;
    os_right_alt_types_symbols = cfg_options.right_alt_types_symbols;
    // Comes last, so that the function called sees all members in their final state. It may be
    // unset, hence the test.
    if (cfg_options_changed) cfg_options_changed();
}

// Tells three cases apart: no such row, a row that can't be reached this way, and the one option
// that can, whose state is read from the running session and not from the store.
named_option cfg_get_option_by_name(std::string_view name) {
    const option_row* row = cfg_option_by_name(name);
    if (!row) return {option_answer::unknown};
    // Comparing addresses is enough, since both pointers come from the same table.
    if (row != &pausing_threads()) return {option_answer::not_offered};
    return {option_answer::done, (cfg_options.thread_flags & row->bit) != 0};
}

// Changes the running session only. Nothing is stored, so the next cfg_load_trace_options puts
// back what the settings say.
option_answer cfg_set_option_by_name(std::string_view name, std::string_view value) {
    const named_option before = cfg_get_option_by_name(name);
    // The name is judged before the value, so an unknown name with a bad value is answered as
    // unknown.
    if (before.result != option_answer::done) return before.result;
    // Only these two texts will do; "01" or an empty value is refused and changes nothing.
    if (value != "0" && value != "1") return option_answer::bad_value;
    const std::int32_t bit = pausing_threads().bit;
    // Clears the bit and then sets it if asked to, which leaves the other thread flags as they
    // are.
    cfg_options.thread_flags = (cfg_options.thread_flags & ~bit) | (value == "1" ? bit : 0);
    return option_answer::done;
}

} // namespace zalvor
